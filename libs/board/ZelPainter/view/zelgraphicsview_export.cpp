/*
 * Renders the board into pictures, pictures laid over a background, printed sheets and PDF files.
 * Most ways run alike: SelectionPause clears the selection, contentArea or the page size gives the
 * source, makePicture reserves the memory, paintScene fills it in bands, and the result is encoded
 * in memory before a file is replaced. paintPicture differs: it paints one band per turn of the
 * event loop and hands over the result through a callback. Failures come back as false or a null
 * image.
 */
#include "zelgraphicsview.h"

#include "LinkEngine/model.h"
#include "ZelUtils/zelcolor.h"
#include "imagematting/mattingmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"

#include <QBuffer>
#include <QColorSpace>
#include <QDateTime>
#include <QFileInfo>
#include <QImageWriter>
#include <QPainter>
#include <QPdfWriter>
#include <QSvgRenderer>
#include <QTextOption>
#include <QTimer>

#include <cmath>

// Exports run at once and leave the board as it was. They paint on 32 bits a pixel throughout: Qt 5.15 converts large
// pictures of other formats on threads, which is not safe.

namespace {

/** Qt paints no further than 32767 pixels. Smaller bands are quicker, too. */
constexpr int BandHeight = 2000;
// At 4 bytes a pixel this is 240 MB for one picture.
constexpr double MostPixels = 60e6;
// Serves twice: as the space below the lowest item, and as the height up to which a board counts
// as empty.
constexpr int LeastContent = 10;

constexpr int StripHeight = 100;
const QColor StripText(0x8A, 0x90, 0x99);

constexpr QSize SheetSize(1462, 2068);
constexpr int SheetMargin = 90;
constexpr int SheetContentWidth = 1280;
constexpr int TitleHeight = 110;
// Together with the title this makes 1780, the height of the later sheets. Both kinds thus end at
// 1950 with the overlap (90 + 1780 + 80), which leaves room for the footer on 2068. Change these
// numbers together.
constexpr int FirstSheetHeight = 1670;
constexpr int SheetHeight = 1780;
/** Each sheet begins with the end of the one before. */
constexpr int SheetOverlap = 80;
const QColor PrintedWhite(0x73, 0x73, 0x73);

/** The picture's lines from top on, in the same memory. */
QImage bandOf(QImage &picture, int top, int height)
{
    // The band owns no pixels, so the picture must outlive it and keep its memory. scanLine first
    // detaches the picture from any copies that share its data. Within the band the coordinates
    // start at 0 again.
    return QImage(picture.scanLine(top), picture.width(), height, picture.bytesPerLine(), picture.format());
}

/** Null, with a line in the log, when no memory should be spent on it. */
QImage reservePicture(QSize size)
{
    // Multiplied as double, because two large sides would overflow an int and could slip under the
    // limit.
    if (size.isEmpty() || double(size.width()) * size.height() > MostPixels) {
        qCWarning(logDocuments) << "no export, size is" << size;
        return QImage();
    }
    QImage picture(size, QImage::Format_ARGB32);
    if (picture.isNull())
        qCWarning(logDocuments) << "image is null, size is" << size;
    return picture;
}

QImage makePicture(QSize size, const QColor &colour)
{
    QImage picture = reservePicture(size);
    // Filling a null image does nothing, so callers need to test just the result.
    picture.fill(colour);
    return picture;
}

/** Where an area comes to lie that keeps its proportions. */
QRectF fitted(const QSizeF &area, const QSizeF &picture)
{
    // The area goes to the top left corner and isn't centred: a 1600 x 900 board on an 800 x 800
    // picture covers 800 x 450, and the rest stays free below.
    return {QPointF(), area.scaled(picture, Qt::KeepAspectRatio)};
}

/** The band of the picture that begins there. */
void paintBand(QGraphicsScene *scene, QImage &picture, int top, const QRectF &target, const QRectF &source)
{
    // The last band is shorter: a height of 4500 gives 2000, 2000 and 500.
    QImage band = bandOf(picture, top, qMin(BandHeight, picture.height() - top));
    // What the target and this band have in common, in coordinates of the whole picture. A band
    // that lies in a margin has nothing to paint.
    const QRectF part = target & QRectF(0, top, picture.width(), band.height());
    if (part.isEmpty())
        return;
    // Scene units per pixel. If 8000 units go onto 4000 pixels, this is 2, and the band that
    // begins at 2000 shows the scene from 4000 on.
    const double scale = source.height() / target.height();
    QPainter painter(&band);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // Source and target already match. If render kept the proportions itself, it could shrink and
    // shift a band, and the seams would show.
    scene->render(&painter, part.translated(0, -top),
                  QRectF(source.left(), source.top() + (part.top() - target.top()) * scale, source.width(),
                         part.height() * scale),
                  Qt::IgnoreAspectRatio);
}

void paintScene(QGraphicsScene *scene, QImage &picture, const QRectF &target, const QRectF &source)
{
    qCInfo(logDocuments) << "render image; size " << picture.size();
    for (int top = 0; top < picture.height(); top += BandHeight)
        paintBand(scene, picture, top, target, source);
}

/** The sign of the program and the texts of the host, below the board. */
void paintStrip(QImage &picture, const QStringList &texts, QFont font)
{
    // The caller has added these lines to the height, so the strip hides nothing of the board.
    QImage strip = bandOf(picture, picture.height() - StripHeight, StripHeight);
    QPainter painter(&strip);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    QSvgRenderer sign(QStringLiteral(":/classroom/images/classroom/watermaskicon.svg"));
    if (sign.isValid())
        sign.render(&painter, QRectF(40, 40, 140, 19));

    font.setPixelSize(20);
    painter.setFont(font);
    painter.setPen(StripText);
    // 200 pixels are kept on the left for the sign and 40 on the right: in a picture 1000 wide the
    // texts run from 200 to 960. A longer text is cut with dots and doesn't wrap.
    const int width = picture.width() - 240;
    QStringList lines;
    for (const QString &text : texts)
        lines.append(painter.fontMetrics().elidedText(text, Qt::ElideRight, width));
    painter.drawText(QRect(200, 0, width, StripHeight), Qt::AlignRight | Qt::AlignVCenter, lines.join('\n'));
}

/**
 * Nothing is selected or being typed while it lives, and no veil lies over a picture. Afterwards the same items are
 * selected again.
 */
class SelectionPause
{
public:
    explicit SelectionPause(ZelGraphicsView *view)
        : m_view(view)
    {
        // Has to run before the selection is cleared, or there would be nothing to remember. Ids
        // are kept instead of pointers, because a shape may be gone by the end.
        if (const ZelSceneControl *control = view->getSceneCtl()) {
            for (const ZelXShape *shape : control->getSelectedData())
                m_selected.append(shape->getItemId());
        }
        view->clearSelectedItems();
        if (const ZelSceneControl *control = view->getSceneCtl())
            control->getMattingManager()->hideMattingWidgets();
    }
    ~SelectionPause()
    {
        QList<ZelXShape *> shapes;
        for (const ZelXUuid &id : qAsConst(m_selected)) {
            // A shape that no longer exists is left out, and if none is left the selection stays
            // empty.
            if (ZelXShape *shape = m_view->getScene()->findShape(id))
                shapes.append(shape);
        }
        if (!shapes.isEmpty())
            m_view->getSceneCtl()->setSelectedData(shapes, false);
    }
    // A copy would restore the selection a second time.
    SelectionPause(const SelectionPause &) = delete;
    SelectionPause &operator=(const SelectionPause &) = delete;

private:
    ZelGraphicsView *m_view;
    QList<ZelXUuid> m_selected;
};

/** White ink is grey while it lives: nobody would see it on paper. */
class PaperInk
{
public:
    explicit PaperInk(const QList<ZelXShape *> &shapes)
    {
        const quint32 white = ZelXColor(Qt::white).toWord();
        // Line and fill are tested apart and kept in lists of their own, as a shape may have just
        // one of them white. Types outside isInk keep their colours.
        for (ZelXShape *shape : shapes) {
            if (!isInk(shape->getType()))
                continue;
            if (shape->getLineXColor().toWord() == white) {
                m_lines.append(shape);
                shape->setLineColor(PrintedWhite);
            }
            if (shape->getFillXColor().toWord() == white) {
                m_fills.append(shape);
                shape->setFillColor(PrintedWhite);
            }
        }
    }
    // The lists hold plain pointers, so the shapes must not be deleted while this object lives.
    // Callers have to finish their painting within its scope.
    ~PaperInk()
    {
        for (ZelXShape *shape : qAsConst(m_lines))
            shape->setLineColor(QColor(Qt::white));
        for (ZelXShape *shape : qAsConst(m_fills))
            shape->setFillColor(QColor(Qt::white));
    }
    PaperInk(const PaperInk &) = delete;
    PaperInk &operator=(const PaperInk &) = delete;

private:
    static bool isInk(int type)
    {
        static const QSet<int> types{ShapeStroke, ShapeRectangle, ShapeCircle,         ShapeText,    ShapeEllipse,
                                     ShapeLine,   ShapeTriangle,  ShapePressureStroke, ShapePolygon, ShapeArc};
        return types.contains(type);
    }

