/*
 * Clears boards and opens documents on them, and checks which boxes appear, what each answer does
 * to the items, and what is sent to the class. Every test runs for both kinds of board, which
 * Blackboard hides behind one interface. The question before clearing or deleting stays open after
 * the call, and a test answers it through question(). Boxes that come up while a document is
 * opened have to be announced with expectBoxes() before the call. init() sets user, model and
 * settings anew each time, since the settings are shared by the whole process.
 */
#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelsettings.h"
#include "boardtest.h"
#include "boxanswer.h"
#include "multioperate/zelscenecontrol.h"
#include "webserver.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxshape.h"
#include "zelxpainter.h"

#include <QAbstractButton>
#include <QBitmap>
#include <QCheckBox>
#include <QFileDialog>
#include <QLabel>

// Needed to keep the enum in test data columns and fetch it from them.
Q_DECLARE_METATYPE(ZelMessageBox::StandardButton)

/** What the board asks before it is cleared or takes a document, and what each answer changes. */
class OpenAndClearTest : public QObject
{
    Q_OBJECT

    static constexpr auto Yes = ZelMessageBox::Yes;
    static constexpr auto No = ZelMessageBox::No;
    // Not clicked like the other two: answer() presses the Escape key for it, as a user who closes
    // the box would.
    static constexpr auto Escape = ZelMessageBox::Cancel;

    /** A shared blackboard of either kind, so that the class hears of documents. */
    class Blackboard
    {
    public:
        // Works only while a test function runs, because the kind of board comes from the global
        // data row.
        explicit Blackboard(int items = 0)
        {
            QFETCH_GLOBAL(bool, isXBoard);
            if (isXBoard) {
                m_xBoard = std::make_unique<ShownXBoard>();
                get()->setIsOnline(true);
            } else {
                m_classicBoard = std::make_unique<ShownBoard>();
                get()->getScene()->setIsOnline(true);
            }
            // The items come before the sink is set, so records starts at 0 and counts only what
            // the test causes. The sink keeps a pointer to this object, which therefore must not
            // be moved.
            addItems(*get(), items);
            get()->getScene()->setRecordSink([this](const QByteArray &) { ++records; });
        }
        // Just one of the two pointers is set. Not to be called after close(), when neither board
        // is left. The cast gives both branches the same type.
        ZelGraphicsView *get() const
        {
            return m_xBoard ? static_cast<ZelGraphicsView *>(m_xBoard->get()) : m_classicBoard->get();
        }
        ZelGraphicsView *operator->() const { return get(); }
        ZelXDataMgr *documents() const { return get()->getScene()->getDataMgr(); }
        int items() const { return get()->getScene()->getShapeCountZelx(); }
        // Null if no box is open. A closed box may still be found until its deferred deletion has
        // run.
        ZelMessageBox *question() const { return get()->findChild<ZelMessageBox *>(); }
        QFileDialog *dialog() const { return get()->findChild<QFileDialog *>(); }
        // Lets a test end the board in the middle of something, before the object itself goes.
        void close()
        {
            m_xBoard.reset();
            m_classicBoard.reset();
        }

        int records = 0;

    private:
        std::unique_ptr<ShownBoard> m_classicBoard;
        std::unique_ptr<ShownXBoard> m_xBoard;
    };

    static void addItems(ZelGraphicsView &board, int count)
    {
        for (int i = 0; i < count; ++i)
            board.getScene()->userAddShape(ZelXShape::createShape(ShapeRectangle, board.getScene()), true);
    }

    // Draws on a painter of its own and needs no Blackboard, so the _data functions can use it
    // too.
    static QByteArray documentWith(int items)
    {
        ZelPainter board(nullptr, 1280, 720, 1, ResizeFit, false, 1);
        addItems(board, items);
        QByteArray bytes;
        board.getPainterContent(bytes);
        return bytes;
    }

    // Keeps the name as given, since tests depend on its ending. A second file of the same name
    // replaces the first.
    QString fileWith(const QString &name, const QByteArray &content) const
    {
        QFile file(m_folder.filePath(name));
        if (file.open(QIODevice::WriteOnly))
            file.write(content);
        return file.fileName();
    }

