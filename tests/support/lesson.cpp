/*
 * Plays random lessons, in which several people act on their boards, and reports those that a
 * caller's function finds different. personKinds lists weighted actions on a Participant, and
 * countDifferentLessons rolls a list of steps from each seed, hands it to that function and
 * shortens the list if a text comes back. A Participant remembers between steps whether the pen is
 * down, which corner it drags and which items it edits, so one action can span several steps. Each
 * step carries a random number of its own, so leaving one out does not change what the others have
 * rolled.
 */
#include "lesson.h"

#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "commands/newcommands/commandreplaceitem.h"
#include "imagehandler.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/geometrydata.h"
#include "zelx/sizecalculators.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpressureline.h"
#include "zelx/zelxstrokebase.h"
#include "zelx/zelxtext.h"

#include <QTextCursor>

static QString told(const QPolygonF &place)
{
    QString points;
    for (const QPointF &point : place)
        points += QString(" %1,%2").arg(point.x()).arg(point.y());
    return points;
}

static QString told(const QVector<double> &dashes)
{
    QString lengths;
    for (double dash : dashes)
        lengths += QString::number(dash) + ' ';
    return lengths;
}

// The id is read through board, because the view parameter is empty after the move. For this,
// board has to be declared before user in the class.
Participant::Participant(std::unique_ptr<ZelGraphicsView> view)
    : board(std::move(view))
    , user(board.view()->getUid())
{}

Participant::~Participant() = default;

// The engine holds one user at a time, so this has to run before a person acts if somebody else
// was signed in last.
void Participant::signIn() const
{
    ZelEngine::CoreEngine::instance()->setUserId(user);
}

// Edit and drag end first, while the items they work on still exist.
void Participant::clear()
{
    endEdit();
    board.scene()->deleteAllPermanently(true);
}

// The point counts in pixels of the viewport, and the global position is derived from it. A press
// or a move leaves isTouching set, which is how release knows later that there is a stroke to end.
void Participant::touch(PointStatus status, QPoint at)
{
    board.view()->drawGeometry(
        ZelXGesturePoint(1, at, board.view()->viewport()->mapToGlobal(at), 1.0, GesturePen, status, PriorityNone));
    isTouching = status != PointRelease;
}

// Leaves the pen down, so the caller decides whether the stroke ends now or in some later step. A
// stroke still open from before is ended first, under its own tool. With a single point, as write
// uses it, this is a press and one move on the same spot.
void Participant::wipe(const BoardToolBase &tool, const QVector<QPoint> &way)
{
    release();
    board.view()->setBoardToolNew(&tool);
    touch(PointPress, way.first());
    for (const QPoint &point : way)
        touch(PointMove, point);
}

void Participant::release()
{
    // The pen lifts at a fixed point, wherever the stroke was; with the pen up nothing happens.
    if (isTouching)
        touch(PointRelease, {600, 300});
}

QList<ZelXShape *> Participant::someShapes(QRandomGenerator &random) const
{
    QList<ZelXShape *> items;
    for (ZelXShape *item : board.scene()->getAllShapes()) {
        if (item->isDrawFinished() && !item->isInGroup())
            items += item;
    }
    // Takes one or two neighbours from a random place on. With 5 items and first at 4 only the
    // last one is left, even if two were asked for, and an empty board gives an empty list.
    const int first = items.isEmpty() ? 0 : random.bounded(items.size());
    return items.mid(first, 1 + random.bounded(2));
}

// Puts the members in place of a group, so the result can be longer than the two shapes picked,
// and the group itself is not in it.
QList<ZelXShape *> Participant::someItems(QRandomGenerator &random) const
{
    QList<ZelXShape *> items;
    for (ZelXShape *item : someShapes(random)) {
        if (const auto *group = dynamic_cast<ZelXShapeGroup *>(item))
            items += group->getShapes();
        else
            items += item;
    }
    return items;
}

// Ends an open stroke and a corner drag before the insertion, so that it does not fall into the
// middle of either.
void Participant::insertShape(QPoint at, QRandomGenerator &random)
{
    const int types[] = {1003, 2201, 2301, 2308, 2315, 2316, 2317};
    release();
    endDrag();
    board.view()->createShape(types[random.bounded(7)], at.x(), at.y());
    board.view()->clearSelectedItems();
}

