#include "zelx/zelxdatamgr.h"

#include "ZelPainterBase/painttypes.h"
#include "ZelUtils/zeltrack.h"
#include "ZelWidgets/qballoontip.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandshapeinfo.h"
#include "commands/newcommands/taggedbinary.h"
#include "commands/newcommands/version2/commandpackage2.h"
#include "interface/zelmix.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/wbfreader.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxshapegroup.h"
#include "zelx/zelxunknowtypeshpe.h"

#include <QCoreApplication>
#include <QDebug>
#include <QElapsedTimer>
#include <QProgressBar>

#include <cmath>
#include <limits>
#include <utility>

namespace {

const char magic[] = "wbf";
const quint16 currentVersion = 50;
const int recordCountOffset = 2;
const int recordsPerEventLoopTurn = 200;
/** Twenty times a full lesson. A small packed document can hold many more, and takes all memory with them. */
const int mostPoints = 10000000;

/** How many points a record has room for. */
int pointsIn(int type, const QByteArray &record, bool isCompact)
{
    const int coordinates = type == ShapePressureStroke ? 3 : 2;
    const int coordinateSize = isCompact ? sizeof(float) : sizeof(double);
    const bool isStroke = type == ShapeStroke || type == ShapeHighlighter || type == ShapePressureStroke;
    return isStroke ? record.size() / (coordinates * coordinateSize) : 0;
}

QRectF unitedRect(const QList<ZelXShape *> &shapes)
{
    QRectF united;
    for (ZelXShape *shape : shapes) {
        if (shape)
            united |= shape->getSceneRect();
    }
    return united;
}

} // namespace

void ZelXDataMgr::writeWbf(QList<ZelXShape *> &shapes, QByteArray &out, int pageCount, unsigned int flags,
                           QRectF *bounds, bool clipboard)
{
    if (!m_view || !m_scene || !m_scene->getFirstView())
        return;
    out.clear();
    if (bounds)
        *bounds = unitedRect(shapes);
    const QByteArray inner = writeInnerBlock(shapes, pageCount, flags, clipboard);
    if (!inner.isEmpty())
        out = wrapInnerBlock(inner, clipboard ? nullptr : mixService());
    qCInfo(logDocuments) << "black board old write wbf wbf data size" << out.size();
}

QByteArray ZelXDataMgr::writeInnerBlock(const QList<ZelXShape *> &shapes, int pageCount, unsigned int flags,
                                        bool clipboard)
{
    QByteArray inner;
    QDataStream stream(&inner, QIODevice::WriteOnly);
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    stream << quint16(pageCount) << quint16(0) << float(m_view->getPageHeight()) << float(m_view->getPageWidth())
           << quint8(0) << Board::_tagBinary(QCoreApplication::applicationVersion().toUtf8())
           << qint64(m_view->getCurTime()) << m_documentColor;
    // The background belongs to the board, not to what is copied from it.
    ZelXPixmap *background = clipboard ? nullptr : m_scene->getSkin();
    if (background)
        background->encodeSkin(stream);
    else
        stream << quint32(0);

    int count = 0;
    const auto write = [&](ZelXShape *shape) {
        const int start = inner.size();
        shape->setItemIndex(quint16(count));
        shape->encodeZip(stream, int(flags), count, clipboard);
        // Empty texts and unrecognised items write nothing; a reader would look for them.
        if (inner.size() > start)
            ++count;
    };
    QSet<const ZelXShape *> groups;
    for (const ZelXShape *shape : shapes) {
        if (shape && shape->isShapeGroup())
            groups.insert(shape);
    }
    for (ZelXShape *shape : shapes) {
        // A group comes after its members, whose numbers it names.
        if (!shape || (shape->isInGroup() && groups.contains(shape->getGroup())))
            continue;
        if (const auto *group = dynamic_cast<ZelXShapeGroup *>(shape)) {
            QList<ZelXShape *> members = group->getShapes();
            std::stable_sort(members.begin(), members.end(),
                             [](const ZelXShape *a, const ZelXShape *b) { return a->getZValue() < b->getZValue(); });
            for (ZelXShape *member : qAsConst(members))
                write(member);
        }
        write(shape);
    }
    if (count > std::numeric_limits<quint16>::max()) {
        qCWarning(logDocuments) << "the board has more items than a document can hold";
        return QByteArray();
    }
    qToBigEndian(quint16(count), inner.data() + recordCountOffset);
    return inner;
}