    static void answer(ZelMessageBox *box, ZelMessageBox::StandardButton button)
    {
        if (button == Escape)
            QTest::keyClick(box, Qt::Key_Escape);
        else
            box->button(button)->click();
    }

    /** Notes the text of the next boxes and answers them. */
    void expectBoxes(QList<ZelMessageBox::StandardButton> answers)
    {
        // Ends the chain: a box beyond the expected ones is neither noted nor answered here.
        if (answers.isEmpty())
            return;
        const ZelMessageBox::StandardButton first = answers.takeFirst();
        whenBoxOpens([this, first, answers](ZelMessageBox *box) {
            // The order matters. The text is read while the box exists, and the next box is
            // awaited before this one is answered, because the answer may open it at once. With
            // Yes and Escape, the first box gets Yes and the second is closed.
            m_boxes += box->findChild<QLabel *>()->text();
            expectBoxes(answers);
            answer(box, first);
        });
    }

    // Tests take this before and after an action. A difference shows that the model has noted
    // another document.
    static QByteArray ownerMessage(const Model &model) { return model.molePalette("WbfOwner"); }

    QTemporaryDir m_folder;
    // In the order in which the boxes opened. Emptied by init(), and by tests that go through
    // several steps.
    QStringList m_boxes;
    std::unique_ptr<Model> m_model;

private slots:
    // Global data: each test function runs with all of its own rows for each of these two.
    void initTestCase_data()
    {
        QTest::addColumn<bool>("isXBoard");
        QTest::newRow("classic board") << false;
        QTest::newRow("X board") << true;
    }

    void init()
    {
        ZelEngine::CoreEngine::instance()->setUserId(7);
        m_model = std::make_unique<Model>();
        m_model->setUser(7, {"", User::Teacher, true, 0});
        m_boxes.clear();
        // Tests below switch this on, directly or by ticking the box in the question, and the
        // setting would outlast them.
        ZelSettings::instance()->setSetting("Blackboard/ClearDirectly", false);
        ZelSettings::instance()->setUploadFilesPath(m_folder.path() + '/');
    }

    void clearIsAskedFor_data()
    {
        QTest::addColumn<ZelMessageBox::StandardButton>("button");
        QTest::addColumn<bool>("never");
        QTest::addColumn<int>("items");
        QTest::addColumn<bool>("asksAgain");
        QTest::newRow("yes") << Yes << false << 0 << true;
        QTest::newRow("no") << No << false << 2 << true;
        QTest::newRow("yes, never again") << Yes << true << 0 << false;
        // The tick remembers not to ask, not the answer: the items survive this no, but the next
        // clear takes them without a question.
        QTest::newRow("no, never again") << No << true << 2 << false;
        // Closing the box is no answer, so the tick is ignored and the question comes again.
        QTest::newRow("closed") << Escape << true << 2 << true;
    }
    void clearIsAskedFor()
    {
        QFETCH(ZelMessageBox::StandardButton, button);
        QFETCH(bool, never);
        QFETCH(bool, asksAgain);
        const Blackboard board(2);
        QSignalSpy cleared(board.documents(), &ZelXDataMgr::signalClearBoard);
        board.documents()->slotClear();
        board.documents()->slotClear(); // the same question comes to the front
        QCOMPARE(board->findChildren<ZelMessageBox *>().size(), 1);
        QCOMPARE(board.items(), 2);
        board.question()->findChild<QCheckBox *>()->setChecked(never);
        answer(board.question(), button);
        QTEST(board.items(), "items");
        // The signal comes once for a yes and not at all otherwise.
        QCOMPARE(cleared.size(), int(button == Yes));
        // A closed box is deleted later by an event. Sent by hand here, or question() would still
        // find the old box.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);

        // The row "yes" expects a question here although its board is already empty. For "no,
        // never again" the two items go at once.
        board.documents()->slotClear();
        QCOMPARE(board.question() != nullptr, asksAgain);
        QCOMPARE(board.items() == 0, button == Yes || !asksAgain);
    }

