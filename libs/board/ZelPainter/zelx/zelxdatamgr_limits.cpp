/*
 * Decides whether the board can take more: it weighs the saved pixels of the pictures against a
 * limit set by the board type, and counts audio, video and homework items against limits of their
 * own. isImageOverSize answers for the pixels alone, while checkItemExceed judges one new item
 * through findExceeded and shows the warning that it picks. Nothing is cached: each check walks
 * the scene's items again, so the answer holds only until the board changes.
 */
#include "zelx/zelxdatamgr.h"

#include "ZelPainterBase/painttypes.h"
#include "imagehandler.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxavmgr.h"
#include "zelx/zelxpixmap.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

const double classroomPixelLimit = 60000000;

int countOfType(const ZelGraphicsScene *scene, int type)
{
    const QList<ZelXShape *> shapes = scene->getAllShapes();
    return int(std::count_if(shapes.begin(), shapes.end(),
                             [type](const ZelXShape *shape) { return shape->getType() == type; }));
}

} // namespace

/** Infinite where pictures have no limit. */
double ZelXDataMgr::pixelLimit() const
{
    switch (m_scene ? m_scene->getBoardType() : 0) {
    case BoardClassroom:
        return classroomPixelLimit;
    case BoardSmall:
        // Without a view the limit is 0, so a picture with any pixels counts as too much.
        return m_view ? double(m_view->getSmallBlackBoardPixmapPixelLimite()) : 0;
    default:
        return std::numeric_limits<double>::infinity();
    }
}

/** Asks every item on the board. */
double ZelXDataMgr::countPixels(unsigned int sizeMode) const
{
    double total = 0;
    const auto add = [&total, sizeMode](const ZelXPixmap *picture) {
        if (picture)
            total += picture->getSavedPixelCount(sizeMode);
    };
    for (const ZelXShape *shape : m_scene->getAllShapes())
        add(dynamic_cast<const ZelXPixmap *>(shape));
    // The background takes part in the sum too; add() skips it when there is none.
    add(m_scene->getSkin());
    return total;
}

bool ZelXDataMgr::isImageOverSize(double newPixels, unsigned int sizeMode)
{
    const double limit = pixelLimit();
    // Spares the walk over all items where no sum could be too large.
    if (std::isinf(limit))
        return false;
    const double total = newPixels + countPixels(sizeMode);
    // Reaching the limit exactly is still fine: in a classroom 45000000 on the board and 15000000
    // new ones pass, one more does not.
    if (total <= limit)
        return false;
    qCInfo(logDocuments) << "boardType: " << m_scene->getBoardType() << "newImageBytes: " << qint64(newPixels)
                         << "totalPixelSize: " << qint64(total);
    return true;
}

/**
 * Why the board can't take the item, or 0. The pixels are those of all pictures, with this one. Without a warning of
 * its own the code tells which one is due.
 */
int ZelXDataMgr::findExceeded(const ZelXShape *shape, double pixels, Warning &warning) const
{
    const auto refuse = [&warning](Warning reason) {
        warning = reason;
        return TooManyItems;
    };
    const int type = shape->getType();
    const auto *picture = dynamic_cast<const ZelXPixmap *>(shape);
    // Leaves the warning null, so the caller gets only the code TooManyPixels and no message is
    // shown from here.
    if (picture && pixels > pixelLimit()) {
        qCWarning(logDocuments) << "Images exceed the maximum limit. Please delete some firstly.";
        return TooManyPixels;
    }
    // Counts what the scene holds already, so a count equal to the limit leaves no room for
    // another.
    if (type == ShapeAudio && countOfType(m_scene, ShapeAudio) >= ZelXAVMgr::AudioLimit)
        return refuse(&ZelPainterBase::ZelPainter::warningAudio);
    if (type == ShapeVideo && countOfType(m_scene, ShapeVideo) >= ZelXAVMgr::VideoLimit)
        return refuse(&ZelPainterBase::ZelPainter::warningVedio);
    // The limits above hold on every board, those below only for homework.
    if (!m_scene->isHomework())
        return 0;

    const int kind = picture ? int(picture->getPixmapKind()) : -1;
    if (kind == ZelXPixmap::KindPicture && m_scene->getCountPixmapTask() >= ImageHandler::MostHomeworkPictures)
        return refuse(&ZelPainterBase::ZelPainter::warningPixmapTask);
    if (m_scene->hasAllMarks(type == ShapeGradeSticker ? GradeGood : HomeworkGrade(kind)))
        return refuse(&ZelPainterBase::ZelPainter::warningTaskGrade);
    return 0;
}

bool ZelXDataMgr::checkItemExceed(ZelXShape *shape, int &code, ZelGraphicsView *view)
{
    const auto *picture = dynamic_cast<const ZelXPixmap *>(shape);
    Warning warning = nullptr;
    const int exceeded = findExceeded(shape, picture ? picture->getSavedPixelCount(0) + countPixels(0) : 0, warning);
    if (exceeded == 0)
        return true;
    // Written only on refusal; an accepted item leaves the caller's value as it was.
    code = exceeded;
    if (warning)
        (view->*warning)();
    return false;
}
