// Small records that take a board long: one participant can send them to all.

#include "LinkEngine/model.h"
#include "ZELServerProxy/zelloopback.h"
#include "boardtest.h"
#include "commands/newcommands/commanderaser.h"
#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandseek.h"
#include "commands/newcommands/version2/commandchangecolor2.h"
#include "commands/newcommands/version2/commandchangewidth2.h"
#include "silence.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxtext.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QLoggingCategory>
#include <QtEndian>

using namespace Board;

namespace {

/** Somebody who keeps what he sends, so that it can be sent at once. */
class Sender
{
public:
    // Records that the scene sends end up in add(). The sink holds this, so a Sender must stay
    // where it was made. The path is the same name that flood() gives to the receiving board.
    Sender()
    {
        m_board.scene()->setRecordSink([this](const QByteArray &record) { add(record); });
        m_unit.footpath.path = "bb";
    }

    TestBoard &board() { return m_board; }
    template <typename Command>
    Command *make(CommandType type)
    {
        return static_cast<Command *>(createCommand(type, m_board.scene(), m_board.view(), true));
    }
    void add(const QByteArray &record)
    {
        m_unit.footpath.items.push_back({FootpathBoardRecord, 0, FootpathBytes(record), 0});
        m_bytes += record.size();
    }
    // Hands out what was gathered and starts again from nothing, but keeps the path for the next
    // unit. kiloBytes() therefore covers only records added since the last call, and flood() has
    // to read it before it plays them.
    MessageProcessor::FootpathUnit_s takeUnit(bool isHistory)
    {
        MessageProcessor::FootpathUnit_s unit = m_unit;
        m_unit.footpath.items.clear();
        m_bytes = 0;
        unit.history = isHistory;
        unit.copyFinished = isHistory;
        return unit;
    }
    // Needs at least one record since the last takeUnit(), as back() on an empty list is
    // undefined.
    QByteArray last() const { return m_unit.footpath.items.back().data.toByteArray(); }
    double kiloBytes() const { return m_bytes / 1024.0; }

private:
    TestBoard m_board{1};
    MessageProcessor::FootpathUnit_s m_unit;
    int m_bytes = 0;
};

/** Promised: no record silences a board for more than 250 ms. */
void flood(benchmark::State &state, void (*prepare)(Sender &), void (*send)(Sender &))
{
    for (auto _ : state) {
        QLoggingCategory::setFilterRules("default=false\nzel.*=false");
        Model classroom;
        ZelLoopback::reset();
        Sender sender;
        TestBoard board(2);
        board.scene()->initName("bb", BoardClassroom);
        board.view()->show();
        const auto play = [&](bool isHistory) {
            // Made before the records are injected, so that work done within that call falls into
            // its lifetime too.
            Silence silence;
            ZelLoopback::inject(sender.takeUnit(isHistory));
            QElapsedTimer timer;
            timer.start();
            // Sleeps while no events are pending. The time is checked only between rounds, so a
            // slow record can carry the loop beyond 4000 ms.
            while (timer.elapsed() < 4000)
                QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
            return double(silence.longest);
        };
        prepare(sender);
        // The preparation is played as history and gets its own counter, which keeps its cost
        // apart from that of the records under test.
        state.counters["ms before"] = play(true);
        send(sender);
        state.counters["KB"] = sender.kiloBytes();
        state.counters["ms"] = play(false);
        state.counters["items"] = board.scene()->getShapeCountZelx();
    }
}

// For floods that start on an empty board.
void nothing(Sender &) {}

void drawManyStrokes(Sender &sender)
{
    // A grid of 120 columns, 10 units apart; strokes of 8 units do not touch their neighbours.
    // Stroke 125 goes from (50, 10) to (58, 18).
    for (int i = 0; i < 8000; ++i)
        sender.board().draw({QPointF(i % 120 * 10, i / 120 * 10), QPointF(i % 120 * 10 + 8, i / 120 * 10 + 8)});
}

/** Goes back behind the step and forth again, many times. */
void undoAndRedo(Sender &sender, const QByteArray &step)
{
    // Parsed only to learn the two ids by which the seeks name their target.
    const std::unique_ptr<CommandHeader> target(
        parseCommand(step, true, sender.board().scene(), sender.board().view()));
    for (int i = 0; i < 1000; ++i) {
        const std::unique_ptr<CommandSeek> seek(sender.make<CommandSeek>(TypeSeek));
        // Even turns undo and odd ones redo, 500 of each, ending with a redo. The seeks are only
        // serialized here, not added to the sender's scene.
        seek->setRedo(i % 2 == 1);
        seek->setTargetUid(target->getUid());
        seek->setTargetActionId(target->getActionId());
        sender.add(seek->serialize());
    }
}

void deleteAndUndo(Sender &sender)
{
    deleteItemsByCommand(sender.board().scene()->getAllShapes(), {}, sender.board().scene(), false);
    undoAndRedo(sender, sender.last());
}
BENCHMARK_CAPTURE(flood, undo and redo of a deletion, drawManyStrokes, deleteAndUndo)->Iterations(1);

void recolourAndUndo(Sender &sender)
{
    QByteArray first;
    for (int i = 0; i < 10; ++i) {
        auto *command = sender.make<CommandChangeColor2>(TypeChangeColor2);
        // The colours alternate, so each command really changes something. The first record is
        // kept as target, so that going back behind it takes back all ten changes.
        command->setItems(sender.board().scene()->getAllShapes(), i % 2 ? Qt::red : Qt::blue, false);
        sender.board().scene()->addCommand(command);
        if (i == 0)
            first = sender.last();
    }
    undoAndRedo(sender, first);
}
BENCHMARK_CAPTURE(flood, undo and redo of ten colours, drawManyStrokes, recolourAndUndo)->Iterations(1);

void eraseAll(Sender &sender)
{
    const std::unique_ptr<CommandEraser> eraser(sender.make<CommandEraser>(TypeEraser2));
    // Larger than the area of about 1200 by 670 that drawManyStrokes() fills.
    eraser->setEraserSize(QSize(3000, 2000));
    eraser->startErase({600, 300});
    sender.add(eraser->serialize());
    for (int i = 0; i < 20; ++i) {
        eraser->eraseTo({600.0 + i, 300});
        sender.add(eraser->serialize());
    }
    eraser->finish();
    sender.add(eraser->serialize());
}
BENCHMARK_CAPTURE(flood, an eraser as large as the page, drawManyStrokes, eraseAll)->Iterations(1);

void drawUnderManyNames(Sender &sender)
{
    quint64 user = 1000;
    // Replaces the sink from the constructor, so that records are added only under the changed
    // name. The record is taken by value because it is written to.
    sender.board().scene()->setRecordSink([&](QByteArray record) {
        // Overwrites eight bytes from offset 2 with the current user of the loop below, so each of
        // the 6000 strokes comes from somebody else.
        qToBigEndian(user, record.data() + 2);
        sender.add(record);
    });
    for (; user < 7000; ++user)
        sender.board().draw({QPointF(user % 120 * 10, user / 12), QPointF(user % 120 * 10 + 8, user / 12 + 8)});
}
BENCHMARK_CAPTURE(flood, strokes of many users, nothing, drawUnderManyNames)->Iterations(1);

void writeLongText(Sender &sender)
{
    auto *text = static_cast<ZelXText *>(ZelXShape::createShape(ShapeText, sender.board().scene()));
    text->setText(QString("Some words in a line. ").repeated(1000));
    sender.board().scene()->sendZelXShape(text, false);
}

void resizeText(Sender &sender)
{
    for (int i = 0; i < 100; ++i) {
        auto *command = sender.make<CommandChangeWidth2>(TypeChangeWidth2);
        // Sizes run from 20 to 49 and start over, so each command differs from the one before.
        command->setItemsLineWidth(sender.board().scene()->getAllShapes(), 20 + i % 30);
        sender.board().scene()->addCommand(command);
    }
}
BENCHMARK_CAPTURE(flood, sizes of a long text, writeLongText, resizeText)->Iterations(1);

} // namespace
