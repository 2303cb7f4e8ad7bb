#pragma once

#include "zelgraphicsview.h"

#include <QList>

class QMouseEvent;

/**
 * The board widget that a host embeds: a classic view with the operations that the host calls from outside, such as
 * naming the board, the drawing authority and the autosave. Documents, pictures and paging stand in sources of their
 * own.
 */
class ZELPAINTER_EXPORT ZelPainter : public ZelGraphicsView
{
    Q_OBJECT

public:
    ZelPainter(QWidget *parent, double pageWidth, double pageHeight, int pageCount, BoardResizeMode mode,
               bool pinScrollBars, unsigned char deviceCode);
    ~ZelPainter() override;

    /** Names the board and starts it. Once, right after construction. */
    void initName(QString name, BoardType type, bool loadRemote) override;
    QString getName() override;
    int getBoardType() const;
    void setSceneName(const QString &name) override;
    void setIsOnline(bool online) override;
    bool isOnline() override;
    void setIsSupportUnlock(bool on) override;
    bool isDataChanged() override;
    void setIsDataChanged(bool on) override;
    void setCanScroll(bool on) override;
    PaintParam *getPaintParam() override;
    void setCustomStyleSheet(QString sheet) override;
    void stopRecvData() override;
    bool canClose() override;
    void setStopSaveWbf(bool on) override { m_isSaveStopped = on; }
    void setIsShowModal(bool on) override { m_isShowModal = on; }
    /** What a tool bar shows: while the pen's button holds the view tool, the tool that comes back. */
    BoardToolBase *getBoardToolNewSelected() override;
    void disableTabletPenRightButton() override;
    /** Replays events that the host kept. They stay the caller's. */
    void processStoredMouseEvent(const QList<QMouseEvent *> &events);
    int regMoleCallback();
    int unRegMoleCallback() override;
    void setUsingOneCacheFolder() {}

public slots:
    void clearRequested() override;
    void onWbfPathChanged() {}
    void setPainterEnable(bool value) override;
    bool isPainterEnable();
    void autosaveWbf(bool async = true) override;
    void loadAutosavedWbf() override;
    void delayLoadAutosaveWbf();
    void stopGrabImage() override;

protected:
    void timerEvent(QTimerEvent *event) override;
    void leaveEvent(QEvent *event) override;

private:
    void onButtonMotionPressed();
    void onButtonMotionReleased();

    int m_autosaveTimerId = 0;
    bool m_isSaveStopped = false;
    bool m_isShowModal = false;
};
