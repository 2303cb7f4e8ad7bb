#pragma once

#include <QByteArray>
#include <QDataStream>
#include <QString>
#include <QUuid>

/**
 * Two values that command records and board documents share: a byte block behind its length, and a 16-byte id written
 * as such a block.
 */
namespace Board {

struct _tagBinary
{
    _tagBinary() = default;
    explicit _tagBinary(const QByteArray &content)
        : bytes(content)
    {}

    quint32 length() const { return quint32(bytes.size()); }
    const char *data() const { return bytes.constData(); }
    /** Texts are stored in UTF-8. */
    void setString(const QString &text) { bytes = text.toUtf8(); }

    QByteArray bytes;
};

QString toQString(const _tagBinary &binary);

QDataStream &operator<<(QDataStream &stream, const _tagBinary &binary);
/** Empty when the stream ends before the announced length. */
QDataStream &operator>>(QDataStream &stream, _tagBinary &binary);

struct UUID
{
    UUID() = default;
    /** From 16 bytes in RFC 4122 order. */
    explicit UUID(const QByteArray &rfc4122)
        : id(QUuid::fromRfc4122(rfc4122))
    {}

    QUuid id;
};

QDataStream &operator<<(QDataStream &stream, const UUID &uuid);
/** A block that is no id gives a new random one. */
QDataStream &operator>>(QDataStream &stream, UUID &uuid);

void writeUInt32Field(QDataStream &stream, quint32 value);
void readUInt32Field(QDataStream &stream, quint32 &value);

} // namespace Board
