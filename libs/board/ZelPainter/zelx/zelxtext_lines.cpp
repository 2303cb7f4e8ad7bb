// Where the lines of a text end, and how the one that is written stays in sight.

#include "ZelWidgets/qballoontip.h"
#include "multioperate/multioperate.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxtext.h"

#include <QAbstractTextDocumentLayout>
#include <QCache>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextLayout>

#include <QtMath>

#include <algorithm>
#include <cmath>

namespace {

/** A text that begins near the right edge gets at least this share of the page for its lines. */
const double smallestLineShare = 0.25;
/** Room for the frame of a text, above a line to which the page goes back. */
const double pagesAboveLine = 0.01;

/**
 * Marks a break that the board has made, not a person: the paragraph goes on behind it. Qt keeps it through undo, and
 * hands on this property of a format, unlike all others, to nothing that is typed beside it.
 */
QTextCharFormat ownBreak()
{
    QTextCharFormat format;
    format.setObjectType(QTextFormat::UserObject + 1);
    return format;
}

/**
 * What was typed here last, by the lines that it has on the board. No item keeps it: a board that returns to its class
 * makes them anew, and undo brings back earlier lines.
 */
QCache<QString, QString> &typedTexts()
{
    const int mostLetters = 1 << 20;
    static QCache<QString, QString> texts(mostLetters);
    return texts;
}

/** Whether the paragraph of the line before goes on in this one. */
bool isGoingOn(const QTextBlock &line)
{
    return line.isValid() && line.charFormat().objectType() == ownBreak().objectType();
}

/** What somebody has typed between two Enters, without the board's own breaks. */
struct Paragraph
{
    explicit Paragraph(const QTextBlock &first)
        : text(first.text())
        , next(first.next())
    {
        for (; isGoingOn(next); next = next.next()) {
            breaks.append(text.size());
            text += next.text();
        }
    }

    QString text;
    QVector<int> breaks;
    QTextBlock next;
};

/** The places at which the paragraph goes on in a new line. Only a word that is wider than a line is cut. */
QVector<int> findBreaks(const QString &paragraph, const QFont &font, double width)
{
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    QTextLayout layout(paragraph, font);
    layout.setTextOption(option);
    // There the space that ends a line stands before its letters.
    if (paragraph.isRightToLeft())
        width -= QFontMetricsF(font).horizontalAdvance(' ');
    QVector<int> breaks;
    layout.beginLayout();
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        line.setLineWidth(width);
        if (line.textStart() > 0)
            breaks.append(line.textStart());
    }
    layout.endLayout();
    return breaks;
}

/** Whether the line begins where the board would break: its first word has no room in the line before. */
bool isBrokenByRoom(const QTextBlock &line, const QFont &font, double width)
{
    const QFontMetricsF letters(font);
    const QString before = line.previous().text();
    const QString both = before + line.text().section(' ', 0, 0);
    return letters.horizontalAdvance(both + ' ') > width &&
           findBreaks(both, font, qMax(width, letters.horizontalAdvance(before) + 1)).value(0, -1) == before.size();
}

/** How far the area has to move to lie within the other one. If it is too large, its beginning counts. */
QPointF wayInto(const QRectF &area, const QRectF &place)
{
    const auto way = [](double begin, double end, double from, double to) {
        return end > to ? qMax(to - end, qMin(0.0, from - begin)) : qMax(0.0, from - begin);
    };
    return {way(area.left(), area.right(), place.left(), place.right()),
            way(area.top(), area.bottom(), place.top(), place.bottom())};
}

} // namespace

QString ZelXText::breakLines(const QString &text, const QFont &font, double width)
{
    QStringList lines;
    for (const QString &paragraph : text.split('\n')) {
        int start = 0;
        for (const int place : findBreaks(paragraph, font, width)) {
            lines.append(paragraph.mid(start, place - start));
            start = place;
        }
        lines.append(paragraph.mid(start));
    }
    return lines.join('\n');
}

double ZelXText::lineWidth() const
{
    ZelGraphicsView *view = getView();
    if (!view)
        return QWIDGETSIZE_MAX;
    const double frame = 2 * document()->documentMargin();
    const bool runsDown = std::abs(std::sin(qDegreesToRadians(m_rotation))) > M_SQRT1_2;
    if (runsDown)
        return view->getPageHeight() - frame;
    const double page = view->getPageWidth();
    return qMax(page - qMax(0.0, m_originX) - frame, smallestLineShare * page);
}

/**
 * What was typed here is known, wherever the text lies now. In one from outside, a break is the board's own if the next
 * word would not have had room in the line before.
 */
