/*
 * Paints the board into pictures and writes them to files. contentArea finds the used part of the
 * board, and paintBand renders it in bands that write straight into the large picture's memory.
 * The same bands serve three ways of working: paintScene does them in one call, paintNextPart does
 * one for each call, and paintFrom lets the event loop run between them. Files go through encode
 * and write; a null picture is the common sign of failure or of an empty board and ends there as
 * false.
 */
#include "view/boardpictures.h"

#include "ZelUtils/zelcolor.h"
#include "imagehandler.h"
#include "view/hiddenoverlays.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/picturedecoder.h"
#include "zelx/zelxdatamgr.h"

#include <QBuffer>
#include <QColorSpace>
#include <QFileInfo>
#include <QImageWriter>
#include <QPainter>
#include <QSvgRenderer>
#include <QTextOption>
#include <QTimer>

#include <cmath>
#include <utility>

// Exports paint on 32 bits a pixel throughout: Qt 5.15 converts large pictures of other formats on threads, which is
// not safe.

namespace {

/** Qt paints no further than 32767 pixels. Smaller bands are quicker, too. */
constexpr int BandHeight = 2000;
constexpr int LeastContent = 10;

constexpr int StripHeight = 100;
const QColor StripText(0x8A, 0x90, 0x99);

/** The picture's lines from top on, in the same memory. */
QImage bandOf(QImage &picture, int top, int height)
{
    // The band owns no pixels: it must not outlive the picture, and the picture must not be
    // replaced while the band is painted on.
    return QImage(picture.scanLine(top), picture.width(), height, picture.bytesPerLine(), picture.format());
}

/** Null, with a line in the log, when no memory should be spent on it. */
QImage reservePicture(QSize size)
{
    // Multiplied as a double, since the product of two large ints could overflow and slip under
    // the limit.
    if (size.isEmpty() || double(size.width()) * size.height() > BoardPictures::MostPixels) {
        qCWarning(logDocuments) << "no export, size is" << size;
        return QImage();
    }
    // The pixels are not initialised. makePicture fills them at once, paintFrom band by band.
    QImage picture(size, QImage::Format_ARGB32);
    if (picture.isNull())
        qCWarning(logDocuments) << "image is null, size is" << size;
    return picture;
}

QImage makePicture(QSize size, const QColor &colour)
{
    // Filling a null picture does nothing, so a refused size reaches the caller as null.
    QImage picture = reservePicture(size);
    picture.fill(colour);
    return picture;
}

/** Where an area comes to lie that keeps its proportions. */
QRectF fitted(const QSizeF &area, const QSizeF &picture)
{
    // The area lies at the top left, not in the middle: 1000 x 3000 in a picture of 600 x 600
    // becomes 200 x 600 at (0, 0).
    return {QPointF(), area.scaled(picture, Qt::KeepAspectRatio)};
}

/** The band of the picture that begins there. */
void paintBand(QGraphicsScene *scene, QImage &picture, int top, const QRectF &target, const QRectF &source)
{
    QImage band = bandOf(picture, top, qMin(BandHeight, picture.height() - top));
    // Rows outside the target keep what they have, such as the strip below the board. A band that
    // lies wholly there is skipped.
    const QRectF part = target & QRectF(0, top, picture.width(), band.height());
    if (part.isEmpty())
        return;
    const double scale = source.height() / target.height();
    const HiddenOverlays hidden(scene);
    QPainter painter(&band);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // The part moves up into the band's own coordinates, while the source moves down the board.
    // With a target 3000 high for a source of 6000, the band at 2000 shows the source from 4000
    // on, 2000 high, in its first 1000 rows. Both rectangles already match, so Qt must not fit
    // them again.
    scene->render(&painter, part.translated(0, -top),
                  QRectF(source.left(), source.top() + (part.top() - target.top()) * scale, source.width(),
                         part.height() * scale),
                  Qt::IgnoreAspectRatio);
}

/** The part of the board that a band shows, pixel for pixel. */
QRectF bandIn(const QRectF &content, int top)
{
    // The last band is cut to the content: of 4500 rows the band at 4000 gets 500.
    return content & QRectF(content.left(), content.top() + top, content.width(), BandHeight);
}

/** The sign of the program and the texts of the host, below the board. */
void paintStrip(QImage &picture, const QStringList &texts, QFont font)
{
    QImage strip = bandOf(picture, picture.height() - StripHeight, StripHeight);
    QPainter painter(&strip);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // The host brings it. Without one there is none.
    const QString sign = QStringLiteral(":/classroom/images/classroom/watermaskicon.svg");
    if (QFileInfo::exists(sign))
        QSvgRenderer(sign).render(&painter, QRectF(40, 40, 140, 19));

    font.setPixelSize(20);
    painter.setFont(font);
    painter.setPen(StripText);
    // The text begins at 200, right of the sign, and ends 40 before the edge: in a picture 1000
    // wide it runs from 200 to 960.
    const int width = picture.width() - 240;
    QStringList lines;
    // Each text is shortened by itself, so a long one cannot take the room of the next.
    for (const QString &text : texts)
        lines.append(painter.fontMetrics().elidedText(text, Qt::ElideRight, width));
    painter.drawText(QRect(200, 0, width, StripHeight), Qt::AlignRight | Qt::AlignVCenter, lines.join('\n'));
}

/** Of all lines as they wrap. */
int textHeight(const QString &text, const QFont &font, double width, const QTextOption &option)
{
    if (text.isEmpty())
        return 0;
    // The painter needs some device to measure on; nothing is drawn. The area's height is
    // practically unlimited, so only the width makes the text wrap.
    QImage nothing(1, 1, QImage::Format_ARGB32);
    QPainter painter(&nothing);
    painter.setFont(font);
    return int(std::ceil(painter.boundingRect(QRectF(0, 0, width, QWIDGETSIZE_MAX), text, option).height()));
}

/** The board down to its lowest item, also where a text runs below the last page. Empty when there is nothing on it. */
QRectF contentArea(const ZelGraphicsView &view)
{
    const ZelGraphicsScene *scene = view.getScene();
    if (!scene)
        return QRectF();
    QRectF area = scene->sceneRect();
    double bottom = area.top();
    for (const QGraphicsItem *item : scene->getAllItems()) {
        const QRectF place = item->sceneBoundingRect();
        // An item that begins below the last page does not count, but one that begins on it counts
        // to its end: on a board of 1500, a text from 1400 to 1650 gives 1650.
        if (place.top() < area.bottom())
            bottom = qMax(bottom, place.bottom());
    }
    // Adds a margin of 10 that does not reach past the last page: 300 becomes 310, 1495 becomes
    // 1500, and 1650 stays. Without items the height is just 10, which the next line takes as
    // empty.
    area.setBottom(qMax(bottom, qMin(bottom + LeastContent, area.bottom())));
    return area.height() > LeastContent ? area : QRectF();
}

/** The rest of the picture, from there on. */
void paintFrom(ZelGraphicsView &view, int top, const std::shared_ptr<QImage> &picture, const QRectF &content,
               const QColor &background, const std::function<void(const QImage &)> &take)
{
    // The copies of this lambda share one picture through the pointer, which keeps it alive until
    // take has had it. The view is held by reference.
    const auto paint = [=, &view] {
        bandOf(*picture, top, qMin(BandHeight, picture->height() - top)).fill(background);
        paintBand(view.getScene(), *picture, top, picture->rect(), content);
        const int next = top + BandHeight;
        // The next band waits for the event loop, so the program can respond in between and the
        // calls do not nest. The view is the timer's context: if it is destroyed first, Qt drops
        // the call, and take is not reached.
        QTimer::singleShot(0, &view, [=, &view] {
            if (next < picture->height())
                paintFrom(view, next, picture, content, background, take);
            else
                take(*picture);
        });
    };
    // The decoder is given the band's area before the band is painted, and paint is handed over
    // instead of being called here.
    view.getScene()->getImageHandler()->getDecoder()->prepare(bandIn(content, top), 1, &view, paint);
}

} // namespace

