/*
 * Checks, sizes and places pictures, photos and stickers for a board. Most requests bring their
 * picture to a pixmap and end in insertPicture(), which asks refusal(), lets takeNextStep() limit
 * the size and inserts. Addresses and slow files go to an ImageDownloader first and come back
 * through onDownloadImageFinished(). m_insertOffset and m_step carry the place from one picture to
 * the next, and turning the page sets them back. Photos are laid out in a grid instead, and
 * stickers have a count of their own.
 */
#include "ZelBaseSupport/zelimagehelper.h"

#include "ZelBaseSupport/imagedownloader.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBaseInterface/zelmix.h"
#include "ZelUtils/zelutils.h"
#include "boardname.h"
#include "imagehandler.h"
#include "turnpagehandler.h"
#include "zelgraphicsscene.h"
#include "zelxpainter.h"

#include <QScreen>

#include <algorithm>

namespace {

const QSize maxPictureSize(1920, 2950);
// Scaling can round the short side of a very long picture down to 0. Expanding to this size keeps
// it at 1.
const QSize smallestSize(1, 1);

// In pixels of the widget at its usual size.
const QPoint firstPlace(48, 48);
const QPoint step(20, 20);
const int steps = 3;

const int mostPhotos = 6;

QSize fitSize(QSize size, QSize bound)
{
    if (size.width() < bound.width() && size.height() < bound.height())
        return size;
    // At least one side reaches the bound here, so this never enlarges: 800 x 600 in 400 x 500
    // becomes 400 x 300.
    return size.scaled(bound, Qt::KeepAspectRatio).expandedTo(smallestSize);
}

/** On a board that nobody shares, each picture lies beside the one before, until the widget ends. */
QPoint nextInsertOffset(QPoint offset, const QRect &widget)
{
    const QRect area = widget.adjusted(10, 10, 50, 50);
    offset += step;
    // Each coordinate wraps by itself. In a widget 1000 wide at 0, the area runs from 10 to 1049,
    // so x = 1040 goes to 1060 and back to 10, while y just moves on by 20.
    return {offset.x() < area.left() || offset.x() > area.right() ? area.left() : offset.x(),
            offset.y() < area.top() || offset.y() > area.bottom() ? area.top() : offset.y()};
}

} // namespace

ZelImageHelper::ZelImageHelper(ZelXPainter *painter)
    : QObject(painter)
    , m_painter(painter)
    , m_insertOffset(firstPlace)
{
    // The painter must already have its TurnPageHandler as a child, or page changes would go
    // unnoticed here.
    connect(painter->findChild<TurnPageHandler *>(), &TurnPageHandler::currentPageChanged, this,
            &ZelImageHelper::onPainterChangePage);
}

// Where a picture goes

bool ZelImageHelper::useCascadePlacement() const
{
    const QString name = m_painter->getBoardMoleName();
    if (BoardName::isTabPath(name))
        return true;
    // Tabs have been answered above. Other boards count as shared when they are online or class
    // boards, but not under a preview path.
    return (m_painter->isOnline() || BoardName::isClassBoard(name)) && !BoardName::isPreviewPath(name);
}

QSize ZelImageHelper::availableSize() const
{
    const bool isTab = BoardName::isTabPath(m_painter->getBoardMoleName());
    // A tab offers the part of the scene in view, other boards the whole scene rectangle.
    return (isTab ? m_painter->getVisibleSceneRect() : m_painter->sceneRect()).size().toSize();
}

void ZelImageHelper::resetInsertOffset()
{
    // On a shared board the offset would be pointless to reset, as takeNextStep() works it out
    // anew from m_step.
    if (!useCascadePlacement())
        m_insertOffset = QPoint();
}

void ZelImageHelper::onPainterChangePage(double)
{
    if (m_insertOffset == firstPlace)
        return;
    m_insertOffset = firstPlace;
    m_step = 0;
}

/** On a shared board the size shrinks to what is free beside the step, in every window to the same. */
void ZelImageHelper::takeNextStep(QSize &size, QPoint place)
{
    if (!useCascadePlacement()) {
        // Nobody could reach what lies beside the page. What is too long continues on the next one.
        const QSize page = availableSize();
        // The place is in pixels of the widget, the page in units of the scene.
        place /= m_painter->getXScale();
        // At least half the page is allowed, however far out the place is. On a page of 1280 x
        // 590, place (1000, 48) leaves 280 x 542, which becomes 640 x 542.
        QSize room = (page - QSize(place.x(), place.y())).expandedTo(page / 2);
        // With several pages the height is no limit, so fitSize() shrinks by the width alone.
        if (m_painter->getPageNum() > 1)
            room = room.expandedTo({0, size.height()});
        size = fitSize(size, room);
        return;
    }
    const double scale = m_painter->getXScale();
    // Derived from the step alone, whatever insertPicture() added last. At scale 1 the places are
    // 48, 68 and 88, then 48 again; at scale 2 the second one is 96 + 40 = 136.
    m_insertOffset = firstPlace * scale + step * (m_step * scale);
    m_step = (m_step + 1) % steps;
    // 96 is twice the first place of 48. A page of 1280 x 590 allows 1184 x 494, and even from the
    // third step, 88 + 1184 = 1272 and 88 + 494 = 582 stay within it.
    size = fitSize(size, availableSize() - QSize(96, 96));
}

