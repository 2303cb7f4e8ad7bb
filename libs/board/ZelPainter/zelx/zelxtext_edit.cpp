// A text while somebody writes it.

#include "commands/newcommands/commandchangetext.h"
#include "commands/newcommands/commandfactory.h"
#include "multioperate/multioperate.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxtext.h"

#include <QAbstractTextDocumentLayout>
#include <QAction>
#include <QApplication>
#include <QClipboard>
#include <QGraphicsSceneMouseEvent>
#include <QInputMethod>
#include <QKeyEvent>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>

static const int pasteLengthTip = 1;
static const int caretHeight = 18;
/** A text that begins near the right edge gets at least this share of the page for its lines. */
static const double smallestLineShare = 0.25;

static bool isTooLong(const QTextDocument &text)
{
    return text.characterCount() - 1 > ZelXText::LongestText || text.blockCount() > ZelXText::MostLines;
}

void ZelXText::onDoubleClicked()
{
    if (!isLockAll())
        startEdit();
}

void ZelXText::startEdit()
{
    ZelGraphicsView *view = getView();
    if (m_editing || !view)
        return;
    // The release of the press that opens the text goes to the text: no drag may wait for it.
    view->clearOperation();
    ZelSceneControl *control = view->getSceneCtl();
    if (control)
        control->stopOperation();

    connect(m_scene, &ZelGraphicsScene::signalFinishAll, this, &ZelXText::stopEdit_newCommand, Qt::UniqueConnection);
    view->setCurrentEditingText(this);
    m_editing = true;
    m_fullest = m_committedText;
    m_drawFinished = false;
    document()->clearUndoRedoStacks();
    setTextInteractionFlags(Qt::TextEditorInteraction);
    QTextCursor caret = textCursor();
    caret.movePosition(QTextCursor::EndOfLine);
    setTextCursor(caret);
    setFocus(Qt::MouseFocusReason);
    if (control && !m_committedText.isEmpty())
        control->updateText(this);
    onViewModeAndTypeChanged();
}

void ZelXText::stopEdit_newCommand()
{
    if (!m_editing)
        return;
    if (hasFocus())
        QGuiApplication::inputMethod()->commit();
    // Nobody would find a box without letters. It is deleted with those that it had, so that undo shows them again.
    const bool isEmptied = m_editing && fullText().trimmed().isEmpty() && canDelete() && !isInGroup();
    if (isEmptied && !m_fullest.isEmpty()) {
        QTextCursor all(document());
        all.select(QTextCursor::Document);
        all.insertText(m_fullest);
    }
    // Host code may clear the board at each record.
    const QPointer<ZelXText> self(this);
    if (self && m_editing)
        finishNewText();
    if (self && m_editing)
        closeEdit();
    if (isEmptied && self && m_scene && m_scene->isOnBoard(this))
        MultiOperate(m_scene, getView()).deleteShapes({this});
}

/** A word that is being composed is dropped: no command can be made in the middle of somebody else's. */
void ZelXText::abandonEdit()
{
    if (!m_editing)
        return;
    if (hasFocus())
        QGuiApplication::inputMethod()->reset();
    QInputMethodEvent nothing; // not every input method takes its word away
    inputMethodEvent(&nothing);
    closeEdit();
    // The next Backspace would delete what is selected.
    if (ZelSceneControl *control = m_scene ? m_scene->getSceneControl() : nullptr)
        control->clearSelectedItems();
}