/** Adds the outer layer. Runs on the saving thread as well. */
QByteArray ZelXDataMgr::wrapInnerBlock(const QByteArray &inner, ZelMix *mix)
{
    QByteArray block = inner;
    const QByteArray packed = mix ? mix->GZipCompress(block) : QByteArray();
    QByteArray document;
    QDataStream stream(&document, QIODevice::WriteOnly);
    stream << magic << currentVersion << quint8(!packed.isEmpty());
    document += packed.isEmpty() ? inner : packed;
    return document;
}

/** False for a version that is read in another way. */
bool ZelXDataMgr::readOuterLayer(WbfReader &reader, bool &packed)
{
    reader.readBlock(); // documents are known by their version; the magic differs in some
    const quint16 version = reader.read<quint16>();
    packed = reader.read<quint8>();
    return reader.isOk() && version >= currentVersion;
}

/** The inner block is a view of the data when it was not packed. */
bool ZelXDataMgr::unpackOuterLayer(const QByteArray &data, QByteArray &inner) const
{
    WbfReader reader(data);
    bool packed = false;
    if (!readOuterLayer(reader, packed))
        return false;
    inner = reader.readRest();
    if (packed) {
        ZelMix *mix = mixService();
        inner = mix ? mix->GZipUnCompress(inner) : QByteArray();
    }
    return true;
}

ZelXDataMgr::OpenedDocument ZelXDataMgr::openDocument(const QByteArray &data) const
{
    auto document = std::make_shared<WbfDocument>();
    document->data = data;
    if (unpackOuterLayer(document->data, document->inner)) {
        WbfReader reader(document->inner);
        if (document->header.read(reader)) {
            document->records = reader.readRest();
            return document;
        }
    } else if (openOldDocument(*document)) {
        return document;
    }
    qCWarning(logDocuments) << "unsupported wbf, version error!";
    return nullptr;
}

bool ZelXDataMgr::read(QByteArray &data, bool showProgress)
{
    const OpenedDocument document = openDocument(data);
    return document && readDocument(*document, showProgress);
}

bool ZelXDataMgr::readDocument(const WbfDocument &document, bool showProgress)
{
    QElapsedTimer timer;
    timer.start();
    const QPointer<ZelGraphicsView> view = m_scene ? m_scene->getFirstView() : nullptr;
    if (!view || m_reading)
        return false;

    const bool wasEmpty = view->isEmpty();
    const QPointer<ZelXDataMgr> self(this);
    const bool isRead = readZippedData(document, showProgress);
    if (!self || !m_scene || !view)
        return false;
    // An old document is to be saved anew.
    if (wasEmpty && document.isCompact())
        m_scene->setIsDataModified(false);
    ZelTrack::instance()->track(QStringLiteral("LoadingTips"),
                                {{QStringLiteral("product_mode"), QStringLiteral("教室")},
                                 {QStringLiteral("page_name"), QStringLiteral("WBF加载")},
                                 {QStringLiteral("$event_duration"), double(timer.elapsed()) / 1000.0}});
    emit view->loadWbfFinished();
    return isRead;
}

