#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "boardtest.h"
#include "commands/newcommands/commandheader.h"
#include "imagehandler.h"
#include "multioperate/multioperate.h"
#include "sync/boardplayer.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/sizecalculators.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshapegroup.h"
#include "zelx/zelxtext.h"

#include <QRandomGenerator>
#include <QTextCursor>

#include <functional>

namespace {

struct Unit
{
    quint64 user;
    /** An empty one clears all boards. */
    QByteArray record;
};
/** What the server of a class was sent, in the order that holds for all. */
using Log = QVector<Unit>;

QString told(const QRectF &place)
{
    return QString("%1,%2 to %3,%4").arg(place.left()).arg(place.top()).arg(place.right()).arg(place.bottom());
}

/** Somebody whose records leave, and who hears of the others, whenever the test lets him. */
class Participant
{
public:
    Participant(quint8 deviceCode, Log &log)
        : board(deviceCode, 100 + deviceCode)
        , m_log(log)
    {
        board.scene()->initBoardPlayer(board.view());
        board.scene()->setRecordSink([this](const QByteArray &record) {
            m_outgoing.append({board.view()->getUid(), record});
        });
        reconnect();
    }
    ~Participant()
    {
        board.scene()->setRecordSink([](const QByteArray &) {});
    }

    void send()
    {
        m_log += m_outgoing;
        m_outgoing.clear();
    }
    void hear(int count)
    {
        BoardPlayer *player = board.scene()->getBoardPlayer();
        for (; count > 0 && m_heard < m_log.size(); --count) {
            const Unit &unit = m_log[m_heard++];
            if (unit.record.isEmpty()) {
                player->onClear(unit.user, {});
                m_edited.clear();
            } else {
                player->onPlay(QString(), unit.user, unit.record, true);
            }
        }
    }
    void hearAll() { hear(m_log.size()); }
    /**
     * All that the server keeps comes once more, and with it what was missed. Nothing can tell a board that the server
     * keeps nothing, or that it has cleared what this board still waits for.
     */
    void reconnect()
    {
        int kept = m_log.size();
        while (kept > 0 && !m_log[kept - 1].record.isEmpty())
            --kept;
        const bool isOwnLost = std::any_of(m_log.begin() + m_heard, m_log.begin() + qMax(kept, m_heard),
                                           [this](const Unit &unit) { return unit.user == board.view()->getUid(); });
        if (kept == m_log.size() || isOwnLost)
            return hearAll();
        endEdit();
        m_heard = m_log.size();
        for (int i = kept; i < m_heard; ++i)
            board.scene()->getBoardPlayer()->onPlay(QString(), m_log[i].user, m_log[i].record, false);
        board.scene()->getBoardPlayer()->onCopyFinished();
    }
    void clear()
    {
        endEdit();
        board.scene()->deleteAllPermanently(true);
    }
    /** As a single user would be signed in there. */
    void signIn() const { ZelEngine::CoreEngine::instance()->setUserId(board.view()->getUid()); }

    void touch(PointStatus status, QPoint at)
    {
        board.view()->drawGeometry(
            ZelXGesturePoint(1, at, board.view()->viewport()->mapToGlobal(at), 1.0, GesturePen, status, PriorityNone));
        isTouching = status != PointRelease;
    }
    void wipe(const BoardToolBase &tool, const QVector<QPoint> &way)
    {
        release();
        board.view()->setBoardToolNew(&tool);
        touch(PointPress, way.first());
        for (const QPoint &point : way)
            touch(PointMove, point);
    }
    void release()
    {
        if (isTouching)
            touch(PointRelease, {600, 300});
    }