void BoardPictures::paintScene(QGraphicsScene *scene, QImage &picture, const QRectF &target, const QRectF &source)
{
    qCInfo(logDocuments) << "render image; size " << picture.size();
    for (int top = 0; top < picture.height(); top += BandHeight)
        paintBand(scene, picture, top, target, source);
}

QByteArray BoardPictures::encode(const QString &file, QImage picture)
{
    if (picture.isNull())
        return QByteArray();
    // This only labels the picture as sRGB; the pixels are not converted.
    if (picture.colorSpace().primaries() == QColorSpace::Primaries::Custom)
        picture.setColorSpace(QColorSpace::SRgb);
    const QByteArray ending = QFileInfo(file).suffix().toLower().toLatin1();
    QByteArray bytes;
    QBuffer buffer(&bytes);
    // The ending chooses the format: "a.JPG" asks for jpg. One that Qt cannot write gets png data,
    // though the file keeps its name.
    QImageWriter writer(&buffer, QImageWriter::supportedImageFormats().contains(ending) ? ending : "png");
    if (!writer.write(picture)) {
        qCWarning(logDocuments) << "fail to save png file: " << file << writer.errorString();
        return QByteArray();
    }
    return bytes;
}

bool BoardPictures::write(const QString &file, QImage picture)
{
    // Encoding is finished in memory before the file is touched, so a failure there leaves an
    // existing file as it was.
    const QByteArray bytes = encode(file, std::move(picture));
    return !bytes.isEmpty() && ZelXDataMgr::replaceFile(file, bytes);
}

