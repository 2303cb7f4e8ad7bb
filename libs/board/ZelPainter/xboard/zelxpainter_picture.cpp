// Pictures, as the host's tool bar and dialogs ask for them. The image helper places them.

#include "LinkEngine/model.h"
#include "ZelBaseSupport/zelimagehelper.h"
#include "ZelBaseSupport/zelmsgbox.h"
#include "cloudstorage.h"
#include "imagehandler.h"
#include "zelxpainter.h"

#include <QFileInfo>

namespace {

/** Tells the host that a request has ended, whatever came of it. A box may have been open, and the board closed. */
class RequestEnd
{
public:
    explicit RequestEnd(ZelXPainter *board)
        : m_board(board)
    {}
    ~RequestEnd()
    {
        // The pointer turns null when the board is destroyed while a request is still running, so
        // the signal is then left out instead of being sent from a dead object.
        if (m_board)
            emit m_board->cutPictureFinished();
    }
    // A copy would have a destructor of its own, and the host would hear of one request twice.
    RequestEnd(const RequestEnd &) = delete;
    RequestEnd &operator=(const RequestEnd &) = delete;

private:
    const QPointer<ZelXPainter> m_board;
};

} // namespace

void ZelXPainter::pixRequested(QPixmap picture)
{
    // The object needs a name to live to the end of the method. An unnamed one would be destroyed
    // at the end of its own line, and the host would hear of the end before the helper had begun.
    const RequestEnd end(this);
    m_imageHelper->pixRequested(picture);
}

void ZelXPainter::pixRequested(QPixmap picture, QPointF position, QSize size)
{
    const RequestEnd end(this);
    m_imageHelper->pixRequested(picture, position, size);
}

void ZelXPainter::pixRequested(std::vector<std::pair<QString, QSize>> pictures)
{
    const RequestEnd end(this);
    m_imageHelper->pixRequested(pictures);
}

void ZelXPainter::pixRequestedUrl(QString url)
{
    const RequestEnd end(this);
    m_imageHelper->pixRequestedUrl(url);
}

void ZelXPainter::pixRequestedPath(QString path)
{
    const RequestEnd end(this);
    m_imageHelper->pixRequestedPath(path);
}

void ZelXPainter::pixRequestedThumPximapWithUrl(QPixmap thumbnail, QString url)
{
    const RequestEnd end(this);
    m_imageHelper->pixRequestedThumPximapWithUrl(thumbnail, url);
}

void ZelXPainter::pixRequestedMaterialLibrary(QPixmap picture, QString id, bool isUrl)
{
    const RequestEnd end(this);
    m_imageHelper->pixRequestedMaterialLibrary(picture, id, isUrl);
}

void ZelXPainter::pixRequestedGrabImage(QPixmap picture)
{
    // There is no RequestEnd here, so this method does not emit cutPictureFinished() itself.
    m_imageHelper->pixRequestedGrabImage(picture);
}

// What files, dialogs and drops bring

int ZelXPainter::insertPictureFile(const QString &path, bool emitSignal)
{
    // Goes straight to the helper because the board's own pixRequestedPath() gives no result back
    // and emits the signal in any case. Here the caller decides by emitSignal. The result is a
    // local value, so it can be returned even if the board is gone by then.
    const QPointer<ZelXPainter> self(this);
    const int result = m_imageHelper->pixRequestedPath(path);
    if (self && emitSignal)
        emit cutPictureFinished();
    return result;
}

void ZelXPainter::insertPreview(const QPixmap &preview, const QByteArray &source)
{
    // The preview is captured by value, so the callback does not depend on the caller's pixmap.
    // With no address found, the preview itself becomes the picture. Otherwise it serves as the
    // thumbnail for that address. Both ways run through the board's own methods and so end with
    // cutPictureFinished().
    ImageHandler::findAddress(source, this, [this, preview](const QString &address) {
        if (address.isEmpty())
            pixRequested(preview);
        else
            pixRequestedThumPximapWithUrl(preview, CloudStorage::addressOf(address));
    });
}

void ZelXPainter::insertGrabbedPicture(const QPixmap &picture)
{
    resetShowDilogGlag();
    pixRequestedGrabImage(picture);
}

void ZelXPainter::onOpenImageFiles(QStringList fileList)
{
    resetShowDilogGlag();
    m_imageHelper->resetEmojiPlacement();
    ZelGraphicsViewBase::onOpenImageFiles(fileList);
}

