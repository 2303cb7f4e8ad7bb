// Copy and paste. Items travel as a small document of their own, beside a note about the board they come from.

#include "ZelBaseSupport/zelmsgbox.h"
#include "ZelPainterBase/painttypes.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandshapeinfo.h"
#include "commands/newcommands/version2/commandpackage2.h"
#include "imagehandler.h"
#include "multioperate/zelscenecontrol.h"
#include "zel_guard/picturefile.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/wbfreader.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxtext.h"

#include <QClipboard>
#include <QDataStream>
#include <QFileInfo>
#include <QGuiApplication>
#include <QImageReader>
#include <QMimeData>
#include <QMimeDatabase>
#include <QTextDocument>
#include <QUrl>

#include <algorithm>
#include <cmath>

namespace {

const QString itemsFormat = QStringLiteral("WbfData");
const QString sourceFormat = QStringLiteral("SceneData");

const int mostCopied = 2000;
const int mostOnBoard = 50000;
const int longestPastedText = 10000;
/** More would take the button of the box off the screen. */
const int mostNamedFiles = 10;

/** Null when there is no picture. Whoever copied it may answer slowly, so it is asked for one format only. */
QPixmap readPicture(const QMimeData *data, const QStringList &formats, QSize max)
{
    const QList<QByteArray> readable = QImageReader::supportedMimeTypes();
    const auto isPicture = [&readable](const QString &format) {
        return format.startsWith(QLatin1String("image/")) && !format.startsWith(QLatin1String("image/svg")) &&
               readable.contains(format.toLatin1());
    };
    const QString png = QStringLiteral("image/png");
    const auto listed = std::find_if(formats.begin(), formats.end(), isPicture);
    if (formats.contains(png) || listed != formats.end())
        return PictureFile::pixmapFromData(data->data(formats.contains(png) ? png : *listed), max, true);
    // This program has copied it itself.
    const bool isOwn = formats.contains(QStringLiteral("application/x-qt-image"));
    return isOwn ? QPixmap::fromImage(qvariant_cast<QImage>(data->imageData())) : QPixmap();
}

/** Names of the files whose addresses these lines are, as file managers copy them. Empty when there is more. */
QStringList copiedFiles(const QString &text)
{
    QStringList files;
    for (const QString &line : text.split(QLatin1Char('\n'), Qt::SkipEmptyParts)) {
        const QUrl address(line.trimmed());
        const QString path = address.isLocalFile() ? address.toLocalFile() : line.trimmed();
        const bool isFile = QFileInfo(path).isAbsolute() && QFileInfo(path).isFile();
        const auto isPicture = [&path] {
            return QMimeDatabase().mimeTypeForFile(path).name().startsWith(QLatin1String("image/"));
        };
        if (!isFile || !(address.isLocalFile() || isPicture()))
            return {};
        files.append(QFileInfo(path).fileName());
    }
    return files;
}

/** Where items of this extent begin: in the middle of the room, or at its start when they need more. */
double centred(double extent, double start, double room)
{
    return start + std::max(0.0, (room - extent) / 2);
}

} // namespace

/** Where copied items lay. */
struct ZelXDataMgr::CopySource
{
    QRectF rect;
    qint32 boardType = 0;
    QString boardName;

    /** False for a record that is cut short or describes no place. */
    bool read(const QByteArray &record)
    {
        QDataStream stream(record);
        stream >> rect >> boardType >> boardName;
        return stream.status() == QDataStream::Ok && std::isfinite(rect.x()) && std::isfinite(rect.y()) &&
               std::isfinite(rect.width()) && std::isfinite(rect.height());
    }
};

void ZelXDataMgr::copyToClipboard()
{
    QList<ZelXShape *> shapes = m_scene->getSelectedCopyItems();
    if (!m_view || shapes.isEmpty())
        return;
    if (shapes.size() > mostCopied) {
        qCInfo(logDocuments) << "The number of items to be copied exceeds the maximum limit" << shapes.size();
        if (m_view->getMsgBoxMngr())
            m_view->getMsgBoxMngr()->showExceedCopyCount(m_scene->getParentWidget());
        return;
    }
    sortByLayer(shapes);
    QByteArray items;
    QRectF rect;
    writeWbf(shapes, items, m_view->getPageNum(), 0, &rect, true);
    QByteArray source;
    QDataStream stream(&source, QIODevice::WriteOnly);
    stream << rect << qint32(m_scene->getBoardType()) << m_scene->getName();

    auto *data = new QMimeData;
    data->setData(itemsFormat, items);
    data->setData(sourceFormat, source);
    QGuiApplication::clipboard()->setMimeData(data);
}

