/*
 * Cuts the board into slices as wide as a page and paints each on a sheet of its own, with a title
 * on the first and a footer on all. A Sheets value carries the position from one paintNextSheet to
 * the next, so the calls must follow each other on the same value until isLast is set. paintSheets
 * is that loop, and savePdf feeds its sheets to a PdfSheets and replaces the file only at the end.
 */
#include "view/boardpictures.h"

#include "LinkEngine/model.h"
#include "view/pdfsheets.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"

#include <QDateTime>
#include <QDebug>
#include <QPainter>

namespace {

// In pixels of the sheet. Two margins and the content make 90 + 1280 + 90 = 1460 of the 1462 in
// width.
constexpr QSize SheetSize(1462, 2068);
constexpr int SheetMargin = 90;
constexpr int SheetContentWidth = 1280;
constexpr int TitleHeight = 110;
// With the title it takes as much as a later sheet: 110 + 1670 = 1780. So the footers of full
// sheets are all at the same height.
constexpr int FirstSheetHeight = 1670;
constexpr int SheetHeight = 1780;
/** Each sheet begins with the end of the one before. */
constexpr int SheetOverlap = 80;
const QColor PrintedWhite(0x73, 0x73, 0x73);

/** White ink is grey while it lives: nobody would see it on paper. */
class PaperInk
{
public:
    // Takes only the shapes it is given, which must outlive it because it keeps their pointers.
    // Line and fill are noted apart, so a shape with a white line and a red fill gets back just
    // its line.
    explicit PaperInk(const QList<ZelXShape *> &shapes)
    {
        const quint32 white = ZelXColor(Qt::white).toWord();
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
    // Other types, pictures for instance, keep their colours.
    static bool isInk(int type)
    {
        static const QSet<int> types{ShapeStroke, ShapeRectangle, ShapeCircle,         ShapeText,    ShapeEllipse,
                                     ShapeLine,   ShapeTriangle,  ShapePressureStroke, ShapePolygon, ShapeArc};
        return types.contains(type);
    }

    QList<ZelXShape *> m_lines;
    QList<ZelXShape *> m_fills;
};

/** Name and time of the lesson. */
void paintTitle(QPainter &painter)
{
    // Without a model the sheet gets a general title and, as the start stays 0, no time.
    const QPointer<Model> model = Model::getInstance();
    const quint32 start = model ? model->getStartTime() : 0;
    const quint32 end = model ? model->getEndTime() : 0;
    QFont font = painter.font();
    font.setPixelSize(40);
    painter.setFont(font);
    const QString title = model ? model->getName() : QStringLiteral("课件");
    // The text is shortened with the metrics of the 40 pixel font, so that font must be set on the
    // painter first.
    painter.drawText(QRect(SheetMargin, SheetMargin, SheetContentWidth, 50), Qt::AlignLeft,
                     painter.fontMetrics().elidedText(title, Qt::ElideRight, SheetContentWidth));
    if (start == 0)
        return;
    QString time = QDateTime::fromSecsSinceEpoch(start).toString(QStringLiteral("yyyy/MM/dd hh:mm"));
    // A lesson without an end shows only its start, else the line ends like 09:00-10:30.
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
    painter.drawText(QRect(628, top + 32, 100, 30), Qt::AlignHCenter, QStringLiteral("Halvion"));
    painter.drawText(QRect(758, top + 30, 19, 30), Qt::AlignHCenter, QStringLiteral("·"));
    // The box is 27 pixels wide. A number that needs more is still drawn whole, because clipping
    // is off.
    painter.drawText(QRect(807, top + 30, 27, 30), Qt::AlignHCenter | Qt::TextDontClip, QString::number(number));
}

} // namespace

// The reverse of the scale in paintNextSheet: a page 2560 wide gives 0.5 pixels to a unit here and
// 2 units to a pixel there. The lower bound of 1 avoids a division by zero.
double BoardPictures::sheetScale(ZelGraphicsView &view)
{
    return SheetContentWidth / double(qMax(1, view.getPageWidth()));
}

QRectF BoardPictures::nextSheet(ZelGraphicsView &view, const Sheets &sheets)
{
    // Uses the height of a later sheet, 1860 pixels with the overlap, which also covers the 1750
    // of the first.
    return QRectF(0, sheets.top, view.getPageWidth(), (SheetHeight + SheetOverlap) / sheetScale(view));
}

QImage BoardPictures::paintNextSheet(ZelGraphicsView &view, Sheets &sheets)
{
    ZelGraphicsScene *scene = view.getScene();
    const double width = view.getPageWidth();
    const double bottom = double(view.getValidScenePageNumber()) * view.getPageHeight();
    const double scale = width / SheetContentWidth;
    // Large pages are painted smaller.
    if (!scene || width <= 0 || bottom <= 0 || width * bottom > MostPixels * qMax(1.0, scale * scale)) {
        qCWarning(logDocuments) << "no sheets for a board of" << width << bottom;
        return QImage();
    }
    const bool isFirst = ++sheets.number == 1;
    const int height = isFirst ? FirstSheetHeight : SheetHeight;
    // The next sheet starts before the overlap. With scale 2 the first advances by 1670 * 2 = 3340
    // units but shows 1750 * 2 = 3500, so the last 160 appear again on the second.
    const double next = sheets.top + height * scale;
    const int sliceHeight = next <= bottom ? height + SheetOverlap : height;
    const int sliceTop = SheetMargin + (isFirst ? TitleHeight : 0);
    const QRectF slice(0, sheets.top, width, sliceHeight * scale);
    QImage sheet(SheetSize, QImage::Format_RGB32);
    sheet.fill(Qt::white);
    {
        // Needs a name and this block: a temporary would give the shapes their white back before
        // they are painted.
        const PaperInk ink(scene->getShapesIn(slice));
        paintScene(scene, sheet, QRectF(SheetMargin, sliceTop, SheetContentWidth, sliceHeight), slice);
    }
    QPainter painter(&sheet);
    if (isFirst)
        paintTitle(painter);
    paintFooter(painter, sliceTop + sliceHeight, sheets.number);

    // Blank pages at the end of the board get no sheets. The first sheet is painted before this is
    // known, so an empty board still gives one.
    sheets.isLast = slice.bottom() >= bottom ||
                    scene->getShapesIn(QRectF(0, slice.bottom(), width, bottom - slice.bottom())).isEmpty();
    sheets.top = next;
    return sheet;
}

bool BoardPictures::paintSheets(ZelGraphicsView &view, const std::function<void(const QImage &)> &take)
{
    for (Sheets sheets; !sheets.isLast;) {
        const QImage sheet = paintNextSheet(view, sheets);
        if (sheet.isNull())
            return false;
        take(sheet);
    }
    return true;
}

bool BoardPictures::savePdf(ZelGraphicsView &view, const QString &file)
{
    qCInfo(logDocuments) << "savePdfFile:fileName: " << file;
    PdfSheets pdf;
    const bool isPainted = paintSheets(view, [&pdf](const QImage &sheet) { pdf.add(sheet); });
    // Ends the PDF also after a failure, but then its bytes are not used.
    const QByteArray bytes = pdf.finish();
    return isPainted && !bytes.isEmpty() && ZelXDataMgr::replaceFile(file, bytes);
}
