/*
 * Takes pixels from files, the host, the screen or the camera and makes board items of them. Such
 * pixels first meet the refusals, which may show a box, and are shrunk to the view's maximum; then
 * a scale and a corner are found, and place() raises, sends and selects the new item. Files that
 * are absent or slow to decode go to the downloader, and their picture comes in a later turn. Two
 * counters move successive items a little, so that they don't cover each other. A box may outlive
 * the handler, so code that follows one looks at a QPointer before it touches members.
 */
#include "imagehandler.h"

#include "ZelBaseSupport/imagedownloader.h"
#include "ZelBaseSupport/zelmsgbox.h"
#include "ZelBaseSupport/zelrolemngr.h"
#include "ZelPainterBase/boardtools.h"
#include "interface/zelmix.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "zel_guard/picturefile.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/picturedecoder.h"
#include "zelx/pixmapprivate.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"

#include <QFileInfo>
#include <QImageReader>
#include <QMimeDatabase>

#include <algorithm>

namespace {

/** Where pictures of the material library and cut-outs stop growing. */
const QSizeF largestLibraryPicture(1280, 590);
// Library pictures narrower than 1280 are brought down to this height when they are higher.
const double lowLibraryPicture = 200;
// Wider cut-outs are shrunk to this width. Only those with both sides under smallestCut are
// enlarged.
const int widestCut = 1280;
const int smallestCut = 40;
const int widestCameraFrame = 640;

/** A picture never loses a side, however small it is shown. */
QSize scaled(QSize size, double factor)
{
    // The product is rounded, so 1000x1 at a factor of 0.1 would become 100x0. The lower bound
    // makes it 100x1.
    return (size * factor).expandedTo(QSize(1, 1));
}

} // namespace

// The scene is the parent itself. With a parent of another type m_scene stays null, and view()
// then answers null too.
ImageHandler::ImageHandler(QObject *parent)
    : QObject(parent)
    , m_scene(qobject_cast<ZelGraphicsScene *>(parent))
    , m_decoder(new PictureDecoder(m_scene, this))
{}

// The public insertions test this for null before they ask the checks below, which use the view
// without a test. A view also implies a scene.
ZelGraphicsView *ImageHandler::view() const
{
    return m_scene ? m_scene->getFirstView() : nullptr;
}

// Whether the board takes a picture. Each refusal shows a box, and the board may be gone when that is closed.

bool ImageHandler::isHomeworkFull() const
{
    // Needs a view. With MostHomeworkPictures at 5, the fifth picture still gets in and the sixth
    // is refused.
    ZelGraphicsView *view = this->view();
    if (!m_scene->isHomework() || view->getCountPixmapTask() < MostHomeworkPictures)
        return false;
    view->warningPixmapTask();
    return true;
}

bool ImageHandler::isForbiddenInClass() const
{
    // Only an online lesson with two teachers refuses. Without a role manager the picture is let
    // through.
    ZelGraphicsView *view = this->view();
    const QPointer<ZelRoleMngr> roles = view->getRoleMngr();
    if (!m_scene->isOnline() || !roles || !roles->isDoubleTeacher())
        return false;
    if (view->getMsgBoxMngr())
        view->getMsgBoxMngr()->showNotSupportDoubleTeacher(view);
    return true;
}

bool ImageHandler::isOverPixelLimit(double newPixels) const
{
    // Without a data manager there is no limit. An argument of 0 asks about the board as it
    // stands, before a picture is chosen.
    ZelGraphicsView *view = this->view();
    ZelXDataMgr *documents = m_scene->getDataMgr();
    if (!documents || !documents->isImageOverSize(newPixels, 0))
        return false;
    if (view->getMsgBoxMngr())
        view->getMsgBoxMngr()->showExceedPixmapCount(view);
    return true;
}

