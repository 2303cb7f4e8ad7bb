#pragma once

#include "zelpainterglobal.h"

#include <QObject>

class QSize;
class ZelGraphicsView;

/** Is told where remote users draw and erase, but shows no cursors yet. Made and deleted by the view. */
class ZELPAINTER_EXPORT DrawingCursorMgr : public QObject
{
    Q_OBJECT

public:
    explicit DrawingCursorMgr(ZelGraphicsView *view, QObject *parent = nullptr);

    bool showCursor(quint64 userId, double sceneX, double sceneY);
    void hideCursor(quint64 userId);
    void setEraserMode(bool isEraser, const QSize &size);
    void hideAllCursors();
    void clearCursors();
    void stopTimer();
    void stopReceiving();
};
