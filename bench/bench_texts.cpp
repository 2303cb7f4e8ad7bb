/*
 * Compares small edits of a long text with setting all of it, and typing into one huge paragraph
 * with typing into many short ones. The readings come from bestSeconds, which repeats the work on
 * the same text, so every run finds what the previous one left. Each result is a ratio, with one
 * plain time beside it.
 */
#include "boardtest.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxtext.h"

#include <benchmark/benchmark.h>

#include <QElapsedTimer>
#include <QTextCursor>

#include <algorithm>
#include <functional>

namespace {

double bestSeconds(const std::function<void()> &work)
{
    double best = 1e9;
    for (int run = 0; run < 5; ++run) {
        QElapsedTimer timer;
        timer.start();
        work();
        best = std::min(best, double(timer.nsecsElapsed()) * 1e-9);
    }
    return best;
}

/** A letter by somebody else, in a text of so many lines, against setting the whole text. */
void letterInALongText(benchmark::State &state)
{
    for (auto _ : state) {
        TestBoard board;
        auto text = dynamic_cast<ZelXText *>(ZelXShape::createShape(ShapeText, board.scene()));
        board.scene()->userAddShape(text, false);
        QString words = QString("Some words in a line.\n").repeated(int(state.range(0)));
        // Emptied first, so each run builds the text from nothing and isn't handed words it
        // already holds.
        const double whole = bestSeconds([&] {
            text->setText(QString());
            text->setText(words);
        });
        const double letter = bestSeconds([&] {
            // words keeps its letters between runs, so each run differs from the text on the board
            // by just one more x in the middle.
            words.insert(words.size() / 2, 'x');
            text->setText(words);
        });
        // Nothing is changed in between, so this is the bare cost of opening and closing an edit.
        const double end = bestSeconds([&] {
            text->startEdit();
            text->stopEdit_newCommand();
        });
        state.counters["letter/whole text"] = letter / whole;
        state.counters["end of an edit/whole text"] = end / whole;
        state.counters["ms for the whole"] = whole * 1e3;
    }
}
// Each repeat ends with a line break, which leaves an empty line after the last: MostLines - 1
// repeats make MostLines lines.
BENCHMARK(letterInALongText)->Arg(2000)->Arg(ZelXText::MostLines - 1)->Iterations(1)->Unit(benchmark::kMillisecond);

/** Typed at the beginning of a paragraph, against one where each line was typed for itself. */
void letterInALongParagraph(benchmark::State &state)
{
    const auto typeInto = [&state](const QString &lineEnd, const QString &typed) {
        TestBoard board;
        auto text = dynamic_cast<ZelXText *>(ZelXShape::createShape(ShapeText, board.scene()));
        board.scene()->userAddShape(text, false);
        text->startEdit();
        const QString line = "Some words that fill a line of this text, or nearly so." + lineEnd;
        QTextCursor caret(text->document());
        // With its ending a line has 56 characters, so 2000 gives 35 of them and 20000 gives 357.
        // A space as the ending joins them into one paragraph.
        caret.insertText(line.repeated(int(state.range(0)) / line.size()));
        // Right after "Some words" in the first line, so the rest of the paragraph comes after the
        // caret.
        caret.setPosition(10);
        return bestSeconds([&] { caret.insertText(typed); });
    };
    for (auto _ : state) {
        state.counters["letter in a paragraph/in lines"] = typeInto(" ", "x") / typeInto("\n", "x");
        // A whole word at the start pushes later words onto other lines, which a single letter may
        // not do.
        state.counters["ms when all lines change"] = typeInto(" ", "immeasurable ") * 1e3;
    }
}
BENCHMARK(letterInALongParagraph)->Arg(2000)->Arg(20000)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
