/*
 * Turns edits of the selected shapes into commands for the scene. A move, scaling or rotation
 * keeps one command open: the start method makes it, each step changes it and hands it to the
 * scene again, and finishAll ends it, also before the next such edit opens. m_command and m_edit
 * hold that state between calls. The other edits make fresh commands and hand them over at once,
 * many of them in parts that respect the command's item limit. Changes that belong together, such
 * as a new font size with its new line breaks, travel in one package.
 */
#include "multioperate/multioperate.h"

#include "commands/newcommands/commandchangezvalue.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandlockorunlock.h"
#include "commands/newcommands/commandshapeinfo.h"
#include "commands/newcommands/version2/commandchangecolor2.h"
#include "commands/newcommands/version2/commandchangesize2.h"
#include "commands/newcommands/version2/commandchangetext2.h"
#include "commands/newcommands/version2/commandchangewidth2.h"
#include "commands/newcommands/version2/commanddelete2.h"
#include "commands/newcommands/version2/commandmove2.h"
#include "commands/newcommands/version2/commandpackage2.h"
#include "commands/newcommands/version2/commandrotate2.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxshape.h"
#include "zelx/zelxshapegroup.h"
#include "zelx/zelxtext.h"

#include <QDebug>

#include <algorithm>
#include <cmath>
#include <limits>

using namespace Board;

namespace {

const double copyOffset = 20.0;

// Null entries are dropped before accept sees them, so the tests need no check of their own. The
// order of the rest is kept.
template <typename Accept>
QList<ZelXShape *> filtered(const QList<ZelXShape *> &shapes, Accept accept)
{
    QList<ZelXShape *> accepted;
    std::copy_if(shapes.begin(), shapes.end(), std::back_inserter(accepted),
                 [&accept](ZelXShape *shape) { return shape && accept(shape); });
    return accepted;
}

bool isUnlocked(ZelXShape *shape)
{
    return !shape->isLockAll();
}

/** Text, ink and catalogue shapes have no handles of this kind. */
bool isScalable(ZelXShape *shape)
{
    switch (shape->getType()) {
    case ShapeRectangle:
    case ShapeCircle:
    case ShapePicture:
    case ShapeEllipse:
    case ShapeLine:
    case ShapeTriangle:
    case ShapeGradeSticker:
        return !shape->isLockSize();
    default:
        return false;
    }
}

// Groups are opened one level deep, and their members take the group's place in the order.
QList<ZelXShape *> expandGroups(const QList<ZelXShape *> &shapes)
{
    QList<ZelXShape *> expanded;
    for (ZelXShape *shape : shapes) {
        if (const auto group = dynamic_cast<ZelXShapeGroup *>(shape))
            expanded += group->getShapes();
        else
            expanded += shape;
    }
    return expanded;
}

/** Calls edit with as many shapes as one command takes at a time. */
template <typename Edit>
void forEachCommand(const QList<ZelXShape *> &shapes, Edit edit)
{
    // If the limit were 50, a list of 120 would go out as 50, 50 and 20. An empty list makes no
    // call at all.
    for (int first = 0; first < shapes.size(); first += CommandRedoUndo::maxItems)
        edit(shapes.mid(first, CommandRedoUndo::maxItems));
}

/** A member that has a start and an end: the others have both before the package comes. */
template <typename Member, typename Change>
void addMember(CommandPackage2 *package, Member *member, ZelGraphicsScene *scene, Change change)
{
    // Set before the scene sees the member for the first time. The scene then gets it twice, once
    // as started and once as finished, and only the finished member joins the package.
    member->setPretest(true);
    scene->addCommand(member);
    change(member);
    member->finish();
    scene->addCommand(member);
    package->addCommand(member);
}

} // namespace