    /** Up to two finished items, catalogue shapes as a whole. */
    QList<ZelXShape *> someShapes(QRandomGenerator &random) const
    {
        QList<ZelXShape *> items;
        for (ZelXShape *item : board.scene()->getAllShapes()) {
            if (item->isDrawFinished() && !item->isInGroup())
                items += item;
        }
        const int first = items.isEmpty() ? 0 : random.bounded(items.size());
        return items.mid(first, 1 + random.bounded(2));
    }
    /** The same, but with the members of catalogue shapes, to which most edits go. */
    QList<ZelXShape *> someItems(QRandomGenerator &random) const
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

    void insertShape(QPoint at, QRandomGenerator &random)
    {
        const int types[] = {1003, 2201, 2301, 2308, 2315, 2316, 2317};
        release();
        endDrag();
        board.view()->createShape(types[random.bounded(7)], at.x(), at.y());
        board.view()->clearSelectedItems();
    }
    /** The next step of a corner's drag, or the first one. */
    void dragCorner(QRandomGenerator &random)
    {
        if (!m_dragged) {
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
    void stepCorner(int way, int phase)
    {
        QVector<shapeGroupCorner> corners = m_dragCorners;
        corners.last().x += float(way);
        board.view()->processShape(m_dragOrigin.x(), m_dragOrigin.y(), m_dragged, corners.size() - 1, corners, phase);
    }
    void endDrag()
    {
        if (m_dragged)
            stepCorner(10, Board::PhaseFinished);
        m_dragged = nullptr;
    }

    void startEdit(QRandomGenerator &random)
    {
        edits.finishAll();
        m_edited = someItems(random);
        m_edit = random.bounded(3);
        edit(random);
    }
    void edit(QRandomGenerator &random)
    {
        if (m_edited.isEmpty())
            return;
        if (m_edit == 0)
            edits.moveShapes(m_edited, random.bounded(100), random.bounded(100));
        else if (m_edit == 1)
            edits.rotateShapes(m_edited, random.bounded(90));
        else
            edits.scaleShapes(m_edited, m_edited.first()->getSceneRect(), HandleBottomRight,
                              QPointF(300 + random.bounded(300), 300 + random.bounded(300)), false);
    }
    void endEdit()
    {
        edits.finishAll();
        endDrag();
        m_edited.clear();
        board.view()->clearSelectedItems();
    }

    /** A letter more or less, in the text that is open, or in a new one or anybody's. */
    void write(QPoint at, QRandomGenerator &random)
    {
        if (!board.view()->getCurrentEditingText()) {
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
            caret.setPosition(random.bounded(text->toPlainText().size() + 1));
            if (random.bounded(4) == 0)
                caret.deletePreviousChar();
            else
                caret.insertText(QString(QChar('a' + random.bounded(26))));
        }
    }

    /** All that must be alike on every board, but for places, which records round. */
    QStringList state() const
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
        }
        lines += "from below:";
        const QRectF everywhere(-1e5, -1e5, 2e5, 2e5);
        for (QGraphicsItem *item :
             board.scene()->items(everywhere, Qt::IntersectsItemBoundingRect, Qt::AscendingOrder)) {
            if (const auto *shape = dynamic_cast<ZelXShape *>(item))
                lines.last() += ' ' + shape->getItemId().toString();
        }
        lines += QString("page %1").arg(board.view()->getCurrentTargetPageIndex());
        return lines;
    }
    QVector<QRectF> places() const
    {
        QVector<QRectF> places;
        for (ZelXShape *item : board.scene()->getAllShapes())
            places += item->getSceneRect();
        return places;
    }
    QString difference(const Participant &other) const
    {
        if (state() != other.state())
            return "\n  " + state().join("\n  ") + "\nbut\n  " + other.state().join("\n  ");
        const QVector<QRectF> mine = places();
        const QVector<QRectF> theirs = other.places();
        for (int i = 0; i < mine.size(); ++i) {
            const QPointF topLeft = mine[i].topLeft() - theirs[i].topLeft();
            const QPointF bottomRight = mine[i].bottomRight() - theirs[i].bottomRight();
            if (topLeft.manhattanLength() + bottomRight.manhattanLength() > 0.1)
                return state()[i] + " from " + told(mine[i]) + " but from " + told(theirs[i]);
        }
        return QString();
    }

