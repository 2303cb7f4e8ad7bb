#pragma once

#include "zelpainterglobal.h"

#include <QObject>

class ZelGraphicsView;
class ZelXUuid;

/** Is told where remote users change something, but shows no names yet. Made and deleted by the view. */
class ZELPAINTER_EXPORT UserLabelMgr : public QObject
{
    Q_OBJECT

public:
    explicit UserLabelMgr(ZelGraphicsView *view, QObject *parent = nullptr);

    void showUserLabel(quint64 userId, ZelXUuid key, double sceneX, double sceneY);
    void hideItemLabel(ZelXUuid key);
    void hideVisibleLabels();
    void clearUserLabels();
    void stopTimer();
    void stopReceiving();

signals:
    void updateView();
};