    QList<ZelXShape *> m_lines;
    QList<ZelXShape *> m_fills;
};

/** Of all lines as they wrap. */
int textHeight(const QString &text, const QFont &font, double width, const QTextOption &option)
{
    if (text.isEmpty())
        return 0;
    // Measuring needs an active painter, but nothing is painted, so one pixel will do.
    QImage nothing(1, 1, QImage::Format_ARGB32);
    QPainter painter(&nothing);
    painter.setFont(font);
    // The height offered is practically endless, so that no line is left out. Rounding up keeps
    // the last line from losing a part of a pixel.
    return int(std::ceil(painter.boundingRect(QRectF(0, 0, width, QWIDGETSIZE_MAX), text, option).height()));
}

/** Name and time of the lesson. */
void paintTitle(QPainter &painter)
{
    const QPointer<Model> model = Model::getInstance();
    const quint32 start = model ? model->getStartTime() : 0;
    const quint32 end = model ? model->getEndTime() : 0;
    QFont font = painter.font();
    font.setPixelSize(40);
    painter.setFont(font);
    const QString title = model ? model->getName() : QStringLiteral("课件");
    painter.drawText(QRect(SheetMargin, SheetMargin, SheetContentWidth, 50), Qt::AlignLeft,
                     painter.fontMetrics().elidedText(title, Qt::ElideRight, SheetContentWidth));
    // Without a start there is no line of time at all. Without an end it shows the start alone.
    if (start == 0)
        return;
    QString time = QDateTime::fromSecsSinceEpoch(start).toString(QStringLiteral("yyyy/MM/dd hh:mm"));
    if (end != 0)
        time += QLatin1Char('-') + QDateTime::fromSecsSinceEpoch(end).toString(QStringLiteral("hh:mm"));
    font.setPixelSize(20);
    painter.setFont(font);
    painter.drawText(QRect(SheetMargin, 150, SheetContentWidth, 25), Qt::AlignLeft, time);
}

void paintFooter(QPainter &painter, int top, int number)
{
    QFont font = painter.font();
    font.setPixelSize(26);
    painter.setFont(font);
    // The three boxes run from 628 to 834, so their middle is 731, half the sheet's width of 1462.
    painter.drawText(QRect(628, top + 32, 100, 30), Qt::AlignHCenter, QStringLiteral("Halvion"));
    painter.drawText(QRect(758, top + 30, 19, 30), Qt::AlignHCenter, QStringLiteral("·"));
    painter.drawText(QRect(807, top + 30, 27, 30), Qt::AlignHCenter, QString::number(number));
}

} // namespace

