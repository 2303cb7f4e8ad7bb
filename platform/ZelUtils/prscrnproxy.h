#pragma once

#include <QObject>
#include <QPixmap>
#include <QPointer>

class ScreenCutWindow;

/**
 * Lets the user cut a piece out of the screen. The picture of the screen lies in a window above everything: a drag
 * takes a piece, Escape and the right button cancel.
 */
class PrScrnProxy : public QObject
{
    Q_OBJECT

public:
    static PrScrnProxy *instance();
    ~PrScrnProxy() override;

    /**
     * The slot takes a QPixmap and is called exactly once, after this has returned. A null picture means that the user
     * cancelled. A start while another one runs cancels that one.
     */
    void start(QSize max, bool tablet, bool showModal, QObject *receiver, const char *slot, bool hasHideButton);
    void cancelCapture();

    /** To be cut instead of the real screen, until a null one is set. */
    void setScreenPicture(const QPixmap &picture) { m_screenPicture = picture; }

private:
    PrScrnProxy() = default;

    void finish(const QPixmap &piece);

    QPixmap m_screenPicture;
    QPointer<ScreenCutWindow> m_window;
    QPointer<QObject> m_receiver;
    QByteArray m_slot;
};