bool ZelXDataMgr::readZippedData(const WbfDocument &document, bool showProgress)
{
    const QPointer<ZelXDataMgr> self(this);
    const QPointer<ZelGraphicsView> view = m_scene->getFirstView();
    const WbfHeader &header = document.header;

    const bool wasEmpty = view->isEmpty();
    if (document.isCompact())
        reserveItemIds(view);
    const double usedHeight = wasEmpty ? 0 : m_scene->itemsBoundingRect().bottom();
    const double shownPage = view->getCurrentTargetPageIndex();
    if (document.isCompact())
        m_documentColor = header.color;
    view->reviseTotalPageCount(header.pageCount, int(header.pageWidth), int(header.pageHeight));
    if (view->getBalloonTip())
        view->getBalloonTip()->hide();
    if (showProgress) {
        view->createProgressBar();
        if (view->getProgressBar())
            view->getProgressBar()->setVisible(true);
    }

    view->setViewportUpdateMode(QGraphicsView::NoViewportUpdate);
    if (takesBackground(header))
        readBackground(header.background);
    Reading reading;
    reading.isCompact = document.isCompact();
    reading.hasLeftOutItems = document.hasLeftOutItems;
    m_reading = &reading;
    readRecords(document, view);
    if (!self)
        return false;
    m_reading = nullptr;
    QMetaObject::invokeMethod(this, &ZelXDataMgr::openNext, Qt::QueuedConnection);
    if (!m_scene || !view)
        return false;

    QList<ZelXUuid> ids;
    for (const ZelXShape *shape : reading.shapes + reading.groups)
        ids.append(shape->getItemId());
    m_scene->setOriginalItems(ids);
    if (view->getProgressBar())
        view->getProgressBar()->setVisible(false);
    if (wasEmpty)
        m_scene->setIsDataModified(false);
    view->setViewportUpdateMode(QGraphicsView::MinimalViewportUpdate);
    addCleanStackForHomework();

    settlePages(document, usedHeight, shownPage);
    linkReadGroups(reading);
    m_hasLeftOutItems = reading.hasLeftOutItems;
    for (ZelXShape *group : qAsConst(reading.groups)) {
        auto *package = static_cast<Board::CommandPackage2 *>(
            Board::createCommand(Board::TypePackage2, m_scene, m_scene->getFirstView(), true));
        Board::addNewShape(package, group, m_scene);
        m_scene->addCommand(package);
    }
    for (ZelXShape *shape : qAsConst(reading.shapes)) {
        if (!shape->isInGroup())
            shape->sendShape(false);
    }

    view->update();
    view->setFocus(Qt::MouseFocusReason);
    view->update();
    m_scene->setIsDataModified(true);
    m_hasJustRead = true;
    view->autosaveWbf(true); // the widget's, because not every board saves to this manager's files
    m_hasJustRead = false;
    return true;
}

/** The items stay where they were placed; what is told to the class refers to the final pages. */
void ZelXDataMgr::settlePages(const WbfDocument &document, double usedHeight, double shownPage)
{
    ZelGraphicsView *view = m_scene->getFirstView();
    const bool isForScreen = m_scene->getName().compare(QLatin1String("OS"), Qt::CaseInsensitive) == 0;
    if (m_scene->isBlackBoardInClassroom() || !document.hasPageSize())
        view->reviseTotalPageCount(BlackboardPages::count, BlackboardPages::width, BlackboardPages::height);
    else if (isForScreen && !document.isCompact())
        view->reviseTotalPageCount(1, 1280, 720);
    // What was on later pages stays within reach.
    if (usedHeight > m_scene->height() && !m_scene->isBlackBoardInClassroom()) {
        view->reviseTotalPageCount(int(std::ceil(usedHeight / view->getPageHeight())), view->getPageWidth(),
                                   view->getPageHeight());
        view->turnToPage(shownPage, false, false);
    }
}

/**
 * Each item that is read gets the id of its number in the document, by which groups find their members. These ids lie
 * above all that the board has ever used: others may still act on items that were cleared just now. The ids that the
 * factory draws meanwhile lie above them.
 */
void ZelXDataMgr::reserveItemIds(ZelGraphicsView *view)
{
    const quint64 lastId = view->getCurrentItemSequence();
    const quint64 baseId = lastId == 0 ? 0 : lastId + 1;
    view->setCurrentItemBaseId(baseId);
    view->setCurrentItemId(baseId + std::numeric_limits<quint16>::max());
}

/** Gives the groups their members. Those that find none leave the board. */
void ZelXDataMgr::linkReadGroups(Reading &reading)
{
    QHash<quint16, ZelXShape *> itemsByNumber;
    for (ZelXShape *shape : reading.shapes)
        itemsByNumber.insert(shape->getItemIndex(), shape);
    for (ZelXShape *group : std::exchange(reading.groups, {})) {
        if (static_cast<ZelXShapeGroup *>(group)->linkShapes(itemsByNumber)) {
            reading.groups.append(group);
        } else {
            m_scene->removeShapeGroupItem(group);
            reading.hasLeftOutItems = true;
        }
    }
}