/** Shrinks the pixmap to what the board shows. */
int ImageHandler::admit(QPixmap &pixmap) const
{
    // The pixels are counted after the shrinking, so a large photo is charged only for what is
    // kept: with a maximum of 2000x2000, 4000x2000 becomes 2000x1000 and counts as 2,000,000.
    // Inserted is 0, which is why callers can treat any other answer as a refusal and return it.
    if (isForbiddenInClass())
        return Refused;
    fitToMaxSize(pixmap, view()->getMaxPixmapSize());
    return isOverPixelLimit(double(pixmap.width()) * pixmap.height()) ? TooManyPixels : Inserted;
}

bool ImageHandler::checkPixmapCapacity(double pixels)
{
    // The order matters: view() guards the two checks after it, and the first refusal ends the
    // chain, so the user sees one box at most.
    return view() && !isHomeworkFull() && !isOverPixelLimit(pixels);
}

void ImageHandler::fitToMaxSize(QPixmap &pixmap, QSize max)
{
    // Either side over the limit shrinks both in proportion. A smaller pixmap is left alone and
    // never enlarged.
    if (pixmap.width() > max.width() || pixmap.height() > max.height())
        pixmap = pixmap.scaled(max, Qt::KeepAspectRatio, Qt::SmoothTransformation);
}

double ImageHandler::libraryScale(QSizeF size)
{
    // For wide pictures both limits count: 1280x1180 gives min(1.0, 0.5) = 0.5. Narrower ones are
    // measured by their height: 600x400 gives min(2.13, 0.5) = 0.5, while 600x150 stays at 1.0.
    const double widest = largestLibraryPicture.width() / size.width();
    if (size.width() >= largestLibraryPicture.width())
        return std::min(widest, largestLibraryPicture.height() / size.height());
    return size.height() > lowLibraryPicture ? std::min(widest, lowLibraryPicture / size.height()) : 1.0;
}

QSize ImageHandler::cutSize(QSize size)
{
    // Keeps the divisions below away from zero. After that 2560x20 becomes 1280x10, which is not
    // enlarged again because its width is no longer small, and 20x10 becomes 40x20.
    size = size.expandedTo(QSize(1, 1));
    if (size.width() > widestCut)
        size = scaled(size, double(widestCut) / size.width());
    if (size.width() < smallestCut && size.height() < smallestCut)
        size = scaled(size, double(smallestCut) / std::max(size.width(), size.height()));
    return size;
}

double ImageHandler::photoScale(QSize photo, QSize room)
{
    // A strip such as 2000x30 keeps its scale of 1.0 even when it is longer than the room, as it
    // would get too thin to see. An 800x600 photo in a room of 400x400 gets min(1.0, 0.5, 0.67) =
    // 0.5.
    const int shortSide = 40;
    if (photo.width() <= shortSide || photo.height() <= shortSide)
        return 1.0;
    return std::min({1.0, double(room.width()) / photo.width(), double(room.height()) / photo.height()});
}

// Where it goes

QSize ImageHandler::photoGrid(int count)
{
    // Up to three photos stand in one row, four make 2x2, and five or six make 3x2. More than six
    // would not fit into the two rows.
    const int columns = count <= 3 ? count : count == 4 ? 2 : 3;
    return {columns, count <= 3 ? 1 : 2};
}

QPoint ImageHandler::cascadeOffset(int count)
{
    // Eight steps go down and to the right, then the next run starts 40 pixels further right.
    // Count 9 has step 1 in run 1 and gives (80, 25). After 32 items the pattern starts over at
    // (0, 0).
    const int step = count % 8;
    return QPoint((step + count / 8 % 4) * 40, step * 25);
}

QPointF ImageHandler::nextCascadePos()
{
    const ZelGraphicsView *view = this->view();
    // The counter moves on only when there is a view to place something in.
    return view ? view->mapToScene(cascadeOffset(m_cascadeCount++)) : QPointF();
}

QPointF ImageHandler::nextCenteredPos()
{
    ZelGraphicsView *view = this->view();
    if (!view)
        return QPointF();
    // The offset is in view pixels, so the centre is taken to the view and the sum back to the
    // scene. That keeps the step equally large on the screen at any zoom.
    const QPoint centre = view->mapFromScene(view->getVisibleSceneRect().center());
    return view->mapToScene(centre + cascadeOffset(m_centredCount++));
}

