// How a document gets onto the board.

#include "zelx/zelxdatamgr.h"

#include "ZelPainterBase/painttypes.h"
#include "ZelUtils/zeltrack.h"
#include "ZelWidgets/qballoontip.h"
#include "boardname.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandshapeinfo.h"
#include "commands/newcommands/version2/commandpackage2.h"
#include "sync/boardplayer.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/wbfreader.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxshapegroup.h"
#include "zelx/zelxtext.h"
#include "zelx/zelxunknowtypeshpe.h"

#include <QCoreApplication>
#include <QDebug>
#include <QElapsedTimer>
#include <QProgressBar>

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace {

const int recordsPerEventLoopTurn = 200;
/** In milliseconds. Some records take as long as hundreds of others. */
const int longestTurn = 20;
/** Twenty times a full lesson. A small packed document can hold many more, and takes all memory with them. */
const int mostPoints = 10000000;

/** How many points a record has room for. A letter takes as much memory as three of them, the end of a line nine. */
qint64 pointsIn(int type, const QByteArray &record, bool isCompact)
{
    if (type == ShapeText)
        return 3 * (qint64(record.size()) + 2 * record.count('\n'));
    const int coordinates = type == ShapePressureStroke ? 3 : 2;
    const int coordinateSize = isCompact ? sizeof(float) : sizeof(double);
    const bool isStroke = type == ShapeStroke || type == ShapeHighlighter || type == ShapePressureStroke;
    return isStroke ? record.size() / (coordinates * coordinateSize) : 0;
}

} // namespace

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

    const QPointer<ZelXDataMgr> self(this);
    const bool isRead = putOnBoard(document, showProgress);
    if (!self || !m_scene || !view)
        return false;
    ZelTrack::instance()->track(QStringLiteral("LoadingTips"),
                                {{QStringLiteral("product_mode"), QStringLiteral("教室")},
                                 {QStringLiteral("page_name"), QStringLiteral("WBF加载")},
                                 {QStringLiteral("$event_duration"), double(timer.elapsed()) / 1000.0}});
    emit view->loadWbfFinished();
    return isRead;
}

/** Tells nobody that a document was opened. */
bool ZelXDataMgr::putOnBoard(const WbfDocument &document, bool showProgress)
{
    const QPointer<ZelXDataMgr> self(this);
    const QPointer<ZelGraphicsView> view = m_scene->getFirstView();
    const bool wasEmpty = view->isEmpty();
    const bool isRead = readZippedData(document, showProgress);
    if (!self || !m_scene || !view)
        return false;
    const QList<ZelXShape *> shapes = m_scene->getAllShapes();
    const bool isAlone = std::all_of(shapes.begin(), shapes.end(), [this](const ZelXShape *shape) {
        return m_scene->isOriginal(shape->getItemId()); // others were drawn meanwhile
    });
    // An old document is to be saved anew.
    if (wasEmpty && isAlone && document.isCompact())
        m_scene->setIsDataModified(false);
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
    const double usedHeight = wasEmpty ? 0 : qMin(m_scene->itemsBoundingRect().bottom(), m_scene->height());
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
    view->setViewportUpdateMode(QGraphicsView::MinimalViewportUpdate);
    view->viewport()->update();
    if (!sendRead(reading, view))
        return false;

    view->setFocus(Qt::MouseFocusReason);
    m_scene->setIsDataModified(true);
    m_hasJustRead = true;
    view->autosaveWbf(true); // the widget's, because not every board saves to this manager's files
    m_hasJustRead = false;
    return true;
}

/** Tells the class of the items without a group. Runs the event loop in between: false when the board has gone. */
bool ZelXDataMgr::sendRead(Reading &reading, const QPointer<ZelGraphicsView> &view)
{
    const QPointer<ZelXDataMgr> self(this);
    m_reading = &reading;
    // The first paint of a full page takes long enough by itself.
    bool isTurnOver = reading.shapes.size() > recordsPerEventLoopTurn;
    QElapsedTimer timer;
    while ((!isTurnOver || runEventLoop(view)) && !reading.shapes.isEmpty()) {
        if (isTurnOver || !timer.isValid())
            timer.start();
        ZelXShape *shape = reading.shapes.takeFirst();
        if (!shape->isInGroup())
            shape->sendShape(false);
        isTurnOver = timer.elapsed() >= longestTurn;
    }
    if (!self)
        return false;
    m_reading = nullptr;
    QMetaObject::invokeMethod(this, &ZelXDataMgr::openNext, Qt::QueuedConnection);
    return m_scene && view;
}