void ZelXText::findOwnBreaks(int from, int to)
{
    const double room = lineWidth();
    const QString *typed = typedTexts().object(toPlainText());
    int ownBreaks = 0;
    QTextCursor writer(document());
    writer.beginEditBlock();
    for (QTextBlock line = document()->findBlock(typed ? 0 : from).next(); line.isValid() && line.position() <= to + 1;
         line = line.next()) {
        const bool isOwn = typed ? typed->midRef(line.position() - 1 - ownBreaks, 1) != QLatin1String("\n")
                                 : isBrokenByRoom(line, font(), room);
        ownBreaks += isOwn;
        if (isOwn == isGoingOn(line))
            continue;
        writer.setPosition(line.position());
        writer.setBlockCharFormat(isOwn ? ownBreak() : QTextCharFormat());
    }
    writer.endEditBlock();
}

/** Each paragraph that has changed is broken anew. One undo takes letters back with the breaks that they brought. */
void ZelXText::breakTyped()
{
    if (!composedText().isEmpty())
        return;
    QTextBlock line = document()->findBlock(m_changeBegin);
    const double room = lineWidth();
    // Most letters leave all breaks as they are, and to find that out costs little.
    const auto isKept = [&](const QTextBlock &l) { return !isGoingOn(l) || isBrokenByRoom(l, font(), room); };
    const QFontMetricsF letters(font());
    const double widest = document()->size().width() - 2 * document()->documentMargin();
    if (m_changeEnd < line.position() + line.length() && letters.horizontalAdvance(line.text()) <= room &&
        widest <= room + letters.horizontalAdvance(' ') && isKept(line) && isKept(line.next()))
        return;
    while (isGoingOn(line))
        line = line.previous();
    QVector<QPair<int, bool>> changes;
    while (line.isValid() && line.position() <= m_changeEnd) {
        const Paragraph paragraph(line);
        const QVector<int> &known = paragraph.breaks;
        const QVector<int> wanted = findBreaks(paragraph.text, font(), room);
        QVector<int> changed;
        std::set_symmetric_difference(known.begin(), known.end(), wanted.begin(), wanted.end(),
                                      std::back_inserter(changed));
        for (const int place : qAsConst(changed)) {
            const auto passed = std::lower_bound(known.begin(), known.end(), place);
            const bool isNew = passed == known.end() || *passed != place;
            changes.append({line.position() + place + int(passed - known.begin()), isNew});
        }
        line = paragraph.next;
    }
    // Where the text can't grow any more, a letter doesn't push out others by its breaks.
    const bool isFull = document()->characterCount() + changes.size() > LongestText ||
                        document()->blockCount() + changes.size() > MostLines;
    if (changes.isEmpty() || (isFull && changes.size() >= m_changeEnd - m_changeBegin))
        return;

    m_unbrokenSteps.append(document()->availableUndoSteps());
    m_settingText = true;
    QTextCursor writer(document());
    writer.beginEditBlock();
    for (auto change = changes.crbegin(); change != changes.crend(); ++change) {
        writer.setPosition(change->first);
        if (change->second)
            writer.insertBlock(writer.blockFormat(), ownBreak());
        else
            writer.deleteChar();
    }
    writer.endEditBlock();
    m_settingText = false;
}

QString ZelXText::composedText() const
{
    return textCursor().block().layout()->preeditAreaText();
}

/** What an input method composes belongs to the layout of its line, where no break can be written before it is done. */
void ZelXText::wrapComposed(bool on)
{
    const QString line = on ? textCursor().block().text() + composedText() : QString();
    const bool isLong = !composedText().isEmpty() && QFontMetricsF(font()).horizontalAdvance(line) > lineWidth();
    const double width = isLong ? lineWidth() + 2 * document()->documentMargin() : -1;
    if (textWidth() != width)
        setTextWidth(width);
}

/** The board's own breaks, and the spaces that they hide, are nothing that a writer sees: he goes on beyond them. */
void ZelXText::passOwnBreak(int key)
{
    QTextCursor caret = textCursor();
    if (caret.hasSelection()) {
        const int start = caret.selectionStart();
        const int end = caret.selectionEnd();
        const QTextBlock last = document()->findBlock(end);
        const bool endsLine = isGoingOn(last.next()) && end == last.next().position() - 1;
        if (key == Qt::Key_Backspace || key == Qt::Key_Delete || !endsLine || !last.text().endsWith(' '))
            return;
        // What replaces the end of a line stays apart from the next word.
        caret.setPosition(start);
        caret.setPosition(end - 1, QTextCursor::KeepAnchor);
        setTextCursor(caret);
        return;
    }
    if (key == Qt::Key_Backspace && caret.atBlockStart() && isGoingOn(caret.block()))
        caret.movePosition(QTextCursor::PreviousCharacter);
    else if (!caret.atBlockEnd() || !isGoingOn(caret.block().next()))
        return;
    else if (caret.block().text().endsWith(' '))
        caret.movePosition(QTextCursor::PreviousCharacter);
    else if (key == Qt::Key_Delete)
        caret.movePosition(QTextCursor::NextCharacter);
    setTextCursor(caret);
}

