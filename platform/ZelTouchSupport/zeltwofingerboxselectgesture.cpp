/*
 * Keeps the two corners of a box selection, which are replaced together so that they stay a
 * matching pair.
 */
#include "ZelTouchSupport/zeltwofingerboxselectgesture.h"

ZelTwoFingerBoxSelectGesture::ZelTwoFingerBoxSelectGesture(QObject *parent)
    : QGesture(parent)
{}

ZelTwoFingerBoxSelectGesture::~ZelTwoFingerBoxSelectGesture() = default;

void ZelTwoFingerBoxSelectGesture::setGlobalPoints(QPoint first, QPoint second)
{
    m_point1 = first;
    m_point2 = second;
}
