#pragma once

#include <QObject>

/** How far a background removal is. The manager, its parent, shares it with the veil over the picture. */
class ImageMattingPrivate : public QObject
{
    Q_OBJECT

public:
    enum State : int {
        Idle = 0,
        /** The veil lies over the picture. */
        Running = 1,
        /** In its place there is a tip for a moment. */
        Failed = 3
    };

    explicit ImageMattingPrivate(QObject *parent)
        : QObject(parent)
    {}

    State getState() const { return m_state; }
    void setState(State state) { m_state = state; }
    /** The server has answered while the percentage was still on its first steps. */
    bool isResultArrived() const { return m_isResultArrived; }
    void setResultArrived(bool on) { m_isResultArrived = on; }

private:
    State m_state = Idle;
    bool m_isResultArrived = false;
};