    TestBoard board;
    MultiOperate edits{board.scene(), board.view()};
    bool isTouching = false;

private:
    Log &m_log;
    Log m_outgoing;
    int m_heard = 0;
    QList<ZelXShape *> m_edited;
    int m_edit = 0;
    QPointer<ZelXShapeGroup> m_dragged;
    QPointF m_dragOrigin;
    QVector<shapeGroupCorner> m_dragCorners;
};

struct Kind
{
    const char *name;
    int weight;
    std::function<void(Participant &, QRandomGenerator &)> act;
};

QPoint anyPoint(QRandomGenerator &random)
{
    return {100 + random.bounded(600), 100 + random.bounded(400)};
}

/** A page like those of the boards, with three strokes. */
const QByteArray &document()
{
    static const QByteArray bytes = [] {
        TestBoard paper(9);
        for (int i = 0; i < 3; ++i)
            paper.draw({{100.0 + 50 * i, 100}, {200.0 + 50 * i, 300}});
        QByteArray content;
        paper.scene()->getDataMgr()->getPainterContent(content);
        return content;
    }();
    return bytes;
}

/** Everything that a person can do. A new kind of change is one row. */
const QVector<Kind> &kinds()
{
    static const QVector<Kind> all = {
        {"sends", 10, [](Participant &who, QRandomGenerator &) { who.send(); }},
        {"hears a little", 14, [](Participant &who, QRandomGenerator &random) { who.hear(random.bounded(6)); }},
        {"hears all", 3, [](Participant &who, QRandomGenerator &) { who.hearAll(); }},
        {"reconnects", 1, [](Participant &who, QRandomGenerator &) { who.reconnect(); }},
        {"writes", 8,
         [](Participant &who, QRandomGenerator &random) {
             const BoardToolPen pen(ShapeStroke, 4, Qt::red, LineSolid);
             who.wipe(pen, {anyPoint(random), anyPoint(random), anyPoint(random)});
             if (random.bounded(3) > 0)
                 who.release();
         }},
        {"writes on", 3,
         [](Participant &who, QRandomGenerator &random) {
             if (who.isTouching)
                 who.touch(PointMove, anyPoint(random));
         }},
        {"draws a box", 4,
         [](Participant &who, QRandomGenerator &random) {
             const BoardToolPen pen(ShapeRectangle, 4, Qt::blue, LineSolid);
             who.wipe(pen, {anyPoint(random), anyPoint(random)});
             who.release();
         }},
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
        {"deletes", 3,
         [](Participant &who, QRandomGenerator &random) { who.edits.deleteShapes(who.someItems(random)); }},
        {"copies", 2, [](Participant &who, QRandomGenerator &random) { who.edits.copyShapes(who.someShapes(random)); }},
        {"colours", 4,
         [](Participant &who, QRandomGenerator &random) {
             who.edits.changeLineColor(who.someItems(random), QColor::fromHsv(random.bounded(360), 255, 255));
         }},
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
         [](Participant &who, QRandomGenerator &) {
             who.endEdit();
             who.board.scene()->setPainterContent(document(), false, false);
         }},
        {"undoes", 8, [](Participant &who, QRandomGenerator &) { who.board.scene()->undo(); }},
        {"redoes", 4, [](Participant &who, QRandomGenerator &) { who.board.scene()->redo(); }},
    };
    return all;
}

/** Each step draws its own chance, so that it stays the same when others are left out. */
struct Step
{
    int who;
    int kind;
    quint32 seed;
};

const int boards = 4;