/**
 * Beside the pages nobody could reach a picture's handles, and below the only page of a board nothing of it. There it
 * gets smaller, after the corner has left it at least half of the page.
 */
void ImageHandler::fitToPage(QSizeF size, double &scale, QPointF &corner) const
{
    ZelGraphicsView *view = this->view();
    const QSizeF page(view->getPageWidth(), view->getPageHeight());
    // With several pages only the right edge binds: on a page 1000 wide, a picture shown 300 wide
    // starts at 700 at most. Height and scale stay as they are.
    if (view->getPageNum() != 1) {
        corner.setX(std::min(corner.x(), std::max(page.width() - size.width() * scale, 0.0)));
        return;
    }
    // The corner is limited by the unscaled size, but never pushed back beyond the middle of the
    // page. On a page of 1000x600 a 1600x600 picture at (80, 25) keeps its corner, and the scale
    // falls to min(1.0, 920 / 1600, 575 / 600) = 0.575.
    corner.setX(std::min(corner.x(), std::max(page.width() - size.width(), page.width() / 2)));
    corner.setY(std::min(corner.y(), std::max(page.height() - size.height(), page.height() / 2)));
    scale = std::min({scale, (page.width() - corner.x()) / size.width(), (page.height() - corner.y()) / size.height()});
}

void ImageHandler::currentPageChanged(double)
{
    // The centred cascade starts again on a new page. The other counter is reset with each list of
    // files.
    m_centredCount = 0;
}

// Pictures

int ImageHandler::insertImageFile(const QString &path, bool cut)
{
    ZelGraphicsView *view = this->view();
    if (!view || isHomeworkFull())
        return Refused;
    const QFileInfo file(path);
    // Inserted means here, and for slow files below, only that the request was passed on. The
    // picture or its failure is dealt with in onDownloadImageFinished().
    if (!file.exists()) {
        downloader()->download(path);
        return Inserted;
    }
    if (isSlow(path, view->getMaxPixmapSize())) {
        downloader()->read(path);
        return Inserted;
    }
    QPixmap pixmap = readFile(path, view->getMaxPixmapSize());
    if (pixmap.isNull())
        return NoPicture;

    // insertPixmap() may show a box, and the handler may be gone when it returns.
    const QPointer<ImageHandler> self(this);
    ZelXPixmap *item = nullptr;
    const int result = insertPixmap(pixmap, item, 0, QLatin1String(""), true);
    if (cut && self)
        emit cutPictureFinished();
    return result;
}

QPixmap ImageHandler::readFile(const QString &path, QSize max)
{
    // A pipe would be waited for.
    if (!QFileInfo(path).isFile() || !QMimeDatabase()
                                          .mimeTypeForFile(path, QMimeDatabase::MatchContent)
                                          .name()
                                          .startsWith(QLatin1String("image/"))) {
        qCInfo(logBoard) << "is not a valid image file, fileName: " << path;
        return QPixmap();
    }
    // The normal way comes first. Only when it yields nothing is the file opened again for a
    // reduced read.
    const QPixmap pixmap = ZelMix::loadFromPath(path, max);
    if (!pixmap.isNull())
        return pixmap;
    qCInfo(logBoard) << "pixmap is null, fileName: " << path;
    return readReduced(path, max);
}

bool ImageHandler::isSlow(const QString &path, QSize max)
{
    if (!QFileInfo(path).isFile())
        return false;
    // The reader doesn't own its device, so the file is declared first and is destroyed after it.
    // The scaled size has to be set before pixelsToRead() is asked, since the answer is meant for
    // the reduced read.
    const std::unique_ptr<QIODevice> file = PictureFile::open(path);
    QImageReader reader(file.get());
    const QSize size = reader.size();
    if (size.width() > max.width() || size.height() > max.height())
        reader.setScaledSize(size.scaled(max, Qt::KeepAspectRatio));
    return PictureFile::pixelsToRead(reader) > PictureDecoder::SlowPicture && !PictureFile::hasTooManyPixels(reader);
}