void ZelXDataMgr::pasteFromClipboard()
{
    const QMimeData *data = QGuiApplication::clipboard()->mimeData();
    if (!m_view || m_reading || !data)
        return;
    // When the program that has copied hangs, each question about its data takes seconds.
    const QStringList formats = data->formats();
    if (formats.isEmpty())
        return;
    const bool hasPicture = std::any_of(formats.begin(), formats.end(), [](const QString &format) {
        return format.startsWith(QLatin1String("image/")) || format == QLatin1String("application/x-qt-image");
    });
    if (hasPicture && m_scene->getBoardType() == BoardEditor && m_view->getBoardUseType() == UseOrdinary)
        return;

    // The data go with the next copy, so all is taken out before anything can open a box.
    const QPixmap picture = hasPicture ? readPicture(data, formats, m_view->getMaxPixmapSize()) : QPixmap();
    if (!picture.isNull()) {
        qCInfo(logDocuments) << "paste external image";
        const QString source = ImageHandler::sourceFormat();
        pastePicture(picture, formats.contains(source) ? data->data(source) : QByteArray());
        return;
    }
    if (data->hasText()) {
        pasteText(data->text());
        return;
    }
    if (!formats.contains(itemsFormat))
        return;
    qCInfo(logDocuments) << "paste internal board data";
    Warning warning = nullptr;
    const int code = pasteHere(data->data(itemsFormat), data->data(sourceFormat), warning);
    if (!m_scene || !m_view)
        return;
    if (warning)
        (m_view->*warning)();
    else if (code == TooManyPixels)
        warnOverSize();
    else if (code == TooManyItems && m_view->getMsgBoxMngr())
        m_view->getMsgBoxMngr()->showExceedItemCount(m_scene->getParentWidget());
}

// Items of a board

/** Answers a Refusal, or 0. What came before the refused item stays. */
int ZelXDataMgr::pasteHere(const QByteArray &wbfData, const QByteArray &sceneData, Warning &warning)
{
    if (m_scene->getShapeCountZelx() > mostOnBoard) {
        qCInfo(logDocuments) << "items count is oversize " << m_scene->getShapeCountZelx();
        return TooManyItems;
    }
    WbfReader reader(wbfData);
    WbfHeader header;
    CopySource source;
    bool packed = false;
    if (!readOuterLayer(reader, packed) || packed || !header.read(reader) || header.recordCount > mostCopied ||
        !source.read(sceneData)) {
        qCWarning(logDocuments) << "these copied items cannot be read";
        return BrokenCopy;
    }
    const int boardType = m_scene->getBoardType();
    const bool staysOnItsBoard = boardType == BoardEditor || source.boardType == BoardEditor;
    if (boardType != BoardSmall && staysOnItsBoard && source.boardName != m_scene->getName()) {
        qCWarning(logDocuments) << "cannot paste from other board!";
        return ForeignCopy;
    }

    reserveItemIds(m_view);
    Reading copies;
    m_reading = &copies;
    const QPointer<ZelXDataMgr> self(this);
    const int code = readCopies(reader, header.recordCount, placeCopies(header, source), warning);
    const QList<ZelXShape *> pasted = sendCopies(copies);
    if (!self)
        return code;
    m_reading = nullptr;
    QMetaObject::invokeMethod(this, &ZelXDataMgr::openNext, Qt::QueuedConnection);
    finishPaste(pasted);
    return code;
}

/**
 * Beside the copied items when these can be seen, else in the middle of what is visible. Records carry shares of the
 * whole board: the scales give the items the size that they had, whatever pages this board has.
 */
