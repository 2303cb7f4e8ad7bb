/*
 * Turns ids and colours into fixed-width integers and back, so that streams, hashes and
 * comparisons agree on one form. An item id is a user id and a packed word: the low 48 bits hold
 * the sequence, the next 8 the device code and the top 8 the group id. The stream operators and
 * toByteArray go through these words, so a change to the packing changes each form that is stored
 * or sent.
 */
#include "zelx/zelxtypes.h"

#include "shapekit/sktypes.h"
#include "zelpainterlog.h"

#include <QDataStream>
#include <QDebug>
#include <QHash>
#include <QIODevice>
#include <QStringList>

#include <tuple>

namespace {

const quint64 sequenceMask = 0xFFFFFFFFFFFF;

// Lets a caller write into a fresh stream and returns the bytes. The byte form therefore can't
// drift from the stream form.
template <typename Value>
QByteArray streamForm(const Value &write)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    write(stream);
    return bytes;
}

} // namespace

// The word 0x0203000000000005 gives group 2, device 3 and sequence 5. The narrowing to quint8
// drops the group bits from the device code.
ZelXUuid::ZelXUuid(quint64 userId, quint64 packed)
    : m_userId(userId)
    , m_sequence(packed & sequenceMask)
    , m_groupId(quint8(packed >> 56))
    , m_deviceCode(quint8(packed >> 48))
{}

// A sequence over 48 bits loses its upper part, so 2^48 becomes 0. Uncut, it would run into the
// device code when packed.
ZelXUuid::ZelXUuid(quint64 userId, quint8 groupId, quint8 deviceCode, quint64 sequence)
    : m_userId(userId)
    , m_sequence(sequence & sequenceMask)
    , m_groupId(groupId)
    , m_deviceCode(deviceCode)
{}

ZelXUuid::ZelXUuid(const QString &text)
{
    const QStringList parts = text.split(QLatin1Char('-'));
    // On a wrong number of parts the members keep their zero defaults.
    if (parts.size() != 4) {
        qCInfo(logBoard) << "ZelXUuid::ZelXUuid -- error id" << text;
        return;
    }
    m_userId = parts[0].toULongLong();
    m_sequence = parts[1].toULongLong() & sequenceMask;
    m_groupId = quint8(parts[2].toInt());
    m_deviceCode = quint8(parts[3].toInt());
}

quint64 ZelXUuid::packed() const
{
    // The casts must come before the shifts: a quint8 would be promoted to int, which is too
    // narrow to be shifted by 48 or 56.
    return (m_sequence & sequenceMask) | quint64(m_groupId) << 56 | quint64(m_deviceCode) << 48;
}

QString ZelXUuid::toString() const
{
    return QStringLiteral("%1-%2-%3-%4").arg(m_userId).arg(m_sequence).arg(m_groupId).arg(m_deviceCode);
}

QByteArray ZelXUuid::toByteArray() const
{
    return streamForm([this](QDataStream &stream) { stream << *this; });
}

SKBuffer *ZelXUuid::toSKBuffer() const
{
    const QByteArray bytes = toByteArray();
    return new SKBuffer(bytes.constData(), bytes.size());
}

bool ZelXUuid::operator==(const ZelXUuid &other) const
{
    return m_userId == other.m_userId && m_sequence == other.m_sequence && m_groupId == other.m_groupId &&
           m_deviceCode == other.m_deviceCode;
}

bool ZelXUuid::operator<(const ZelXUuid &other) const
{
    // Sequence comes last, so the ids of one device sort by their counter. This is the same order
    // as user id and then packed word, and StackRank relies on it within a layer.
    return std::tie(m_userId, m_groupId, m_deviceCode, m_sequence) <
           std::tie(other.m_userId, other.m_groupId, other.m_deviceCode, other.m_sequence);
}

QDataStream &operator<<(QDataStream &stream, const ZelXUuid &id)
{
    return stream << id.userId() << id.packed();
}

QDataStream &operator>>(QDataStream &stream, ZelXUuid &id)
{
    quint64 userId = 0;
    quint64 packed = 0;
    stream >> userId >> packed;
    id = ZelXUuid(userId, packed);
    return stream;
}

uint qHash(const ZelXUuid &id, uint seed)
{
    // The two halves use different seeds, because with the same one an id whose two words are
    // equal would always hash to 0.
    return qHash(id.userId(), seed) ^ qHash(id.packed(), ~seed);
}

void ZelCmdActionId::serialize(QDataStream &stream) const
{
    stream << m_userId << m_packed;
}

void ZelCmdActionId::deserialize(QDataStream &stream)
{
    stream >> m_userId >> m_packed;
}

QByteArray ZelCmdActionId::toByteArray() const
{
    return streamForm([this](QDataStream &stream) { serialize(stream); });
}

QString ZelCmdActionId::toString() const
{
    return QString::number(m_userId) + QString::number(m_packed);
}

void ZelXColor::setColor(const QColor &colour)
{
    m_red = quint8(colour.red());
    m_green = quint8(colour.green());
    m_blue = quint8(colour.blue());
    m_alpha = quint8(colour.alpha());
}

quint32 ZelXColor::toWord() const
{
    // Red 0x11, green 0x22, blue 0x33 and alpha 0x44 give 0x44332211. Alpha is widened to unsigned
    // first, since shifting it by 24 as an int could reach the sign bit.
    return quint32(m_red) | quint32(m_green) << 8 | quint32(m_blue) << 16 | quint32(m_alpha) << 24;
}

ZelXColor ZelXColor::fromWord(quint32 word)
{
    ZelXColor colour;
    // Each cast keeps the lowest byte, so the shifts need no masks.
    colour.m_red = quint8(word);
    colour.m_green = quint8(word >> 8);
    colour.m_blue = quint8(word >> 16);
    colour.m_alpha = quint8(word >> 24);
    return colour;
}

QDataStream &operator<<(QDataStream &stream, const ZelXColor &colour)
{
    return stream << colour.toWord();
}

QDataStream &operator>>(QDataStream &stream, ZelXColor &colour)
{
    quint32 word = 0;
    stream >> word;
    colour = ZelXColor::fromWord(word);
    return stream;
}