/** A picture that is too large to be read in full. Null for any other. */
QPixmap ImageHandler::readReduced(const QString &path, QSize max)
{
    const std::unique_ptr<QIODevice> file = PictureFile::open(path);
    QImageReader reader(file.get());
    // QImageReader ignores the orientation stored in a photo unless told otherwise.
    reader.setAutoTransform(true);
    const QSize size = reader.size();
    // A picture within the limits gains nothing from a reduced read. An unknown size is -1x-1 and
    // ends here as well.
    if (size.width() <= max.width() && size.height() <= max.height())
        return QPixmap();
    qCInfo(logBoard) << "reopen large image, fileName: " << path << "imageSize: " << size;
    reader.setScaledSize(size.scaled(max, Qt::KeepAspectRatio));
    return PictureFile::hasTooManyPixels(reader) ? QPixmap() : QPixmap::fromImage(reader.read());
}

int ImageHandler::insertPixmap(QPixmap &pixmap, ZelXPixmap *&item, int mode, QString url, bool isFullUrl)
{
    const QPointer<ZelGraphicsView> view = this->view();
    if (!view || isHomeworkFull())
        return Refused;
    if (const int refusal = admit(pixmap))
        return refusal;

    const QSizeF size = pixmap.size();
    // Other resize modes have no rule for a place, so no item is made for them.
    const bool isFit = view->getResizeMode() == ResizeFit;
    if (!isFit && view->getResizeMode() != ResizePages)
        return NoPicture;
    double scale = 1.0;
    if (mode == PixmapSourceLibrary) {
        scale = libraryScale(size);
    } else {
        const QPointer<ZelRoleMngr> roles = view->getRoleMngr();
        if (roles && roles->keepPixmapScreenSize())
            scale = 1 / std::min(view->getXScale(), view->getYScale());
        // The width available in scene units: without a fitted page, a view of 1200 pixels at a
        // zoom of 1.5 offers 800. A wider picture is fitted to it, and this replaces the scale for
        // the screen size set just before.
        const int pageWidth = isFit ? view->getPageWidth() : int(view->width() / view->getXScale());
        if (pageWidth < size.width())
            scale = pageWidth / size.width();
    }

    QPointF position;
    if (isFit) {
        position = nextCascadePos();
        fitToPage(size, scale, position);
    } else {
        // Half of the shown size, taken off the centre of the view to get the corner. The corner
        // is then kept from going left of or above the scene's origin.
        const QPointF half(int(size.width() * scale) / 2, int(size.height() * scale) / 2);
        position = view->mapToScene(view->rect().center()) - half;
        position = QPointF(std::max(0.0, position.x()), std::max(0.0, position.y()));
    }
    return insertZelPixmap(pixmap, position, scale, item, url, isFullUrl) ? Inserted : NoPicture;
}

bool ImageHandler::insertZelPixmap(QPixmap &pixmap, QPointF &position, double scale, ZelXPixmap *&item, QString url,
                                   bool isFullUrl)
{
    if (pixmap.isNull()) {
        qCWarning(logBoard) << "pixmap is null";
        return false;
    }
    // The item is handed to the caller through the reference, and it is null when none could be
    // made.
    item = ZelXPixmap::create(m_scene);
    if (!item)
        return false;
    item->setPixmapInfo(pixmap, position, scale, url, isFullUrl);
    item->getPixmapPrivate()->setSelectAfterDownload(true);
    place(item);
    return true;
}

int ImageHandler::insertPixmapBySource(QPixmap &pixmap, ZelXPixmap *&item, PixmapSource source, QString url,
                                       bool isFullUrl)
{
    if (pixmap.isNull())
        return NoPicture;
    if (source != PixmapSourceLibrary)
        return Inserted;
    const QPointer<ImageHandler> self(this);
    const int result = insertPixmap(pixmap, item, source, url, isFullUrl);
    if (self)
        emit cutPictureFinished();
    return result;
}

void ImageHandler::insertGrabbedPixmap(QPixmap &pixmap, QSize size)
{
    // The cascade moves on before the checks are made, so a refused picture uses up a step too.
    insertCutPixmap(pixmap, size, nextCascadePos());
}

