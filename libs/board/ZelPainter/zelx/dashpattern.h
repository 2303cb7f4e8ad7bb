#pragma once

#include "ZelPainterBase/painttypes.h"

#include <QVector>

class QDataStream;

/** Of a line style for a pen width. Empty means solid. */
QVector<qreal> dashPattern(LineStyle style, int width);

/** Dashes and gaps in whole pixels, as records carry them. Without an even number of them a line is solid. */
void writeDashPattern(QDataStream &stream, const QVector<double> &pattern);
QVector<double> readDashPattern(QDataStream &stream);
