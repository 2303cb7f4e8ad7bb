/*
 * Moves byte blocks, ids and plain 32-bit numbers through a QDataStream. An id goes through the
 * block operators, so its 16 bytes travel behind their length.
 */
#include "commands/newcommands/taggedbinary.h"

#include "zelpainterlog.h"

#include <QDebug>

namespace Board {

QString toQString(const _tagBinary &binary)
{
    return QString::fromUtf8(binary.bytes);
}

QDataStream &operator<<(QDataStream &stream, const _tagBinary &binary)
{
    // A null QByteArray would write the length 0xFFFFFFFF by its own operator.
    return stream.writeBytes(binary.data(), binary.length());
}

QDataStream &operator>>(QDataStream &stream, _tagBinary &binary)
{
    return stream >> binary.bytes;
}

QDataStream &operator<<(QDataStream &stream, const UUID &uuid)
{
    return stream << _tagBinary(uuid.id.toRfc4122());
}

QDataStream &operator>>(QDataStream &stream, UUID &uuid)
{
    _tagBinary block;
    stream >> block;
    uuid.id = QUuid::fromRfc4122(block.bytes);
    // fromRfc4122() gives a null id when the block is not 16 bytes long. The random replacement
    // differs on each reading, so it matches no id elsewhere.
    if (uuid.id.isNull()) {
        qCWarning(logBoard) << "read UUID error";
        uuid.id = QUuid::createUuid();
    }
    return stream;
}

void writeUInt32Field(QDataStream &stream, quint32 value)
{
    stream << value;
}

void readUInt32Field(QDataStream &stream, quint32 &value)
{
    stream >> value;
}

} // namespace Board