int ImageHandler::insertCutPixmap(QPixmap &pixmap, QSize size, QPointF position)
{
    if (!view() || isHomeworkFull())
        return Refused;
    if (const int refusal = admit(pixmap))
        return refusal;
    if (pixmap.isNull())
        return NoPicture;

    ZelXPixmap *item = ZelXPixmap::create(m_scene);
    if (!item)
        return NoPicture;
    // The size shown is independent of the pixels: the pixmap is passed on whole, and only the
    // size goes through the limits for cut-outs and the page.
    const QSize shown = cutSize(size);
    double scale = 1.0;
    fitToPage(shown, scale, position);
    item->setCutPixmap(pixmap, scaled(shown, scale), position);
    item->getPixmapPrivate()->setSelectAfterDownload(true);
    place(item);
    return Inserted;
}

int ImageHandler::insertCameraPixmap(QPixmap &pixmap)
{
    ZelGraphicsView *view = this->view();
    if (!view || pixmap.isNull())
        return Refused;
    if (const int refusal = admit(pixmap))
        return refusal;

    // Read after admit(), which may have shrunk the pixmap.
    QSize size = pixmap.size();
    const QRectF visible = view->getVisibleSceneRect();
    // The lower edge of the visible area in view pixels. With 900 here a frame of 1920x1080
    // becomes 1600x900, and the limit on the width then makes it 640x360.
    const int bottom = view->mapFromScene(QPointF(visible.width(), visible.bottom())).y();
    if (bottom > 0 && size.height() > bottom)
        size = scaled(size, double(bottom) / size.height());
    if (size.width() > widestCameraFrame)
        size = scaled(size, double(widestCameraFrame) / size.width());
    return insertCutPixmap(pixmap, size, nextCenteredPos() - QPointF(size.width() / 2, size.height() / 2));
}

void ImageHandler::insertEmoji(short code)
{
    ZelXPixmap *item = ZelXPixmap::create(m_scene);
    if (!item)
        return;
    // Codes above 32767 arrive as negative numbers in a short. The cast brings them back, so -1 is
    // 65535.
    item->setEmoji(quint16(code), nextCascadePos());
    place(item);
}

void ImageHandler::place(ZelXPixmap *item)
{
    // The item is raised before it is sent. Handler and item are both tested afterwards, as
    // neither is certain to survive the sending.
    const QPointer<ImageHandler> self(this);
    const QPointer<ZelXPixmap> guard(item);
    item->bringToTop();
    item->sendShape(false);
    if (self && guard)
        selectInserted({item});
}

void ImageHandler::selectInserted(const QList<ZelXShape *> &items)
{
    ZelGraphicsView *view = this->view();
    ZelSceneControl *control = view ? view->getSceneCtl() : nullptr;
    if (!control || items.isEmpty() || view->isPointerDown() || (m_isLate && view->getCurrentEditingText()))
        return;
    // A pen is only set aside: the selection is marked as pending before the mode changes. Other
    // tools are replaced by the view's selection tool, except select and lasso, which can already
    // work with a selection.
    const BoardToolBase *tool = view->getBoardToolNew();
    if (tool && tool->getPaintMode() == ZelPainterBase::ModePen) {
        // The pen only rests.
        if (SelectedManager *selected = control->getSelectedManager())
            selected->setSelectionPending(true);
        view->setInputMode(ZelPainterBase::ModeSelect);
    } else if (tool && tool->getPaintMode() != ZelPainterBase::ModeSelect &&
               tool->getPaintMode() != ZelPainterBase::ModeLasso) {
        const BoardToolBase select(view->selectionMode());
        view->setBoardToolNew(&select);
    }
    control->setCurrentStatus(ZelSceneControl::StatusSelected);
    control->setSelectedData(items, true);
    view->setFocus();
}

void ImageHandler::takeLate(const std::function<void()> &take)
{
    // The flag holds only while take() runs, so take() must do its insertion before it returns. If
    // a box in it outlives the handler, the flag must not be written any more.
    const QPointer<ImageHandler> self(this);
    m_isLate = true;
    take();
    if (self)
        m_isLate = false;
}
