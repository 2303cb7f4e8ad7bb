// Homework marks and pictures, audio and video cards. There are no cards on the board yet.

#include "zelgraphicsview.h"

#include "ZelBaseSupport/thememessagebox.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/zelutils.h"
#include "imagehandler.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxavmgr.h"

void ZelGraphicsView::addAVShape(ZelXShape *) {}
void ZelGraphicsView::removeAVShape(ZelXShape *) {}
void ZelGraphicsView::clearAllAVItems() {}
void ZelGraphicsView::playAV(const QPointF &) {}
void ZelGraphicsView::insertAudioAndVideo(QList<AudioAndVideoCloudInfo>) {}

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
    // GradeNone stands for two cases: no tool is set, or the current tool has no homework form and
    // the conversion gives null.
    const BoardToolBase *tool = getBoardToolNew();
    const BoardToolHomework *stamp = tool ? tool->toBoardToolTask() : nullptr;
    return stamp ? stamp->getTaskType() : GradeNone;
}

int ZelGraphicsView::getCountPixmapTask()
{
    const ZelGraphicsScene *scene = getScene();
    // Without a scene the count is 0, the same as for a board without such pictures.
    return scene ? scene->getCountPixmapTask() : 0;
}

// Only shows the box. Comparing the count with the limit and refusing the picture is left to the
// caller.
void ZelGraphicsView::warningPixmapTask()
{
    const ZelGraphicsScene *scene = getScene();
    // Both choices must have the same signature, because one pointer holds either of them.
    const auto show = isInClassroom() ? &ThemeMessageBox<0>::information : &ThemeMessageBox<1>::information;
    // Without a scene the box gets no parent. The limit fills the placeholder of the translated
    // text.
    show(scene ? scene->getParentWidget() : nullptr, ZelUtils::getMessageBoxTitle(QMessageBox::Information),
         qtTrId("ID_HomeworkImagePreview_NumberCanNotExceedMaximum").arg(ImageHandler::MostHomeworkPictures),
         ZelMessageBox::Ok, ZelMessageBox::NoButton);
}