/** All roads out of an edit meet here, and some of them lead back: the flag lets only the first one pass. */
void ZelXText::closeEdit()
{
    m_editing = false;
    m_drawFinished = true;
    disconnect(m_scene, &ZelGraphicsScene::signalFinishAll, this, &ZelXText::stopEdit_newCommand);
    const QPointer<ZelXText> self(this);
    const QPointer<ZelGraphicsView> view(getView());
    finishNewText();
    if (view)
        view->removeUnfinishText();
    if (!self)
        return;

    if (!m_rest.isEmpty()) {
        // What was deleted has made room for the next letters.
        const QString all = fullText();
        m_rest.clear();
        m_whole.clear();
        setText(all);
    }
    clearFocus();
    setTextInteractionFlags(Qt::NoTextInteraction);
    setTextCursor(QTextCursor(document()));
    onViewModeAndTypeChanged();
    if (!view)
        return;
    if (view->getCurrentEditingText() == this)
        view->setCurrentEditingText(nullptr);
    if (view->getSceneCtl())
        view->getSceneCtl()->clearText();
}

// What is typed

void ZelXText::onContentsChanged()
{
    if (!m_editing || m_settingText)
        return;
    wrapTyped();
    takeTyped();
}

void ZelXText::takeTyped()
{
    cutWhatIsTooLong();
    const QString text = fullText();
    if (text.size() >= m_fullest.size() && !text.trimmed().isEmpty())
        m_fullest = text;
    onNeedCallImCursorRectangle();
    drawing_newCommand();
}

/** What is typed beyond the page's edge goes on in a new line. One undo takes both back. */
void ZelXText::wrapTyped()
{
    QTextCursor caret = textCursor();
    const QTextBlock line = caret.block();
    // After an undo the line stays as it was. A word that is being composed belongs to its layout.
    if (document()->isRedoAvailable() || !line.layout()->preeditAreaText().isEmpty())
        return;
    const QString lines = breakAtPage(line);
    const int breaks = lines.size() - (line.length() - 1);
    if (breaks == 0 || document()->characterCount() - 1 + breaks > LongestText ||
        document()->blockCount() + breaks > MostLines)
        return;
    m_settingText = true;
    int place = caret.position();
    const int start = line.position();
    QTextCursor writer(document());
    writer.joinPreviousEditBlock();
    for (int i = lines.indexOf('\n'); i >= 0; i = lines.indexOf('\n', i + 1)) {
        writer.setPosition(start + i);
        writer.insertText(QStringLiteral("\n"));
        place += start + i < place;
    }
    writer.endEditBlock();
    m_settingText = false;
    caret.setPosition(place);
    setTextCursor(caret);
}

QString ZelXText::breakAtPage(const QTextBlock &line) const
{
    ZelGraphicsView *view = getView();
    if (!view || m_rotation != 0)
        return line.text();
    const double room = view->getPageWidth() - m_originX - 2 * document()->documentMargin();
    return breakLines(line.text(), font(), room);
}

/** What was typed or pasted last stands before the caret. */
void ZelXText::cutWhatIsTooLong()
{
    QTextCursor typed = textCursor();
    if (!isTooLong(*document()) || typed.position() == 0)
        return;
    const int lines = document()->blockCount() - MostLines;
    int start = typed.position() - qMax(0, document()->characterCount() - 1 - LongestText);
    if (lines > 0) {
        const QTextBlock last = document()->findBlockByNumber(typed.blockNumber() - lines);
        start = qMin(start, last.position() + last.length() - 1);
    }
    start = qMax(0, start);
    if (start > 0 && document()->characterAt(start).isLowSurrogate())
        --start;
    m_settingText = true;
    typed.setPosition(start, QTextCursor::KeepAnchor);
    typed.removeSelectedText();
    m_settingText = false;
    if (ZelGraphicsView *view = getView())
        view->showBlackBoardMessageTypeTips(pasteLengthTip);
}

