#include "transwbf/binaryjson.h"

#include <QJsonDocument>

#include <QtCore/private/qbinaryjson_p.h>

#include <cstring>

namespace {

using namespace QBinaryJsonPrivate;

/** The bytes of a list or an object. They may begin at any address. */
struct Container
{
    const char *bytes;
    quint64 size;

    template <typename Part>
    bool readAt(quint64 place, Part &part) const
    {
        if (place + sizeof(Part) > size)
            return false;
        std::memcpy(static_cast<void *>(&part), bytes + place, sizeof(Part));
        return true;
    }

    /** How much a text takes with its length. More than there is when it doesn't lie in here. */
    quint64 textSize(quint64 place, bool isLatin1) const
    {
        qle_ushort shortLength(0);
        qle_uint length(0);
        if (isLatin1)
            return readAt(place, shortLength) ? sizeof(shortLength) + shortLength : size + 1;
        return readAt(place, length) ? sizeof(length) + 2 * quint64(length) : size + 1;
    }
};

/** How much the value takes beside its word, with all that is in it. */
quint64 valueSize(const Container &container, const Value &value)
{
    Base inner;
    switch (value.type) {
    case QJsonValue::Double:
        return value.latinOrIntValue ? 0 : sizeof(double);
    case QJsonValue::String:
        return container.textSize(value.value, value.latinOrIntValue);
    case QJsonValue::Array:
    case QJsonValue::Object:
        return container.readAt(value.value, inner) ? quint64(inner.size) : container.size + 1;
    default:
        return 0;
    }
}

/**
 * Qt follows every reference, however often it leads to the same bytes and however deep. A few kilobytes would take all
 * memory. So what a container refers to must fit into it, taken together.
 */
bool isSound(Container container, int levels)
{
    Base base;
    if (levels == 0 || !container.readAt(0, base) || base.size > container.size)
        return false;
    container.size = base.size;
    quint64 used = 0;
    for (uint i = 0; i < base.length; ++i) {
        quint64 place = quint64(base.tableOffset) + i * sizeof(offset);
        if (base.isObject()) {
            offset entry(0);
            if (!container.readAt(place, entry))
                return false;
            place = entry;
        }
        Value value;
        if (!container.readAt(place, value))
            return false;
        if (base.isObject())
            used += container.textSize(place + sizeof(Value), value.latinKey);
        used += valueSize(container, value);
        if (used > container.size)
            return false;
        const bool isContainer = value.type == QJsonValue::Array || value.type == QJsonValue::Object;
        if (isContainer && !isSound({container.bytes + value.value, container.size - value.value}, levels - 1))
            return false;
    }
    return true;
}

} // namespace

QJsonObject BinaryJson::read(const QByteArray &data)
{
    const int mostLevels = 8;
    const int headerSize = sizeof(Header);
    if (data.size() < headerSize ||
        !isSound({data.constData() + headerSize, quint64(data.size() - headerSize)}, mostLevels))
        return QJsonObject();
    QT_WARNING_PUSH
    QT_WARNING_DISABLE_DEPRECATED
    return QJsonDocument::fromBinaryData(data).object();
    QT_WARNING_POP
}