    void homeworkIsNeverClearedWithoutAQuestion()
    {
        // The setting says to clear without asking, but a homework board asks all the same and
        // offers no box to tick.
        ZelSettings::instance()->setSetting("Blackboard/ClearDirectly", true);
        const Blackboard board(1);
        board->setBoardUseType(UseHomework);
        board.documents()->slotClear();
        QVERIFY(board.question());
        QVERIFY(!board.question()->findChild<QCheckBox *>());
        answer(board.question(), Yes);
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QCOMPARE(board.items(), 0);
        board.documents()->slotClear(); // there is nothing on it
        QVERIFY(!board.question());
    }

    void severalPagesMayNeedAQuestionEachTime()
    {
        ZelSettings::instance()->setSetting("Blackboard/ClearDirectly", true);
        const Blackboard board(1);
        board.documents()->askForPages();
        // With askForPages() a second page is enough to bring the question back despite the
        // setting. With a single page again, further down, the board is cleared at once.
        board->reviseTotalPageCount(2, 1280, 590);
        board.documents()->slotClear();
        QVERIFY(board.question());
        QVERIFY(!board.question()->findChild<QCheckBox *>());
        answer(board.question(), No);
        board->reviseTotalPageCount(1, 1280, 590);
        board.documents()->slotClear();
        QCOMPARE(board.items(), 0);
    }

    void pagesOutOfSightLoseNothingUnasked_data()
    {
        // The page of each of the two items, counted from 0. Page 1 will be on show.
        QTest::addColumn<QVector<int>>("pages");
        QTest::addColumn<bool>("asks");
        QTest::newRow("on show") << QVector<int>{1, 1} << false;
        QTest::newRow("on show and out of sight") << QVector<int>{0, 1} << true;
        QTest::newRow("out of sight") << QVector<int>{0, 2} << true;
    }
    void pagesOutOfSightLoseNothingUnasked()
    {
        QFETCH(QVector<int>, pages);
        QFETCH(bool, asks);
        using Way = void (*)(ZelGraphicsView &);
        // Three ways to delete the selection, which must behave alike. The lambdas capture
        // nothing, so they fit into plain function pointers.
        const QVector<Way> ways{[](ZelGraphicsView &board) { board.getScene()->getDataMgr()->slotDelete(); },
                                [](ZelGraphicsView &board) { board.getSceneCtl()->clickDelete(); },
                                [](ZelGraphicsView &board) { board.deleteRequested(); }};
        for (const Way deleteSelected : ways) {
            const Blackboard board;
            board.documents()->askForPages();
            board->reviseTotalPageCount(3, 1280, 590);
            QList<ZelXShape *> items;
            for (int page : pages) {
                items.append(ZelXShape::createShape(ShapeRectangle, board->getScene()));
                // Pages lie below each other, 590 high: an item on page 1 begins at 690 and one on
                // page 2 at 1280.
                items.last()->drawPt({100, 590.0 * page + 100}, true, false);
                items.last()->drawingPt({200, 590.0 * page + 200});
                items.last()->drawEnd();
                board->getScene()->userAddShape(items.last(), true);
            }
            board->turnToPage(1, false, false);
            // Selects the items of all pages, not just of the one on show. That is why deleting
            // may take something the user does not see.
            board.documents()->slotSelectAll();
            // Adding the items has marked the board as changed. Reset here, so that the check
            // after the answer No shows that refusing leaves no trace.
            board->getScene()->setIsDataModified(false);
            deleteSelected(*board.get());
            QCOMPARE(board.question() != nullptr, asks);
            QCOMPARE(board.items(), asks ? 2 : 0);
            if (!asks)
                continue;
            answer(board.question(), No);
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
            QCOMPARE(board.items(), 2);
            QVERIFY(!board->isDataChanged());
            deleteSelected(*board.get());
            // The selection that the question is about loses an item while the box is open. Yes
            // then has to delete the rest and cope with the one that is gone.
            board->getScene()->userRemoveShape(items.first(), true); // somebody else is quicker
            answer(board.question(), Yes);
            QCOMPARE(board.items(), 0);
        }
    }

