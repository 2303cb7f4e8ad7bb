/*
 * Registers an event type for the question and stores what is asked.
 */
#include "ZelTouchSupport/zelgestureprepareevent.h"

// Set during static initialisation, so static objects of other files must not rely on it.
const QEvent::Type ZelGesturePrepare = QEvent::Type(QEvent::registerEventType());

ZelGesturePrepareEvent::ZelGesturePrepareEvent(int gestureType, QPointF startPoint)
    : QEvent(ZelGesturePrepare)
    , m_gestureType(gestureType)
    , m_startPoint(startPoint)
{}

ZelGesturePrepareEvent::~ZelGesturePrepareEvent() = default;
