#pragma once

#include <QDataStream>
#include <QVector>

namespace Board {

/**
 * Reads a list from a record. The count comes from outside: reading ends at the first entry that is not there whole,
 * which is dropped.
 */
template <typename Read>
auto readEntries(QDataStream &stream, quint32 count, Read read)
{
    QVector<decltype(read(stream))> entries;
    for (quint32 i = 0; i < count; ++i) {
        auto entry = read(stream);
        if (stream.status() != QDataStream::Ok)
            break;
        entries.append(entry);
    }
    return entries;
}

/** The common list: one value behind the other. */
template <typename Value>
QVector<Value> readValues(QDataStream &stream, quint32 count)
{
    return readEntries(stream, count, [](QDataStream &in) {
        Value value;
        in >> value;
        return value;
    });
}

} // namespace Board