ZelXShape::TransMatrix ZelXDataMgr::placeCopies(const WbfHeader &header, const CopySource &source)
{
    ZelXShape::TransMatrix place;
    place.xScale = header.pageWidth / m_scene->recoveryX(1);
    place.yScale = double(header.pageHeight) * header.pageCount / m_scene->recoveryY(1);
    const QRectF visible = m_view->getVisibleSceneRect();
    QRectF first = source.rect.translated(PasteStep, PasteStep);
    if (source.boardName != m_scene->getName() || !visible.intersects(source.rect) || !visible.intersects(first)) {
        first.moveTo(centred(first.width(), visible.x(), visible.width()),
                     centred(first.height(), visible.y(), visible.height()));
    }
    const QPointF offset = first.topLeft() + nextPasteShift(first) - source.rect.topLeft();
    place.xOffset = offset.x();
    place.yOffset = offset.y();
    return place;
}

/**
 * From the place of the first paste to that of the next one, which lies a step further each time. Those that would
 * leave the page begin at the first place again, a step aside, so that none hides another. Wide ones only go down.
 * When there is no more room aside, they go down one column, again and again. What is as tall as the page goes on over
 * the lower edge there, as long as its beginning can be read.
 */
QPointF ZelXDataMgr::nextPasteShift(const QRectF &first)
{
    const QRectF page = m_view->getVisibleSceneRect();
    const double aside = first.center().x() < page.center().x() ? PasteStep : -PasteStep;
    const double room = aside > 0 ? page.right() - first.right() : first.left() - page.left();
    const int lastRow = std::max(0, int(room / PasteStep));
    m_pasteRows = std::min(m_pasteRows, lastRow);
    const double across = first.width() > page.width() / 2 || m_pasteRows == lastRow ? 0 : PasteStep;
    const auto shift = [&] { return QPointF(m_pasteSteps * across + m_pasteRows * aside, m_pasteSteps * PasteStep); };
    const QRectF next = first.translated(shift());
    if (m_pasteSteps > 0 && m_pasteRows < lastRow &&
        (next.right() > std::max(page.right(), first.right()) || next.bottom() > page.bottom())) {
        m_pasteSteps = 0;
        ++m_pasteRows;
    }
    QPointF found = shift();
    const double top = first.top() + found.y() - page.top();
    const double free = page.height() - first.height();
    const double lowest = free > 4 * PasteStep ? free : page.height() * 0.8;
    if (m_pasteSteps > 0 && top > lowest) // not back by whole steps, or it would hide one that lies there
        found.ry() += std::fmod(top, lowest - std::fmod(lowest, PasteStep) - 7) - top;
    ++m_pasteSteps;
    return found;
}

int ZelXDataMgr::readCopies(WbfReader &reader, int count, const ZelXShape::TransMatrix &place, Warning &warning)
{
    const int baseLayer = m_scene->getMaxZValue() + 1;
    double pixels = countPixels(0);
    for (int i = 0; i < count; ++i) {
        int type = 0;
        const QByteArray record = reader.readRecord(type);
        if (!reader.isOk())
            return BrokenCopy;
        ZelXShape *shape = ZelXShape::createFromData(type, record, place, m_scene, true, true);
        // Marks that nobody may touch here, unknown items and damaged ones can't be selected.
        if (!shape || shape->isLockAll() || !shape->canSelect()) {
            delete shape;
            continue;
        }
        if (const auto *picture = dynamic_cast<const ZelXPixmap *>(shape))
            pixels += picture->getSavedPixelCount(0);
        if (const int code = findExceeded(shape, pixels, warning)) {
            delete shape;
            return code;
        }
        addReadShape(shape, baseLayer, m_view);
        if (m_reading->boardCleared)
            return 0;
    }
    return 0;
}

