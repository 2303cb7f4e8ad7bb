#include "zelx/dashpattern.h"

#include <QDataStream>

void writeDashPattern(QDataStream &stream, const QVector<double> &pattern)
{
    if (pattern.size() % 2 != 0) {
        stream << quint8(0);
        return;
    }
    stream << quint8(pattern.size());
    for (double length : pattern)
        stream << quint8(int(length));
}

QVector<double> readDashPattern(QDataStream &stream)
{
    quint8 count = 0;
    stream >> count;
    QVector<double> pattern;
    for (int i = 0; i < count; ++i) {
        quint8 length = 0;
        stream >> length;
        pattern.append(length);
    }
    return stream.status() == QDataStream::Ok && count % 2 == 0 ? pattern : QVector<double>();
}
