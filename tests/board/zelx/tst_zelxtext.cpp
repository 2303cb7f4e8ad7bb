/*
 * Plays two users who write on boards joined by one channel, and checks that both boards end with
 * the same texts and the same content. Keys, gestures and input method events go to the first
 * board; what it sends waits in the channel until a test delivers it, so a test can decide what
 * the other side knows at each moment. The second board undoes, locks, deletes or draws against
 * it. Further tests follow the line breaks that the board adds itself, which must stay apart from
 * typed ones, and the limits on length. Each test begins with fresh boards and the text tool in
 * hand.
 */
#include "ZelPainterBase/boardtools.h"
#include "ZelPainterBaseInterface/zelmenuitem.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "ZelWidgets/qballoontip.h"
#include "boardtest.h"
#include "commands/newcommands/commandchangetext.h"
#include "commands/newcommands/commandfactory.h"
#include "multioperate/multioperate.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxtext.h"

#include <QAction>
#include <QClipboard>
#include <QRandomGenerator>
#include <QSet>
#include <QTextBlock>
#include <QTextBoundaryFinder>
#include <QTextCursor>
#include <QTextDocument>

#include <private/qinputmethod_p.h>
#include <qpa/qplatforminputcontext.h>

/** An input method that composes words, and delivers what it has when the text loses the focus. */
class Composer : public QPlatformInputContext
{
public:
    // Qt asks this context instead of the platform's for as long as the object lives. The
    // destructor has to take it out again, or the next test would use a dead pointer.
    Composer() { QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = this; }
    ~Composer() override { QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = nullptr; }

    // The base class answers false.
    bool isValid() const override { return true; }
    void compose(const QString &word)
    {
        // The event carries the word as preedit only. The text shows it, but it is not part of the
        // document until commit() sends it.
        m_word = word;
        send(QInputMethodEvent(word, {}));
    }
    void commit() override
    {
        if (m_word.isEmpty())
            return;
        QInputMethodEvent event;
        event.setCommitString(m_word);
        // Emptied before the event goes out: if handling it leads to another commit(), the word is
        // not written twice.
        m_word.clear();
        send(event);
    }
    // Forgets the word without an event, so the text gets no hint that its preedit is out of date.
    void reset() override { m_word.clear(); }

private:
    static void send(QInputMethodEvent event)
    {
        // The event goes to whatever has the focus. Without a focus object the word is lost.
        if (QObject *receiver = QGuiApplication::focusObject())
            QCoreApplication::sendEvent(receiver, &event);
    }

    QString m_word;
};

/** Two boards on one channel. The first one is in front of its user, with the text tool in hand. */
class TestZelXText : public QObject
{
    Q_OBJECT

    void useTextTool()
    {
        // Size 24 and red are what the other board is asked for in the first test.
        const BoardToolText tool(24, Qt::red);
        m_board->view()->setBoardToolNew(&tool);
    }
    void point(QPoint at, PointStatus status)
    {
        // Hands the view a pen gesture directly, with the same spot in viewport and in screen
        // coordinates. No mouse event is involved.
        m_board->view()->drawGeometry(
            {1, at, m_board->view()->viewport()->mapToGlobal(at), 1.0, GesturePen, status, PriorityNone});
    }
    void click(QPoint at)
    {
        point(at, PointPress);
        point(at, PointRelease);
    }
    // The keys go to the view and not to the text item, so they also arrive when no text is being
    // written.
    void type(const QString &text) { QTest::keyClicks(m_board->view(), text); }
    void press(int key, Qt::KeyboardModifiers modifiers = Qt::NoModifier)
    {
        QTest::keyClick(m_board->view(), Qt::Key(key), modifiers);
    }
    /** A text that is on both boards, not being written. */
    ZelXText *writeText(const QString &text, QPoint at = {200, 200})
    {
        // The click opens a box only with the text tool in hand. Escape ends the edit, and the
        // delivery brings the text to the other board. Null comes back if no text is left.
        click(at);
        type(text);
        press(Qt::Key_Escape);
        m_channel->deliverAll();
        const QList<ZelXText *> all = texts(*m_board);
        return all.isEmpty() ? nullptr : all.last();
    }
    static QList<ZelXText *> texts(const TestBoard &board)
    {
        QList<ZelXText *> texts;
        // Keeps the order of the scene and leaves out strokes and other shapes, so first() and
        // last() are the oldest and newest text as long as nothing is reordered.
        for (ZelXShape *shape : board.scene()->getAllShapes()) {
            if (auto text = dynamic_cast<ZelXText *>(shape))
                texts += text;
        }
        return texts;
    }
    static QStringList words(const TestBoard &board)
    {
        QStringList words;
        for (const ZelXText *text : texts(board))
            words += text->toPlainText();
        return words;
    }
    /** What the writers have read last. */
    void compareBoards()
    {
        // Delivery comes first, since the other board knows only what has reached it. The words
        // are compared before the content because a difference there is easier to read.
        m_channel->deliverAll();
        QCOMPARE(words(*m_other), words(*m_board));
        QCOMPARE(m_other->content(), m_board->content());
    }

private slots:
    void init()
    {
        m_channel = std::make_unique<TestChannel>();
        m_board = std::make_unique<TestBoard>(1);
        m_other = std::make_unique<TestBoard>(2);
        m_channel->join(*m_board);
        m_channel->join(*m_other);
        // Editing by double click depends on this; one test takes it away again.
        m_board->scene()->setHasAuthority(true);
        m_board->view()->show();
        m_board->view()->activateWindow();
        m_board->view()->setFocus();
        // Key and focus events reach the text reliably only in an active window.
        QVERIFY(QTest::qWaitForWindowActive(m_board->view()));
        useTextTool();
    }
    void cleanup()
    {
        // The channel goes before the boards that have joined it.
        m_channel.reset();
        m_board.reset();
        m_other.reset();
    }

    void everyLetterIsSeenAndTheTextIsOneStep()
    {
        click({200, 200});
        // A box without a letter is nobody else's business: nothing may be on its way yet.
        QVERIFY(m_channel->waiting().isEmpty());
        for (const char *letter : {"a", "b", "c"}) {
            type(letter);
            compareBoards();
        }
        QCOMPARE(words(*m_other), QStringList{"abc"});
        QCOMPARE(texts(*m_other).first()->getPenWidth(), 24);
        QCOMPARE(texts(*m_other).first()->defaultTextColor(), QColor(Qt::red));
        press(Qt::Key_Escape);
        m_channel->deliverAll();
        QVERIFY(!m_board->view()->isEditingText());

        // A later edit is a step of its own.
        texts(*m_board).first()->onDoubleClicked();
        type("d");
        press(Qt::Key_Return);
        type("e");
        press(Qt::Key_Escape);
        compareBoards();
        QCOMPARE(words(*m_other), QStringList{"abcd\ne"});
        // A board that joins later has to arrive at the same content as those that saw each
        // letter.
        TestBoard late(3);
        m_channel->join(late);
        QCOMPARE(late.content(), m_board->content());
        QCOMPARE(words(late), words(*m_board));

        // The letter, the break and the next letter of the later edit fall in one undo, from
        // "abcd\ne" to "abc". The second undo takes the text itself. It works from the other board
        // as well.
        m_other->scene()->undo();
        compareBoards();
        QCOMPARE(words(*m_board), QStringList{"abc"});
        m_other->scene()->undo();
        compareBoards();
        QVERIFY(words(*m_board).isEmpty());
        m_board->scene()->redo();
        compareBoards();
        m_board->scene()->redo();
        compareBoards();
        QCOMPARE(words(*m_board), QStringList{"abcd\ne"});
    }

