#pragma once

#include <QByteArray>

/** Values of measuring tool records: as they lie in memory, little-endian, one after the other. */
namespace RulerGaugeToolRecord {

static_assert(Q_BYTE_ORDER == Q_LITTLE_ENDIAN, "records are little-endian");

template <typename T>
void append(QByteArray &record, T value)
{
    record.append(reinterpret_cast<const char *>(&value), sizeof value);
}

/** The value at an offset; a record that ends before gives 0. */
template <typename T>
T valueAt(const QByteArray &record, int offset)
{
    T value{};
    if (offset + int(sizeof value) <= record.size())
        memcpy(&value, record.constData() + offset, sizeof value);
    return value;
}

/** Takes the first value off the front. */
template <typename T>
T take(QByteArray &record)
{
    const T value = valueAt<T>(record, 0);
    record.remove(0, sizeof value);
    return value;
}

} // namespace RulerGaugeToolRecord
