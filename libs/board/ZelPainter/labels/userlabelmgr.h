#pragma once

#include "zelpainterglobal.h"
#include "zelx/zelxtypes.h"

#include <QMap>
#include <QObject>

class IdleHider;
class QGraphicsView;
class UserLabel;
class ZelGraphicsView;

/**
 * Shows the name of each remote user where he changes something, and takes it away a second after the last news.
 * Commands, items and page turns report to it and choose the keys. Made and deleted by the view.
 */
class ZELPAINTER_EXPORT UserLabelMgr : public QObject
{
    Q_OBJECT

public:
    explicit UserLabelMgr(ZelGraphicsView *view, QObject *parent = nullptr);

    /** The tag stands on this point, or as near as it can. Nobody is named whose name is not known. */
    virtual void showUserLabel(quint64 userId, ZelXUuid key, double sceneX, double sceneY);
    virtual void hideItemLabel(ZelXUuid key);
    virtual void hideVisibleLabels();
    void clearUserLabels();
    void stopTimer();
    /** From now on tags stay when their user leaves. */
    void stopReceiving();

    /** Where a point of a record is on the view. One that is far outside stays within what pixels can count. */
    static QPoint viewPoint(const QGraphicsView &view, double sceneX, double sceneY);

signals:
    /** Twice a second while names are shown. */
    void updateView();

public slots:
    void userInfoChanged(qulonglong userId);

private:
    void onUserOnlineStateChanged(quint64 userId);
    UserLabel *labelFor(quint64 userId, const ZelXUuid &key);
    void placeLabel(UserLabel *label, double sceneX, double sceneY);

    ZelGraphicsView *m_view;
    QMap<ZelXUuid, UserLabel *> m_labels;
    IdleHider *m_idle;
    bool m_isReceiving = true;
};
