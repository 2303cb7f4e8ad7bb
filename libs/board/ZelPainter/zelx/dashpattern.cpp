/*
 * Chooses dashes by pen width, and stores patterns in a stream as a count byte followed by one
 * byte for each length.
 */
#include "zelx/dashpattern.h"

#include <QDataStream>

QVector<qreal> dashPattern(LineStyle style, int width)
{
    if (style != LineDashed)
        return {};
    switch (width) {
    case 1:
        return {4, 4};
    case 2:
        return {6, 7};
    case 4:
        return {9, 12};
    case 8:
        return {13, 21};
    default:
        return {};
    }
}

void writeDashPattern(QDataStream &stream, const QVector<double> &pattern)
{
    if (pattern.size() % 2 != 0) {
        stream << quint8(0);
        return;
    }
    stream << quint8(pattern.size());
    // Fractions are cut off: 4.7 is stored as 4.
    for (double length : pattern)
        stream << quint8(int(length));
}

QVector<double> readDashPattern(QDataStream &stream)
{
    quint8 count = 0;
    stream >> count;
    QVector<double> pattern;
    // An odd count is read through as well, so that the stream ends behind the pattern.
    for (int i = 0; i < count; ++i) {
        quint8 length = 0;
        stream >> length;
        pattern.append(length);
    }
    return stream.status() == QDataStream::Ok && count % 2 == 0 ? pattern : QVector<double>();
}
