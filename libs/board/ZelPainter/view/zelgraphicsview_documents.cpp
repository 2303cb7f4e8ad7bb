// Whole boards as documents.

#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"

#include <QDebug>
#include <QTimer>

#include <chrono>

using namespace std::chrono_literals;

namespace {

constexpr auto RestoreDelay = 100ms;

} // namespace

void ZelGraphicsView::getPainterSize(QByteArray &document, double &width, double &height)
{
    // Without a manager width and height keep what the caller put there, so they need values
    // beforehand.
    if (ZelXDataMgr *documents = documentManager())
        documents->getPainterSize(document, width, height);
}

void ZelGraphicsView::getPainterContent(QByteArray &out)
{
    if (ZelXDataMgr *documents = documentManager())
        documents->getPainterContent(out);
}

void ZelGraphicsView::getBlackBoardWbfData(QByteArray &out, unsigned int)
{
    // The number is ignored: the bytes are the same as those of getPainterContent.
    getPainterContent(out);
}

void ZelGraphicsView::setPainterContent(QByteArray &document, bool showProgress)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->setPainterContent(document, showProgress, false);
}

void ZelGraphicsView::initContent(QByteArray &document)
{
    // Differs from setPainterContent in the flags alone: progress is never shown here, and the
    // last one is true.
    if (ZelGraphicsScene *scene = getScene())
        scene->setPainterContent(document, false, true);
}

void ZelGraphicsView::clearLocalContent()
{
    qCInfo(logDocuments) << "name: " << getName();
    // Comes before the deletion, and runs even when there is no scene to empty.
    clearOperation();
    if (ZelGraphicsScene *scene = getScene())
        scene->deleteAllPermanently(false);
}

bool ZelGraphicsView::save(QString path, unsigned int mode)
{
    ZelXDataMgr *documents = documentManager();
    // False means either that saving failed or that there is no manager; the caller can't tell
    // which.
    return documents && documents->save(path, mode, false);
}

bool ZelGraphicsView::save(QString path, QByteArray bytes)
{
    ZelXDataMgr *documents = documentManager();
    return documents && documents->save(path, bytes);
}

quint64 ZelGraphicsView::getSmallBlackBoardPixmapPixelLimite()
{
    return 10000000;
}

bool ZelGraphicsView::isImageOverSize(double pixels, unsigned int mode)
{
    ZelXDataMgr *documents = documentManager();
    return documents && documents->isImageOverSize(pixels, mode);
}

QRectF ZelGraphicsView::getItemsBoundingRect() const
{
    // Without a scene the rectangle is null, with its bottom at 0.
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->itemsBoundingRect() : QRectF();
}

bool ZelGraphicsView::isDataChanged()
{
    return isContentChanged();
}

void ZelGraphicsView::setIsDataChanged(bool on)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->setIsDataModified(on);
}

bool ZelGraphicsView::canClose()
{
    ZelXDataMgr *documents = documentManager();
    // The other questions are answered with false when the manager is missing. This one is
    // answered with true, or a view without documents could hold up the closing.
    return !documents || documents->canClose();
}

void ZelGraphicsView::clearForAll()
{
    if (ZelGraphicsScene *scene = getScene())
        scene->deleteAllPermanentlyZelx(true, false);
}

void ZelGraphicsView::loadAutosavedWbf()
{
    // The view is the timer's context, so nothing runs once it is destroyed. The manager is looked
    // up when the delay is over, because one fetched now might be gone by then.
    QTimer::singleShot(RestoreDelay, this, [this] {
        if (ZelXDataMgr *documents = documentManager())
            documents->loadAutosavedWbf();
    });
}

void ZelGraphicsView::showLoadDialog()
{
    if (ZelXDataMgr *documents = documentManager())
        documents->slotOpen();
}

void ZelGraphicsView::onOpenWbfAccept(QString fileName)
{
    if (ZelXDataMgr *documents = documentManager())
        documents->onOpenWbfAccept(fileName);
}