    void clearingNeedsTheRightToDraw()
    {
        const Blackboard board(1);
        board->setPainterEnable(false);
        // Without the right to draw there is not even a question.
        board.documents()->slotClear();
        QVERIFY(!board.question());
        board->setPainterEnable(true);
        board.documents()->slotClear();
        // The right is checked again when the answer comes, so the item stays in spite of the yes.
        board->setPainterEnable(false); // while the question is open
        answer(board.question(), Yes);
        QCOMPARE(board.items(), 1);
    }

    void boardMayEndUnderItsQuestions()
    {
        Blackboard board(1);
        board.documents()->slotClear();
        // Takes an open question along, though nobody has answered it.
        board.documents()->clearWidget();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QVERIFY(!board.question());
        board.documents()->slotClear();
        // Now a question and a file dialog are open at once when the board ends.
        board->showLoadDialog();
        const QString file = fileWith("a.wbf", documentWith(3));
        // The handler destroys the board while onOpenWbfUrl() is still waiting for the answer. The
        // call must return without touching the board again.
        whenBoxOpens([&board](ZelMessageBox *) { board.close(); });
        board.documents()->onOpenWbfUrl("0-5", 5, file, "a");
    }

    void documentIsChosenInADialog_data()
    {
        QTest::addColumn<int>("before");
        QTest::addColumn<QString>("name");
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<QList<ZelMessageBox::StandardButton>>("answers");
        QTest::addColumn<int>("after");
        QTest::addColumn<QStringList>("boxes");
        using Answers = QList<ZelMessageBox::StandardButton>;
        const QByteArray good = documentWith(3);
        const QString question = "ID_zelfiledialog_IsClearBoardContent";
        QTest::newRow("empty board") << 0 << "a.wbf" << good << Answers() << 3 << QStringList();
        // The ending counts in capitals too. Yes clears the two items first, so three remain.
        QTest::newRow("clear first") << 2 << "a.WBF" << good << Answers{Yes} << 3 << QStringList{question};
        // No means to keep what is there and add the document, 2 + 3 = 5. Only closing the box
        // gives up the opening.
        QTest::newRow("add") << 2 << "a.wbf" << good << Answers{No} << 5 << QStringList{question};
        QTest::newRow("neither") << 2 << "a.wbf" << good << Answers{Escape} << 2 << QStringList{question};
        // Just one box is expected, the refusal: the content is examined before anybody is asked
        // about clearing.
        QTest::newRow("no document") << 2 << "a.wbf" << QByteArray("no board") << Answers{Escape} << 2
                                     << QStringList{"ID_datamgr_BlackBoardDocumentNotSupport"};
        // Here the content is good, so the ending of the name alone leads to the refusal.
        QTest::newRow("other file") << 2 << "a.txt" << good << Answers{Escape} << 2
                                    << QStringList{"ID_datamgr_FileFormatNotSupport"};
    }
    void documentIsChosenInADialog()
    {
        QFETCH(int, before);
        QFETCH(int, after);
        QFETCH(QString, name);
        QFETCH(QByteArray, content);
        QFETCH(QList<ZelMessageBox::StandardButton>, answers);
        QFETCH(QStringList, boxes);
        const Blackboard board(before);
        const QString file = fileWith(name, content);
        const QByteArray owner = ownerMessage(*m_model);
        board->showLoadDialog();
        board->showLoadDialog(); // comes to the front
        QCOMPARE(board->findChildren<QFileDialog *>().size(), 1);
        QCOMPARE(board.records, 0);
        // Leaving the dialog without a file must change nothing.
        board.dialog()->reject();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QCOMPARE(board.items(), before);

        expectBoxes(answers);
        board->showLoadDialog();
        // Sends the signal that the dialog gives for a chosen file, without going through its list
        // of files.
        emit board.dialog()->fileSelected(file);
        // The documents hold three items and the boards begin with two at most, so three or more
        // means that one was opened.
        const bool isOpened = after >= 3;
        QTRY_COMPARE(m_boxes, boxes);
        QTRY_COMPARE(board.items(), after);
        QCoreApplication::processEvents();
        // Looks again after pending events have run, in case something is added or removed late.
        QCOMPARE(board.items(), after);
        QCOMPARE(board.records > 0, isOpened);
        ZelPainterBase::MoleFileInfo info;
        board->getFileInfo(info);
        QCOMPARE(info.name, isOpened ? name.toUtf8() : QByteArray());
        QCOMPARE(ownerMessage(*m_model) != owner, isOpened);
    }