void ZelXText::goToEndOfParagraph()
{
    QTextCursor caret = textCursor();
    do
        caret.movePosition(QTextCursor::EndOfBlock);
    while (isGoingOn(caret.block().next()) && caret.movePosition(QTextCursor::NextBlock));
    setTextCursor(caret);
}

QString ZelXText::typedText(int from, int to) const
{
    QString text;
    for (QTextBlock line = document()->findBlock(from); line.isValid() && line.position() <= to; line = line.next()) {
        const int start = qMax(0, from - line.position());
        if (line.position() > from && !isGoingOn(line))
            text += '\n';
        text += line.text().midRef(start, to - line.position() - start);
    }
    return text;
}

void ZelXText::noteTyped(const QString &lines, const QString &typed)
{
    typedTexts().insert(lines, new QString(typed), lines.size() + 1);
}

QString ZelXText::linesAtSize(int size)
{
    if (!m_whole.isEmpty() || !m_rest.isEmpty())
        return m_committedText;
    if (!m_editing)
        findOwnBreaks(0, document()->characterCount());
    const QString typed = typedText(0, document()->characterCount());
    const QString lines = breakLines(typed, fontOfSize(size), lineWidth());
    noteTyped(lines, typed);
    return lines;
}

QPointF ZelXText::wayOntoPage(const QString &lines, int size) const
{
    ZelGraphicsView *view = getView();
    if (!view || m_rotation != 0 || isInGroup())
        return QPointF();
    const QFontMetricsF letters(fontOfSize(size));
    double width = 0;
    for (const QString &line : lines.split('\n'))
        width = qMax(width, letters.horizontalAdvance(line));
    // Spaces may hang over the edge.
    width = qMin(width, lineWidth());
    const double height = (lines.count('\n') + 1) * lineHeightOfSize(size);
    const double frame = 2 * document()->documentMargin();
    const QRectF box(m_originX, m_originY, width + frame, height + frame);
    const QRectF page = view->getVisibleSceneRect();
    return wayInto(box, page.contains(box.topLeft()) ? page : m_scene->sceneRect());
}

/** The page turns after the line that is written. Where there is no other page, the box moves. */
void ZelXText::showWrittenLine()
{
    ZelGraphicsView *view = getView();
    if (!m_editing || !view)
        return;
    const QRectF line = document()->documentLayout()->blockBoundingRect(textCursor().block());
    // Spaces may hang over the edge.
    const double width = qMin(document()->size().width(), lineWidth() + 2 * document()->documentMargin());
    const QRectF written = mapRectToScene({0, line.top(), width, qMax<double>(line.height(), m_lineHeight)});

    const double shown = view->getCurrentTargetPageIndex();
    // A page that somebody else has turned may still be on its way.
    if (view->getCurrentPageIndex() != shown)
        view->turnToPage(shown, false, false);
    QRectF page = view->getVisibleSceneRect();
    const double pages = wayInto(written, page).y() / view->getPageHeight();
    // On by half a page at least: the class goes along, and somebody may be writing there. Back only to the line, or
    // two who write on one page would turn it to and fro.
    const double turn = pages < 0 ? std::ceil(-pages * 2) / 2 : -pages - pagesAboveLine;
    const double target = qBound(0.0, shown + turn, double(view->getPageNum() - 1));
    if (pages != 0 && target != shown && view->getHasAuthority() && !view->turnPageDisabled()) {
        view->turnToPage(target, true, false);
        page = view->getVisibleSceneRect();
        // The page's number would lie over the line.
        if (turn < 0 && view->getBalloonTip())
            view->getBalloonTip()->hide();
    }

    // What the line pushes beyond the end of the board could never be read again.
    const QRectF box = mapRectToScene({0, 0, width, document()->size().height()});
    const QRectF board = m_scene->sceneRect();
    QPointF way = box.height() <= board.height() ? wayInto(box, board) : QPointF();
    way += wayInto(written.translated(way), page);
    // Nobody else knows a new box before its first letter.
    if (way.isNull() || view->getInsertText() == this)
        return;
    const QPointer<ZelSceneControl> control(view->getSceneCtl());
    MultiOperate(m_scene, view).moveQuietly(this, way);
    if (control)
        control->updateRange();
}
