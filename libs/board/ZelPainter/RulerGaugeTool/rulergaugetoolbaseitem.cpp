/*
 * The common part of the tools that lie on the boards: their state as a record, the limits on it,
 * presses and drags, and the link to the board below. Changes go through sendState, which tells
 * them at once or leaves the newest in m_pendingState for m_sendTimer. hearState takes the records
 * of others and uses what tell has noted to settle changes that crossed. startPress notes the
 * place that dragInside counts from, and endPress clears the press. Offsets, serializeState,
 * applyState and isValidRecord share one layout and must change together.
 */
#include "RulerGaugeTool/rulergaugetoolbaseitem.h"

#include "RulerGaugeTool/rulergaugetoolrecord.h"
#include "RulerGaugeTool/rulergaugetoolscene.h"
#include "RulerGaugeTool/rulergaugetoolsvgitem.h"
#include "RulerGaugeTool/rulergaugetoolwidget.h"
#include "ZelPainterBase/painterinterface.h"
#include "ZelUtils/commoneventfilter.h"

#include <QDateTime>
#include <QGraphicsSceneMouseEvent>

#include <cmath>

using namespace RulerGaugeToolRecord;

namespace {

constexpr int SendInterval = 68;
constexpr int TrailingSendMsec = 67;
constexpr int InUseMsec = 1000;
/** No record is on its way for longer. */
constexpr int LongestWayMsec = 2000;
/** Nobody drags so slowly. */
constexpr int SettleMsec = 400;

// The layout in bytes: type 0, flag 1, x 2, y 10, width 18, height 26, z 34, rotation 38, label
// from 46.
constexpr int NumbersOffset = 2; // after type and flag
constexpr int WidthOffset = NumbersOffset + 2 * 8;
constexpr int HeightOffset = WidthOffset + 8;
constexpr int ZOffset = NumbersOffset + 4 * 8;
constexpr int RotationOffset = ZOffset + 4;
constexpr int LabelOffset = RotationOffset + 8;
constexpr int LongestLabel = 32;
constexpr double FarthestNumber = 1e6;
constexpr double LargestSize = 10000; // every millimetre is painted

// Refuses infinity and NaN as well as numbers that are too large.
bool isNear(double number)
{
    return std::isfinite(number) && qAbs(number) <= FarthestNumber;
}

} // namespace

RulerGaugeToolBaseItem::RulerGaugeToolBaseItem(RulerGaugeToolScene *scene)
    : m_scene(scene)
    , m_inUseTimer(new QTimer(this))
{
    setPen(Qt::NoPen);          // it would widen the rectangle
    setAcceptHoverEvents(true); // buttons of a tool below must not light up
    m_inUseTimer->setSingleShot(true);
    m_inUseTimer->setInterval(InUseMsec);
    connect(&m_sendTimer, &QTimer::timeout, this, &RulerGaugeToolBaseItem::onSendData);
    m_settleTimer.setSingleShot(true);
    m_settleTimer.setInterval(SettleMsec);
    connect(&m_settleTimer, &QTimer::timeout, this, [this] { tell(serializeState()); });
}

// A last state may still be waiting for m_sendTimer, which ends with the tool, so it goes out
// here. The scene must still be there.
RulerGaugeToolBaseItem::~RulerGaugeToolBaseItem()
{
    m_scene->sendToolData(m_uniqueId, m_pendingState);
}

// The zero byte ends the label, so that a tool's own fields can follow it.
QByteArray RulerGaugeToolBaseItem::serializeState()
{
    QByteArray record;
    append(record, m_type);
    append(record, m_stateFlag);
    append(record, m_x);
    append(record, m_y);
    append(record, m_width);
    append(record, m_height);
    append(record, m_z);
    append(record, m_rotation);
    record += m_labelText.toUtf8() + '\0';
    return record;
}