void Participant::straighten(QRandomGenerator &random)
{
    release();
    for (ZelXShape *shape : someShapes(random)) {
        // Only an unlocked stroke can be straightened. If none of the one or two shapes picked is
        // one, the step does nothing, and after the first match the rest is left alone.
        if (!dynamic_cast<ZelXStrokeBase *>(shape) || shape->isLockAll())
            continue;
        ZelXShape *box = ZelXShape::createShape(ShapeRectangle, board.scene());
        const QRectF place = shape->getSceneRect();
        box->setDrawPen(shape->getPenWidth(), shape->getLineXColor(), {});
        box->drawPt(place.topLeft(), true, false);
        box->drawingPt(place.bottomRight());
        box->drawEnd();
        // The box covers the scene rectangle of the stroke and has its width and colour; with its
        // layer as well it can take the stroke's place in the stack.
        box->setZValue(shape->getZValue());
        Board::replaceOnAllBoards(shape, box, board.view());
        return;
    }
}

void Participant::setBackground(QRandomGenerator &random)
{
    QPixmap picture(64, 36);
    // Each channel of these colours is 0 or 255, so a small loss in a record cannot turn one into
    // another. The picture has one colour throughout, which lets state judge it by a single pixel.
    const Qt::GlobalColor colours[] = {Qt::red, Qt::green, Qt::blue, Qt::white, Qt::black};
    picture.fill(colours[random.bounded(5)]);
    board.scene()->skinInfoRequested({}, picture, true, true);
}

// One drag takes several calls: the first picks a group and starts, and each later one moves on in
// three cases of four or finishes in the fourth. Origin and corners are kept from the start, since
// the steps are counted from there.
void Participant::dragCorner(QRandomGenerator &random)
{
    if (!m_dragged) {
        // The last unlocked shape decides. A group followed by an unlocked stroke sets m_dragged
        // back to null, and no drag starts.
        for (ZelXShape *shape : someShapes(random)) {
            if (!shape->isLockAll())
                m_dragged = dynamic_cast<ZelXShapeGroup *>(shape);
        }
        if (!m_dragged)
            return;
        m_dragOrigin = QPointF(m_dragged->getX(), m_dragged->getY());
        m_dragCorners = m_dragged->getCorners();
        stepCorner(random.bounded(60), Board::PhaseStart);
    } else if (random.bounded(4) > 0) {
        stepCorner(random.bounded(60), Board::PhaseRunning);
    } else {
        endDrag();
    }
}

// Shifts the last corner to the right from where it was when the drag began, not from the previous
// step: ways of 20 and then 50 leave it 50 to the right, not 70. Needs a group in m_dragged.
void Participant::stepCorner(int way, int phase)
{
    QVector<shapeGroupCorner> corners = m_dragCorners;
    corners.last().x += float(way);
    board.view()->processShape(m_dragOrigin.x(), m_dragOrigin.y(), m_dragged, corners.size() - 1, corners, phase);
}

void Participant::endDrag()
{
    if (m_dragged)
        stepCorner(10, Board::PhaseFinished);
    m_dragged = nullptr;
}

void Participant::startEdit(QRandomGenerator &random)
{
    edits.finishAll();
    m_edited = someItems(random);
    // Runs parallel to m_edited, index for index. An item that is no QObject gets a null here, and
    // isEditing then takes it for gone.
    m_editedObjects.clear();
    for (ZelXShape *item : qAsConst(m_edited))
        m_editedObjects.append(dynamic_cast<QObject *>(item));
    m_edit = random.bounded(3);
    edit(random);
}

// One lost item ends the edit for all of them, and an empty list counts as no edit.
bool Participant::isEditing() const
{
    for (int i = 0; i < m_edited.size(); ++i) {
        // An item that was cleared lives on for a moment, and another one may have its id by then.
        if (!m_editedObjects[i] || m_edited[i]->isReleased() || !board.scene()->userFindShape(m_edited[i]->getItemId()))
            return false;
    }
    return !m_edited.isEmpty();
}

