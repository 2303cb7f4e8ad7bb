/*
 * Puts a checkable teacher button and a label with the count of marks into a bar. Switching the
 * button changes board and palette together, and the label is written anew at each signal of the
 * board.
 */
#include "markbuttons.h"

#include "buttonbar.h"
#include "makeboard.h"
#include "toolpalette.h"

#include <QCoreApplication>
#include <QLabel>

using Painter = ZelPainterBase::ZelPainter;

namespace {

QString text(const char *source)
{
    return QCoreApplication::translate("MarkButtons", source);
}

void showCount(QLabel *label, Painter *board)
{
    int good = 0, bad = 0, right = 0, wrong = 0;
    board->getHomeworkGrade(good, bad, right, wrong);
    // The board fills in the thumbs down second, but they are shown last: 2, 1, 5, 3 becomes ★2 ✓5
    // ✗3 ▼1.
    label->setText(QStringLiteral("★%1 ✓%2 ✗%3 ▼%4").arg(good).arg(right).arg(wrong).arg(bad));
    label->setToolTip(
        text("Trophies: %1, ticks: %2, crosses: %3, thumbs down: %4").arg(good).arg(right).arg(wrong).arg(bad));
}

} // namespace

QAction *addMarkButtons(ButtonBar *bar, ToolPalette *palette, Painter *board)
{
    const auto setTeacher = [palette, board](bool on) {
        setMarking(board, on);
        palette->offerMarks(on);
    };
    QAction *teacher = bar->add(PlaceTeacher, "teacher", text("Teacher"), {}, board, setTeacher);
    teacher->setCheckable(true);
    // Nobody has clicked yet, so board and palette are brought in line with the unchecked button
    // here.
    setTeacher(false);

    auto *count = new QLabel;
    count->setObjectName("mark-count");
    count->setStyleSheet("font-size:12px;");
    count->setMaximumWidth(120);
    bar->add(PlaceMarkCount, count);
    // With the label as context, the connection ends when the label goes.
    QObject::connect(board, &Painter::homeworkGradeChange, count, [count, board] { showCount(count, board); });
    showCount(count, board);
    return teacher;
}
