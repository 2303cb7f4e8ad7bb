// Pictures that the user looks for himself: in files, and on the screen.

#include "LinkEngine/model.h"
#include "ZelUtils/prscrnproxy.h"
#include "ZelUtils/zelutils.h"
#include "imagehandler.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"

#include <QCoreApplication>
#include <QScreen>

#include <limits>

namespace {

/** For the host's other windows, which the grab is to show as they are by then. */
const int settleMsec = 100;

// Type 0, which getBoardType() also gives without a scene, counts as the large board. An unlisted
// type gives a null string.
QString trackedBoard(int boardType)
{
    switch (boardType) {
    case 0:
    case BoardClassroom:
        return QStringLiteral("大黑板");
    case BoardSmall:
        return QStringLiteral("小黑板");
    default:
        return QString();
    }
}

} // namespace

ImageHandler *ZelGraphicsView::imageHandler() const
{
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->getImageHandler() : nullptr;
}

void ZelGraphicsView::trackInsertedPictures(int count) const
{
    if (BuriedPointManager *tracker = usageTracker())
        tracker->trackImageUploadOperation(trackedBoard(getBoardType()), count);
}

// The handler is not checked here, so the view needs a scene with an image handler before this is
// called.
int ZelGraphicsView::insertPictureFile(const QString &path, bool emitSignal)
{
    return imageHandler()->insertImageFile(path, emitSignal);
}

void ZelGraphicsView::insertPreview(const QPixmap &preview, const QByteArray &source)
{
    if (imageHandler())
        imageHandler()->insertRichImage(preview, source);
}

void ZelGraphicsView::insertGrabbedPicture(const QPixmap &picture)
{
    const QScreen *screen = ZelUtils::screen(this);
    QPixmap copy = picture;
    // The grab is measured in device pixels, so its size is divided by the view's scale and the
    // screen's pixel ratio. 800 x 600 pixels at scale 2 and ratio 2 become 200 x 150.
    imageHandler()->insertGrabbedPixmap(copy,
                                        picture.size() / getXScale() / (screen ? screen->devicePixelRatio() : 1.0));
}

void ZelGraphicsView::showInsertImageDialog()
{
    if (imageHandler())
        imageHandler()->showInsertImageDialog();
}

void ZelGraphicsView::onOpenImageFiles(QStringList fileList)
{
    if (imageHandler())
        imageHandler()->onOpenImageFiles(fileList);
}

// Cut-outs of the screen

void ZelGraphicsView::cutPictureRequested(bool hasHideButton)
{
    // In view mode the pointer stays null and nothing is touched. Otherwise open work and the
    // selection end before the events run, so that the board can be repainted without them.
    if (ZelGraphicsScene *scene = inputMode() == ZelPainterBase::ModeView ? nullptr : getScene()) {
        scene->finishAll();
        scene->clearSelectionZelx();
    }
    // Handlers that run inside processEvents() may delete this view, so no member may be used
    // before the check.
    const QPointer<ZelGraphicsView> self(this);
    QCoreApplication::processEvents(QEventLoop::AllEvents, settleMsec);
    if (!self)
        return;
    const QPointer<Model> model = Model::getInstance();
    const int unlimited = std::numeric_limits<int>::max();
    // The largest int in both directions sets no practical limit to the cut-out. The slot is named
    // in a string, so a change to onGrabFinished() must be made here as well.
    PrScrnProxy::instance()->start(QSize(unlimited, unlimited), model && model->isTabletClass(), m_isShowModal, this,
                                   "onGrabFinished(const QPixmap &)", hasHideButton);
}

void ZelGraphicsView::cancelPictureRequested()
{
    PrScrnProxy::instance()->cancelCapture();
}

void ZelGraphicsView::stopGrabImage()
{
    PrScrnProxy::instance()->cancelCapture();
}

void ZelGraphicsView::onGrabFinished(const QPixmap &pixmap)
{
    // A null pixmap stands for a cancelled grab: nothing is inserted, and only the cancel signal
    // goes out.
    if (pixmap.isNull()) {
        emit cutPictureCanceled();
        return;
    }
    const QPointer<ZelGraphicsView> self(this);
    // Without the right to draw, the picture is dropped, but the host still hears that the grab
    // has finished.
    if (getHasAuthority() && imageHandler()) {
        qCInfo(logBoard) << "grab pixmap width & height is " << pixmap.width() << pixmap.height();
        insertGrabbedPicture(pixmap);
    }
    if (self)
        emit cutPictureFinished();
}
