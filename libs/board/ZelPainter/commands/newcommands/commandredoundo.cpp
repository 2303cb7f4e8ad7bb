/*
 * Gives commands on board items their common ground: a snapshot of how the items are, the way back
 * to it, and the label that names who is at work. getState joins the command's direction and force
 * flag with one state per item, and restore puts these back, touching just the items that differ
 * by then. A command that changes its items early calls noteEarlierState first; takeEarlierState
 * hands out that note once and otherwise the present state. The base doCommand does nothing, so
 * the change itself is left to derived classes.
 */
#include "commands/newcommands/commandredoundo.h"

#include "labels/userlabelmgr.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"
#include "zelx/zelxshapegroup.h"
#include "zelx/zelxtext.h"

#include <algorithm>
#include <utility>

namespace Board {

namespace {

ZelXUuid labelKey(quint64 uid, quint8 groupId)
{
    return ZelXUuid(uid, 0, 0, groupId);
}

/** What getItemState notes, in this order. */
enum StatePart {
    // The values are indexes into the list that getItemState builds, so a new part needs the same
    // place here and there, and a branch in setItemState.
    StateText,
    StatePenWidth,
    StateDashes,
    StateLineColour,
    StateFillColour,
    StateGeometry,
    StatePosition,
    StateRotation,
    StateFlags,
    StateLayer,
    StateOnBoard,
    StatePartCount
};

QVariant dashesOf(const ZelXShape *item)
{
    QVariantList dashes;
    for (double length : item->getDashPattern())
        dashes.append(length);
    return dashes;
}

QVector<double> toDashPattern(const QVariant &dashes)
{
    QVector<double> pattern;
    for (const QVariant &length : dashes.toList())
        pattern.append(length.toDouble());
    return pattern;
}

} // namespace

CommandRedoUndo::CommandRedoUndo(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandHeader(view->getUid(), view->getGroupId(), view->getDeviceCode())
    , m_view(view)
    , m_scene(scene)
    , m_authorId(labelKey(m_uid, m_groupId))
{}

CommandRedoUndo::~CommandRedoUndo() = default;

bool CommandRedoUndo::isValid() const
{
    // One free item is enough: with two of three items locked the command still counts as valid.
    // Without m_force an empty list gives false.
    return m_force || std::any_of(m_items.begin(), m_items.end(),
                                  [](const ZelXShape *item) { return !item->isLockAll() && !item->isReleased(); });
}

void CommandRedoUndo::prepareRedoUndo(bool undo)
{
    m_isUndo = undo;
    // When no item can be changed, m_done stays as it was, so a doCommand that checks it does not
    // run a second time. The direction is switched all the same.
    if (isValid())
        m_done = false;
}

void CommandRedoUndo::doCommand() {}

void CommandRedoUndo::rearm()
{
    m_isUndo = false;
    m_done = false;
}

QVariant CommandRedoUndo::getItemState(ZelXShape *item) const
{
    const auto text = dynamic_cast<const ZelXText *>(item);
    QVariantList state;
    state.reserve(StatePartCount);
    state << (text ? text->getText() : QString()) << item->getStoredPenWidth() << dashesOf(item)
          << item->getLineXColor().toWord() << item->getFillXColor().toWord() << item->getShownGeometry()
          << QPointF(item->getX(), item->getY()) << item->getRotation() << item->getFlags() << item->getZValue()
          << m_scene->isOnBoard(item);
    return state;
}

void CommandRedoUndo::setItemState(ZelXShape *item, const QVariant &state)
{
    // The qualified call gets the full list even in a class that overrides getItemState with a
    // shorter one, since the indexes below are those of StatePart. The state passed in must have
    // the same full layout.
    const QVariantList now = CommandRedoUndo::getItemState(item).toList();
    const QVariantList earlier = state.toList();
    const auto differs = [&](StatePart part) { return now[part] != earlier[part]; };
    // Some setters do more than they say, so only what has changed is set.
    if (differs(StateText))
        static_cast<ZelXText *>(item)->setText(earlier[StateText].toString());
    // Width and dashes share one setter, so a change in either sets both. Position and rotation
    // below are paired likewise.
    if (differs(StatePenWidth) || differs(StateDashes))
        item->setPenWidthAndDash(earlier[StatePenWidth].toInt(), toDashPattern(earlier[StateDashes]));
    if (differs(StateLineColour))
        item->setLineColor(ZelXColor::fromWord(earlier[StateLineColour].toUInt()));
    if (differs(StateFillColour))
        item->setFillColor(ZelXColor::fromWord(earlier[StateFillColour].toUInt()));
    if (differs(StateGeometry))
        item->setGeometryData(earlier[StateGeometry].toByteArray(), false);
    if (differs(StatePosition) || differs(StateRotation)) {
        const QPointF position = earlier[StatePosition].toPointF();
        item->setPosAndRotation(position.x(), position.y(), earlier[StateRotation].toDouble());
    }
    if (differs(StateFlags))
        item->setFlags(earlier[StateFlags].toUInt());
    if (differs(StateLayer))
        item->setZValue(earlier[StateLayer].toInt());
    if (differs(StateOnBoard))
        setOnBoard(item, earlier[StateOnBoard].toBool());
}

void CommandRedoUndo::setOnBoard(ZelXShape *item, bool on)
{
    ZelXShapeGroup *group = item->getGroup();
    if (on) {
        m_scene->userAddShape(item, false);
        if (group)
            m_scene->addShapeGroupItem(group);
    } else {
        m_scene->userRemoveShape(item, false);
        if (group)
            m_scene->removeShapeGroupItem(group);
    }
}

EarlierState CommandRedoUndo::getState()
{
    EarlierState state{this, m_isUndo, m_force, getItems(), {}};
    state.itemStates.reserve(state.items.size());
    for (ZelXShape *item : qAsConst(state.items))
        state.itemStates.append(getItemState(item));
    return state;
}

void CommandRedoUndo::noteEarlierState()
{
    // The first note wins: several changes made before the history asks still lead back to the
    // state before the first of them.
    if (!m_noted.command)
        m_noted = getState();
}

EarlierState CommandRedoUndo::takeEarlierState()
{
    // The exchange also empties m_noted, so the next step starts without a note. An item noted at
    // x 10 and then moved to 40 is reported at 10; without the note it would be 40.
    return m_noted.command ? std::exchange(m_noted, EarlierState()) : getState();
}

void CommandRedoUndo::restore(const EarlierState &earlier)
{
    m_isUndo = earlier.isUndo;
    m_force = earlier.force;
    restoreItems(earlier);
}

void CommandRedoUndo::restoreItems(const EarlierState &earlier)
{
    // Both lists run in parallel by index, as getState fills them. The calls are virtual, so a
    // command with its own form of state compares and sets that form.
    for (int i = 0; i < earlier.items.size(); ++i) {
        // Most items are as they were, and setting them anew costs more than asking.
        if (getItemState(earlier.items[i]) != earlier.itemStates[i])
            setItemState(earlier.items[i], earlier.itemStates[i]);
    }
}

void CommandRedoUndo::exchangeItem(ZelXShape *item, ZelXShape *successor)
{
    std::replace(m_items.begin(), m_items.end(), item, successor);
}

void CommandRedoUndo::deserialize(QDataStream &stream, bool isRealTime)
{
    CommandHeader::deserialize(stream, isRealTime);
    // The constructor made the label id from the view's user. After reading, uid and group id may
    // be those of another author, so the id is made anew.
    m_authorId = labelKey(m_uid, m_groupId);
}

bool CommandRedoUndo::isSelected() const
{
    const ZelSceneControl *control = m_view ? m_view->getSceneCtl() : nullptr;
    return control && std::any_of(m_items.begin(), m_items.end(),
                                  [control](const ZelXShape *item) { return control->isSelected(item); });
}

void CommandRedoUndo::showAuthorLabel()
{
    if (isOwnCommand() || !m_isRealTime || m_items.isEmpty())
        return;
    if (m_items.size() == 1) {
        m_items.first()->showDrawingUser(m_uid);
        return;
    }
    if (!m_view || !m_view->getUserLabelMgr())
        return;
    // Comparing the edges also counts a rectangle without width and height, which QRectF::united
    // would leave out. Items from 0 to 10 and from 30 to 50 give an area from 0 to 50, with the
    // label at 25.
    QRectF area = m_items.first()->getSceneRect();
    for (ZelXShape *item : qAsConst(m_items)) {
        const QRectF rect = item->getSceneRect();
        area.setCoords(qMin(area.left(), rect.left()), qMin(area.top(), rect.top()), qMax(area.right(), rect.right()),
                       qMax(area.bottom(), rect.bottom()));
    }
    m_view->getUserLabelMgr()->showUserLabel(m_uid, m_authorId, area.center().x(), area.center().y());
}

void CommandRedoUndo::hideAuthorLabel()
{
    if (!m_isRealTime)
        return;
    // The choice by the number of items must match showAuthorLabel, or the label that was shown is
    // not the one taken down.
    if (m_items.size() == 1)
        m_items.first()->hideDrawingUser(m_uid);
    else if (m_view && m_view->getUserLabelMgr())
        m_view->getUserLabelMgr()->hideItemLabel(m_authorId);
}

bool CommandRedoUndo::hasLockedItem() const
{
    return std::any_of(m_items.begin(), m_items.end(), [](const ZelXShape *item) { return item->isLockAll(); });
}

bool CommandRedoUndo::isOwnCommand() const
{
    return m_view && m_uid == m_view->getUid() && m_deviceCode == m_view->getDeviceCode();
}

} // namespace Board