/** The board down to its lowest item. Empty when there is nothing on it. */
QRectF ZelGraphicsView::contentArea() const
{
    const ZelGraphicsScene *scene = getScene();
    if (!scene)
        return QRectF();
    QRectF area = scene->sceneRect();
    // With a scene that starts at 0, a lowest item at 300 gives an area down to 310. Without items
    // the bottom is 10, which isn't more than LeastContent, and the result is empty. The area
    // never goes below the scene.
    const double bottom = scene->itemsBoundingRect().bottom() + LeastContent;
    area.setBottom(qMin(bottom, area.bottom()));
    return area.height() > LeastContent ? area : QRectF();
}

bool ZelGraphicsView::writePicture(const QString &file, QImage picture)
{
    if (picture.isNull())
        return false;
    // This changes the label and leaves the pixel values as they are.
    if (picture.colorSpace().primaries() == QColorSpace::Primaries::Custom)
        picture.setColorSpace(QColorSpace::SRgb);
    const QByteArray ending = QFileInfo(file).suffix().toLower().toLatin1();
    QByteArray bytes;
    QBuffer buffer(&bytes);
    // An ending that Qt can't write gets PNG data under the name that was asked for.
    QImageWriter writer(&buffer, QImageWriter::supportedImageFormats().contains(ending) ? ending : "png");
    if (!writer.write(picture)) {
        qCWarning(logDocuments) << "fail to save png file: " << file << writer.errorString();
        return false;
    }
    // The file is touched after the encoding has succeeded, so a failed one leaves the old file in
    // place.
    return ZelXDataMgr::replaceFile(file, bytes);
}