/** The items stay where they were placed; what is told to the class refers to the final pages. */
void ZelXDataMgr::settlePages(const WbfDocument &document, double usedHeight, double shownPage)
{
    ZelGraphicsView *view = m_scene->getFirstView();
    const bool isForScreen = BoardName::isDesktopDocument(m_scene->getName());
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
    QElapsedTimer timer;
    timer.start();
    for (quint32 i = 0; i < count; ++i) {
        const int progress = int(i * 100.0 / count);
        if (progress != shownProgress && view->getProgressBar())
            view->getProgressBar()->setValue(progress);
        shownProgress = progress;
        if ((i + 1) % recordsPerEventLoopTurn == 0 || timer.elapsed() >= longestTurn) {
            if (!runEventLoop(view))
                return;
            timer.start();
        }

        ZelXShape *shape = document.hasItemLengths() ? readItem(reader, scale) : readOldItem(reader, document.version);
        if (!shape) {
            qCWarning(logDocuments) << "unsupported wfb item,abort loading";
            m_reading->hasLeftOutItems = true;
            return;
        }
        const bool isPicture = shape->getType() == ShapePicture;
        addReadShape(shape, baseLayer, view);
        // Making the small version of one photo takes as long as hundreds of strokes.
        if (isPicture && !runEventLoop(view))
            return;
    }
}

/** Null when nothing more can be read. */
ZelXShape *ZelXDataMgr::readItem(WbfReader &reader, double scale)
{
    int type = 0;
    const QByteArray record = reader.readRecord(type);
    const qint64 points = m_reading->points + pointsIn(type, record, m_reading->isCompact);
    if (points > mostPoints) {
        qCWarning(logDocuments) << "too many points or letters in this document";
        return nullptr;
    }
    m_reading->points = int(points);
    if (!reader.isOk())
        return nullptr;
    ZelXShape *shape =
        ZelXShape::createFromData(type, record, {0, 0, scale, scale}, m_scene, m_reading->isCompact, false);
    // Else they would run over the edge and over their neighbours.
    if (shape && scale != 1 && shape->getType() == ShapeText)
        static_cast<ZelXText *>(shape)->scaleLetters(scale);
    return shape;
}

/** Only a document of one page has a background for the whole board. */
bool ZelXDataMgr::takesBackground(const WbfHeader &header) const
{
    return header.hasBackground() && header.pageCount == 1 && !m_scene->isBlackBoardInClassroom();
}

void ZelXDataMgr::readBackground(const QByteArray &record)
{
    ZelXPixmap *background = ZelXPixmap::create(m_scene);
    if (!background)
        return;
    QDataStream stream(record);
    background->decodeSkin(stream, true);
    m_scene->setSkinImage(background, false);
    if (BoardPlayer *player = m_scene->getBoardPlayer())
        player->background().noteOriginal();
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
    const auto *text = shape->getType() == ShapeText ? static_cast<const ZelXText *>(shape) : nullptr;
    const auto *picture = shape->getType() == ShapePicture ? static_cast<const ZelXPixmap *>(shape) : nullptr;
    const bool isBroken = !shape->hasPlace() || (picture && !picture->hasContent());
    if (isBroken || !isRecognised)
        m_reading->hasLeftOutItems = true;
    if (isBroken || (text && text->toPlainText().isEmpty())) {
        delete shape;
        return;
    }
    if (picture)
        picture->prepareRecord();
    if (m_scene->existInScene(shape))
        shape->setItemId(view->createNewItemId());
    // A host may clear the board as soon as it hears of an item.
    if (isRecognised)
        (shape->isShapeGroup() ? m_reading->groups : m_reading->shapes).append(shape);
    m_scene->userAddShape(shape, true);
}
