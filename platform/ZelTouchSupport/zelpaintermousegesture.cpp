/*
 * Keeps the points of one delivery to be looked at or taken; the next delivery replaces whatever
 * is left.
 */
#include "ZelTouchSupport/zelpaintermousegesture.h"

#include <utility>

ZelPainterMouseGesture::ZelPainterMouseGesture(QObject *parent)
    : QGesture(parent)
{}

ZelPainterMouseGesture::~ZelPainterMouseGesture() = default;

QVector<ZelXGesturePoint> ZelPainterMouseGesture::genData(bool keep)
{
    // Keeping is cheap, because QVector shares its data until one side changes it.
    return keep ? m_points : std::exchange(m_points, {});
}

void ZelPainterMouseGesture::setPoints(QVector<ZelXGesturePoint> points)
{
    m_points = std::move(points);
}