    void aTurnedTextStaysInPlaceWhenItsLettersGrow()
    {
        ZelXText *text = writeText("turned");
        text->setPosAndRotation(text->getX(), text->getY(), 90);
        text->setPenWidthAndDash(64, {});
        // Taken before the geometry is worked out anew: growing must already have put the turned
        // text where any fresh calculation puts it, or the boards would show it in different
        // places.
        const QRectF shown = text->getSceneRect();
        // As any other board places it.
        text->updateGeometry();
        QCOMPARE(shown, text->getSceneRect());
    }

    void boxesWithoutALetterDisappear()
    {
        click({200, 200});
        // The second click closes the first empty box, which vanishes, and opens its own. That is
        // why one text is left, not two.
        click({500, 300});
        QCOMPARE(texts(*m_board).size(), 1);
        press(Qt::Key_Escape);
        QVERIFY(texts(*m_board).isEmpty());
        click({200, 200});
        // The box is open while the board is cleared. The view has to let go of it too, or it
        // would keep a pointer to an item that is gone.
        m_board->scene()->deleteAllPermanently(true);
        QVERIFY(texts(*m_board).isEmpty());
        QVERIFY(!m_board->view()->getCurrentEditingText());
        // A host asks for one at a place of the screen.
        m_board->view()->insertText(m_board->view()->viewport()->mapToGlobal({700, 300}));
        type("a");
        compareBoards();
        QCOMPARE(words(*m_board), QStringList{"a"});
        QVERIFY(qAbs(texts(*m_board).first()->getX() - 700) < 2);
    }

    void theFirstWordIsKeptWhenItsEditEnds_data()
    {
        QTest::addColumn<int>("end");
        QTest::newRow("click beside it") << 0;
        QTest::newRow("Escape") << 1;
        QTest::newRow("another tool") << 2;
        QTest::newRow("focus lost") << 3;
    }
    void theFirstWordIsKeptWhenItsEditEnds()
    {
        QFETCH(int, end);
        Composer composer;
        click({200, 200});
        // The word is still preedit here: no letter is in the document when the edit ends, so each
        // way of ending has to fetch it from the input method first.
        composer.compose(QString::fromUtf8("你好"));
        switch (end) {
        case 0:
            click({600, 500});
            break;
        case 1:
            press(Qt::Key_Escape);
            break;
        case 2: {
            const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
            m_board->view()->setBoardToolNew(&pen);
            break;
        }
        default:
            // Losing the focus must deliver the word while the text can still take it.
            m_board->view()->clearFocus();
            break;
        }
        m_channel->deliverAll();
        QCOMPARE(words(*m_other), QStringList{QString::fromUtf8("你好")});
        // Only the first texts are compared, because the click beside it has opened another box on
        // the writer's board.
        QCOMPARE(words(*m_board).first(), words(*m_other).first());
    }

    void boardKeysWriteOrDoNothingWhileTheCaretBlinks()
    {
        ShownBoard board;
        // The board from init() has the active window; this one needs it for its keys.
        board->activateWindow();
        board->setFocus();
        QVERIFY(QTest::qWaitForWindowActive(board.get()));
        const BoardToolPen pen(ShapeRectangle, 4, Qt::white, LineSolid);
        board->setBoardToolNew(&pen);
        // Gives the shortcuts something to delete or change. The count of 2 at the end is this
        // rectangle and the text.
        board.drag({{700, 100}, {800, 150}, {900, 200}});
        const BoardToolText tool(24, Qt::red);
        board->setBoardToolNew(&tool);
        board.press({200, 200});
        board.release({200, 200});
        QTest::keyClicks(board.get(), "abc");

        ZelXText *text = board->getCurrentEditingText();
        QVERIFY(text);
        const QList<QAction *> actions = board->actions();
        QVERIFY(actions.size() > 10);
        for (const QAction *action : actions) {
            // The first key of a shortcut holds the key and its modifiers in one number. The mask
            // takes them apart for keyClick.
            const int key = action->shortcut()[0];
            const auto modifiers = Qt::KeyboardModifiers(key & int(Qt::KeyboardModifierMask));
            if (modifiers == (Qt::ControlModifier | Qt::AltModifier | Qt::ShiftModifier))
                continue;
            // No action may fire while the text is being written, and the text must still be in
            // its edit after each key. One shortcut that ended it would spoil all the rounds that
            // follow.
            QSignalSpy triggered(action, &QAction::triggered);
            QTest::keyClick(board.get(), Qt::Key(key & ~int(Qt::KeyboardModifierMask)), modifiers);
            QVERIFY2(triggered.isEmpty() && text->isEditing(), qPrintable(action->shortcut().toString()));
        }
        QCOMPARE(board->getScene()->getShapeCountZelx(), 2);
        QCOMPARE(board->getCurrentTargetPageIndex(), 0.0);
    }