// Goes one step further with the items and the kind that startEdit has chosen: 0 moves, 1 rotates,
// 2 scales. Does nothing once an item is gone, so the step "edits on" may come at any time.
void Participant::edit(QRandomGenerator &random)
{
    if (!isEditing())
        return;
    // When scaling, the rectangle of the first item is the frame for all, and its bottom right
    // handle is pulled to a point between 300 and 599 in both directions.
    if (m_edit == 0)
        edits.moveShapes(m_edited, random.bounded(100), random.bounded(100));
    else if (m_edit == 1)
        edits.rotateShapes(m_edited, random.bounded(90));
    else
        edits.scaleShapes(m_edited, m_edited.first()->getSceneRect(), HandleBottomRight,
                          QPointF(300 + random.bounded(300), 300 + random.bounded(300)), false);
}

// The emptied m_edited makes isEditing false, so later calls of edit do nothing until startEdit
// picks items again.
void Participant::endEdit()
{
    edits.finishAll();
    endDrag();
    m_edited.clear();
    board.view()->clearSelectedItems();
}

// Types or deletes one character per call. The text stays open for the next call, so a person
// writes over many steps with those of others in between.
void Participant::write(QPoint at, QRandomGenerator &random)
{
    if (!board.view()->getCurrentEditingText()) {
        // The null at the front stands for a new text. With two texts on the board one of three
        // picks opens a new one; on a board without texts it is the only choice.
        QList<ZelXText *> texts{nullptr};
        for (ZelXShape *item : board.scene()->getAllShapes()) {
            if (item->getType() == ShapeText)
                texts += dynamic_cast<ZelXText *>(item);
        }
        if (ZelXText *known = texts[random.bounded(texts.size())]) {
            known->onDoubleClicked();
        } else {
            wipe(BoardToolText(24, Qt::white), {at});
            release();
        }
    }
    if (ZelXText *text = board.view()->getCurrentEditingText()) {
        QTextCursor caret(text->document());
        // The caret may also stand behind the last character, hence the + 1: "abc" gives 0 to 3.
        // At 0 there is nothing in front to delete, and the text stays as it is.
        caret.setPosition(random.bounded(text->toPlainText().size() + 1));
        if (random.bounded(5) < 3) // many are empty again when their edit ends
            caret.deletePreviousChar();
        else
            caret.insertText(QString(QChar('a' + random.bounded(26))));
    }
}

// The first lines belong to the items, one each and in the order of getAllShapes, and difference
// relies on that to name an item by its index. Stacking, page and background follow. Positions are
// left to places, because they are compared with a tolerance and these lines exactly.
QStringList Participant::state() const
{
    QStringList lines;
    for (const ZelXShape *item : board.scene()->getAllShapes()) {
        const auto text = dynamic_cast<const ZelXText *>(item);
        lines += QString("%1 type %2 layer %3 flags %4 in %5 says '%6'")
                     .arg(item->getItemId().toString())
                     .arg(item->getType())
                     .arg(item->getZValue())
                     .arg(item->getFlags())
                     .arg(item->getLineColor().name(), text ? text->toPlainText() : QString());
        // Formatted apart and then appended, since an arg on the whole line would also replace a
        // %1 inside the item's own text.
        lines.last() += QString(" width %1 dashes %2 fill %3 angle %4")
                            .arg(item->getPenWidth())
                            .arg(item->getType() == ShapePicture ? QString() : told(item->getDashPattern()),
                                 item->getFillColor().name(QColor::HexArgb))
                            .arg(item->getRotation(), 0, 'f', 1);
        if (const auto *group = dynamic_cast<const ZelXShapeGroup *>(item)) {
            for (const ZelXUuid &member : group->getShapeIds())
                lines.last() += " with " + member.toString();
        }
    }
    // Lists the ids in the order in which the scene really stacks them, which the layer numbers
    // alone do not tell when two items share one. The background element and items that are no
    // shapes are left out.
    lines += "from below:";
    const QRectF everywhere(-1e5, -1e5, 2e5, 2e5);
    for (QGraphicsItem *item : board.scene()->items(everywhere, Qt::IntersectsItemBoundingRect, Qt::AscendingOrder)) {
        const auto *shape = dynamic_cast<ZelXShape *>(item);
        if (shape && item != board.scene()->getSkinElement())
            lines.last() += ' ' + shape->getItemId().toString();
    }
    lines += QString("page %1").arg(board.view()->getCurrentTargetPageIndex());
    // Records carry pictures with a small loss.
    const QImage background = board.scene()->getSkinImage().toImage().convertToFormat(QImage::Format_RGB444);
    // A null image has no pixel to ask, so a board without a background gets words of its own.
    lines += background.isNull() ? "no background" : "background " + background.pixelColor(0, 0).name();
    return lines;
}