// Takes its fields off the front, so that what is left in the record is the tool's own. Nothing
// but the length of the label is limited here; isValidRecord() does the rest, and has to come
// first.
void RulerGaugeToolBaseItem::applyState(QByteArray &record)
{
    m_type = take<quint8>(record);
    m_stateFlag = take<quint8>(record);
    m_x = take<double>(record);
    m_y = take<double>(record);
    m_width = take<double>(record);
    m_height = take<double>(record);
    m_z = take<int>(record);
    m_rotation = take<double>(record);
    const int end = record.indexOf('\0');
    m_labelText = QString::fromUtf8(record.left(end)).left(LongestLabel);
    if (end >= 0)
        record.remove(0, end + 1);
}

bool RulerGaugeToolBaseItem::isValidRecord(const QByteArray &record)
{
    const auto type = valueAt<quint8>(record, 0);
    // Relies on RulerTool being the first type and CompassesTool the last.
    if (type < RulerTool || type > CompassesTool || record.size() <= LabelOffset)
        return false;
    for (int offset = NumbersOffset; offset < ZOffset; offset += 8) {
        if (!isNear(valueAt<double>(record, offset)))
            return false;
    }
    if (!isNear(valueAt<int>(record, ZOffset)) || !isNear(valueAt<double>(record, RotationOffset)))
        return false;
    // NaN fails both comparisons, and so is refused too.
    const auto isWithin = [&record](int offset, double least, double most) {
        const auto number = valueAt<double>(record, offset);
        return number >= least && number <= most;
    };
    // Own fields begin behind the zero byte; without one there are none, and protractor and
    // compasses are refused. With an empty label they begin at 47, so a protractor needs at least
    // 47 + 16 = 63 bytes and compasses 47 + 9 = 56.
    const int labelEnd = record.indexOf('\0', LabelOffset);
    const int ownFields = labelEnd < 0 ? record.size() : labelEnd + 1;
    const int ownSize = record.size() - ownFields;
    if (type == ProtractorTool) {
        return ownSize >= 2 * 8 && isWithin(WidthOffset, 240, 1720) && isNear(valueAt<double>(record, ownFields)) &&
               isNear(valueAt<double>(record, ownFields + 8));
    }
    if (type == CompassesTool)
        return ownSize >= 8 + 1 && isWithin(ownFields, 0, 618); // twice the length of a leg
    return isWithin(WidthOffset, 1, LargestSize) && isWithin(HeightOffset, 1, LargestSize);
}

void RulerGaugeToolBaseItem::setAuthority(bool authority)
{
    // Whoever loses the right in the middle of a drag also loses the drag and the stroke.
    m_authority = authority;
    if (!authority)
        endPress();
}

void RulerGaugeToolBaseItem::finishDrawing()
{
    if (m_board)
        m_board->finishDrawLine(QPoint());
}

bool RulerGaugeToolBaseItem::isStateChanged()
{
    return true;
}

ZelPainterBase::ZelPainter *RulerGaugeToolBaseItem::board() const
{
    return m_board;
}

// Sending and closing

void RulerGaugeToolBaseItem::sendState()
{
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    // A clock that was set back must not hold the records up.
    if (now >= m_lastSendTime && now - m_lastSendTime < SendInterval) {
        // A change 30 ms after the last direct sending waits here. Each further one replaces it
        // and starts the timer again, until one comes after 68 ms and is sent directly. The timer
        // is for the last change, which has none behind it.
        m_pendingState = serializeState();
        m_sendTimer.start(TrailingSendMsec);
        return;
    }
    m_lastSendTime = now;
    tell(serializeState());
}

void RulerGaugeToolBaseItem::onSendData()
{
    // The timer would repeat. It can also fire after a direct sending has emptied m_pendingState;
    // then there is nothing to tell.
    m_sendTimer.stop();
    if (!m_pendingState.isEmpty())
        tell(m_pendingState);
}