    void userHearsWhatADocumentLacks_data()
    {
        QTest::addColumn<QByteArray>("last");
        QTest::addColumn<int>("items");
        QTest::newRow("nothing") << QByteArray() << 1;
        // A type byte, four bytes of length and 23 more make 28, which is the length 1c given in
        // the record. As it is whole, it counts as a second item even though its type is unknown.
        QTest::newRow("unknown type") << QByteArray::fromHex("63 0000001c") + QByteArray(23, 0) << 2;
        // Claims 28 bytes as well, but only two follow the length, so no item comes of it.
        QTest::newRow("cut short") << QByteArray::fromHex("01 0000001c 3200") << 1;
    }
    void userHearsWhatADocumentLacks()
    {
        QFETCH(QByteArray, last);
        QByteArray document;
        {
            const Blackboard source(1);
            QList<ZelXShape *> shapes = source->getScene()->getAllShapes();
            source.documents()->writeWbf(shapes, document, 50, 0, nullptr, true);
        }
        // The count has to be raised along with the bytes, so that the document announces the
        // record appended to it.
        const int recordCountOffset = 14; // its lower byte
        if (!last.isEmpty())
            document[recordCountOffset] = 2;
        const Blackboard board;
        if (!last.isEmpty())
            expectBoxes({Escape});
        board.documents()->onOpenWbfFile(fileWith("a.wbf", document + last));
        QCOMPARE(m_boxes, last.isEmpty() ? QStringList() : QStringList{"ID_TheFileEncounteredProblem"});
        QTEST(board.items(), "items");
        QVERIFY(!ownerMessage(*m_model).isEmpty());
        // Nobody is asked to answer for what the host or the class sends.
        QByteArray content = document + last;
        // No box is expected this time, even for the incomplete documents. The number of items
        // stays the same, so the content replaces what was on the board.
        board->setPainterContent(content, false);
        QTEST(board.items(), "items");
    }

    void boardFullOfPicturesKeepsItsName()
    {
        const Blackboard board;
        board->getScene()->setBoardType(BoardSmall); // takes 10 million pixels
        ZelXShape *photo = ZelXShape::createShape(ShapePicture, board->getScene());
        // 3200 by 3200 is 10,240,000 pixels, just above the limit. A bitmap needs one bit for
        // each, so the test stays small in memory.
        dynamic_cast<ZelXPixmap *>(photo)->setCutPixmap(QBitmap(3200, 3200), QSize(320, 320), {});
        board->getScene()->userAddShape(photo, true);
        const QByteArray owner = ownerMessage(*m_model);
        expectBoxes({Escape});
        // The document has no room beside the photo. One box tells so, and the photo, the owner
        // and the missing name stay as they were.
        board.documents()->onOpenWbfFile(fileWith("a.wbf", documentWith(3)));
        QCOMPARE(m_boxes.size(), 1);
        QCOMPARE(board.items(), 1);
        QCOMPARE(ownerMessage(*m_model), owner);
        ZelPainterBase::MoleFileInfo info;
        board->getFileInfo(info);
        QCOMPARE(info.name, QByteArray());
    }

