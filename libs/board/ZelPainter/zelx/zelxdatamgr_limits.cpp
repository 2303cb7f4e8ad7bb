#include "zelx/zelxdatamgr.h"

#include "ZelPainterBase/painttypes.h"
#include "imagehandler.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxavmgr.h"
#include "zelx/zelxpixmap.h"

#include <algorithm>

namespace {

const double classroomPixelLimit = 60000000;
const int tooManyPixels = 1001;
const int tooManyItems = 1004;

int countOfType(const ZelGraphicsScene *scene, int type)
{
    const QList<ZelXShape *> shapes = scene->getAllShapes();
    return int(std::count_if(shapes.begin(), shapes.end(),
                             [type](const ZelXShape *shape) { return shape->getType() == type; }));
}

} // namespace

bool ZelXDataMgr::isImageOverSize(double newPixels, unsigned int sizeMode)
{
    const int boardType = m_scene ? m_scene->getBoardType() : 0;
    if (boardType != BoardClassroom && boardType != BoardSmall)
        return false;
    const double limit = boardType == BoardClassroom ? classroomPixelLimit : m_smallBoardPixelLimit;
    double total = newPixels;
    const auto add = [&total, sizeMode](const ZelXPixmap *picture) {
        if (picture)
            total += picture->getSavedPixelCount(sizeMode);
    };
    for (const ZelXShape *shape : m_scene->getAllShapes())
        add(dynamic_cast<const ZelXPixmap *>(shape));
    add(m_scene->getSkin());
    if (total <= limit)
        return false;
    qCInfo(logDocuments) << "boardType: " << boardType << "newImageBytes: " << qint64(newPixels)
                         << "totalPixelSize: " << qint64(total);
    return true;
}

bool ZelXDataMgr::checkItemExceed(ZelXShape *shape, int &code, ZelGraphicsView *view)
{
    using Warning = void (ZelPainterBase::ZelPainter::*)();
    const auto refuse = [&code, view](Warning warning) {
        (view->*warning)();
        code = tooManyItems;
        return false;
    };
    ZelGraphicsScene *scene = view->getScene();
    const int type = shape->getType();
    const auto *picture = dynamic_cast<const ZelXPixmap *>(shape);
    if (picture && isImageOverSize(picture->getSavedPixelCount(0), 0)) {
        qCWarning(logDocuments) << "Images exceed the maximum limit. Please delete some firstly.";
        code = tooManyPixels;
        return false;
    }
    if (type == ShapeAudio && countOfType(scene, ShapeAudio) >= ZelXAVMgr::AudioLimit)
        return refuse(&ZelPainterBase::ZelPainter::warningAudio);
    if (type == ShapeVideo && countOfType(scene, ShapeVideo) >= ZelXAVMgr::VideoLimit)
        return refuse(&ZelPainterBase::ZelPainter::warningVedio);
    if (!m_scene->isHomework())
        return true;

    const int kind = picture ? int(picture->getPixmapKind()) : -1;
    if (kind == ZelXPixmap::KindPicture && scene->getCountPixmapTask() >= ImageHandler::MostHomeworkPictures)
        return refuse(&ZelPainterBase::ZelPainter::warningPixmapTask);
    if (scene->hasAllMarks(type == ShapeGradeSticker ? GradeGood : HomeworkGrade(kind)))
        return refuse(&ZelPainterBase::ZelPainter::warningTaskGrade);
    return true;
}
