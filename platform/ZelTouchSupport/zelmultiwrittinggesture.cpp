/*
 * Holds the points of one delivery; the next one replaces them, and reading leaves them in place.
 */
#include "ZelTouchSupport/zelmultiwrittinggesture.h"

#include <utility>

ZelMultiWrittingGesture::ZelMultiWrittingGesture(QObject *parent)
    : QGesture(parent)
{}

ZelMultiWrittingGesture::~ZelMultiWrittingGesture() = default;

void ZelMultiWrittingGesture::setPoints(QVector<ZelXGesturePoint> points)
{
    m_points = std::move(points);
}