void ZelXText::drawing_newCommand()
{
    const QString text = fullText();
    if (text == m_committedText)
        return;
    updateGeometry();
    // The history notes what the text was, and then takes it over. Host code may clear the board at each hand-over.
    const QPointer<ZelXText> self(this);
    const QPointer<ZelGraphicsView> view(getView());
    if (!view)
        return;
    if (!view->drawText(text)) {
        if (!m_pendingCommand) {
            m_pendingCommand = dynamic_cast<Board::CommandChangeText *>(
                Board::createCommand(Board::TypeChangeText2, m_scene, view, true));
            m_pendingCommand->setItemTexts(this, m_committedText, m_committedText);
            m_scene->addCommand(m_pendingCommand);
        }
        if (self && m_pendingCommand) {
            m_pendingCommand->setCurrentText(text);
            m_scene->addCommand(m_pendingCommand);
        }
    }
    if (self && m_editing && view && view->getSceneCtl())
        view->getSceneCtl()->updateText(this);
}

void ZelXText::finishNewText()
{
    const QPointer<Board::CommandChangeText> command = m_pendingCommand;
    m_pendingCommand.clear();
    if (!command)
        return;
    // What somebody else has written meanwhile stays. Without an edit it may be taken back at the moment.
    if (m_editing)
        command->setCurrentText(fullText());
    command->finish();
    m_scene->addCommand(command);
}

void ZelXText::undoTyping()
{
    stepThroughTyping(&QTextDocument::undo, &QTextDocument::isUndoAvailable);
}

void ZelXText::redoTyping()
{
    stepThroughTyping(&QTextDocument::redo, &QTextDocument::isRedoAvailable);
}

/** What was cut at once has left steps that lead to a text that is too long, or to the same one. */
void ZelXText::stepThroughTyping(void (QTextDocument::*step)(QTextCursor *), bool (QTextDocument::*canGoOn)() const)
{
    QTextCursor caret = textCursor();
    const QString before = toPlainText();
    const auto leavesPage = [&] { return breakAtPage(caret.block()) != caret.block().text(); };
    const bool wasOnPage = !leavesPage();
    m_settingText = true;
    do
        (document()->*step)(&caret);
    while ((document()->*canGoOn)() && (isTooLong(*document()) || toPlainText() == before));
    // A break that came by itself belongs to the letter that brought it.
    if (wasOnPage && leavesPage() && (document()->*canGoOn)())
        (document()->*step)(&caret);
    m_settingText = false;
    setTextCursor(caret);
    takeTyped();
}

QString ZelXText::acceptPasted(QString text, int longest, ZelGraphicsView *view)
{
    if (text.size() > longest) {
        const bool isPairCut = longest > 0 && text.at(longest - 1).isHighSurrogate();
        text.truncate(isPairCut ? longest - 1 : longest);
        if (view)
            view->showBlackBoardMessageTypeTips(pasteLengthTip);
    }
    text.remove(QChar::Null);
    text.replace(QLatin1String("\r\n"), QLatin1String("\n"));
    text.replace('\t', QLatin1String("    "));
    return text;
}

void ZelXText::paste(const QString &text)
{
    ZelGraphicsView *view = getView();
    QString pasted = acceptPasted(text, LongestText, view);
    if (view) {
        const double page = view->getPageWidth();
        const double room = page - m_originX - 2 * document()->documentMargin();
        const double width = qMax(room, smallestLineShare * page);
        // The first line goes on behind what stands there.
        const int place = textCursor().selectionStart();
        const QTextBlock line = document()->findBlock(place);
        const QString before = line.text().left(place - line.position());
        const QString joined = breakLines(before + pasted, font(), width);
        pasted = joined.startsWith(before) ? joined.mid(before.size()) : breakLines(pasted, font(), width);
    }
    m_settingText = true; // its lines are broken already
    textCursor().insertText(pasted);
    m_settingText = false;
    takeTyped();
}

// Events

bool ZelXText::isBoardKey(const QKeyEvent *event) const
{
    const int pen = Qt::CTRL | Qt::ALT | Qt::SHIFT;
    const int modifiers = int(event->modifiers() & ~Qt::KeypadModifier);
    const QKeySequence pressed(event->key() | modifiers);
    const ZelGraphicsView *view = getView();
    if (!view || modifiers == pen)
        return false;
    const QList<QAction *> actions = view->actions();
    return std::any_of(actions.begin(), actions.end(),
                       [&pressed](const QAction *action) { return action->shortcuts().contains(pressed); });
}

