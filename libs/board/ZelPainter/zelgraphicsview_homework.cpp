// Homework marks and pictures, audio and video cards. There are no cards on the board yet.

#include "zelgraphicsview.h"

#include "ZelBaseSupport/thememessagebox.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/zelutils.h"
#include "imagehandler.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxavmgr.h"
#include "zelx/zelxpixmap.h"

#include <algorithm>

namespace {

// Two kinds of shape count as marks: grade stickers, recognised by type, and pixmaps that report
// themselves as marks. For other classes the cast gives null, so isMark() is not called on them.
bool isMark(const ZelXShape *shape)
{
    const auto *picture = dynamic_cast<const ZelXPixmap *>(shape);
    return shape->getType() == ShapeGradeSticker || (picture && picture->isMark());
}

} // namespace

void ZelGraphicsView::addAVShape(ZelXShape *) {}
void ZelGraphicsView::removeAVShape(ZelXShape *) {}
void ZelGraphicsView::clearAllAVItems() {}
void ZelGraphicsView::playAV(const QPointF &) {}
void ZelGraphicsView::insertAudioAndVideo(QList<AudioAndVideoCloudInfo>) {}

// Returns true if adding these shapes would pass a limit. The warning has already been shown by
// then, so the caller only has to stop. Without a scene it returns false.
bool ZelGraphicsView::checkExceedTaskCount(const QList<ZelXShape *> &shapes)
{
    const ZelGraphicsScene *scene = getScene();
    if (!scene)
        return false;
    int pictures = 0;
    QMap<HomeworkGrade, int> marks;
    for (ZelXShape *shape : shapes) {
        // Shapes that are locked or can't be copied use up no allowance.
        if (shape->isLockAll() || !shape->canCopy())
            continue;
        // A sticker counts as GradeGood. Any pixmap kind other than KindPicture is cast straight
        // to HomeworkGrade, so the values of the two enums must stay aligned.
        if (shape->getType() == ShapeGradeSticker)
            ++marks[GradeGood];
        else if (const auto *picture = dynamic_cast<const ZelXPixmap *>(shape))
            ++(picture->getPixmapKind() == ZelXPixmap::KindPicture ? pictures
                                                                   : marks[HomeworkGrade(picture->getPixmapKind())]);
    }
    // A board one picture short of the limit accepts one more but refuses two. The pictures > 0
    // test lets a set of marks alone through even when the board is full.
    if (scene->isHomework() && pictures > 0 && pictures + getCountPixmapTask() > ImageHandler::MostHomeworkPictures) {
        warningPixmapTask();
        return true;
    }
    // Each grade is checked against its own room, and the first one that doesn't fit ends the
    // loop, so at most one warning appears.
    for (auto mark = marks.cbegin(); mark != marks.cend(); ++mark) {
        if (!scene->hasRoomForMarks(mark.key(), mark.value())) {
            warningTaskGrade();
            return true;
        }
    }
    return false;
}

void ZelGraphicsView::setCanDeleteHomeworkGradeIcon(bool on)
{
    m_canDeleteHomeworkGradeIcon = on;
    if (on || !m_sceneCtl)
        return;
    // Turning the permission off drops the whole selection if it holds even one mark, so a mark
    // selected earlier doesn't stay selected.
    const QList<ZelXShape *> selected = m_sceneCtl->getSelectedData();
    if (std::any_of(selected.begin(), selected.end(), isMark))
        m_sceneCtl->setSelectedData({}, true);
}

void ZelGraphicsView::getHomeworkGrade(int &good, int &bad, int &right, int &wrong)
{
    // Zeroed first so the caller gets defined counts even without a scene.
    good = bad = right = wrong = 0;
    if (const ZelGraphicsScene *scene = getScene())
        scene->getHomeworkGrade(good, bad, right, wrong);
}

// GradeNone covers both no current tool and a tool that isn't a homework stamp.
HomeworkGrade ZelGraphicsView::getCurrentTastType()
{
    const BoardToolBase *tool = getBoardToolNew();
    const BoardToolHomework *stamp = tool ? tool->toBoardToolTask() : nullptr;
    return stamp ? stamp->getTaskType() : GradeNone;
}

int ZelGraphicsView::getCountPixmapTask()
{
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->getCountPixmapTask() : 0;
}

void ZelGraphicsView::showHomeworkWarning(const QString &text)
{
    const ZelGraphicsScene *scene = getScene();
    // The two template instantiations are separate functions with the same signature, so one
    // pointer can hold either.
    const auto show = isInClassroom() ? &ThemeMessageBox<0>::information : &ThemeMessageBox<1>::information;
    show(scene ? scene->getParentWidget() : nullptr, ZelUtils::getMessageBoxTitle(QMessageBox::Information), text,
         ZelMessageBox::Ok, ZelMessageBox::NoButton);
}

void ZelGraphicsView::warningPixmapTask()
{
    // The text takes its number from the constant checkExceedTaskCount tests, so the two can't
    // drift apart.
    showHomeworkWarning(
        qtTrId("ID_HomeworkImagePreview_NumberCanNotExceedMaximum").arg(ImageHandler::MostHomeworkPictures));
}

void ZelGraphicsView::warningTaskGrade()
{
    showHomeworkWarning(qtTrId("ID_HomeworkImagePreview_InsertMaximumLimit"));
}