void ZelGraphicsView::paintPicture(QColor background, std::function<void(const QImage &)> take)
{
    const QRectF content = contentArea();
    // Shared, because the picture has to outlive this call: the timers of paintFrom hold it from
    // band to band.
    const auto picture =
        std::make_shared<QImage>(content.isEmpty() ? QImage() : reservePicture(content.size().toSize()));
    // A null picture is handed over before this method returns, a painted one in a later turn. The
    // callback must cope with both.
    if (picture->isNull())
        take(*picture);
    else
        paintFrom(0, picture, content, background, take);
}

void ZelGraphicsView::paintFrom(int top, const std::shared_ptr<QImage> &picture, const QRectF &content,
                                const QColor &background, const std::function<void(const QImage &)> &take)
{
    // reservePicture leaves the memory unset, so each band gets its background before the scene is
    // painted on it.
    bandOf(*picture, top, qMin(BandHeight, picture->height() - top)).fill(background);
    paintBand(getScene(), *picture, top, picture->rect(), content);
    const int next = top + BandHeight;
    // The lambda takes copies of what the references name, since the caller's objects may be gone
    // when it runs. If the view is destroyed first, the chain ends and the callback isn't called.
    QTimer::singleShot(0, this, [=] {
        if (next < picture->height())
            paintFrom(next, picture, content, background, take);
        else
            take(*picture);
    });
}

bool ZelGraphicsView::savePngFile(QString file, QColor background, QStringList texts)
{
    qCInfo(logDocuments) << "fileName: " << file << "backgroundColor: " << background;
    if (!getScene())
        return false;
    // Restores the selection on each of the returns below, too.
    const SelectionPause pause(this);
    const QRectF content = contentArea();
    if (content.isEmpty()) {
        qCWarning(logDocuments) << "no content to save, name: " << getScene()->getName();
        return false;
    }
    const int stripHeight = texts.isEmpty() ? 0 : StripHeight;
    const QSize size = content.size().toSize();
    QImage picture = makePicture({size.width(), size.height() + stripHeight},
                                 getScene()->getBoardType() == BoardClassroom ? background : ZelColor::BlackboardGrey);
    if (picture.isNull())
        return false;
    // The target leaves out the strip. With the picture's full height the board would be stretched
    // into it.
    paintScene(getScene(), picture, QRectF(QPointF(), size), content);
    if (!texts.isEmpty())
        paintStrip(picture, texts, font());
    return writePicture(file, picture);
}