// onSendData() passes m_pendingState itself, which is cleared here. So the record is copied first,
// and the copy is sent. The settle timer stops because this record already tells the newest state.
void RulerGaugeToolBaseItem::tell(const QByteArray &record)
{
    m_lastTold = record;
    m_sinceTold.start();
    m_settleTimer.stop();
    m_pendingState.clear();
    m_scene->sendToolData(m_uniqueId, m_lastTold);
}

void RulerGaugeToolBaseItem::hearState(quint64 sourceUid, QByteArray record)
{
    // A change of our own that still waits wins: it is sent, and the record heard is dropped.
    if (!m_pendingState.isEmpty()) {
        onSendData();
        return;
    }
    // Both senders compare the same two records, so that only one of them goes on.
    const bool hasCrossed = m_sinceTold.isValid() && !m_sinceTold.hasExpired(LongestWayMsec);
    // Say one side told A and the other B, A being less, and they crossed. Each applies what it
    // hears, so the two have swapped states. Only the side that told A starts the timer; after 400
    // ms it tells its state, now B, and both have B.
    if (hasCrossed && m_lastTold < record)
        m_settleTimer.start();
    m_sourceUid = sourceUid;
    applyState(record);
}

void RulerGaugeToolBaseItem::requestClose()
{
    // The right to close is asked first; after that the tool must have been without remote changes
    // for a second.
    if (!m_scene->canCloseTool())
        m_scene->showMessage(qtTrId("ID_RulerGaugeToolBaseItem_OnlyTeacherOrOwnerCanClose"));
    else if (m_inUseTimer->isActive())
        m_scene->showMessage(qtTrId("ID_RulerGaugeToolBaseItem_SomeoneUsingClostLater"));
    else
        m_scene->closeTool(m_uniqueId);
}

// Presses

RulerGaugeToolSvgItem *RulerGaugeToolBaseItem::createButton(int kind)
{
    // The rows are picked by kind, which must be 0, 1 or 2: close, resize, rotate. A missing
    // picture becomes an empty path.
    static const char *const files[][4] = {
        {"close", "close_hover", "close_disabled", nullptr},
        {"resize", "resize_hover", "resize_disabled", "rulerscale_active"},
        {"rotate", "rotate_hover", "rotate_disabled", "rotate_active"},
    };
    const auto path = [](const char *name) {
        return name ? QStringLiteral(":/images/rulerGaugeTool/%1.svg").arg(name) : QString();
    };
    const auto &names = files[kind];
    auto *button = new RulerGaugeToolSvgItem(path(names[0]), path(names[1]), path(names[2]), path(names[3]), this);
    button->setFlag(ItemIsSelectable, false);
    button->setFlag(ItemIsFocusable, false);
    return button;
}

void RulerGaugeToolBaseItem::raiseToTop()
{
    // Sends nothing when the scene reports no change, so pressing the top tool makes no record.
    if (m_scene->raiseTool(this))
        sendState();
}

bool RulerGaugeToolBaseItem::startPress(const QGraphicsSceneMouseEvent *event)
{
    if (!m_authority || event->button() != Qt::LeftButton)
        return false;
    // Ends what an earlier press has left, so that its flags do not mix with the new one.
    endPress();
    if (auto *button = dynamic_cast<RulerGaugeToolSvgItem *>(m_scene->itemAt(event->scenePos(), QTransform())))
        button->startHold();
    m_placeAtPress = pos();
    raiseToTop();
    return true;
}

void RulerGaugeToolBaseItem::endPress()
{
    finishDrawing();
    m_closePressed = m_resizing = m_rotating = m_moving = false;
}