// Gives one polygon for each item, in the same order as the lines of state: two corners of its
// scene rectangle, then the points of its line or geometry. An item that fills the right rectangle
// with a wrong line therefore still shows.
QVector<QPolygonF> Participant::places() const
{
    QVector<QPolygonF> places;
    for (ZelXShape *item : board.scene()->getAllShapes()) {
        const QRectF box = item->getSceneRect();
        QPolygonF place(QVector<QPointF>{box.topLeft(), box.bottomRight()});
        if (const auto *stroke = dynamic_cast<const ZelXStrokeBase *>(item)) {
            place += stroke->getPoints();
        } else if (const auto *line = dynamic_cast<const ZelXPressureLine *>(item)) {
            for (const ZelXTabletPoint &point : line->getTabletPoints())
                place += point.pos();
        } else {
            place += GeometryData::read(board.scene(), item->getShownGeometry(), false);
        }
        places += place;
    }
    return places;
}

// Polygons with different numbers of points are not near. Otherwise each pair may differ by less
// than 0.1 in x and y together: 0.04 and 0.05 pass, 0.06 and 0.05 do not.
static bool isNear(const QPolygonF &one, const QPolygonF &other)
{
    return std::equal(one.begin(), one.end(), other.begin(), other.end(),
                      [](QPointF a, QPointF b) { return (a - b).manhattanLength() < 0.1; });
}

// Empty means that the boards agree. The states come first, because equal ones also prove that
// both boards have the same number of items; only then can the loop below use one index for both
// lists.
QString Participant::difference(const Participant &other) const
{
    if (state() != other.state())
        return "\n  " + state().join("\n  ") + "\nbut\n  " + other.state().join("\n  ");
    const QVector<QPolygonF> mine = places();
    const QVector<QPolygonF> theirs = other.places();
    for (int i = 0; i < mine.size(); ++i) {
        if (!isNear(mine[i], theirs[i]))
            return state()[i] + " at" + told(mine[i]) + " but at" + told(theirs[i]);
    }
    return QString();
}

// Gives 100 to 699 across and 100 to 499 down. The braces fix the order of the two draws, so a
// seed leads to the same point with every compiler.
static QPoint anyPoint(QRandomGenerator &random)
{
    return {100 + random.bounded(600), 100 + random.bounded(400)};
}

static BoardToolPen anyPen(QRandomGenerator &random)
{
    // ShapeStroke stands here twice and so makes up half of the pens. Only it can be dashed, one
    // time in three, which is one pen in six overall.
    const ShapeType types[] = {ShapeStroke, ShapeStroke, ShapePressureStroke, ShapeHighlighter};
    const int widths[] = {1, 2, 4, 8};
    const ShapeType type = types[random.bounded(4)];
    const int width = widths[random.bounded(4)];
    const bool isDashed = type == ShapeStroke && random.bounded(3) == 0;
    return BoardToolPen(type, width, Qt::red, isDashed ? LineDashed : LineSolid);
}

/** A page like those of the boards, with three strokes. Signs in whoever has drawn them. */
static QByteArray makeDocument()
{
    TestBoard paper(9);
    for (int i = 0; i < 3; ++i)
        paper.draw({{100.0 + 50 * i, 100}, {200.0 + 50 * i, 300}});
    QByteArray content;
    paper.scene()->getDataMgr()->getPainterContent(content);
    return content;
}