// Limits

bool ZelXPainter::isImageOverSize(double pixels, unsigned int)
{
    // The limit handed in by the caller is ignored, and Board::SaveFullSize is used in its place.
    return ZelGraphicsViewBase::isImageOverSize(pixels, Board::SaveFullSize);
}

quint64 ZelXPainter::getSmallBlackBoardPixmapPixelLimite()
{
    const quint64 usual = ZelGraphicsViewBase::getSmallBlackBoardPixmapPixelLimite();
    const QPointer<Model> model = Model::getInstance();
    // The model's value is a factor, not a limit in itself: with a usual limit of 1000 and a
    // factor of 3 the result is 3000. Without a model the usual limit stands.
    return model ? usual * model->getSmallBlackBoardPixmapPixelLimit() : usual;
}

void ZelXPainter::showImageAboveMaxImagePixelLimitDialog()
{
    showLimit(&ZelMsgBox::showExceedPixmapCount);
}

void ZelXPainter::showCopyItemMaxCountLimitDiaLog()
{
    showLimit(&ZelMsgBox::showExceedCopyCount);
}

/** Once for each request, however often it meets the limit. */
void ZelXPainter::showLimit(void (ZelMsgBox::*message)(QWidget *))
{
    // A call that ends here leaves the flag as it was, so a user who gets authority later can
    // still see the message.
    if (!getHasAuthority() || m_limitDialogShown || !getMsgBoxMngr())
        return;
    // Set before the box opens, so that another call made while it is open returns at the check
    // above.
    m_limitDialogShown = true;
    (getMsgBoxMngr()->*message)(this);
}

void ZelXPainter::getHomeworkGrade(int &good, int &bad, int &right, int &wrong)
{
    ZelGraphicsViewBase::getHomeworkGrade(good, bad, right, wrong);
    bad = 0; // these boards have no such mark
}

// What the host asks for. Each form answers in its own way.

bool ZelXPainter::imageRequested(QString filename, bool)
{
    resetShowDilogGlag();
    // A name that exists on disk is taken as a file, and anything else as an address. The true
    // returned below does not tell whether a picture was placed.
    if (QFileInfo::exists(filename))
        pixRequestedPath(filename);
    else
        pixRequestedUrl(filename);
    return true;
}

bool ZelXPainter::imageRequested(QPixmap *pixmap, bool, QString, bool)
{
    resetShowDilogGlag();
    // The pointer is tested before it is followed. An empty picture is refused here, before the
    // helper runs, and the host hears no cutPictureFinished() for it.
    if (!pixmap || pixmap->isNull())
        return false;
    pixRequested(*pixmap);
    return true;
}

bool ZelXPainter::imageRequested(QPixmap &pixmap, QPointF &point, double virtualScale, QString, bool)
{
    resetShowDilogGlag();
    if (pixmap.isNull())
        return false;
    // The scaled sides are cut down to whole numbers, not rounded: 101 by 51 at a scale of 1.5
    // becomes 151 by 76.
    pixRequested(pixmap, point, QSize(int(pixmap.width() * virtualScale), int(pixmap.height() * virtualScale)));
    return true;
}

bool ZelXPainter::imageRequested(QPixmap &pixmap, PixmapSource source, QString url, bool isFullUrl)
{
    resetShowDilogGlag();
    // The address and its flag matter for library pictures alone. For other sources they are
    // dropped, and the pixmap is placed as it is.
    if (source == PixmapSourceLibrary)
        pixRequestedMaterialLibrary(pixmap, url, isFullUrl);
    else
        pixRequested(pixmap);
    return true;
}

bool ZelXPainter::imageRequested(std::vector<std::pair<QString, QSize>> images)
{
    // Tested first, so that a refused request is neither counted nor passed on.
    if (!getInterfaceMngr())
        return false;
    resetShowDilogGlag();
    trackInsertedPictures(int(images.size()));
    pixRequested(images);
    return true;
}

bool ZelXPainter::imageCameraRequested(QPixmap &pixmap, bool emitSignal)
{
    resetShowDilogGlag();
    // pixRequested() emits a signal and may open a box, and the board may be gone when it returns.
    // No member may be used after it without this check.
    const QPointer<ZelXPainter> self(this);
    pixRequested(pixmap);
    if (self && emitSignal)
        emit cutPictureFinished();
    return true;
}

void ZelXPainter::emojiRequested(short code)
{
    m_imageHelper->emojiRequested(code);
}
