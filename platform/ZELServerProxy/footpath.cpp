/*
 * Keeps one owner for each heap buffer: copies duplicate it, moves hand it over, and zero length
 * goes with a null pointer.
 */
#include "ZELServerProxy/footpath.h"

#include <cstring>
#include <utility>

static char *copyOf(const char *data, quint32 length)
{
    if (length == 0)
        return nullptr;
    char *copy = new char[length];
    std::memcpy(copy, data, length);
    return copy;
}

// length is declared before data, so it is already set when copyOf reads it; swapping the two
// fields would break this.
FootpathBytes::FootpathBytes(const QByteArray &bytes)
    : length(quint32(bytes.size()))
    , data(copyOf(bytes.constData(), length))
{}

FootpathBytes::FootpathBytes(const FootpathBytes &other)
    : length(other.length)
    , data(copyOf(other.data, other.length))
{}

FootpathBytes::FootpathBytes(FootpathBytes &&other) noexcept
    : length(std::exchange(other.length, 0))
    , data(std::exchange(other.data, nullptr))
{}

// The parameter is already a copy or a moved value, so self-assignment works and the old buffer is
// freed with it.
FootpathBytes &FootpathBytes::operator=(FootpathBytes other) noexcept
{
    std::swap(length, other.length);
    std::swap(data, other.data);
    return *this;
}

FootpathBytes::~FootpathBytes()
{
    delete[] data;
}

QByteArray FootpathBytes::toByteArray() const
{
    return QByteArray(data, int(length));
}