bool ZelGraphicsView::savePngFile(QString file, QPixmap picture)
{
    return saveOver(file, picture, Qt::KeepAspectRatio);
}

/** The board stretches its background over the page, so here the page is stretched over the background's picture. */
bool ZelGraphicsView::savePngFileAndSkin(QString file)
{
    return getScene() && saveOver(file, getScene()->getSkinImage(), Qt::IgnoreAspectRatio);
}

bool ZelGraphicsView::saveOver(const QString &file, const QPixmap &below, Qt::AspectRatioMode mode)
{
    qCInfo(logDocuments) << "fileName: " << file;
    if (!getScene() || below.isNull())
        return false;
    const SelectionPause pause(this);
    QImage picture = makePicture(below.size(), Qt::transparent);
    if (picture.isNull())
        return false;
    // The temporary painter ends with this statement, before paintScene opens others on the same
    // memory.
    QPainter(&picture).drawPixmap(picture.rect(), below);
    const QRectF board = getScene()->sceneRect();
    const QRectF whole(QPointF(), picture.size());
    // When proportions are kept, the board fills the picture from its top left corner. Otherwise
    // it is stretched over the whole.
    paintScene(getScene(), picture, mode == Qt::KeepAspectRatio ? fitted(board.size(), picture.size()) : whole, board);
    return writePicture(file, picture);
}

void ZelGraphicsView::savePngFile(QPixmap &pixmap)
{
    if (!getScene() || pixmap.isNull())
        return;
    const SelectionPause pause(this);
    QPainter painter(&pixmap);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // A painter on a pixmap counts in logical units: 800 x 600 pixels at a ratio of 2 are 400 x
    // 300. Without a source given, render takes the whole scene and keeps its proportions.
    getScene()->render(&painter, QRectF(QPointF(), QSizeF(pixmap.size()) / pixmap.devicePixelRatio()));
}

bool ZelGraphicsView::paintSheets(const std::function<void(const QImage &)> &take)
{
    ZelGraphicsScene *scene = getScene();
    const double width = getPageWidth();
    const double bottom = double(getValidScenePageNumber()) * getPageHeight();
    // The limit is applied to the board in scene units here, not to the sheets, which have a fixed
    // size.
    if (!scene || width <= 0 || bottom <= 0 || width * bottom > MostPixels) {
        qCWarning(logDocuments) << "no sheets for a board of" << width << bottom;
        return false;
    }
    const SelectionPause pause(this);
    // Declared after the pause and so destroyed before it: the white ink is back when the shapes
    // are selected again.
    const PaperInk ink(scene->getShapesIn(QRectF(0, 0, width, bottom)));
    const double scale = width / SheetContentWidth;
    double top = 0;
    for (int number = 1;; ++number) {
        const int height = number == 1 ? FirstSheetHeight : SheetHeight;
        // Moves on without the overlap. At a width of 2560 the scale is 2: the first sheet shows 0
        // to 3500, and the second begins at 3340, so 160 units or 80 pixels appear twice.
        const double next = top + height * scale;
        const int sliceHeight = next <= bottom ? height + SheetOverlap : height;
        const int sliceTop = SheetMargin + (number == 1 ? TitleHeight : 0);
        QImage sheet(SheetSize, QImage::Format_RGB32);
        sheet.fill(Qt::white);
        paintScene(scene, sheet, QRectF(SheetMargin, sliceTop, SheetContentWidth, sliceHeight),
                   QRectF(0, top, width, sliceHeight * scale));
        QPainter painter(&sheet);
        if (number == 1)
            paintTitle(painter);
        paintFooter(painter, sliceTop + sliceHeight, number);
        // The sheet must have no active painter when it is handed on.
        painter.end();
        take(sheet);

        // Counts the overlap as painted. If no shapes lie below that, the empty rest of the board
        // gets no sheets. The test comes after take, so even an empty board yields one sheet.
        const double painted = top + sliceHeight * scale;
        if (painted >= bottom || scene->getShapesIn(QRectF(0, painted, width, bottom - painted)).isEmpty())
            return true;
        top = next;
    }
}