// The offset is the pointer's distance from the point that must stay in the scene. With a scene
// from 0 to 1000, a press at 500, offset 20 and the pointer at 1100, the point 1080 is held at
// 1000, and the tool moves by 1000 + 20 - 500 = 520. Counting from the press, not the last move,
// keeps tool and pointer together when it comes back.
void RulerGaugeToolBaseItem::dragInside(QGraphicsSceneMouseEvent *event, QPointF offset)
{
    const QRectF room = m_scene->sceneRect();
    const QPointF anchor = event->scenePos() - offset;
    const QPointF inside(qBound(room.left(), anchor.x(), room.right()), qBound(room.top(), anchor.y(), room.bottom()));
    setPos(m_placeAtPress + inside + offset - event->buttonDownScenePos(Qt::LeftButton));
}

void RulerGaugeToolBaseItem::turnAround(QPointF origin, const QGraphicsSceneMouseEvent *event)
{
    // angleTo() gives 0 to 360, so a turn of 10 degrees back comes as 350 and is made -10 below.
    double step = QLineF(origin, event->pos()).angleTo(QLineF(origin, event->lastPos()));
    if (step > 180)
        step -= 360;
    setTransformOriginPoint(origin);
    // Whole turns are taken off, so that the number does not grow: 725 + 2 becomes 7.
    setRotation(std::fmod(rotation(), 360) + step);
    showLabel(angleText());
}

bool RulerGaugeToolBaseItem::noteRemoteChange()
{
    const bool changed = isStateChanged();
    // A new label counts as use too, even where the state is the same.
    if (changed || m_labelText != m_shownLabel)
        m_inUseTimer->start();
    return changed;
}

// The board below

bool RulerGaugeToolBaseItem::findBoard(QPointF itemPoint)
{
    m_board = m_scene->findBoardAt(mapToScene(itemPoint));
    hookBoard(m_board);
    return m_board;
}

/** A stroke along the tool ends when the board moves, and when the board itself ends it. */
void RulerGaugeToolBaseItem::hookBoard(QObject *board)
{
    // A second filter on the same board would end strokes twice for each event.
    if (!board || m_hookedBoards.contains(board))
        return;
    m_hookedBoards.insert(board);
    auto *filter = new CommonEventFilter(board, {QEvent::Resize, QEvent::Move}, [](QEvent *) { return true; });
    board->installEventFilter(filter);
    connect(filter, &CommonEventFilter::eventTriggred, this, [this] { finishDrawing(); });
    // The filter belongs to the board, so it must be removed when the tool goes first.
    connect(this, &QObject::destroyed, filter, &QObject::deleteLater);
    connect(static_cast<ZelPainterBase::ZelPainter *>(board), &ZelPainterBase::ZelPainter::finishToolDrawing, this,
            [this] { finishDrawing(); });
    // Another board could get the same address, and would then pass for hooked.
    connect(board, &QObject::destroyed, this, [this, board] { m_hookedBoards.remove(board); });
}

// Half the pen's width, but a width of 1 stays 1, where the division would give 0. Width 5 gives
// 2.
int RulerGaugeToolBaseItem::penOffset() const
{
    const int width = m_board ? m_board->getCurrentLineWidth() : 0;
    return width > 1 ? width / 2 : width;
}

QPoint RulerGaugeToolBaseItem::toScreen(QPointF itemPoint) const
{
    return m_scene->sceneToGlobal(mapToScene(itemPoint)).toPoint();
}

double RulerGaugeToolBaseItem::boardLength(double length) const
{
    const QList<QGraphicsView *> views = m_scene->views();
    return views.isEmpty() ? length : length * views.constFirst()->transform().m11();
}

// The added 360 keeps the result from going below 0: angle 3 at rotation 725 gives 3 - 5 + 360 =
// 358.
double RulerGaugeToolBaseItem::angleOnScreen(double angle) const
{
    return std::fmod(angle - std::fmod(rotation(), 360) + 360, 360);
}

// Needs a board, so findBoard() must have returned true before.
void RulerGaugeToolBaseItem::activateBoard()
{
    m_board->setFocus(Qt::MouseFocusReason);
    emit m_board->signalActived();
}
