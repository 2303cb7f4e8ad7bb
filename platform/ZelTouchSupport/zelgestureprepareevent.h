#pragma once

#include <QEvent>
#include <QPointF>

extern const QEvent::Type ZelGesturePrepare;

/**
 * Asks a widget whether a gesture may start at a point. The widget answers with setAccepted; a refused contact sends
 * no points until it is lifted.
 */
class ZelGesturePrepareEvent : public QEvent
{
public:
    ZelGesturePrepareEvent(int gestureType, QPointF startPoint);
    ~ZelGesturePrepareEvent() override;

    int gestureType() const { return m_gestureType; }
    QPointF startPoint() const { return m_startPoint; } // global

    void setAcceptIfNotNormalDraw(bool on) { m_acceptIfNotNormalDraw = on; }
    bool acceptIfNotNormalDraw() const { return m_acceptIfNotNormalDraw; }
    void setSingleScrollDisabled(bool on) { m_singleScrollDisabled = on; }
    bool singleScrollDisabled() const { return m_singleScrollDisabled; }
    /** A stylus then behaves like a mouse: no pressure. */
    void setSimpleForTablet(bool on) { m_simpleForTablet = on; }
    bool simpleForTablet() const { return m_simpleForTablet; }

private:
    int m_gestureType;
    QPointF m_startPoint;
    bool m_acceptIfNotNormalDraw = false;
    bool m_singleScrollDisabled = false;
    bool m_simpleForTablet = false;
};
