/*
 * Holds the hooks for drawing acceleration and for media cards, which have empty bodies, and the
 * homework queries. Only the query for the current grade looks at state, namely the view's current
 * tool; the other two answer false.
 */
#include "zelgraphicsview.h"

#include "ZelPainterBase/boardtools.h"

// No panel draws strokes itself yet, and there are no media cards or homework marks on the board.

void ZelGraphicsView::accelerateCurve(signed char) {}
void ZelGraphicsView::accelerateCurveMiscStatus(bool, bool) {}
void ZelGraphicsView::applyHiteVisionSDKAccelerate(const QPointF &, int, const QColor &) {}
void ZelGraphicsView::revertHiteVisionSDKAccelerate() {}

void ZelGraphicsView::addAVShape(ZelXShape *) {}
void ZelGraphicsView::removeAVShape(ZelXShape *) {}
void ZelGraphicsView::clearAllAVItems() {}
void ZelGraphicsView::playAV(const QPointF &) {}

bool ZelGraphicsView::checkExceedTaskCount(const QList<ZelXShape *> &)
{
    return false;
}

bool ZelGraphicsView::canDeleteHomeworkGradeIcon() const
{
    return false;
}

HomeworkGrade ZelGraphicsView::getCurrentTastType()
{
    // The tool is borrowed from the view and only read here. A null tool and one that is no
    // homework tool both end in GradeNone.
    const BoardToolBase *tool = getBoardToolNew();
    const BoardToolHomework *stamp = tool ? tool->toBoardToolTask() : nullptr;
    return stamp ? stamp->getTaskType() : GradeNone;
}