bool ZelXText::sceneEvent(QEvent *event)
{
    const bool isKeyPress = event->type() == QEvent::KeyPress;
    if (!m_editing || (!isKeyPress && event->type() != QEvent::ShortcutOverride))
        return QGraphicsTextItem::sceneEvent(event);

    // While the caret blinks the keyboard belongs to the text.
    auto *key = static_cast<QKeyEvent *>(event);
    if (!isKeyPress) {
        if (isBoardKey(key))
            event->accept();
        return event->isAccepted() || QGraphicsTextItem::sceneEvent(event);
    }
    if (key->matches(QKeySequence::Paste)) {
        paste(QGuiApplication::clipboard()->text());
    } else if (key->key() == Qt::Key_Tab) {
        textCursor().insertText(QStringLiteral("    "));
    } else if (key->matches(QKeySequence::Undo)) {
        undoTyping();
    } else if (key->matches(QKeySequence::Redo) ||
               (key->key() == Qt::Key_Y && key->modifiers() == Qt::ControlModifier)) {
        redoTyping();
    } else {
        QGraphicsTextItem::sceneEvent(event);
    }
    event->accept();
    return true;
}

void ZelXText::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Escape)
        stopEdit_newCommand();
    else
        QGraphicsTextItem::keyPressEvent(event);
}

void ZelXText::focusOutEvent(QFocusEvent *event)
{
    // Choosing a size from a list leaves the text open.
    if (event->reason() != Qt::PopupFocusReason)
        stopEdit_newCommand();
    QGraphicsTextItem::focusOutEvent(event);
}

void ZelXText::contextMenuEvent(QGraphicsSceneContextMenuEvent *) {}

/** The view says what a double click does. */
void ZelXText::mouseDoubleClickEvent(QGraphicsSceneMouseEvent *) {}

void ZelXText::mouseReleaseEvent(QGraphicsSceneMouseEvent *event)
{
    if (event->button() != Qt::MiddleButton) {
        QGraphicsTextItem::mouseReleaseEvent(event);
        return;
    }
    // Qt would paste the marked text of another program with its formats.
    if (!m_editing || !QGuiApplication::clipboard()->supportsSelection())
        return;
    QTextCursor caret = textCursor();
    caret.setPosition(document()->documentLayout()->hitTest(event->pos(), Qt::FuzzyHit));
    setTextCursor(caret);
    paste(QGuiApplication::clipboard()->text(QClipboard::Selection));
}

// Input methods

QWidget *ZelXText::window() const
{
    const ZelGraphicsView *view = getView();
    return view && view->parentWidget() ? view->window() : nullptr;
}

/** The list of words opens below it. */
QRect ZelXText::caretRect() const
{
    const QTextCursor caret = textCursor();
    const QString before = caret.block().text().left(caret.positionInBlock());
    const double x = document()->documentMargin() + QFontMetricsF(font()).horizontalAdvance(before);
    const int y = m_lineHeight * (caret.blockNumber() + 1) - QApplication::font().pixelSize();
    return QRect(int(x), y, 1, caretHeight);
}

QVariant ZelXText::inputMethodQuery(Qt::InputMethodQuery query) const
{
    switch (query) {
    case Qt::ImCursorRectangle:
        if (window())
            return caretRect();
        break;
    case Qt::ImHints:
        return int(Qt::ImhMultiLine);
    case Qt::ImEnabled:
        emit const_cast<ZelXText *>(this)->needCallImCursorRectangle();
        break;
    default:
        break;
    }
    return QGraphicsTextItem::inputMethodQuery(query);
}

void ZelXText::onNeedCallImCursorRectangle()
{
    inputMethodQuery(Qt::ImCursorRectangle);
}
