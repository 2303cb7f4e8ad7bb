/*
 * Keeps a label for each remote user who draws. showCursor finds or makes it through widgetFor,
 * gives it the shape last set by setEraserMode, moves it to the scene point and hands it to the
 * IdleHider, which hides it when no news follows. Hidden labels stay in the map and may pass to
 * another user.
 */
#include "labels/drawingcursormgr.h"

#include "LinkEngine/model.h"
#include "labels/drawinglabel.h"
#include "labels/idlehider.h"
#include "labels/userlabelmgr.h"
#include "zelgraphicsview.h"

namespace {
constexpr int IdleTime = 1000;
}

DrawingCursorMgr::DrawingCursorMgr(ZelGraphicsView *view, QObject *parent)
    : QObject(parent)
    , m_view(view)
    , m_idle(new IdleHider(IdleTime, IdleTime, this))
{
    // Departures are followed only if the model exists when this object is made.
    if (const QPointer<Model> model = Model::getInstance())
        connect(model, &Model::onlineStateChanged, this, &DrawingCursorMgr::onPersonLeave);
}

bool DrawingCursorMgr::showCursor(quint64 userId, double sceneX, double sceneY)
{
    if (!m_view->isShowDrawingCursor())
        return false;
    DrawingLabel *cursor = widgetFor(userId, m_cursors, [this] {
        auto *added = new DrawingLabel(m_view);
        // Above the board, below names and all that lies on it.
        added->lower();
        // Has to come second: lowered last, the viewport ends up beneath the new label instead of
        // covering it.
        m_view->viewport()->lower();
        return added;
    });
    // Null when 48 labels exist and none of them is hidden.
    if (!cursor)
        return false;
    // Set each time, because a reused label may still have the shape of another user.
    cursor->setEraser(m_isEraser, m_eraserSize);
    cursor->move(UserLabelMgr::viewPoint(*m_view, sceneX, sceneY));
    m_idle->show(cursor);
    return true;
}

void DrawingCursorMgr::hideCursor(quint64 userId)
{
    DrawingLabel *cursor = m_cursors.value(userId);
    // After stopReceiving this does nothing, while the timer and hideAllCursors still hide labels.
    if (cursor && m_isReceiving)
        m_idle->hide(cursor);
}

void DrawingCursorMgr::setEraserMode(bool isEraser, const QSize &size)
{
    m_isEraser = isEraser;
    m_eraserSize = size;
}

void DrawingCursorMgr::hideAllCursors()
{
    // Not final: the next showCursor starts the timer again.
    stopTimer();
    for (DrawingLabel *cursor : qAsConst(m_cursors))
        m_idle->hide(cursor);
}

void DrawingCursorMgr::clearCursors()
{
    hideAllCursors();
    // Deletion waits for the event loop, but the map is emptied at once, so no later call finds a
    // dying label.
    for (DrawingLabel *cursor : qAsConst(m_cursors))
        cursor->deleteLater();
    m_cursors.clear();
}

void DrawingCursorMgr::stopTimer()
{
    m_idle->stop();
}

void DrawingCursorMgr::stopReceiving()
{
    m_isReceiving = false;
}

void DrawingCursorMgr::onPersonLeave(qulonglong userId)
{
    const QPointer<Model> model = Model::getInstance();
    // The signal tells of a change of state, so someone who has just come online is left alone.
    if (model && !model->isOnline(userId))
        hideCursor(userId);
}