// The list is built on the first call, and the document with it, which leaves the default user of
// TestBoard signed in. So fetch the list before signing in a person. Steps hold an index into it,
// and new entries or weights change what a seed gives.
const QVector<LessonKind> &personKinds()
{
    static const QVector<LessonKind> all = {
        {"writes", 8,
         [](Participant &who, QRandomGenerator &random) {
             who.wipe(anyPen(random), {anyPoint(random), anyPoint(random), anyPoint(random)});
             // One time in three the pen stays down, so that steps of others fall into an open
             // stroke and "writes on" has something to continue.
             if (random.bounded(3) > 0)
                 who.release();
         }},
        {"writes on", 3,
         [](Participant &who, QRandomGenerator &random) {
             if (who.isTouching)
                 who.touch(PointMove, anyPoint(random));
         }},
        {"draws a shape", 4,
         [](Participant &who, QRandomGenerator &random) {
             const ShapeType types[] = {ShapeRectangle, ShapeCircle, ShapeEllipse, ShapeLine, ShapeTriangle};
             const BoardToolPen pen(types[random.bounded(5)], 4, Qt::blue, LineSolid);
             who.wipe(pen, {anyPoint(random), anyPoint(random)});
             who.release();
         }},
        {"has a stroke recognised", 3, [](Participant &who, QRandomGenerator &random) { who.straighten(random); }},
        {"erases", 4,
         [](Participant &who, QRandomGenerator &random) {
             const BoardToolEraser eraser(EraserLarge);
             who.wipe(eraser, {anyPoint(random), anyPoint(random)});
             who.release();
         }},
        {"inserts a shape", 4,
         [](Participant &who, QRandomGenerator &random) { who.insertShape(anyPoint(random), random); }},
        {"inserts a picture", 3,
         [](Participant &who, QRandomGenerator &random) {
             QPixmap picture(100 + random.bounded(100), 80);
             picture.fill(Qt::green);
             ZelXPixmap *item = nullptr;
             who.release();
             who.endDrag();
             who.board.scene()->getImageHandler()->insertPixmap(picture, item, 0, QString(), true);
             who.board.view()->clearSelectedItems();
         }},
        {"drags a corner", 12, [](Participant &who, QRandomGenerator &random) { who.dragCorner(random); }},
        {"selects", 3,
         [](Participant &who, QRandomGenerator &random) {
             who.board.view()->getSceneCtl()->setSelectedData(who.someShapes(random), true);
         }},
        {"deletes", 3,
         [](Participant &who, QRandomGenerator &random) { who.edits.deleteShapes(who.someItems(random)); }},
        {"copies", 2, [](Participant &who, QRandomGenerator &random) { who.edits.copyShapes(who.someShapes(random)); }},
        {"colours", 4,
         [](Participant &who, QRandomGenerator &random) {
             who.edits.changeLineColor(who.someItems(random), QColor::fromHsv(random.bounded(360), 255, 255));
         }},
        {"fills", 3,
         [](Participant &who, QRandomGenerator &random) {
             who.edits.changeFillColor(who.someItems(random), QColor::fromHsv(random.bounded(360), 255, 255));
         }},
        {"changes a width", 4,
         [](Participant &who, QRandomGenerator &random) {
             const int widths[] = {1, 2, 4, 8, 48};
             const int sizes[] = {12, 24, 36, 48, 64};
             const int choice = random.bounded(5);
             // All items share one choice, but each is changed by a call of its own, with a font
             // size for texts and a line width for the rest: choice 4 means 64 or 48.
             for (ZelXShape *item : who.someItems(random)) {
                 if (item->getType() == ShapeText)
                     who.edits.changeFontSize({item}, sizes[choice]);
                 else
                     who.edits.changeLineWidth({item}, widths[choice]);
             }
         }},
        {"changes the line style", 3,
         [](Participant &who, QRandomGenerator &random) {
             who.edits.changeLineStyle(who.someItems(random), random.bounded(2) ? LineDashed : LineSolid);
         }},
        {"sets a background", 2, [](Participant &who, QRandomGenerator &random) { who.setBackground(random); }},
        {"changes layers", 4,
         [](Participant &who, QRandomGenerator &random) {
             if (random.bounded(2))
                 who.edits.layerTopShapes(who.someItems(random));
             else
                 who.edits.layerBottomShapes(who.someItems(random));
         }},
        {"locks", 2,
         [](Participant &who, QRandomGenerator &random) {
             if (random.bounded(2))
                 who.edits.setShapesLockAll(who.someItems(random), random.bounded(2));
             else
                 who.edits.setShapesLockSize(who.someItems(random), random.bounded(2));
         }},
        {"starts to edit", 6, [](Participant &who, QRandomGenerator &random) { who.startEdit(random); }},
        {"edits on", 8, [](Participant &who, QRandomGenerator &random) { who.edit(random); }},
        {"ends the edit", 5, [](Participant &who, QRandomGenerator &) { who.endEdit(); }},
        {"types", 12, [](Participant &who, QRandomGenerator &random) { who.write(anyPoint(random), random); }},
        {"turns the page", 3,
         [](Participant &who, QRandomGenerator &random) {
             who.board.view()->turnToPage(random.bounded(3), true, random.bounded(2));
         }},
        {"clears", 1, [](Participant &who, QRandomGenerator &) { who.clear(); }},
        {"opens a document", 1,
         [document = makeDocument()](Participant &who, QRandomGenerator &) {
             who.endEdit();
             who.board.scene()->setPainterContent(document, false, false);
         }},
        {"undoes", 8, [](Participant &who, QRandomGenerator &) { who.board.scene()->undo(); }},
        {"redoes", 4, [](Participant &who, QRandomGenerator &) { who.board.scene()->redo(); }},
    };
    return all;
}

