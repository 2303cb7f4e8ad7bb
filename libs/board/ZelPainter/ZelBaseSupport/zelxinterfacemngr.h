#pragma once

#include "ZelPainterBaseInterface/zelinterfacemngr.h"

#include <QByteArray>
#include <QList>
#include <QString>

class XBoardChannel;

namespace ZelPainterBase {
class ZelGraphicsViewBase;
} // namespace ZelPainterBase

/**
 * The services that an X board has without those of a host, and the way of its records to the class. Offline they come
 * back to the board, every 200 ms, as if the class had returned them; so undo works there, too.
 * The board makes it and owns it. A host derives from it to replace single services. GUI thread only.
 */
class ZELPAINTER_EXPORT ZelXInterfaceMngr : public ZelPainterBase::ZelInterfaceMngr
{
    Q_OBJECT

public:
    /** Hears the view's sendData from now on. */
    explicit ZelXInterfaceMngr(QPointer<ZelPainterBase::ZelGraphicsViewBase> view);
    ~ZelXInterfaceMngr() override;

    ZelPainterBase::ZelMenuMngr *createMenuMngr() override;
    ZelPainterBase::ZelWebProxy *createWebProxy() override;
    ZelPainterBase::ZelMix *createMixMngr() override;
    ZelPainterBase::ZelStrokeAccelerate *createStrokeAccelerate() override;
    ZelPainterBase::ZelBoardAudioPlayer *createBoardAudioPlayer() override;

    /** Only records of this path leave the board. */
    void setPath(const QString &path);
    /**
     * Forgets what waits to come back to the board. Confirm what is under way there by ZelGraphicsScene::confirmSent,
     * and register the board anew.
     */
    void setIsOnline(bool online);
    bool isOnline() const { return m_isOnline; }

protected:
    void timerEvent(QTimerEvent *event) override;

private slots:
    void onSendData(const QString &path, const QByteArray &record);
    void onSendClearAll(const QString &path);

private:
    void updateLocalTimer();
    void deliverCache();

    const QPointer<ZelPainterBase::ZelGraphicsViewBase> m_view;
    QString m_path;
    bool m_isOnline = true;
    XBoardChannel *const m_channel;
    int m_timerId = 0;
    QList<QByteArray> m_cache;
};
