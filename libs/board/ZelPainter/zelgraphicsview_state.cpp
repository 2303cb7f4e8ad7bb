/*
 * Covers the view's undo, layer, message, classroom and item state. Two methods touch members: one
 * stores the clonable flag and one hands out the progress bar pointer. The other queries answer
 * with constants: nothing changed, no text being edited, no items, and items movable. The
 * remaining slots and setters have empty bodies, so no query here reflects an earlier call to
 * them.
 */
#include "zelgraphicsview.h"

void ZelGraphicsView::slotUndo() {}
void ZelGraphicsView::slotRedo() {}
void ZelGraphicsView::undoInLastFocusPainter() {}
void ZelGraphicsView::redoInLastFocusPainter() {}
void ZelGraphicsView::slotGrabImage() {}
void ZelGraphicsView::slotLayerUp() {}
void ZelGraphicsView::slotLayerDown() {}
void ZelGraphicsView::slotLayerTop() {}
void ZelGraphicsView::slotLayerBottom() {}
void ZelGraphicsView::onUpdateView() {}
void ZelGraphicsView::showMessage(QString) {}
void ZelGraphicsView::showBlackBoardMessageTypeTips(uchar) {}
void ZelGraphicsView::createProgressBar() {}

QProgressBar *ZelGraphicsView::getProgressBar()
{
    // createProgressBar assigns nothing to this member, so a caller should check the pointer for
    // null before using it.
    return m_progressBar;
}

void ZelGraphicsView::setProgressBarPos() {}

bool ZelGraphicsView::isContentChanged()
{
    return false;
}

bool ZelGraphicsView::isDataModifiedNotice()
{
    return false;
}

void ZelGraphicsView::setDataModifiedNotice(bool) {}

bool ZelGraphicsView::hasPixmapItem()
{
    return false;
}

void ZelGraphicsView::setInClassroom(bool) {}

bool ZelGraphicsView::isEditingText()
{
    return false;
}

void ZelGraphicsView::setClassroomInfo(const QMap<QString, QVariant> &) {}
void ZelGraphicsView::setClassroomInfo(const QString &, const QMap<QString, QVariant> &) {}
void ZelGraphicsView::clearWidget() {}

bool ZelGraphicsView::isItemMovable() const
{
    return true;
}

void ZelGraphicsView::setItemMovable(bool) {}

int ZelGraphicsView::getItemCount() const
{
    return 0;
}

void ZelGraphicsView::setClonable(bool on)
{
    // Only the flag changes; items already on the board are not visited.
    m_isClonable = on;
}

void ZelGraphicsView::finishDraw(const QString &) {}
void ZelGraphicsView::updateConfigFromServer() {}