    void lettersAreUndoneAlone()
    {
        ZelXText *text = writeText("abc");
        text->onDoubleClicked();
        type("d");
        press(Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(text->toPlainText(), QString("abc"));
        // The edit has only one letter to give back. The second undo finds nothing and must not
        // reach for "abc", which belongs to an earlier step of the board.
        press(Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(text->toPlainText(), QString("abc"));
        // The format of the lines is no step of the writer: undo must not take it back with the
        // letters.
        QCOMPARE(text->document()->firstBlock().blockFormat().lineHeight(), 42.0);
        press(Qt::Key_Y, Qt::ControlModifier);
        QCOMPARE(text->toPlainText(), QString("abcd"));
        // The button has to do the same as the key while a text is open.
        m_board->view()->slotUndo();
        QCOMPARE(text->toPlainText(), QString("abc"));
        press(Qt::Key_Escape);
        compareBoards();
    }

    void buttonsKnowWhatWasTyped()
    {
        const ZelGraphicsView *view = m_board->view();
        // The spies keep each signal, so the lists below also prove that no status is announced
        // twice. They are waited for, as the signals may come later than the key.
        QSignalSpy undo(view, &ZelGraphicsView::undoStatusChanged);
        QSignalSpy redo(view, &ZelGraphicsView::redoStatusChanged);
        click({200, 200});
        type("ab");
        // Two letters, but one signal: undo was already possible after the first.
        QTRY_COMPARE(undo, QList<QVariantList>({{true}}));
        press(Qt::Key_Return);
        type("cd");
        // Now there is something to redo, and slotRedo uses it up again: true, then false.
        m_board->view()->slotUndo();
        QTRY_COMPARE(redo, QList<QVariantList>({{true}}));
        m_board->view()->slotRedo();
        QTRY_COMPARE(redo, QList<QVariantList>({{true}, {false}}));
        QCOMPARE(texts(*m_board).first()->toPlainText(), QString("ab\ncd"));
        // The third entry of the list comes from here: redo is possible once more.
        m_board->view()->slotUndo();
        // What others undo, and draw then, takes it away from nobody.
        m_other->draw({{700, 100}, {900, 200}});
        m_channel->deliverAll();
        // A new stroke normally ends what can be redone on a board. What the writer can redo
        // inside his text does not depend on it, so no signal may come until Escape ends the edit
        // with the fourth one.
        m_other->scene()->undo();
        m_channel->deliverAll();
        m_other->draw({{700, 100}, {900, 200}});
        m_channel->deliverAll();
        press(Qt::Key_Escape);
        QTRY_COMPARE(redo, QList<QVariantList>({{true}, {false}, {true}, {false}}));
        // With the edit closed, undo and redo belong to the board again, and its redo gives the
        // fifth signal.
        m_board->scene()->undo();
        m_channel->deliverAll();
        QTRY_COMPARE(redo.size(), 5);
    }

    /** Also when the input method drops its word without a sound. */
    void halfComposedWordGoesWithALock()
    {
        Composer composer;
        click({200, 200});
        type("ab");
        m_channel->deliverAll();
        // "ab" is known to both boards, "cd" exists only as preedit on the first.
        composer.compose("cd");
        const ZelXText *text = m_board->view()->getCurrentEditingText();
        const QTextLayout *line = text->document()->firstBlock().layout();
        QCOMPARE(line->preeditAreaText(), QString("cd"));
        MultiOperate others(m_other->scene(), m_other->view());
        // The lock comes from the other board and takes effect here with the next delivery, in the
        // middle of the word.
        others.setShapesLockAll({texts(*m_other).first()}, true);
        m_channel->deliverAll();
        QVERIFY(!text->isEditing());
        // The input method forgets its word silently, so the text has to empty its preedit itself.
        // Otherwise "cd" would stay visible without belonging to the text.
        QCOMPARE(line->preeditAreaText(), QString());
        QCOMPARE(words(*m_board), QStringList{"ab"});
        compareBoards();
    }

    void othersEndTheEditOrLeaveItAlone_data()
    {
        QTest::addColumn<int>("deed");
        QTest::addColumn<bool>("goesOn");
        QTest::newRow("draws") << 0 << true;
        QTest::newRow("undoes a stroke") << 1 << true;
        QTest::newRow("undoes the text") << 2 << false;
        QTest::newRow("locks") << 3 << false;
        QTest::newRow("deletes") << 4 << false;
        QTest::newRow("clears") << 5 << false;
    }
    void othersEndTheEditOrLeaveItAlone()
    {
        QFETCH(int, deed);
        QFETCH(bool, goesOn);
        click({200, 200});
        type("ab");
        m_channel->deliverAll();
        QList<ZelXShape *> there{texts(*m_other).first()};
        // With a stroke drawn after the text, the undo below takes the stroke. Without it, the
        // same call takes the text.
        if (deed == 1)
            m_other->draw({{700, 100}, {900, 200}});
        m_channel->deliverAll();

        MultiOperate others(m_other->scene(), m_other->view());
        switch (deed) {
        case 0:
            m_other->draw({{700, 100}, {900, 200}});
            break;
        case 1:
        case 2:
            m_other->scene()->undo();
            break;
        case 3:
            others.setShapesLockAll(there, true);
            break;
        case 4:
            others.deleteShapes(there);
            break;
        default:
            m_other->scene()->deleteAllPermanently(true);
            break;
        }
        // Typed before the deed is delivered: the letter and the deed cross on the way.
        type("c");
        m_channel->deliverAll();
        QCOMPARE(m_board->view()->isEditingText(), goesOn);
        // If the edit goes on, "c" and "d" are taken back by the two Backspaces and "ab" is left.
        // If it has ended, these keys must not change either board.
        type("d");
        press(Qt::Key_Backspace);
        press(Qt::Key_Backspace);
        press(Qt::Key_Escape);
        compareBoards();
        if (goesOn)
            QCOMPARE(words(*m_board), QStringList{"ab"});
    }

    /** The writer thinks, and all that was typed has come back. */
    void othersTakeTheTextOfARestingWriter_data()
    {
        QTest::addColumn<bool>("byUndo");
        QTest::newRow("delete") << false;
        QTest::newRow("undo") << true;
    }
    void othersTakeTheTextOfARestingWriter()
    {
        QFETCH(bool, byUndo);
        click({400, 300});
        type("a");
        // Nothing is on its way any more when the other board acts, in contrast to the test
        // before, where a letter crosses the deed.
        m_channel->deliverAll();
        if (byUndo)
            m_other->scene()->undo();
        else
            MultiOperate(m_other->scene(), m_other->view()).deleteShapes({texts(*m_other).first()});
        compareBoards();
        QCOMPARE(words(*m_board), QStringList());
        // After a delete this brings the text back; after an undo there may be nothing to do.
        // Asked is only that both boards agree.
        m_other->scene()->undo();
        compareBoards();
    }

    void pastedTextFitsThePage()
    {
        click({200, 200});
        // Tabs, pasted or typed, become four spaces, and the null character is left out.
        QGuiApplication::clipboard()->setText("a\tb" + QString(QChar(0)) + "c");
        press(Qt::Key_V, Qt::ControlModifier);
        press(Qt::Key_Tab);
        QCOMPARE(words(*m_board), QStringList{"a    bc    "});
        press(Qt::Key_A, Qt::ControlModifier);
        press(Qt::Key_Delete);
        type("written before ");
        QGuiApplication::clipboard()->setText(QString("some words ").repeated(100));
        press(Qt::Key_V, Qt::ControlModifier);
        const ZelXText *text = texts(*m_board).first();
        QVERIFY(text->document()->blockCount() > 10);
        QVERIFY(text->getX() + text->boundingRect().width() < 1280);
        // The breaks that the board adds come on top of the typed letters and replace no space, so
        // without them the text is exactly what was pasted.
        QCOMPARE(text->toPlainText().remove('\n'), "written before " + QString("some words ").repeated(100));

        press(Qt::Key_A, Qt::ControlModifier);
        // The last one that fits is the first half of a pair.
        const int most = ZelXText::LongestText;
        // Lines of 39 letters and a break make 40 characters, and the extra line makes sure that
        // there are more than enough to cut from.
        const QString lines = (QString(39, 'a') + '\n').repeated(most / 40 + 1);
        // One place is left, but an emoji takes two UTF-16 units. Half of it would be no
        // character, so it is left out whole and the length stays at most - 1.
        QGuiApplication::clipboard()->setText(lines.left(most - 1) + QString::fromUtf8("😀😀"));
        press(Qt::Key_V, Qt::ControlModifier);
        QCOMPARE(text->toPlainText().size(), most - 1);
        // The free place takes "b"; for "c" and "d" there is none.
        type("bcd");
        QCOMPARE(text->toPlainText(), lines.left(most - 1) + 'b');
        compareBoards();
        // What found no room is no step.
        m_board->view()->slotUndo();
        // One undo removes "b". If the refused letters counted as steps, the text would not change
        // here.
        QCOMPARE(text->toPlainText(), lines.left(most - 1));
        // The paste and the selection it replaced are one step, so the earlier text is back.
        m_board->view()->slotUndo();
        QVERIFY(text->toPlainText().startsWith("written before "));
        compareBoards();
    }

    void typedLinesStayOnThePage_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::newRow("words") << "some words that go on and on and on";
        QTest::newRow("a long word") << QString("immeasurably").repeated(4);
    }
    void typedLinesStayOnThePage()
    {
        QFETCH(QString, typed);
        // Leaves 280 of the page's 1280 for a line, so that both samples need several.
        click({1000, 200});
        type(typed.left(typed.size() / 2));
        // Goes to the start of the line that is written last. The zero pushes its letters on, and
        // the breaks behind it have to move.
        press(Qt::Key_Home);
        type("0"); // in front of all that goes on in the next line
        press(Qt::Key_End, Qt::ControlModifier);
        type(typed.mid(typed.size() / 2));
        const ZelXText *text = texts(*m_board).first();
        const double space = QFontMetricsF(text->font()).horizontalAdvance(' '); // one may hang over the edge
        const auto isOnPage = [&] { return text->getX() + text->boundingRect().width() <= 1282 + space; };
        QVERIFY(isOnPage());
        QVERIFY(text->document()->blockCount() > 2);
        QCOMPARE(text->toPlainText().remove('\n').remove('0'), typed);
        // A line that holds a space must end with one, except for the last: breaks lie behind
        // words. Pieces of a word too long for a line hold no space.
        for (const QString &line : text->toPlainText().split('\n'))
            QVERIFY(!line.contains(' ') || line.endsWith(' ') || line == text->toPlainText().split('\n').last());

        const QString before = text->toPlainText();
        // Types until a letter causes one more line. There are as many blocks as breaks, plus one.
        while (text->document()->blockCount() == before.count('\n') + 1)
            type("n");
        // The break that came with the letter has to go with it in the same undo.
        press(Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(text->document()->blockCount(), before.count('\n') + 1);
        const QString shortened = text->toPlainText();
        // Ten undos, then ten redos. No state in between may reach over the edge, although breaks
        // move from one to the next.
        for (const Qt::Key key : {Qt::Key_Z, Qt::Key_Y}) {
            for (int steps = 0; steps < 10; ++steps) {
                press(key, Qt::ControlModifier);
                QVERIFY2(isOnPage(), qPrintable(text->toPlainText()));
            }
        }
        // There may be more to redo than the text held before, so only its beginning is compared.
        QVERIFY(text->toPlainText().startsWith(shortened));
        press(Qt::Key_Escape);
        compareBoards();
    }

    /** So many letters of what was typed stand before the caret. The board's own breaks are none of them. */
    static int lettersBefore(int place, const QString &shown, const QString &typed)
    {
        // With "ab cd" typed and "ab \ncd" shown, place 5 gives 4: the break meets the typed
        // letter "c" and is not counted. A break that was typed meets a break and counts.
        int letters = 0;
        for (int i = 0; i < place; ++i)
            letters += shown[i] != '\n' || (letters < typed.size() && typed[letters] == '\n');
        return letters;
    }
    /** Each break that nobody has typed lies between words, and the next word has no room before it. */
    static void compareWithTyped(const ZelXText &text, const QString &typed)
    {
        const QString shown = text.toPlainText();
        const QFontMetricsF letters(text.font());
        // The margin lies on both sides of the letters.
        const double frame = 2 * text.document()->documentMargin();
        // Near the right edge a line still gets 320: at x = 1240 less than 40 would be left.
        const double room = qMax(1280 - text.getX() - frame, 320.0);
        // Finds the places in the typed text where a line may be divided, also in scripts without
        // spaces.
        QTextBoundaryFinder words(QTextBoundaryFinder::Line, typed);
        int place = 0;
        // i runs through the shown text and place through the typed one; start is where the
        // current line begins in the typed one. Only breaks of the board's own make i run ahead.
        for (int i = 0, start = 0; i < shown.size(); ++i) {
            if (shown[i] != '\n' || (place < typed.size() && typed[place] == '\n')) {
                QCOMPARE(shown.mid(i, 1), typed.mid(place++, 1));
                start = shown[i] == '\n' ? place : start;
                continue;
            }
            words.setPosition(place);
            // If a line may be divided here, the line so far is measured together with the next
            // word. If not, the break lies inside a word, which is then measured from its own
            // beginning.
            const int begin = words.isAtBoundary() ? start : words.toPreviousBoundary(); // or it is a word too long
            // Looking for the previous boundary may have moved the finder, so it is set again
            // before it looks ahead.
            words.setPosition(place);
            const QString line = typed.mid(begin, words.toNextBoundary() - begin);
            // The bar in front keeps trimmed() from taking leading spaces and is cut off again, so
            // only spaces at the end do not count. If all this had fitted, the break came too
            // early.
            QVERIFY2(letters.horizontalAdvance(('|' + line).trimmed().mid(1) + ' ') > room, qPrintable(shown));
            start = place;
        }
        // No typed letter may be missing at the end of the shown text.
        QCOMPARE(place, typed.size());
        QVERIFY2(text.getX() + text.boundingRect().width() < 1282 + letters.horizontalAdvance("      "),
                 qPrintable(shown));
    }

    void typedTextsFillThePage_data()
    {
        QTest::addColumn<QPoint>("place");
        QTest::newRow("left") << QPoint(20, 100);
        QTest::newRow("middle") << QPoint(600, 300);
        QTest::newRow("right edge") << QPoint(1240, 300);
        QTest::newRow("lower edge") << QPoint(800, 710);
    }
    void typedTextsFillThePage()
    {
        QFETCH(QPoint, place);
        // A fixed seed, so that each run makes the same steps and a failure can be repeated.
        QRandomGenerator random(7);
        click(place);
        QString typed;
        // Words come as the commit of an input method, because keyClicks is no way to type Chinese
        // or Hebrew.
        const auto insert = [&](const QString &word) {
            QInputMethodEvent event;
            event.setCommitString(word);
            QCoreApplication::sendEvent(m_board->view(), &event);
        };
        const QStringList words{
            "a ",  "some ", "words", " ", "immeasurable ", "-", QString::fromUtf8("水星是"), QString::fromUtf8("שלום "),
            "1,5 "};
        for (int i = 0; i < 120; ++i) {
            const ZelXText *text = m_board->view()->getCurrentEditingText();
            QVERIFY(text);
            const QString shown = text->toPlainText();
            const int caret = text->textCursor().position();
            // Turns the caret's place in the shown text into one in typed, the model that each
            // step below changes in the same way as the text should.
            int at = lettersBefore(caret, shown, typed);
            const bool isAtOwnBreak = caret < shown.size() && shown[caret] == '\n' && typed.mid(at, 1) != "\n";
            const int kind = random.bounded(20);
            // Before a break of the board's own the caret counts as standing before the space that
            // ends the line. With "ab \ncd" and the caret at 3, "X" gives "abX cd". Return is the
            // exception and divides behind the space.
            if (kind != 0 && isAtOwnBreak && typed.left(at).endsWith(' '))
                --at;
            // Of twenty cases one is Return, two are Backspace, two Delete, four move the caret,
            // and eleven insert a word, so the text grows in the long run.
            if (kind == 0) {
                press(Qt::Key_Return);
                typed.insert(at, '\n');
            } else if (kind < 3) {
                press(Qt::Key_Backspace);
                // At the very beginning the count is false, that is 0, and nothing is removed.
                typed.remove(at - 1, at > 0);
            } else if (kind < 5) {
                press(Qt::Key_Delete);
                typed.remove(at, 1);
            } else if (kind < 9) {
                const int keys[] = {Qt::Key_Home, Qt::Key_End, Qt::Key_Up, Qt::Key_Down, Qt::Key_Left, Qt::Key_Right};
                press(keys[random.bounded(6)]);
            } else {
                const QString word = words[random.bounded(words.size())];
                insert(word);
                typed.insert(at, word);
            }
            compareWithTyped(*text, typed);
            // A failed check in compareWithTyped leaves only that function. Without this, each
            // later round would report the same failure again.
            if (QTest::currentTestFailed())
                return;
            if (i % 10 == 0)
                compareBoards();
        }
        press(Qt::Key_Escape);
        compareBoards();
    }

    /** Also where the text lies somewhere else, or has another size. */
    void whatWasTypedIsKnown_data()
    {
        QTest::addColumn<QString>("typed");
        QTest::newRow("a paragraph") << "Homework: the exercises on page twelve, and a drawing";
        QTest::newRow("a list") << "exercises, first and second part\nvocabulary\n\nbooks";
        const QString chinese = QString::fromUtf8("今天天气很好我们去公园玩");
        QTest::newRow("Chinese") << chinese + chinese.left(6) + '\n' + chinese + '\n' + chinese;
    }
    void whatWasTypedIsKnown()
    {
        QFETCH(QString, typed);
        // Leaves 330 for a line, so the samples are shown with more breaks than were typed.
        click({950, 100});
        QGuiApplication::clipboard()->setText(typed);
        press(Qt::Key_V, Qt::ControlModifier);
        press(Qt::Key_Escape);
        ZelXText *text = texts(*m_board).first();
        const QString narrow = text->toPlainText();
        QVERIFY(narrow.count('\n') > typed.count('\n'));
        MultiOperate operate(m_board->scene(), m_board->view());
        // Far more room now, but moving alone must not divide the lines anew.
        operate.moveShapes({text}, -900, 0);
        operate.finishAll();
        const auto copyFrom = [this](ZelXText *opened) {
            // Opens the text, copies all of it and closes it. Breaks of the board's own must not
            // reach the clipboard, and looking must not change the text.
            opened->onDoubleClicked();
            press(Qt::Key_A, Qt::ControlModifier);
            press(Qt::Key_C, Qt::ControlModifier);
            press(Qt::Key_Escape);
            return QGuiApplication::clipboard()->text();
        };
        QCOMPARE(copyFrom(text), typed);
        QCOMPARE(text->toPlainText(), narrow);
        // A new size divides the lines anew. Back at 24 and with the wide place, the breaks made
        // by the narrow one are gone and just the typed ones are left.
        for (const int size : {64, 24}) {
            MultiOperate(m_board->scene(), m_board->view()).changeFontSize({text}, size);
            compareBoards();
            QCOMPARE(copyFrom(text), typed);
        }
        QCOMPARE(text->toPlainText(), typed);
        // One undo for each change of size, back to the lines that the narrow place had made.
        m_board->scene()->undo();
        m_board->scene()->undo();
        QCOMPARE(text->toPlainText(), narrow);
        // A board that returns to its class makes its items anew.
        auto *anew = static_cast<ZelXText *>(text->clone());
        // The clone has to take along which breaks were typed, since the letters alone do not
        // tell.
        m_board->scene()->sendZelXShape(anew, false);
        QCOMPARE(copyFrom(anew), typed);

        // A break that somebody else types is one, though all letters are known.
        ZelXText *same = texts(*m_other).first();
        // Only a break is added, in the middle of the first letters. Whoever compares just the
        // letters would take it for one of the board's own.
        const QString divided = QString(narrow).insert(3, '\n');
        auto *edit = dynamic_cast<Board::CommandChangeText *>(
            Board::createCommand(Board::TypeChangeText2, m_other->scene(), m_other->view(), true));
        // The command joins the scene as it starts, and once more when it is finished with its new
        // text.
        edit->startFromItem(same);
        m_other->scene()->addCommand(edit);
        edit->setCurrentText(divided);
        edit->finish();
        m_other->scene()->addCommand(edit);
        compareBoards();
        QCOMPARE(text->toPlainText(), divided);
        // The first five characters include the new break at index 3, so the copy proves that it
        // counts as typed.
        QVERIFY(copyFrom(text).startsWith(divided.left(5)));
    }

    /** One undo brings back the size, the lines and the place. */
    void enlargedTextsStayOnThePage_data()
    {
        QTest::addColumn<QPoint>("place");
        QTest::newRow("middle") << QPoint(600, 100);
        QTest::newRow("corner") << QPoint(1200, 700);
    }
    void enlargedTextsStayOnThePage()
    {
        QFETCH(QPoint, place);
        ZelXText *text = writeText("Fruit: apples, pears and plums from the garden", place);
        const QStringList before = m_board->content();
        const QString shown = text->toPlainText();
        MultiOperate(m_board->scene(), m_board->view()).changeFontSize({text}, 64);
        compareBoards();
        QVERIFY(text->toPlainText().count('\n') > shown.count('\n'));
        QCOMPARE(text->toPlainText().remove('\n'), QString(shown).remove('\n'));
        // The page with a tolerance of 1 on three sides and 25 on the right.
        const QRectF page = m_board->view()->getVisibleSceneRect().adjusted(-1, -1, 25, 1);
        QVERIFY(page.contains(text->getSceneRect()));
        // Size, breaks and place were changed together, so one undo, even from the other board,
        // has to restore the whole content.
        m_other->scene()->undo();
        compareBoards();
        QCOMPARE(m_board->content(), before);
        QCOMPARE(text->toPlainText(), shown);
        m_board->scene()->redo();
        compareBoards();
        QCOMPARE(text->getPenWidth(), 64);
    }

    void theWrittenLineStaysInSight_data()
    {
        QTest::addColumn<int>("pages");
        QTest::newRow("one page") << 1;
        QTest::newRow("the next page") << 2;
    }
    void theWrittenLineStaysInSight()
    {
        QFETCH(int, pages);
        // Both boards need the same number of pages before something is written on the second one.
        for (const TestBoard *board : {m_board.get(), m_other.get()})
            board->view()->changeTotalPageCount(1280, 720, pages);
        // Only 40 above the lower edge of a page 720 high, so the first lines already run out of
        // room.
        click({300, 680});
        // Collects the different positions of the page. Ten lines may give three at most: the page
        // moves in few large steps, not with each line.
        QSet<int> tops;
        for (int line = 0; line < 10; ++line) {
            type("line");
            press(Qt::Key_Return);
            tops.insert(m_board->view()->getVisibleSceneRect().toRect().top());
        }
        QVERIFY(tops.size() < 4); // somebody else may be writing there
        type("end");
        const QRectF box = texts(*m_board).first()->getSceneRect();
        const QRectF page = m_board->view()->getVisibleSceneRect();
        // A point just inside the lower left corner of the box, which is on the line being
        // written.
        QVERIFY(page.contains(QPointF(box.left() + 1, box.bottom() - 8)));
        // With a second page the view moves down and the text keeps its place. With one page the
        // view cannot move, so the text has to go up.
        QCOMPARE(page.top() > 0, pages > 1);
        QCOMPARE(box.top() < 600, pages == 1);
        press(Qt::Key_Home, Qt::ControlModifier);
        // A break at the top makes the box grow while the caret is far from the lower edge. The
        // box must still stay inside the scene.
        press(Qt::Key_Return);
        QVERIFY(m_board->scene()->sceneRect().contains(texts(*m_board).first()->getSceneRect().adjusted(1, 1, -1, -1)));
        press(Qt::Key_Escape);
        compareBoards();
        m_board->scene()->undo(); // where it went is no step of its own
        compareBoards();
        QCOMPARE(words(*m_board), QStringList());
    }

    /** The page still moves when he goes on: somebody else has turned it for his own line. */
    void writerBringsBackThePageButNoMoreThanHeNeeds()
    {
        ZelGraphicsView *view = m_board->view();
        view->changeTotalPageCount(1280, 720, 2);
        ZelXText *text = writeText("above", {300, 250});
        const QRectF box = text->getSceneRect();
        text->onDoubleClicked();
        // Half a page is 360, so a text that begins at about 250 is above what can be seen.
        view->turnToPage(0.5, false, true);
        type("s");
        const QRectF page = view->getVisibleSceneRect();
        // One letter brings the whole text back into sight, but the page goes up only as far as
        // that needs.
        QVERIFY(page.contains(box));
        QVERIFY(page.top() > box.top() - 10);       // the other line may be at the lower edge
        QVERIFY(view->getBalloonTip()->isHidden()); // it would lie over the line
        view->turnToPage(1, false, false);
        // Two turns follow each other directly. The next letter must not take the page passed on
        // the way for the final one and move the text there.
        view->turnToPage(0, false, true);
        type("s");
        QCOMPARE(text->getSceneRect().topLeft(), box.topLeft());
        QCOMPARE(view->getCurrentPageIndex(), 0.0);
    }

    void copiedLinesArePastedAsOneParagraph()
    {
        click({900, 200});
        const QString typed = "some words that go on and on and on";
        type(typed);
        // The selection also covers breaks of the board's own; the clipboard must not get them, or
        // they would be typed ones wherever the text is pasted.
        press(Qt::Key_A, Qt::ControlModifier);
        press(Qt::Key_X, Qt::ControlModifier);
        QCOMPARE(QGuiApplication::clipboard()->text(), typed);
    }

    void aTextIsContinuedAtItsEnd()
    {
        const QString typed = "some words that go on and on and on";
        ZelXText *text = writeText(typed, {900, 200});
        QVERIFY(text->toPlainText().contains('\n'));
        // Opening puts the caret behind the last letter of the last line, not at the end of the
        // first.
        text->onDoubleClicked();
        type("!");
        QCOMPARE(text->toPlainText().remove('\n'), typed + '!');
    }

    void aLineThatIsTypedOverStaysApartFromTheNext()
    {
        click({900, 200});
        const QString typed = "some words that go on and on and on";
        type(typed);
        const ZelXText *text = m_board->view()->getCurrentEditingText();
        const QString line = text->toPlainText().section('\n', 0, 0);
        QVERIFY(line.endsWith(' '));
        press(Qt::Key_Home, Qt::ControlModifier);
        // Selects the first line as it is shown, with the space that ends it.
        press(Qt::Key_End, Qt::ShiftModifier);
        type("X");
        // That space survives, or "X" would grow together with the next word. The rest now fits in
        // one line, so no break is left.
        QCOMPARE(text->toPlainText(), "X " + typed.mid(line.size()));
    }

    /** Others see the word when it is done. */
    void composedWordsStayOnThePage()
    {
        Composer composer;
        click({900, 200});
        const QString word = QString::fromUtf8("水星は太陽系の惑星の中で一番太陽に近い");
        composer.compose(word);
        const ZelXText *text = m_board->view()->getCurrentEditingText();
        // The limit holds while the word is preedit and has no place in the document yet, and
        // again after the commit, when breaks can be inserted.
        QVERIFY(text->getX() + text->boundingRect().width() < 1283);
        composer.commit();
        QVERIFY(text->getX() + text->boundingRect().width() < 1283);
        // The word has no spaces, so it is divided between its characters, and none may get lost.
        QCOMPARE(text->toPlainText().remove('\n'), word);
        compareBoards();
    }

    void emptiedTextsGo_data()
    {
        QTest::addColumn<bool>("isNew");
        QTest::addColumn<QString>("left");
        QTest::newRow("new") << true << "";
        QTest::newRow("edited") << false << "";
        QTest::newRow("only spaces") << false << "  ";
    }
    void emptiedTextsGo()
    {
        QFETCH(bool, isNew);
        QFETCH(QString, left);
        // Emptied in its first edit or in a later one, the text has to leave the same history
        // behind.
        if (isNew) {
            click({200, 200});
            type("abc");
        } else {
            writeText("abc")->onDoubleClicked();
        }
        for (int i = 0; i < 3; ++i)
            press(Qt::Key_Backspace);
        type(left);
        QVERIFY(m_board->view()->isEmpty()); // whoever closes the board now is asked nothing
        // Ends the edit by opening a box elsewhere, which Escape removes again. Neither may leave
        // a text.
        click({600, 500});
        press(Qt::Key_Escape);
        compareBoards();
        QCOMPARE(words(*m_board), QStringList());
        QVERIFY(m_board->view()->isEmpty());
        // Undoes the emptying first, also for a text that was emptied before its first edit had
        // ended.
        m_other->scene()->undo();
        compareBoards();
        QCOMPARE(words(*m_board), QStringList{"abc"});
        m_other->scene()->undo(); // all that is left is that it was written
        compareBoards();
        QCOMPARE(words(*m_board), QStringList());
        // Redoes the writing and then the emptying, so the board ends without a text again.
        for (int i = 0; i < 2; ++i) {
            m_board->scene()->redo();
            compareBoards();
        }
        QCOMPARE(words(*m_board), QStringList());
    }

    void aBoxWithOnlySpacesIsNoStep()
    {
        click({200, 200});
        type("  ");
        press(Qt::Key_Escape);
        // Spaces alone show nothing, so neither a message nor an item may come of them.
        QVERIFY(m_channel->waiting().isEmpty());
        QVERIFY(texts(*m_board).isEmpty());
    }

    void whoeverHasEmptiedATextMayLookAtAnotherWindow_data()
    {
        QTest::addColumn<bool>("isNew");
        QTest::newRow("new") << true;
        QTest::newRow("emptied") << false;
    }
    void whoeverHasEmptiedATextMayLookAtAnotherWindow()
    {
        QFETCH(bool, isNew);
        if (isNew) {
            click({200, 200});
        } else {
            writeText("a")->onDoubleClicked();
            press(Qt::Key_Backspace);
        }
        // Leaving for another window is no end of the edit, although the box is empty and would go
        // otherwise.
        QFocusEvent leaves(QEvent::FocusOut, Qt::ActiveWindowFocusReason);
        QCoreApplication::sendEvent(m_board->view(), &leaves);
        QFocusEvent returns(QEvent::FocusIn, Qt::ActiveWindowFocusReason);
        QCoreApplication::sendEvent(m_board->view(), &returns);
        // Without another click: the letter has to find the same box still open.
        type("b");
        press(Qt::Key_Escape);
        compareBoards();
        QCOMPARE(words(*m_board), QStringList{"b"});
    }

    void emptiedTextsAreUndoneMeanwhile()
    {
        writeText("l")->onDoubleClicked();
        press(Qt::Key_Backspace);
        // The others already know that the text is empty, while its box is still open here.
        m_channel->deliverAll();
        // Takes back the emptying, so the letter returns to both boards and the open edit ends
        // with it.
        m_other->scene()->undo();
        compareBoards();
        QCOMPARE(words(*m_board), QStringList{"l"});
        QVERIFY(!m_board->view()->isEditingText());
    }

    void endlessTextsAreShownInPart_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<int>("shown");
        // 19 characters a line times 2600 is 49400: long, but within the limits and shown whole.
        QTest::newRow("letters") << QString("some words to read\n").repeated(2600) << 49400;
        QTest::newRow("too many letters") << (QString(39, 'x') + '\n').repeated(4000) << ZelXText::LongestText;
        // A letter for each line and a break between each two: 2 * MostLines - 1.
        QTest::newRow("lines") << QString("a\n").repeated(50000) << 2 * ZelXText::MostLines - 1;
        // "a", 16 marks and "b" make 18.
        QTest::newRow("marks") << 'a' + QString(100000, QChar(0x301)) + 'b' << 18;
        // Each mark takes two UTF-16 units: 1 + 16 * 2 + 1 is 34. No pair may be cut in half.
        QTest::newRow("marks in pairs") << 'a' + QString::fromUtf8("𝅥").repeated(50000) + 'b' << 34;
    }
    void endlessTextsAreShownInPart()
    {
        QFETCH(QString, text);
        QFETCH(int, shown);
        ZelXText *written = writeText("a");
        // The text comes through a command, as from another board, because typing and pasting are
        // already limited.
        auto *edit = dynamic_cast<Board::CommandChangeText *>(
            Board::createCommand(Board::TypeChangeText2, m_board->scene(), m_board->view(), true));
        edit->setItemTexts(written, "a", "a");
        m_board->scene()->addCommand(edit);
        edit->setCurrentText(text);
        m_board->scene()->addCommand(edit);
        edit->finish();
        m_board->scene()->addCommand(edit);
        compareBoards();
        ZelXText *received = texts(*m_other).first();
        // toPlainText gives the part that is shown, getText the whole. What is stored and sent has
        // to be the whole.
        QCOMPARE(received->toPlainText().size(), shown);
        QCOMPARE(received->getText(), text);

        // Nothing is lost on the way into a document, to others, or when the box is only opened.
        written->onDoubleClicked();
        // Opened and closed without a key: the shortened display must not replace the long text.
        press(Qt::Key_Escape);
        QList<ZelXShape *> shapes = m_board->scene()->getAllShapes();
        QByteArray document;
        m_board->scene()->getDataMgr()->writeWbf(shapes, document, 3, 0, nullptr, false);
        TestBoard opened(3);
        // A third board that has seen none of this gets the text from the document alone.
        opened.scene()->setPainterContent(document, false, false);
        QCOMPARE(texts(opened).first()->getText(), text);
        m_board->scene()->sendZelXShape(texts(*m_board).first()->clone(), false);
        m_channel->deliverAll();
        QCOMPARE(texts(*m_other).last()->getText(), text);

        // Who edits what is shown loses nothing of what follows. Only the marks are too many.
        const bool hasMarks = text.size() > 2 * shown && !text.contains('\n');
        // For both rows with marks hasMarks is true, as they are far longer than shown and have no
        // breaks. Their hidden marks are given up by an edit, while in the other rows only the
        // first letter is missing and the hidden end remains.
        written->onDoubleClicked();
        press(Qt::Key_Home, Qt::ControlModifier);
        press(Qt::Key_Delete);
        press(Qt::Key_Escape);
        compareBoards();
        QCOMPARE(received->getText(), hasMarks ? received->toPlainText() : text.mid(1));
    }

    void aTextFollowsNoPointerWithoutAButton()
    {
        ZelXText *text = writeText("abc");
        const QPoint on = m_board->view()->mapFromScene(text->getSceneRect().center());
        click(on);
        point(on, PointPress);
        // The double click arrives while the pen is still down, and the release only after the
        // text is open. The view must not remember the press beyond that.
        QTest::mouseDClick(m_board->view()->viewport(), Qt::LeftButton, Qt::NoModifier, on);
        QVERIFY(text->isEditing());
        point(on, PointRelease);
        press(Qt::Key_Escape);
        const QPointF before(text->getX(), text->getY());
        // A move without a press before it: if the old press still counted, the text would be
        // dragged by 50.
        point(on + QPoint(50, 50), PointMove);
        QCOMPARE(QPointF(text->getX(), text->getY()), before);
    }

    void withoutAuthorityATextIsOnlyRead()
    {
        ZelXText *text = writeText("abc");
        // Withdrawn only after writing, so the text is there and just cannot be opened.
        m_board->scene()->setHasAuthority(false);
        const QPoint on = m_board->view()->mapFromScene(text->getSceneRect().center());
        QTest::mouseDClick(m_board->view()->viewport(), Qt::LeftButton, Qt::NoModifier, on);
        QVERIFY(!text->isEditing());
    }

    void aClosedMenuStaysClosedAfterAText_data()
    {
        QTest::addColumn<bool>("isOpen");
        QTest::newRow("closed") << false;
        QTest::newRow("open") << true;
    }
    void aClosedMenuStaysClosedAfterAText()
    {
        QFETCH(bool, isOpen);
        ZelSceneControl *control = m_board->view()->getSceneCtl();
        // The state of the menu before the text is what has to be found again after it.
        if (isOpen)
            control->openContextMenu(false);
        ZelXText *text = writeText("abc");
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        m_board->view()->setBoardToolNew(&select);
        // The select tool picks the text up. Selecting must neither open a menu that was closed
        // nor close one that was open.
        click(m_board->view()->mapFromScene(text->getSceneRect().center()));
        QCOMPARE(control->getSelectedData().size(), 1);
        QCOMPARE(control->isShowMenu(), isOpen);
    }

    void menuChoosesSizeAndColourBeforeTheFirstLetter()
    {
        m_board->view()->setShowMenuWhenInsertText(true);
        ZelSceneControl *control = m_board->view()->getSceneCtl();
        click({400, 300});
        // Here the menu belongs to a box that has no letter yet and is unknown to the other board.
        QVERIFY(control->isShowMenu());
        // There is nothing yet that could be locked, copied or laid behind others.
        int usable = 0;
        for (QGraphicsItem *item : control->getContextMenu()->childItems()) {
            // Child items that are no buttons give null and are not counted.
            const auto *button = dynamic_cast<ZelPainterBase::ZelMenuItem *>(item);
            usable += button && button->isVisible() && button->isEnable();
        }
        QCOMPARE(usable, 4); // close, text colour and size, delete
        // A list opens, and takes the focus for as long as it is there.
        QFocusEvent listOpens(QEvent::FocusOut, Qt::PopupFocusReason);
        // An empty box normally goes when the focus does. A list of its own menu must not end it,
        // or there would be nothing to give the size and colour to.
        QCoreApplication::sendEvent(m_board->view(), &listOpens);
        control->clickFontSize(64);
        control->clickFontColor(Qt::blue);
        QFocusEvent listCloses(QEvent::FocusIn, Qt::PopupFocusReason);
        QCoreApplication::sendEvent(m_board->view(), &listCloses);
        type("a");
        // The first letter closes the menu, and the text reaches the other board already with the
        // chosen size and colour.
        QVERIFY(!control->isShowMenu());
        compareBoards();
        const ZelXText *there = texts(*m_other).value(0);
        QVERIFY(there);
        QCOMPARE(there->getPenWidth(), 64);
        QCOMPARE(there->defaultTextColor(), QColor(Qt::blue));
        press(Qt::Key_Escape);
        click({400, 500});
        QVERIFY(control->isShowMenu());
        // Switched off, a new box comes without the menu, even though the last one had it.
        m_board->view()->setShowMenuWhenInsertText(false);
        click({700, 300});
        QVERIFY(!control->isShowMenu());
    }

    void cutRecordsLeaveTheTextAlone_data()
    {
        QTest::addColumn<bool>("isNew");
        QTest::newRow("of a new text") << true;
        QTest::newRow("of a later edit") << false;
    }
    void cutRecordsLeaveTheTextAlone()
    {
        QFETCH(bool, isNew);
        if (isNew) {
            click({200, 200});
            type("ab");
        } else {
            writeText("ab")->onDoubleClicked();
        }
        m_channel->deliverAll();
        type("c");
        // The channel was empty before "c", so the last record waiting belongs to this letter.
        QByteArray letter = m_channel->waiting().last();
        // Lets the records before it through, until the letter alone is still on its way.
        while (m_channel->waiting().size() > 1)
            m_channel->deliver(1);
        // Tries each length from nothing to one byte short of the whole.
        for (int size = 0; size < letter.size(); ++size) {
            m_other->scene()->addCommand(QString(), letter.left(size), true);
            QCOMPARE(words(*m_other), QStringList{"ab"});
        }
        // The whole record comes last. That both boards agree then shows that the cut ones left
        // nothing behind.
        compareBoards();
    }

    void documentsKeepTexts()
    {
        ZelXText *written = writeText("a");
        // A letter beyond ASCII, a break and a size other than the tool's, so that none of them
        // can come back by default.
        written->setText(QString::fromUtf8("größer\nals"));
        written->setPenWidth(30);
        QList<ZelXShape *> shapes = m_board->scene()->getAllShapes();
        QByteArray document;
        m_board->scene()->getDataMgr()->writeWbf(shapes, document, 3, 0, nullptr, false);
        TestBoard opened(3);
        opened.scene()->setPainterContent(document, false, false);
        QCOMPARE(words(opened), words(*m_board));
        const ZelXText *text = texts(opened).first();
        QCOMPARE(text->boundingRect(), written->boundingRect());
        // The spacing of the lines has to return as well, not only the letters and the box.
        QCOMPARE(text->document()->firstBlock().blockFormat().lineHeight(), 39.0);
    }

private:
    // Members go in reverse order, so here too the channel would be gone before the boards.
    std::unique_ptr<TestBoard> m_board;
    std::unique_ptr<TestBoard> m_other;
    std::unique_ptr<TestChannel> m_channel;
};

// Runs each private slot between init() and cleanup(), once for each row of its _data slot.
QTEST_MAIN(TestZelXText)
#include "tst_zelxtext.moc"
