#pragma once

#include <QVector>

class QDataStream;

/** Dashes and gaps in whole pixels, as records carry them. Without an even number of them a line is solid. */
void writeDashPattern(QDataStream &stream, const QVector<double> &pattern);
QVector<double> readDashPattern(QDataStream &stream);