void BoardPictures::paintInSteps(ZelGraphicsView &view, const QColor &background,
                                 const std::function<void(const QImage &)> &take)
{
    const QRectF content = contentArea(view);
    const auto picture =
        std::make_shared<QImage>(content.isEmpty() ? QImage() : reservePicture(content.size().toSize()));
    // With nothing to paint, take gets a null picture before this method returns; otherwise it is
    // called later from the event loop.
    if (picture->isNull())
        take(*picture);
    else
        paintFrom(view, 0, picture, content, background, take);
}

BoardPictures::TallPicture BoardPictures::beginTallPicture(const ZelGraphicsView &view, const QColor &background,
                                                           const QStringList &texts)
{
    const QRectF content = contentArea(view);
    if (content.isEmpty())
        return {};
    const QSize size = content.size().toSize();
    // The caller's background counts on the classroom's board only; other boards have a fixed
    // grey.
    const QColor colour = view.getScene()->getBoardType() == BoardClassroom ? background : ZelColor::BlackboardGrey;
    const int stripHeight = texts.isEmpty() ? 0 : StripHeight;
    return {makePicture({size.width(), size.height() + stripHeight}, colour), content, texts};
}

QRectF BoardPictures::nextPart(const TallPicture &tall)
{
    // Must be asked before paintNextPart, which moves bottom on to the following band.
    return bandIn(tall.content, tall.bottom);
}

bool BoardPictures::paintNextPart(ZelGraphicsView &view, TallPicture &tall)
{
    // A null picture has height 0, so painting ends here at once when the board was empty or too
    // large.
    if (tall.bottom >= tall.picture.height())
        return false;
    // The target is the content's size, not the picture's, which keeps the board out of the strip.
    // With 4500 rows and a strip of 100, the bands begin at 0, 2000 and 4000; then bottom is 6000
    // and the strip is added.
    paintBand(view.getScene(), tall.picture, tall.bottom, QRectF(QPointF(), tall.content.size().toSize()),
              tall.content);
    tall.bottom += BandHeight;
    if (tall.bottom >= tall.picture.height() && !tall.texts.isEmpty())
        paintStrip(tall.picture, tall.texts, view.font());
    return true;
}