/** Runs the event loop in between: afterwards this object, its scene or the view may be gone. */
void ZelXDataMgr::readRecords(const WbfDocument &document, const QPointer<ZelGraphicsView> &view)
{
    WbfReader reader(document.records);
    const WbfHeader &header = document.header;
    const quint32 count = header.recordCount;
    // The blackboard keeps its width: what lies at the right of a wider page must stay within reach.
    const bool isTooWide = m_scene->isBlackBoardInClassroom() && header.pageWidth > BlackboardPages::width;
    const double scale = isTooWide ? BlackboardPages::width / double(header.pageWidth) : 1.0;
    const int baseLayer = m_scene->getMaxZValue() + 1;
    int shownProgress = -1;
    for (quint32 i = 0; i < count; ++i) {
        const int progress = int(i * 100.0 / count);
        if (progress != shownProgress && view->getProgressBar())
            view->getProgressBar()->setValue(progress);
        shownProgress = progress;
        if ((i + 1) % recordsPerEventLoopTurn == 0 && !runEventLoop(view))
            return;

        ZelXShape *shape = document.hasItemLengths() ? readItem(reader, scale) : readOldItem(reader, document.version);
        if (!shape) {
            qCWarning(logDocuments) << "unsupported wfb item,abort loading";
            m_reading->hasLeftOutItems = true;
            return;
        }
        const bool isPicture = shape->getType() == ShapePicture;
        addReadShape(shape, baseLayer, view);
        // Decoding one photo takes as long as hundreds of strokes.
        if (isPicture && !runEventLoop(view))
            return;
    }
}

/** Null when nothing more can be read. */
ZelXShape *ZelXDataMgr::readItem(WbfReader &reader, double scale)
{
    int type = 0;
    const QByteArray record = reader.readRecord(type);
    m_reading->points += pointsIn(type, record, m_reading->isCompact);
    if (m_reading->points > mostPoints) {
        qCWarning(logDocuments) << "too many points in this document";
        return nullptr;
    }
    if (!reader.isOk())
        return nullptr;
    return ZelXShape::createFromData(type, record, {0, 0, scale, scale}, m_scene, m_reading->isCompact, false);
}

/** Only a document of one page has a background for the whole board. */
bool ZelXDataMgr::takesBackground(const WbfHeader &header) const
{
    const int emptyBackground = 41;
    return header.background.size() > emptyBackground && header.pageCount == 1 && !m_scene->isBlackBoardInClassroom();
}

void ZelXDataMgr::readBackground(const QByteArray &record)
{
    ZelXShape *shape = ZelXShape::createShape(ShapePicture, m_scene);
    auto *background = dynamic_cast<ZelXPixmap *>(shape);
    if (!background)
        return;
    QDataStream stream(record);
    background->decodeSkin(stream, true);
    m_scene->setSkinImage(background, false);
}

/** False when there is nothing left to read into. */
bool ZelXDataMgr::runEventLoop(const QPointer<ZelGraphicsView> &view)
{
    const QPointer<ZelXDataMgr> self(this);
    const bool isBlackboard = m_scene->isBlackBoardInClassroom();
    const int pageCount = view->getPageNum();
    const int pageWidth = view->getPageWidth();
    const int pageHeight = view->getPageHeight();
    // Strokes and page turns of the class refer to the blackboard's own pages, not to the document's.
    if (isBlackboard)
        view->reviseTotalPageCount(BlackboardPages::count, BlackboardPages::width, BlackboardPages::height);
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    if (!self || !m_scene || !view || m_reading->boardCleared)
        return false;
    if (isBlackboard)
        view->reviseTotalPageCount(pageCount, pageWidth, pageHeight);
    return true;
}

void ZelXDataMgr::addReadShape(ZelXShape *shape, int baseLayer, ZelGraphicsView *view)
{
    const qint64 layer = qint64(shape->getZValue()) + baseLayer;
    shape->setZValue(int(qBound<qint64>(std::numeric_limits<int>::min(), layer, std::numeric_limits<int>::max())));
    shape->setOperatorUid(view->getUid());
    // An unrecognised item has read no number and keeps its own id. It stays on this board and is told to nobody.
    const bool isRecognised = !dynamic_cast<ZelxUnKnowTypeShpe *>(shape);
    if (isRecognised && m_reading->isCompact)
        shape->setItemId(view->createNewItemId(shape->getItemIndex()));
    if (!isRecognised || !shape->hasPlace())
        m_reading->hasLeftOutItems = true;
    if (!shape->hasPlace()) {
        delete shape;
        return;
    }
    if (m_scene->existInScene(shape))
        shape->setItemId(view->createNewItemId());
    // A host may clear the board as soon as it hears of an item.
    if (isRecognised)
        (shape->isShapeGroup() ? m_reading->groups : m_reading->shapes).append(shape);
    m_scene->userAddShape(shape, true);
}