MultiOperate::MultiOperate(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : m_scene(scene)
    , m_view(view)
{}

template <typename Command>
Command *MultiOperate::make(CommandType type) const
{
    // The cast is unchecked, so the type has to be the one that creates this Command class.
    return static_cast<Command *>(createCommand(type, m_scene, m_view, true));
}

template <typename Command>
Command *MultiOperate::open(Edit edit, CommandType type, const QList<ZelXShape *> &shapes)
{
    // Nothing to edit also means that a running edit is left alone.
    if (shapes.isEmpty())
        return nullptr;
    // Only one edit is open at a time; the previous one must be finished before m_command is
    // overwritten.
    finishAll();
    m_scene->addModifiedItems(shapes);
    auto *command = make<Command>(type);
    m_command = command;
    // If no command could be made, no edit counts as open, and running() will try to start again
    // at the next step.
    m_edit = command ? edit : EditNone;
    return command;
}

template <typename Command, typename Start>
Command *MultiOperate::running(Edit edit, Start start)
{
    // A step that arrives without its start, or during another kind of edit, starts its own. If
    // that fails, for example because every shape is locked, the second test ends the step.
    if (m_edit != edit)
        start();
    if (m_edit != edit)
        return nullptr;
    // A new command would apply the whole way once more: with its command the drag is over.
    if (!m_command && m_view->getSceneCtl())
        QMetaObject::invokeMethod(m_view->getSceneCtl(), "stopOperation", Qt::QueuedConnection);
    // The edit decides which class the command has, so the cast fits as long as each edit opens
    // with one type. The pointer is null if the command has been deleted meanwhile.
    return static_cast<Command *>(m_command.data());
}

void MultiOperate::finishAll()
{
    // The members are emptied before finish and addCommand run, so a call that comes back here
    // from either of them finds nothing left to end.
    const QPointer<CommandHeader> command = m_command;
    m_command.clear();
    m_edit = EditNone;
    if (!command)
        return;
    command->finish();
    m_scene->addCommand(command);
}

void MultiOperate::startMoveShapes(const QList<ZelXShape *> &shapes)
{
    // Groups are opened before the filter, so a locked member stays where it is while the rest of
    // its group moves.
    const QList<ZelXShape *> movable = filtered(expandGroups(shapes), isUnlocked);
    if (auto *command = open<CommandMove2>(EditMove, TypeMove2, movable)) {
        command->startMove(movable);
        m_scene->addCommand(command);
    }
}

void MultiOperate::moveShapes(const QList<ZelXShape *> &shapes, double dx, double dy)
{
    // Checked before running(), so a value that is not a number neither opens an edit nor reaches
    // the open command.
    if (!std::isfinite(dx) || !std::isfinite(dy))
        return;
    if (auto *command = running<CommandMove2>(EditMove, [&] { startMoveShapes(shapes); })) {
        command->moveBy(dx, dy);
        m_scene->addCommand(command);
    }
}

void MultiOperate::addMove(CommandPackage2 *package, ZelXShape *shape, QPointF way)
{
    auto *move = make<CommandMove2>(TypeMove2);
    move->startMove({shape});
    addMember(package, move, m_scene, [way](CommandMove2 *m) { m->moveBy(way.x(), way.y()); });
}

// Leaves m_command and m_edit as they are, so it does not end an open edit.
void MultiOperate::moveQuietly(ZelXShape *shape, QPointF way)
{
    if (auto *package = make<CommandPackage2>(TypePackage2)) {
        package->setPackFlag(true);
        addMove(package, shape, way);
        m_scene->addCommand(package);
    }
}

void MultiOperate::countScaledShape(const QList<ZelXShape *> &shapes) const
{
    BuriedPointManager *tracker = m_scene->getBuriedPointManager();
    // Only the scaling of a single shape is counted, and only if the scene has a tracker.
    if (tracker && shapes.size() == 1)
        tracker->setRecognisedItemType(quint32(shapes.first()->getType()));
}

void MultiOperate::startScaleShapes(const QList<ZelXShape *> &shapes, QRectF range, int handle, bool flag)
{
    // Unlike for a move, groups are not opened here: what isScalable does not list is left out.
    const QList<ZelXShape *> scalable = filtered(shapes, isScalable);
    if (auto *command = open<CommandChangeSize2>(EditScale, TypeChangeSize2, scalable)) {
        countScaledShape(scalable);
        command->startResize(scalable, range, handle, flag);
        m_scene->addCommand(command);
    }
}

void MultiOperate::scaleShapes(const QList<ZelXShape *> &shapes, QRectF range, int handle, QPointF position, bool flag)
{
    // Range and handle serve only a start that has to be made up for; a running command gets just
    // the position and the flag.
    if (auto *command =
            running<CommandChangeSize2>(EditScale, [&] { startScaleShapes(shapes, range, handle, flag); })) {
        command->resizeTo(position, flag);
        m_scene->addCommand(command);
    }
}

void MultiOperate::startGestureScaleShapes(const QList<ZelXShape *> &shapes)
{
    const QList<ZelXShape *> scalable = filtered(shapes, isScalable);
    // The command type is that of the handles, but the edit is another. Going from a handle to a
    // gesture thus finishes the first command instead of continuing it.
    if (auto *command = open<CommandChangeSize2>(EditGestureScale, TypeChangeSize2, scalable)) {
        countScaledShape(scalable);
        command->startGestureScale(scalable);
        m_scene->addCommand(command);
    }
}

void MultiOperate::gestureScaleShapes(const QList<ZelXShape *> &shapes, double factor)
{
    if (!std::isfinite(factor))
        return;
    if (auto *command = running<CommandChangeSize2>(EditGestureScale, [&] { startGestureScaleShapes(shapes); })) {
        command->scaleBy(factor);
        m_scene->addCommand(command);
    }
}

void MultiOperate::startRotateShapes(const QList<ZelXShape *> &shapes)
{
    // Groups stay whole here, so the lock that counts is that of the group itself.
    const QList<ZelXShape *> rotatable = filtered(shapes, isUnlocked);
    if (auto *command = open<CommandRotate2>(EditRotate, TypeRotate2, rotatable)) {
        command->startRotate(rotatable);
        m_scene->addCommand(command);
    }
}

void MultiOperate::rotateShapes(const QList<ZelXShape *> &shapes, double angle)
{
    if (!std::isfinite(angle))
        return;
    if (auto *command = running<CommandRotate2>(EditRotate, [&] { startRotateShapes(shapes); })) {
        command->rotateBy(angle);
        m_scene->addCommand(command);
    }
}

void MultiOperate::setShapesLockAll(const QList<ZelXShape *> &shapes, bool lock)
{
    // Locked shapes are not filtered out, because unlocking has to reach them.
    m_scene->addModifiedItems(shapes);
    if (auto *command = make<CommandLockOrUnlock>(TypeLockOrUnlock)) {
        command->setLockAll(shapes, lock);
        m_scene->addCommand(command);
    }
}

void MultiOperate::setShapesLockSize(const QList<ZelXShape *> &shapes, bool lock)
{
    m_scene->addModifiedItems(shapes);
    if (auto *command = make<CommandLockOrUnlock>(TypeLockOrUnlock)) {
        command->setLockSize(shapes, lock);
        m_scene->addCommand(command);
    }
}

void MultiOperate::layerTopShapes(const QList<ZelXShape *> &shapes)
{
    changeLayers(shapes, CommandChangeZValue::BringToTop);
}

void MultiOperate::layerBottomShapes(const QList<ZelXShape *> &shapes)
{
    changeLayers(shapes, CommandChangeZValue::SendToBottom);
}

void MultiOperate::changeLayers(const QList<ZelXShape *> &shapes, int mode)
{
    const QList<ZelXShape *> unlocked = filtered(shapes, isUnlocked);
    if (unlocked.isEmpty())
        return;
    // One command takes the whole list here, without a split into parts.
    m_scene->addModifiedItems(unlocked);
    if (auto *command = make<CommandChangeZValue>(TypeChangeZValue)) {
        command->setItems(unlocked, mode);
        m_scene->addCommand(command);
    }
}

void MultiOperate::deleteShapes(const QList<ZelXShape *> &shapes)
{
    // The shape itself decides whether it may go; the lock is not asked here.
    const QList<ZelXShape *> deletable = filtered(shapes, [](ZelXShape *shape) { return shape->canDelete(); });
    if (deletable.isEmpty())
        return;
    qCInfo(logBoard) << "delete shapes :" << deletable.size();
    m_scene->addModifiedItems(deletable);
    forEachCommand(deletable, [this](const QList<ZelXShape *> &part) {
        if (auto *command = make<CommandDelete2>(TypeDelete2)) {
            command->setItems(part, false);
            m_scene->addCommand(command);
        }
    });
}

// Serves line and fill colour alike. The command class and the type are given separately and have
// to match.
template <typename Command>
void MultiOperate::changeColor(const QList<ZelXShape *> &shapes, CommandType type, const QColor &colour)
{
    m_scene->addModifiedItems(shapes);
    forEachCommand(shapes, [&](const QList<ZelXShape *> &part) {
        if (auto *command = make<Command>(type)) {
            command->setItems(part, colour, false);
            m_scene->addCommand(command);
        }
    });
}

void MultiOperate::changeLineColor(const QList<ZelXShape *> &shapes, const QColor &colour)
{
    changeColor<CommandChangeColor2>(shapes, TypeChangeColor2, colour);
}

void MultiOperate::changeFontColor(const QList<ZelXShape *> &shapes, const QColor &colour)
{
    // A text takes its colour from the same property as a line.
    changeLineColor(shapes, colour);
}

void MultiOperate::changeFillColor(const QList<ZelXShape *> &shapes, const QColor &colour)
{
    changeColor<CommandChangeFillColor2>(shapes, TypeChangeFillColor2, colour);
}

void MultiOperate::changeLineAndFillColor(const QList<ZelXShape *> &shapes, const QColor &colour)
{
    forEachCommand(shapes, [&](const QList<ZelXShape *> &part) {
        // Each part gets its own package, with the fill colour first and the line colour second.
        auto *package = make<CommandPackage2>(TypePackage2);
        if (!package)
            return;
        const auto add = [&](auto *member) {
            member->setItems(part, colour, true);
            package->addCommand(member);
            m_scene->addCommand(member);
        };
        add(make<CommandChangeFillColor2>(TypeChangeFillColor2));
        add(make<CommandChangeColor2>(TypeChangeColor2));
        m_scene->addCommand(package);
    });
}

QList<ZelXShape *> MultiOperate::copyShapes(const QList<ZelXShape *> &shapes)
{
    // If the copies would exceed the limit, none is made, and the caller gets an empty list.
    if (m_view->checkExceedTaskCount(shapes))
        return {};
    QList<ZelXShape *> originals =
        filtered(shapes, [](ZelXShape *shape) { return !shape->isLockAll() && shape->canCopy(); });
    m_scene->addModifiedItems(originals);
    // Sorted from below upwards, so that the copies lie on each other in the same order as their
    // originals.
    std::sort(originals.begin(), originals.end(), ZelXShape::isBelow);

    QList<ZelXShape *> copies;
    // Wider than int, because one more than the largest layer could overflow. With a highest layer
    // of 9, originals on 2 and 7 get copies on 10 and 11.
    const qint64 lowest = qint64(m_scene->getMaxZValue()) + 1;
    forEachCommand(originals, [&](const QList<ZelXShape *> &part) {
        auto *package = make<CommandPackage2>(TypePackage2);
        if (!package)
            return;
        for (ZelXShape *shape : part) {
            // The count of copies runs on across the parts, so a later package continues above the
            // earlier one. At the largest int the layers stop growing.
            const int layer = int(qMin<qint64>(lowest + copies.size(), std::numeric_limits<int>::max()));
            ZelXShape *copy = shape->copyShape({copyOffset, copyOffset, 1, 1}, layer);
            // A shape that could not be copied uses up no layer, as only real copies are counted.
            if (!copy)
                continue;
            addNewShape(package, copy, m_scene);
            copies.append(copy);
        }
        m_scene->addCommand(package);
    });
    return copies;
}

// The caller's arm fills in what changes, width or style, and the rest is the same for both.
template <typename Arm>
void MultiOperate::changeWidth(const QList<ZelXShape *> &shapes, Arm arm)
{
    m_scene->addModifiedItems(shapes);
    forEachCommand(shapes, [&](const QList<ZelXShape *> &part) {
        if (auto *command = make<CommandChangeWidth2>(TypeChangeWidth2)) {
            arm(command, part);
            m_scene->addCommand(command);
        }
    });
}

void MultiOperate::changeLineWidth(const QList<ZelXShape *> &shapes, int width)
{
    changeWidth(shapes, [width](CommandChangeWidth2 *command, const QList<ZelXShape *> &part) {
        command->setItemsLineWidth(part, width);
    });
}

void MultiOperate::changeFontSize(const QList<ZelXShape *> &shapes, int size)
{
    m_scene->addModifiedItems(shapes);
    forEachCommand(shapes, [&](const QList<ZelXShape *> &part) {
        auto *package = make<CommandPackage2>(TypePackage2);
        auto *sizes = make<CommandChangeWidth2>(TypeChangeWidth2);
        if (!package || !sizes)
            return;
        // The font size travels as a line width, in the same command that sets the thickness of
        // lines.
        sizes->setItemsLineWidth(part, size);
        sizes->setPretest(true);
        // The size goes to the scene ahead of the texts and moves, which are worked out for that
        // size.
        m_scene->addCommand(sizes);
        package->addCommand(sizes);
        for (ZelXShape *shape : part) {
            auto *text = dynamic_cast<ZelXText *>(shape);
            if (!text)
                continue;
            const QString lines = text->linesAtSize(size);
            // A text whose lines stay the same gets no edit, so the package holds only real
            // changes.
            if (lines != text->getText()) {
                auto *edit = make<CommandChangeText2>(TypeChangeText2);
                edit->startFromItem(text);
                addMember(package, edit, m_scene, [&lines](CommandChangeText2 *e) { e->setCurrentText(lines); });
            }
            // Measured with the new lines and the new size, as both change the space that the text
            // needs. A way of (0, 0) means that it already fits, and no move is added.
            const QPointF way = text->wayOntoPage(lines, size);
            if (!way.isNull())
                addMove(package, text, way);
        }
        m_scene->addCommand(package);
    });
}

void MultiOperate::changeLineStyle(const QList<ZelXShape *> &shapes, LineStyle style)
{
    // The style uses the width command too, with its own setter.
    changeWidth(shapes, [style](CommandChangeWidth2 *command, const QList<ZelXShape *> &part) {
        command->setItemsLineStyle(part, style);
    });
}