/** All as one step. Gives what is to be selected: groups, and items without a group. */
QList<ZelXShape *> ZelXDataMgr::sendCopies(Reading &copies)
{
    linkReadGroups(copies);
    QList<ZelXShape *> pasted = copies.groups;
    std::copy_if(copies.shapes.begin(), copies.shapes.end(), std::back_inserter(pasted),
                 [](const ZelXShape *shape) { return !shape->isInGroup(); });
    if (pasted.isEmpty())
        return pasted;
    auto *package =
        static_cast<Board::CommandPackage2 *>(Board::createCommand(Board::TypePackage2, m_scene, m_view, true));
    for (ZelXShape *shape : qAsConst(pasted)) {
        Board::addNewShape(package, shape, m_scene);
        // A host may clear the board at each record.
        if (copies.boardCleared) {
            delete package;
            return {};
        }
    }
    m_scene->addCommand(package);
    return copies.boardCleared ? QList<ZelXShape *>() : pasted;
}

// Pictures and texts from anywhere

void ZelXDataMgr::pastePicture(QPixmap picture, const QByteArray &source)
{
    ImageHandler *pictures = m_scene->getImageHandler();
    if (!pictures)
        return;
    const QPointer<ZelXDataMgr> self(this);
    const int before = m_scene->getShapeCountZelx();
    ZelXPixmap *item = nullptr;
    if (source.isEmpty())
        pictures->insertPixmap(picture, item, 0, QLatin1String(""), true);
    else
        pictures->insertRichImage(picture, source);
    // Some come later, when their address is known.
    const bool isHere = self && m_scene && m_scene->getShapeCountZelx() > before;
    if (isHere && m_view && m_view->getSceneCtl())
        finishPaste(m_view->getSceneCtl()->getSelectedData());
}

void ZelXDataMgr::pasteText(const QString &text)
{
    QStringList files = copiedFiles(text);
    if (!files.isEmpty()) {
        if (files.size() > mostNamedFiles)
            files = files.mid(0, mostNamedFiles) << QStringLiteral("…");
        ZelMsgBox::showInformation(m_scene->getParentWidget(),
                                   qtTrId("ID_ZelPainter_FilesNotPasted") + '\n' + files.join(QStringLiteral(", ")));
        return;
    }
    const QString accepted = ZelXText::acceptPasted(text, longestPastedText, m_view);
    if (accepted.trimmed().isEmpty())
        return;
    QPointF centre = m_view->mapToScene(m_view->width() / 2, m_view->height() / 2);
    // On a document the board is as long as all its pages, and the window shows a part of it.
    if (m_view->getParentWidgetIsPdf()) {
        const QWidget *parent = m_view->parentWidget();
        const QWidget *window = parent ? parent->parentWidget() : nullptr;
        centre.setY(m_view->getParentWidgetScroolValue() + (window ? window->height() / 2 : 0));
    }
    if (ZelXShape *item = createTextItem(centre, accepted))
        finishPaste({item});
}

/** Moved so that its beginning, and if possible all of it, lies on the visible page, and beside the paste before. */
ZelXShape *ZelXDataMgr::createTextItem(QPointF position, const QString &text)
{
    ZelXShape *shape = ZelXShape::createShape(ShapeText, m_scene);
    const QPointer<ZelXText> item(dynamic_cast<ZelXText *>(shape));
    if (!item)
        return nullptr;
    const QRectF page = m_view->getVisibleSceneRect();
    const QPointF corner = item->topLeftForPressPoint(position);
    const double frame = 2 * (item->document()->documentMargin() + 1);
    item->setText(ZelXText::breakLines(text, item->font(), page.width() - frame));
    const QSizeF size = item->boundingRect().size();
    const double x = std::max(page.left(), std::min(corner.x(), page.right() - size.width()));
    const double y = std::max(page.top(), std::min(corner.y(), page.bottom() - size.height()));
    const QPointF place = QPointF(x, y) + nextPasteShift({QPointF(x, y), size});
    item->setOperatorUid(m_view->getUid());
    item->startDrawing(ZelXTabletPoint(place), true);
    item->drawEnd();
    item->bringToTop();
    item->sendShape(false);
    return item;
}

/** What has come is selected, with the tool for it. While a pointer is down on the board both stay as they are. */
void ZelXDataMgr::finishPaste(const QList<ZelXShape *> &items)
{
    if (!m_view || !m_view->getSceneCtl() || items.isEmpty() || m_view->isPointerDown())
        return;
    // The tool first: a change of it ends the selection.
    m_view->onFinishPaste();
    m_view->getSceneCtl()->setSelectedData(items, true);
}