// The same kinds, boards, length and seed give the same steps, which is what makes a lesson
// repeatable.
static QVector<LessonStep> anyLesson(const QVector<LessonKind> &kinds, int boards, int length, quint32 seed)
{
    QRandomGenerator random(seed);
    int weights = 0;
    for (const LessonKind &kind : kinds)
        weights += kind.weight;
    QVector<LessonStep> steps;
    while (steps.size() < length) {
        int kind = 0;
        // Walks through the weights until the number fits. With weights 8, 3, 4 a 9 is past the
        // first kind, leaves 1 and stops at the second, so 0 to 7 mean the first kind and 8 to 10
        // the second.
        for (int left = random.bounded(weights); left >= kinds[kind].weight; ++kind)
            left -= kinds[kind].weight;
        steps.append({random.bounded(boards), kind, random.generate()});
    }
    return steps;
}

/** Leaves out whatever the difference does not need. What is found is that of the shortest lesson. */
static QVector<LessonStep> shortened(QVector<LessonStep> steps, QString &found,
                                     const std::function<QString(const QVector<LessonStep> &)> &difference)
{
    // Cuts out blocks from the end to the start, then blocks of half the size, down to single
    // steps: 10 steps are tried with blocks of 5, 2 and 1. A lesson of one step stays as it is.
    for (int size = steps.size() / 2; size > 0; size = size > 1 ? size / 2 : 0) {
        for (int at = steps.size() - size; at >= 0; at -= size) {
            QVector<LessonStep> fewer = steps;
            fewer.remove(at, size);
            const QString another = difference(fewer);
            // Any difference will do, even another than the first. Steps and text change together,
            // so the text returned belongs to the steps returned.
            if (!another.isEmpty()) {
                steps = fewer;
                found = another;
            }
            at = qMin(at, steps.size());
        }
    }
    return steps;
}

// The function given has to play the steps on fresh boards at each call and return an empty text
// if they agree, because shortening calls it again and again with parts of the same lesson.
int countDifferentLessons(const QVector<LessonKind> &kinds, int boards, int length, int lessons,
                          const std::function<QString(const QVector<LessonStep> &)> &difference)
{
    // Without the variable this is 0. FIRST_LESSON=17 with LESSONS=1 plays only the lesson of seed
    // 17 again; a LESSONS that is no number counts as 0 and plays none.
    const int first = qEnvironmentVariableIntValue("FIRST_LESSON");
    if (qEnvironmentVariableIsSet("LESSONS"))
        lessons = qEnvironmentVariableIntValue("LESSONS");
    int different = 0;
    for (int seed = first; seed < first + lessons; ++seed) {
        QVector<LessonStep> steps = anyLesson(kinds, boards, length, quint32(seed));
        QString found = difference(steps);
        if (found.isEmpty())
            continue;
        ++different;
        steps = shortened(steps, found, difference);
        QString lines;
        for (const LessonStep &step : qAsConst(steps))
            lines += QString("\n%1 %2").arg(step.who).arg(kinds[step.kind].name);
        qWarning().noquote() << "lesson" << seed << lines << "\n" << found;
    }
    return different;
}