// Pictures

/** Why the board doesn't take the picture, or 0. */
int ZelImageHelper::refusal(const QPixmap &picture, bool isThumbnail) const
{
    if (picture.isNull())
        return ImageHandler::NoPicture;
    const bool isHomework = m_painter->isHomeWork();
    // Only a full picture on a homework board that is offline is free of the pixel limit.
    const bool hasPixelLimit = !isHomework || isThumbnail || m_painter->isOnline();
    // The product is formed as double, since width times height could overflow an int.
    if (hasPixelLimit && m_painter->isImageOverSize(double(picture.width()) * picture.height(), 0)) {
        m_painter->showImageAboveMaxImagePixelLimitDialog();
        return ImageHandler::TooManyPixels;
    }
    if (isHomework && m_painter->getBlackBoardPictureNum() >= ImageHandler::MostHomeworkPictures) {
        m_painter->warningPixmapTask();
        return ImageHandler::Refused;
    }
    return ImageHandler::Inserted;
}

int ZelImageHelper::insertPicture(const QPixmap &picture, QSize size, const QString &url, bool isThumbnail)
{
    // Inserted is 0, so any other value ends here. A refused picture uses up no step and doesn't
    // move the offset.
    if (const int reason = refusal(picture, isThumbnail))
        return reason;
    takeNextStep(size, m_insertOffset);
    // Read after takeNextStep(), which on a shared board has just set the offset.
    const QPoint place = m_painter->mapToGlobal(m_insertOffset);
    m_insertOffset = nextInsertOffset(m_insertOffset, m_painter->rect());
    if (isThumbnail)
        m_painter->insertItemThumPixWithUrl(place, picture, size, url, true);
    else
        m_painter->insertItemPixmap(place, picture, size, url, true);
    return ImageHandler::Inserted;
}

int ZelImageHelper::pixRequested(const QPixmap &picture)
{
    const QPixmap scaled = ZelPainterBase::ZelMix::scalePix(picture, maxPictureSize);
    return insertPicture(scaled, scaled.size(), QString());
}

int ZelImageHelper::pixRequested(const QPixmap &picture, QPointF point, QSize size)
{
    if (const int reason = refusal(picture, false))
        return reason;
    // The caller's point decides the place and m_insertOffset is not read. The call is for the
    // size, but on a shared board it moves the step on as well.
    takeNextStep(size, point.toPoint());
    m_painter->insertItemPixmap(m_painter->mapToGlobal(point.toPoint()), picture, size.expandedTo(smallestSize),
                                QString(), true);
    return ImageHandler::Inserted;
}

int ZelImageHelper::pixRequestedPath(const QString &path)
{
    if (ImageHandler::isSlow(path, maxPictureSize)) {
        // Reading goes on in the background, so Inserted means no more than accepted. The picture
        // arrives in onDownloadImageFinished().
        downloader()->read(path);
        return ImageHandler::Inserted;
    }
    const QPixmap picture = ImageHandler::readFile(path, maxPictureSize);
    return insertPicture(picture, picture.size(), QString());
}

int ZelImageHelper::pixRequestedGrabImage(const QPixmap &picture)
{
    // Dividing by the board's scale and the screen's pixel ratio keeps the grab as large as it
    // looked: 800 x 600 at scale 1 and ratio 2 gives 400 x 300. It starts from the original size,
    // before scalePix() may reduce the pixels.
    QSize size = picture.size() / m_painter->getXScale();
    if (const QScreen *screen = ZelUtils::screen(m_painter))
        size /= screen->devicePixelRatio();
    return insertPicture(ZelPainterBase::ZelMix::scalePix(picture, maxPictureSize), ImageHandler::cutSize(size),
                         QString());
}