QVector<Step> anyLesson(quint32 seed, int length)
{
    QRandomGenerator random(seed);
    int weights = 0;
    for (const Kind &kind : kinds())
        weights += kind.weight;
    QVector<Step> steps;
    while (steps.size() < length) {
        int kind = 0;
        for (int left = random.bounded(weights); left >= kinds()[kind].weight; ++kind)
            left -= kinds()[kind].weight;
        steps.append({random.bounded(boards), kind, random.generate()});
    }
    return steps;
}

/** What is different at the end. */
QString difference(const QVector<Step> &steps)
{
    Log log;
    std::vector<std::unique_ptr<Participant>> all;
    for (int i = 0; i < boards; ++i)
        all.push_back(std::make_unique<Participant>(quint8(i + 1), log));
    const auto forAll = [&all](const std::function<void(Participant &)> &act) {
        for (const auto &one : all) {
            one->signIn();
            act(*one);
        }
    };
    const auto compare = [&](const char *when) {
        forAll([](Participant &one) {
            one.release();
            one.endEdit();
            one.send();
        });
        // What ends with another's step is told as well.
        for (int i = 0; i < 2; ++i) {
            forAll([](Participant &one) { one.hearAll(); });
            forAll([](Participant &one) { one.send(); });
        }
        for (size_t i = 1; i < all.size(); ++i) {
            const QString found = all.front()->difference(*all[i]);
            if (!found.isEmpty())
                return QString("%1, boards 0 and %2: %3").arg(when).arg(i).arg(found);
        }
        return QString();
    };

    for (const Step &step : steps) {
        QRandomGenerator random(step.seed);
        Participant &who = *all[size_t(step.who)];
        who.signIn();
        kinds()[step.kind].act(who, random);
    }
    QString found = compare("at the end");
    if (!found.isEmpty())
        return found;
    all.push_back(std::make_unique<Participant>(quint8(boards + 1), log));
    found = compare("with a late board");
    // Boards with the same steps also go back and forth alike.
    for (int i = 0; i < 8 && found.isEmpty(); ++i) {
        const Participant &one = *all[size_t(i) % all.size()];
        one.signIn();
        if (i < 5)
            one.board.scene()->undo();
        else
            one.board.scene()->redo();
        found = compare(i < 5 ? "after an undo" : "after a redo");
    }
    return found;
}

/** Leaves out whatever the difference does not need. */
QVector<Step> shortened(QVector<Step> steps)
{
    for (int size = steps.size() / 2; size > 0; size = size > 1 ? size / 2 : 0) {
        for (int at = steps.size() - size; at >= 0; at -= size) {
            QVector<Step> fewer = steps;
            fewer.remove(at, size);
            if (!difference(fewer).isEmpty())
                steps = fewer;
            at = qMin(at, steps.size());
        }
    }
    return steps;
}

QString told(const QVector<Step> &steps)
{
    QString lines;
    for (const Step &step : steps)
        lines += QString("\n%1 %2").arg(step.who).arg(kinds()[step.kind].name);
    return lines;
}

} // namespace

/**
 * Random lessons of four boards and a late one on a slow channel: whatever crosses on the way, all end alike. For more
 * of them, LESSONS is their number and FIRST_LESSON the first one's seed.
 */
class BoardsEndAlikeTest : public QObject
{
    Q_OBJECT

private slots:
    void anyLessonEndsAlike()
    {
        const int first = qEnvironmentVariableIntValue("FIRST_LESSON");
        const int count = qEnvironmentVariableIsSet("LESSONS") ? qEnvironmentVariableIntValue("LESSONS") : 12;
        int different = 0;
        for (int seed = first; seed < first + count; ++seed) {
            QVector<Step> steps = anyLesson(quint32(seed), 100);
            if (difference(steps).isEmpty())
                continue;
            ++different;
            steps = shortened(steps);
            qWarning().noquote() << "lesson" << seed << told(steps) << "\n" << difference(steps);
        }
        QCOMPARE(different, 0);
    }
};

QTEST_MAIN(BoardsEndAlikeTest)
#include "tst_boardsendalike.moc"
