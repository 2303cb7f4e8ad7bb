/*
 * Gives the marker sheet its own style name and student icon.
 */
#include "marker/MarkerRecv.h"

MarkerRecv::MarkerRecv(QWidget *parent)
    : MarkerOverlay(QStringLiteral("MarkerRecv"), QStringLiteral(":/images/toolbar/marker_student.png"), parent)
{}