bool BoardPictures::save(ZelGraphicsView &view, const QString &file, const QColor &background, const QStringList &texts)
{
    qCInfo(logDocuments) << "fileName: " << file << "backgroundColor: " << background;
    TallPicture tall = beginTallPicture(view, background, texts);
    while (paintNextPart(view, tall)) {
    }
    return write(file, tall.picture);
}

bool BoardPictures::saveOver(ZelGraphicsView &view, const QString &file, const QPixmap &below, Qt::AspectRatioMode mode)
{
    qCInfo(logDocuments) << "fileName: " << file;
    if (!view.getScene() || below.isNull())
        return false;
    QImage picture = makePicture(below.size(), Qt::transparent);
    if (picture.isNull())
        return false;
    // The painter is a temporary and ends with this statement, before paintScene opens others on
    // the same pixels.
    QPainter(&picture).drawPixmap(picture.rect(), below);
    const QRectF board = view.getScene()->sceneRect();
    const QRectF whole(QPointF(), picture.size());
    // Modes other than KeepAspectRatio stretch the board over the whole picture.
    paintScene(view.getScene(), picture, mode == Qt::KeepAspectRatio ? fitted(board.size(), picture.size()) : whole,
               board);
    return write(file, picture);
}

void BoardPictures::drawOver(ZelGraphicsView &view, QPixmap &pixmap)
{
    if (!view.getScene() || pixmap.isNull())
        return;
    const HiddenOverlays hidden(view.getScene());
    QPainter painter(&pixmap);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // The painter counts in logical units: a pixmap 800 pixels wide with a ratio of 2 is 400 wide
    // here. By default render takes the whole scene and keeps its proportions.
    view.getScene()->render(&painter, QRectF(QPointF(), QSizeF(pixmap.size()) / pixmap.devicePixelRatio()));
}

QImage BoardPictures::paintWithCaption(ZelGraphicsView &view, const QColor &background, const QString &caption,
                                       int minHeight)
{
    if (!view.getScene())
        return QImage();
    const QRectF content = contentArea(view);
    if (content.isEmpty()) {
        qCInfo(logDocuments) << "blackboard imageshare imageSize" << QSize(0, 0);
        return QImage();
    }
    QFont large = view.font();
    large.setPixelSize(36);
    large.setLetterSpacing(QFont::AbsoluteSpacing, 3);
    const QSize size = content.size().toSize();
    const double width = qMax(size.width() - 40, 1);
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    const int captionHeight = textHeight(caption, large, width, option);
    // Less than two line heights means a single line, which goes to the right; a wrapped caption
    // reads from the left.
    option.setAlignment(captionHeight < 2 * QFontMetrics(large).height() ? Qt::AlignRight : Qt::AlignLeft);

    // The caption adds to the larger of content and minHeight: 300 rows, a minimum of 500 and a
    // caption of 96 give 596. Rows between board and caption keep the background.
    QImage picture = makePicture({size.width(), qMax(size.height(), minHeight) + captionHeight},
                                 view.getScene()->getBoardType() == BoardClassroom ? background : ZelColor::DarkGrey);
    if (picture.isNull())
        return picture;
    paintScene(view.getScene(), picture, QRectF(QPointF(), size), content);
    if (captionHeight > 0) {
        // The band is 20 higher than the caption, which is drawn at its top. In a picture of 596
        // with a caption of 96 it runs from 480 to 576, so it reaches 20 rows up and leaves 20
        // free below.
        const int room = qMin(captionHeight + 20, picture.height());
        QImage band = bandOf(picture, picture.height() - room, room);
        QPainter painter(&band);
        painter.setFont(large);
        const QRectF place(10, 0, width, captionHeight);
        // The dark copy comes first; the white one, 2 pixels further right and down, covers most
        // of it and leaves an edge that shows on light ground.
        painter.setPen(QColor(0, 0, 0, 153));
        painter.drawText(place, caption, option);
        painter.setPen(Qt::white);
        painter.drawText(place.translated(2, 2), caption, option);
    }
    qCInfo(logDocuments) << "blackboard imageshare imageSize" << picture.size();
    return picture;
}
