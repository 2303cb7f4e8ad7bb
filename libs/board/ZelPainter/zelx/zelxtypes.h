#pragma once

#include "zelpainterglobal.h"

#include <QByteArray>
#include <QColor>
#include <QMetaType>
#include <QPointF>
#include <QString>
#include <QVector>

#include <utility>

class QDataStream;
struct SKBuffer;

/**
 * Identifies one item on every board of a class. The stream form packs sequence, device code and group id into one
 * 64-bit word behind the user id, 16 bytes in all.
 */
class ZELPAINTER_EXPORT ZelXUuid
{
public:
    ZelXUuid() = default;
    /** From the two words of the stream form. */
    ZelXUuid(quint64 userId, quint64 packed);
    ZelXUuid(quint64 userId, quint8 groupId, quint8 deviceCode, quint64 sequence);
    /** From the text that toString gives; anything else makes the zero id. */
    explicit ZelXUuid(const QString &text);

    quint64 userId() const { return m_userId; }
    quint64 sequence() const { return m_sequence; }
    quint8 groupId() const { return m_groupId; }
    quint8 deviceCode() const { return m_deviceCode; }
    quint64 packed() const;

    QString toString() const;
    QByteArray toByteArray() const;
    /** The stream form for the shape kit. The caller owns it. */
    SKBuffer *toSKBuffer() const;

    bool operator==(const ZelXUuid &other) const;
    bool operator!=(const ZelXUuid &other) const { return !(*this == other); }
    bool operator<(const ZelXUuid &other) const;

private:
    quint64 m_userId = 0;
    quint64 m_sequence = 0;
    quint8 m_groupId = 0;
    quint8 m_deviceCode = 0;
};

ZELPAINTER_EXPORT QDataStream &operator<<(QDataStream &stream, const ZelXUuid &id);
ZELPAINTER_EXPORT QDataStream &operator>>(QDataStream &stream, ZelXUuid &id);
ZELPAINTER_EXPORT uint qHash(const ZelXUuid &id, uint seed = 0);

/** Layer and id. Items lie on each other in the order of their ranks, on every board. */
using StackRank = std::pair<int, ZelXUuid>;

/** Identifies one command: who made it, and its packed counter value. */
class ZELPAINTER_EXPORT ZelCmdActionId
{
public:
    ZelCmdActionId() = default;
    ZelCmdActionId(quint64 userId, quint64 packed)
        : m_userId(userId)
        , m_packed(packed)
    {}

    quint64 userId() const { return m_userId; }
    quint64 packed() const { return m_packed; }

    void serialize(QDataStream &stream) const;
    void deserialize(QDataStream &stream);
    QByteArray toByteArray() const;
    /** Both numbers run together: the key of the command in every map. */
    QString toString() const;

private:
    quint64 m_userId = 0;
    quint64 m_packed = 0;
};

/** A colour as records carry it: four bytes, red in the lowest of the 32-bit word. */
class ZELPAINTER_EXPORT ZelXColor
{
public:
    ZelXColor() = default;
    ZelXColor(const QColor &colour) { setColor(colour); }

    void setColor(const QColor &colour);
    QColor toQColor() const { return QColor(m_red, m_green, m_blue, m_alpha); }

    quint32 toWord() const;
    static ZelXColor fromWord(quint32 word);

private:
    quint8 m_red = 0;
    quint8 m_green = 0;
    quint8 m_blue = 0;
    quint8 m_alpha = 0;
};

ZELPAINTER_EXPORT QDataStream &operator<<(QDataStream &stream, const ZelXColor &colour);
ZELPAINTER_EXPORT QDataStream &operator>>(QDataStream &stream, ZelXColor &colour);

/** One input point of a drawing, in scene coordinates. */
class ZelXTabletPoint
{
public:
    ZelXTabletPoint() = default;
    ZelXTabletPoint(const QPointF &point, double pressure = 1.0)
        : m_x(point.x())
        , m_y(point.y())
        , m_pressure(pressure)
    {}

    QPointF pos() const { return QPointF(m_x, m_y); }
    double x() const { return m_x; }
    void setX(double x) { m_x = x; }
    double y() const { return m_y; }
    void setY(double y) { m_y = y; }
    double pressure() const { return m_pressure; }
    void setPressure(double pressure) { m_pressure = pressure; }

private:
    double m_x = 0;
    double m_y = 0;
    double m_pressure = 1.0;
};

Q_DECLARE_METATYPE(ZelXUuid)
Q_DECLARE_TYPEINFO(ZelXTabletPoint, Q_MOVABLE_TYPE);
