// Pictures, cards and the background, as the host's tool bar and dialogs ask for them.

#include "LinkEngine/model.h"
#include "ZelTouchSupport/zeltouch.h"
#include "ZelUtils/prscrnproxy.h"
#include "ZelUtils/zeltrack.h"
#include "ZelUtils/zelutils.h"
#include "imagehandler.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelpainterlog.h"
#include "zelx/zelxavmgr.h"
#include "zelx/zelxdatamgr.h"

#include <QCoreApplication>
#include <QScreen>

#include <limits>

namespace {

/** For the host's other windows, which the grab is to show as they are by then. */
const int settleMsec = 100;

QString trackedBoard(int boardType)
{
    // The value 0 is reported like the classroom board. Types not listed give an empty name.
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

QString emojiName(int code)
{
    static const QString names[] = {QStringLiteral("花心"), QStringLiteral("大哭"), QStringLiteral("破涕为笑"),
                                    QStringLiteral("笑脸"), QStringLiteral("晕"),   QStringLiteral("酷"),
                                    QStringLiteral("指针"), QStringLiteral("心"),   QStringLiteral("星")};
    // Codes 101 to 109 map to indexes 0 to 8. Codes 100 and 110 give -1 and 9, which fail the
    // range check and yield an empty string.
    const int index = code - 101;
    return index >= 0 && index < int(std::size(names)) ? names[index] : QString();
}

} // namespace

ImageHandler *ZelPainter::pictures() const
{
    const ZelGraphicsScene *scene = getScene();
    // A non-null result also proves that there is a scene, so the callers may use getScene()
    // without a second check.
    return scene ? scene->getImageHandler() : nullptr;
}

/** An insertion may show a box, and the host may close the board under it. */
void ZelPainter::endInsertion(const QPointer<ZelPainter> &board, bool emitSignal)
{
    // The pointer turns null when the board is destroyed. The method is static so that it can run
    // even then.
    if (board && emitSignal)
        emit board->cutPictureFinished();
}

bool ZelPainter::imageRequested(QString filename, bool emitSignal)
{
    // True means failure here, so a board without an image handler answers true.
    if (!pictures())
        return true;
    getScene()->clearSelectionZelx();
    // The signal flag goes along with the file, so this form does not call endInsertion itself.
    return pictures()->insertImageFile(filename, emitSignal) != ImageHandler::Inserted;
}

bool ZelPainter::imageRequested(QPixmap *pixmap, bool emitSignal, QString url, bool isFullUrl)
{
    const QPointer<ZelPainter> self(this);
    if (pixmap && pictures()) {
        // insertPixmap takes a reference it may change, so it works on a copy and the host's
        // picture stays as it was. Copying is cheap, because QPixmap shares its data.
        QPixmap copy = *pixmap;
        ZelXPixmap *item = nullptr;
        pictures()->insertPixmap(copy, item, PixmapSourceDefault, url, isFullUrl);
    }
    // Runs even when the pixmap was null or no handler exists, so a host waiting for the end of
    // the insertion is told in those cases too.
    endInsertion(self, emitSignal);
    return true;
}

bool ZelPainter::imageRequested(QPixmap &pixmap, QPointF &point, double virtualScale, QString url, bool isFullUrl)
{
    ZelXPixmap *item = nullptr;
    // Here true means success, the reverse of the file form and the source form.
    return pictures() && pictures()->insertZelPixmap(pixmap, point, virtualScale, item, url, isFullUrl);
}

bool ZelPainter::imageRequested(QPixmap &pixmap, PixmapSource source, QString url, bool isFullUrl)
{
    ZelXPixmap *item = nullptr;
    // A missing handler counts as a failure, so both halves of the condition give true when
    // nothing was inserted.
    return !pictures() ||
           pictures()->insertPixmapBySource(pixmap, item, source, url, isFullUrl) != ImageHandler::Inserted;
}

bool ZelPainter::imageRequested(std::vector<std::pair<QString, QSize>> images)
{
    if (!pictures())
        return false;
    const QPointer<ZelPainter> self(this);
    QList<ZelXShape *> inserted;
    const bool result = pictures()->insertImages(images, inserted);
    // The board may be gone after the insertion, so self is tested before any member is used. The
    // number reported is that of the shapes really inserted, not of the pictures asked for.
    if (BuriedPointManager *tracker = self ? getScene()->getBuriedPointManager() : nullptr)
        tracker->trackImageUploadOperation(trackedBoard(getBoardType()), inserted.size());
    return result;
}

bool ZelPainter::imageCameraRequested(QPixmap &pixmap, bool emitSignal)
{
    const QPointer<ZelPainter> self(this);
    if (pictures())
        pictures()->insertCameraPixmap(pixmap);
    endInsertion(self, emitSignal);
    return true;
}

void ZelPainter::emojiRequested(short code)
{
    // Every device other than a touch screen is reported as a mouse.
    const bool isTouch = ZelTouch::deviceType() == ZelTouch::TouchScreen;
    // The choice is recorded before the insertion, and also when there is no image handler to
    // carry it out.
    ZelTrack::instance()->track(
        QStringLiteral("BBDrawingToolbarMenuItemSelection"),
        {{QStringLiteral("bb_scene"), QStringLiteral("图片编辑器")},
         {QStringLiteral("tool_name"), QStringLiteral("表情")},
         {QStringLiteral("toolbar_pattern"), QStringLiteral("标准")},
         {QStringLiteral("menuitem_name"), emojiName(code)},
         {QStringLiteral("input_device_type"), isTouch ? QStringLiteral("触屏") : QStringLiteral("鼠标")}});
    if (pictures())
        pictures()->insertEmoji(code);
}

void ZelPainter::showInsertImageDialog()
{
    if (pictures())
        pictures()->showInsertImageDialog();
}

void ZelPainter::onOpenImageFiles(QStringList fileList)
{
    if (pictures())
        pictures()->onOpenImageFiles(fileList);
}

// Cut-outs of the screen

void ZelPainter::cutPictureRequested(bool hasHideButton)
{
    // In view mode the pointer is deliberately null, so running operations and the selection stay
    // as they are.
    if (ZelGraphicsScene *scene = inputMode() == ZelPainterBase::ModeView ? nullptr : getScene()) {
        scene->finishAll();
        scene->clearSelectionZelx();
    }
    const QPointer<ZelPainter> self(this);
    // Handles waiting events for up to 100 ms. One of them may close the board, so no member may
    // be touched before the check that follows.
    QCoreApplication::processEvents(QEventLoop::AllEvents, settleMsec);
    if (!self)
        return;
    const QPointer<Model> model = Model::getInstance();
    // The largest int in both directions sets no practical limit on the size of the cut-out.
    const int unlimited = std::numeric_limits<int>::max();
    // Without a classroom the tablet flag is false. The receiver is named by a string, so the
    // compiler does not notice when onGrabFinished is renamed or its parameter changes; the text
    // must be changed along with it.
    PrScrnProxy::instance()->start(QSize(unlimited, unlimited), model && model->isTabletClass(), m_isShowModal, this,
                                   "onGrabFinished(const QPixmap &)", hasHideButton);
}

void ZelPainter::cancelPictureRequested()
{
    PrScrnProxy::instance()->cancelCapture();
}

void ZelPainter::stopGrabImage()
{
    PrScrnProxy::instance()->cancelCapture();
}

void ZelPainter::onGrabFinished(const QPixmap &pixmap)
{
    // A null picture means that nothing was cut out, and the host then gets the cancel signal
    // instead of the finish signal.
    if (pixmap.isNull()) {
        emit cutPictureCanceled();
        return;
    }
    const QPointer<ZelPainter> self(this);
    // Without the drawing authority the picture is dropped, yet the finish signal below is still
    // sent.
    if (getHasAuthority() && pictures()) {
        qCInfo(logBoard) << "grab pixmap width & height is " << pixmap.width() << pixmap.height();
        const QScreen *screen = ZelUtils::screen(this);
        QPixmap copy = pixmap;
        // Turns device pixels into board units: 800 x 600 at scale 2 and pixel ratio 2 becomes 400
        // x 300, then 200 x 150. QSize rounds after each division, so a width of 301 gives 151 and
        // then 76, not 75. The scale must not be 0. Without a screen the ratio counts as 1.
        pictures()->insertGrabbedPixmap(copy,
                                        pixmap.size() / getXScale() / (screen ? screen->devicePixelRatio() : 1.0));
    }
    endInsertion(self, true);
}