int ZelImageHelper::pixRequestedMaterialLibrary(const QPixmap &picture, const QString &id, bool isUrl)
{
    const QString url = isUrl ? id : ZelUtils::urlSplicing({ZelEngine::CoreEngine::instance()->webServerBase(), id});
    const QPixmap scaled = ZelPainterBase::ZelMix::scalePix(picture, maxPictureSize);
    // The library scale comes from the original size, but is applied to the picture after scaling.
    return insertPicture(scaled, (scaled.size() * ImageHandler::libraryScale(picture.size())).expandedTo(smallestSize),
                         url);
}

int ZelImageHelper::pixRequestedThumPximapWithUrl(const QPixmap &thumbnail, const QString &url)
{
    const QPixmap scaled = ZelPainterBase::ZelMix::scalePix(thumbnail, maxPictureSize);
    // As a thumbnail it falls under the pixel limit even on an offline homework board.
    return insertPicture(scaled, scaled.size(), url, true);
}

// Pictures from addresses

void ZelImageHelper::pixRequestedUrl(const QString &url)
{
    downloader()->download(url);
}

ImageDownloader *ZelImageHelper::downloader()
{
    // Made on first use and connected once, so that each finished picture is inserted once.
    if (!m_downloader) {
        m_downloader = new ImageDownloader(m_painter, maxPictureSize, this);
        connect(m_downloader, &ImageDownloader::finished, this, &ZelImageHelper::onDownloadImageFinished);
    }
    return m_downloader;
}

void ZelImageHelper::onDownloadImageFinished(const QImage &picture)
{
    ImageHandler *pictures = m_painter->getScene()->getImageHandler();
    int result = ImageHandler::Inserted;
    // The lambda writes to a local variable that is read right after, so takeLate() has to run it
    // before returning.
    pictures->takeLate([&] { result = pixRequested(QPixmap::fromImage(picture)); });
    // The other refusals have already shown their own message in refusal().
    if (result == ImageHandler::NoPicture)
        pictures->reportNoPicture();
}

// Photos and stickers

void ZelImageHelper::pixRequested(const std::vector<std::pair<QString, QSize>> &photos)
{
    const int count = int(photos.size());
    // With more than six photos none is placed, not the first six.
    if (count == 0 || count > mostPhotos)
        return;
    const int columns = ImageHandler::photoGrid(count).width();
    const int rows = ImageHandler::photoGrid(count).height();
    const QRect area = m_painter->getVisibleSceneRect().toRect();
    const int margin = useCascadePlacement() ? firstPlace.x() : 0;
    // Each cell has a margin on both sides. For a width of 1200, three columns and margin 48, a
    // cell is (1200 - 288) / 3 = 304 wide, and the cells begin at 48, 448 and 848 from the left.
    const QSize cell((area.width() - 2 * margin * columns) / columns, (area.height() - 2 * margin * rows) / rows);
    // If the helper is deleted while a photo is being placed, the loop ends instead of using it.
    const QPointer<ZelImageHelper> self(this);
    for (int i = 0; i < count && self; ++i) {
        const int column = i % columns;
        const int row = i / columns;
        const QPoint corner(area.left() + column * cell.width() + (2 * column + 1) * margin,
                            area.top() + row * cell.height() + (2 * row + 1) * margin);
        placeInCell(photos[size_t(i)].second, photos[size_t(i)].first, QRect(corner, cell));
    }
}

void ZelImageHelper::placeInCell(QSize size, const QString &address, const QRect &cell) const
{
    // An empty size would mean a division by zero below.
    if (size.isEmpty())
        return;
    // The 1.0 keeps small photos from being enlarged. A photo of 1600 x 1200 in a cell of 304 x
    // 600 gets scale 0.19 and shows as 304 x 228, centred with 186 above it.
    const double scale = std::min({1.0, double(cell.width()) / size.width(), double(cell.height()) / size.height()});
    const QSize shown = (size * scale).expandedTo(smallestSize);
    // The limit applies to the photo's full size, not to the size shown.
    if (m_painter->isImageOverSize(double(size.width()) * size.height(), 0)) {
        m_painter->showImageAboveMaxImagePixelLimitDialog();
        return;
    }
    const QPoint corner =
        cell.topLeft() + QPoint((cell.width() - shown.width()) / 2, (cell.height() - shown.height()) / 2);
    // No pixels are at hand yet, so an empty pixmap goes in with the size and the address, which
    // comes without its scheme.
    m_painter->insterItemPixSweepCodeUp(corner, QPixmap(), shown, QStringLiteral("https://") + address, true);
}

void ZelImageHelper::emojiRequested(short code)
{
    // The count is used before it is raised, so the first sticker takes the offset for 0. Turning
    // the page doesn't set it back.
    const QPoint offset = ImageHandler::cascadeOffset(m_emojiCount++);
    m_painter->insertEmojiItemPixmap(m_painter->mapToScene(offset).toPoint(), code);
}
