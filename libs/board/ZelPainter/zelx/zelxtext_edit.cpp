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
    findOwnBreaks(0, document()->characterCount());
    m_editing = true;
    m_fullest = m_committedText;
    m_drawFinished = false;
    document()->clearUndoRedoStacks();
    setTextInteractionFlags(Qt::TextEditorInteraction);
    goToEndOfParagraph();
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
        m_settingText = true;
        writeDifference(m_fullest);
        m_settingText = false;
        takeTyped();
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
    noteTyped(toPlainText(), typedText(0, document()->characterCount()));
    document()->clearUndoRedoStacks();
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
    wrapComposed(false);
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
    // What was undone before is gone, and its numbers are given anew.
    const int steps = document()->availableUndoSteps();
    while (!m_unbrokenSteps.isEmpty() && m_unbrokenSteps.last() >= steps)
        m_unbrokenSteps.removeLast();
    breakTyped();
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
    const QPointer<ZelGraphicsView> view(getView());
    // A new box is empty until it has a letter.
    if (text == m_committedText || !view || (view->getInsertText() == this && text.trimmed().isEmpty()))
        return;
    updateGeometry();
    // The history notes what the text was, and then takes it over. Host code may clear the board at each hand-over.
    const QPointer<ZelXText> self(this);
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
    m_settingText = true;
    do
        (document()->*step)(&caret);
    while ((document()->*canGoOn)() && (isTooLong(*document()) || toPlainText() == before ||
                                        m_unbrokenSteps.contains(document()->availableUndoSteps())));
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
    text.replace(QChar::LineSeparator, '\n');
    text.replace('\t', QLatin1String("    "));
    return text;
}

void ZelXText::paste(const QString &text)
{
    textCursor().insertText(acceptPasted(text, LongestText, getView()));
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
    const QPointer<ZelXText> self(this);
    if (m_editing && event->type() == QEvent::InputMethod) {
        if (composedText().isEmpty())
            passOwnBreak(0);
        wrapComposed(false);
        const bool isTaken = QGraphicsTextItem::sceneEvent(event);
        if (self) {
            wrapComposed(true);
            showWrittenLine();
        }
        return isTaken;
    }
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
    takeKey(key);
    event->accept();
    if (self)
        showWrittenLine();
    return true;
}

void ZelXText::takeKey(QKeyEvent *key)
{
    const bool isEnter = key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter;
    if (key->matches(QKeySequence::Undo)) {
        undoTyping();
    } else if (key->matches(QKeySequence::Redo) ||
               (key->key() == Qt::Key_Y && key->modifiers() == Qt::ControlModifier)) {
        redoTyping();
    } else if (key->matches(QKeySequence::Copy) || key->matches(QKeySequence::Cut)) {
        if (!textCursor().hasSelection())
            return;
        QGuiApplication::clipboard()->setText(typedText(textCursor().selectionStart(), textCursor().selectionEnd()));
        if (key->matches(QKeySequence::Cut))
            textCursor().removeSelectedText();
    } else if (isEnter) {
        textCursor().insertBlock();
    } else {
        if (!key->text().isEmpty() || key->key() == Qt::Key_Delete)
            passOwnBreak(key->key());
        if (key->matches(QKeySequence::Paste))
            paste(QGuiApplication::clipboard()->text());
        else if (key->key() == Qt::Key_Tab)
            textCursor().insertText(QStringLiteral("    "));
        else
            QGraphicsTextItem::sceneEvent(key);
    }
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