    void addressLeadsToADocument_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("body");
        QTest::addColumn<int>("items");
        QTest::addColumn<QString>("box");
        const QByteArray page("<html>Please log in</html>");
        QTest::newRow("document") << 200 << documentWith(3) << 3 << "";
        // The status says success, so only the body shows that this is no document.
        QTest::newRow("login page") << 200 << page << 2 << "ID_datamgr_BlackBoardDocumentNotSupport";
        QTest::newRow("missing") << 404 << page << 2 << "ID_FileNotFound";
        QTest::newRow("forbidden") << 403 << page << 2 << "ID_TheFileEncounteredProblem";
    }
    void addressLeadsToADocument()
    {
        QFETCH(int, status);
        QFETCH(QByteArray, body);
        QFETCH(QString, box);
        WebServer server;
        server.onRequest = [&](const WebServer::Request &, WebServer::Reply &reply) { reply = {status, body, ""}; };
        const Blackboard board(2);
        const QByteArray owner = ownerMessage(*m_model);
        const bool isDocument = box.isEmpty();
        // The first answer agrees to clearing the board. If no document arrives, a second box
        // reports it and is closed.
        expectBoxes(isDocument ? QList{Yes} : QList{Yes, Escape});
        // The server keeps its replies back, so the board can be examined between the question and
        // the arrival.
        server.setHeld(true);
        board->loadWbfRequested("0-43", server.address() + "/a.wbf?token=1", "a");
        QCOMPARE(m_boxes, QStringList{"ID_zelfiledialog_IsClearBoardContent"});
        // Nothing has changed so far, and a second document has to wait.
        QCOMPARE(board.items(), 2);
        QCOMPARE(ownerMessage(*m_model), owner);
        QCOMPARE(board.records, 0);
        m_boxes.clear();
        QTRY_COMPARE(server.requests().size(), 1);
        server.setHeld(false);
        QTRY_COMPARE(m_boxes, isDocument ? QStringList() : QStringList{box});
        // The yes takes effect only when a real document is there: then 3 items instead of 2 + 3.
        // After a failure the two old items are still on the board.
        QTRY_COMPARE(board.items(), isDocument ? 3 : 2);
        QCoreApplication::processEvents();
        QCOMPARE(ownerMessage(*m_model) != owner, isDocument);
        QCOMPARE(board->isWbfOwner(), !isDocument);
        if (isDocument)
            QVERIFY(!m_model->molePalette("WbfInfo").contains("t\0o\0k\0e\0n"));

        // The next one is accepted.
        m_boxes.clear();
        if (!isDocument)
            expectBoxes({Escape});
        // Shows that the first request is over, whether it failed or not, since another would be
        // refused while one is running. This way of loading does not ask about the items on the
        // board.
        board->loadWbfRequested(7, server.address() + "/a.wbf", false);
        QTRY_COMPARE(server.requests().size(), 2);
        QTRY_COMPARE(m_boxes.size(), int(!isDocument));
    }

    void muchCanHappenBeforeADocumentArrives()
    {
        WebServer server;
        server.files = {{"/a.wbf", documentWith(3)}};
        server.setHeld(true);
        Blackboard board;
        board->loadWbfRequested("0-7", server.address() + "/a.wbf", "a"); // nothing is asked on an empty board
        // The first request is still waiting, so the second one is turned away with a box and
        // never reaches the server.
        expectBoxes({Escape});
        board->loadWbfRequested("0-7", server.address() + "/a.wbf", "a");
        QCOMPARE(m_boxes, QStringList{"ID_datamgr_BlackboardLoadingTryLater"});
        addItems(*board.get(), 2);
        const QString file = fileWith("b.wbf", documentWith(4));
        // A file from the disk does not have to wait for the download, and it is added without a
        // question: 2 + 4 = 6.
        board.documents()->onOpenWbfFile(file);
        QCOMPARE(board.items(), 6);
        QTRY_COMPARE(server.requests().size(), 1);
        server.setHeld(false);
        QTRY_COMPARE(board.items(), 9); // what came meanwhile stays

        // Who wanted the board cleared has gone on drawing.
        server.setHeld(true);
        // Yes goes to the question about clearing, which comes at once, and Escape to the box that
        // appears when the document arrives.
        expectBoxes({Yes, Escape});
        m_boxes.clear();
        board->loadWbfRequested("0-7", server.address() + "/a.wbf", "a");
        QTRY_COMPARE(server.requests().size(), 2);
        // Drawn after the yes, which was given for the nine items before. The board therefore
        // stays as it is with ten, and the document is not opened.
        addItems(*board.get(), 1);
        server.setHeld(false);
        QTRY_COMPARE(m_boxes.size(), 2);
        QCoreApplication::processEvents();
        QCOMPARE(board.items(), 10);

        server.setHeld(true);
        board->loadWbfRequested(7, server.address() + "/a.wbf", false);
        QTRY_COMPARE(server.requests().size(), 3);
        // Ends the board while its request is still held. The server was made first and so
        // outlives it.
        board.close();
    }
};

QTEST_MAIN(OpenAndClearTest)
#include "tst_openandclear.moc"