bool ZelGraphicsView::savePdfFile(QString file, QColor)
{
    qCInfo(logDocuments) << "savePdfFile:fileName: " << file;
    QByteArray bytes;
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::WriteOnly);
    QPdfWriter pdf(&buffer);
    pdf.setPageSize(QPageSize(QPageSize::A4));
    pdf.setPageMargins(QMarginsF());
    QPainter painter;
    // The painter begins with the first sheet, so a refused board never opens the document.
    // newPage is for the later ones, or the document would start with a blank page.
    const bool isPainted = paintSheets([&](const QImage &sheet) {
        if (!painter.isActive())
            painter.begin(&pdf);
        else
            pdf.newPage();
        // Stretched over the page, which hardly distorts: 2068 / 1462 and A4 both come to about
        // 1.414.
        painter.drawImage(QRect(0, 0, pdf.width(), pdf.height()), sheet);
    });
    // The order matters: end writes the rest of the document into the buffer, and only then are
    // the bytes complete.
    return isPainted && painter.end() && ZelXDataMgr::replaceFile(file, bytes);
}

QImage ZelGraphicsView::getImageFromView(QColor background, QString caption, int minHeight)
{
    if (!getScene())
        return QImage();
    const SelectionPause pause(this);
    const QRectF content = contentArea();
    if (content.isEmpty()) {
        qCInfo(logDocuments) << "blackboard imageshare imageSize" << QSize(0, 0);
        return QImage();
    }
    QFont large = font();
    large.setPixelSize(36);
    large.setLetterSpacing(QFont::AbsoluteSpacing, 3);
    const QSize size = content.size().toSize();
    const double width = qMax(size.width() - 40, 1);
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    // Measured with the font, width and wrapping that drawText uses below. If they differed, the
    // lines could break elsewhere and not fit.
    const int captionHeight = textHeight(caption, large, width, option);
    // Less than two lines high means one line, which goes to the right. A caption that wraps is
    // set from the left.
    option.setAlignment(captionHeight < 2 * QFontMetrics(large).height() ? Qt::AlignRight : Qt::AlignLeft);

    // A board of 300 with a minHeight of 500 and a caption of 60 gives 560. The board stays at the
    // top, and the gap below it shows the background.
    QImage picture = makePicture({size.width(), qMax(size.height(), minHeight) + captionHeight},
                                 getScene()->getBoardType() == BoardClassroom ? background : ZelColor::DarkGrey);
    if (picture.isNull())
        return picture;
    paintScene(getScene(), picture, QRectF(QPointF(), size), content);
    if (captionHeight > 0) {
        // 20 pixels more than the caption needs, so it starts slightly above its own space and
        // keeps a gap below. It never asks for more lines than the picture has.
        const int room = qMin(captionHeight + 20, picture.height());
        QImage band = bandOf(picture, picture.height() - room, room);
        QPainter painter(&band);
        painter.setFont(large);
        const QRectF place(10, 0, width, captionHeight);
        // The dark text comes first and the white one over it, two pixels further right and down,
        // so that it stands out on a light background.
        painter.setPen(QColor(0, 0, 0, 153));
        painter.drawText(place, caption, option);
        painter.setPen(Qt::white);
        painter.drawText(place.translated(2, 2), caption, option);
    }
    qCInfo(logDocuments) << "blackboard imageshare imageSize" << picture.size();
    return picture;
}
