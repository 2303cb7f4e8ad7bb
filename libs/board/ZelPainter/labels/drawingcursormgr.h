#pragma once

#include "zelpainterglobal.h"

#include <QMap>
#include <QObject>
#include <QSize>

class DrawingLabel;
class IdleHider;
class ZelGraphicsView;

/**
 * Shows the pen or eraser of each remote user while he draws, and takes it away a second later. Items and the eraser
 * command report to it. Made and deleted by the view.
 */
class ZELPAINTER_EXPORT DrawingCursorMgr : public QObject
{
    Q_OBJECT

public:
    explicit DrawingCursorMgr(ZelGraphicsView *view, QObject *parent = nullptr);

    bool showCursor(quint64 userId, double sceneX, double sceneY);
    void hideCursor(quint64 userId);
    /** What the next showCursor shows. */
    void setEraserMode(bool isEraser, const QSize &size);
    void hideAllCursors();
    void clearCursors();
    void stopTimer();
    /** From now on cursors only go by themselves. */
    void stopReceiving();

public slots:
    void onPersonLeave(qulonglong userId);

private:
    ZelGraphicsView *m_view;
    QMap<quint64, DrawingLabel *> m_cursors;
    IdleHider *m_idle;
    bool m_isReceiving = true;
    bool m_isEraser = false;
    QSize m_eraserSize;
};
