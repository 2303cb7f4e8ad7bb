#pragma once

#include <QPointF>
#include <QVector>

#include <cstdint>

namespace FormSensing {

/** A rectangle in any direction. */
struct TurnedBox
{
    QPointF middle;
    /** Of length 1, along the longer side. */
    QPointF direction;
    double length = 0;
    double width = 0;
};

/** The white pixels of a picture. */
struct Ink
{
    /** Spread evenly over the ink, not all of it. */
    QVector<QPointF> pixels;
    /** Clockwise on the screen, around all of the ink. */
    QVector<QPointF> hull;

    static Ink read(const uint8_t *bits, uint32_t width, uint32_t height, uint32_t bytesPerLine);
    /** The smallest box around the pixels' middles. */
    TurnedBox smallestBox() const;
};

inline double dot(QPointF a, QPointF b)
{
    return QPointF::dotProduct(a, b);
}

inline double cross(QPointF a, QPointF b)
{
    return a.x() * b.y() - a.y() * b.x();
}

/** A quarter turn. */
inline QPointF across(QPointF direction)
{
    return QPointF(-direction.y(), direction.x());
}

} // namespace FormSensing
