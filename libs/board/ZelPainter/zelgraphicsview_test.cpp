/*
 * Answers every request with a null string, whatever the arguments.
 */
#include "zelgraphicsview.h"

QString ZelGraphicsView::functionTest(QString, QJsonObject)
{
    return {};
}
