#include "ZelBaseSupport/drawingcursormgr.h"

DrawingCursorMgr::DrawingCursorMgr(ZelGraphicsView *, QObject *parent)
    : QObject(parent)
{}

bool DrawingCursorMgr::showCursor(quint64, double, double)
{
    return true;
}

void DrawingCursorMgr::hideCursor(quint64) {}
void DrawingCursorMgr::setEraserMode(bool, const QSize &) {}
void DrawingCursorMgr::hideAllCursors() {}
void DrawingCursorMgr::clearCursors() {}
void DrawingCursorMgr::stopTimer() {}
void DrawingCursorMgr::stopReceiving() {}
