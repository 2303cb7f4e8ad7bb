/*
 * Draws strokes on X boards, moves the model from lesson to lesson and checks which .wbf files
 * turn up in the HalvionWbf folder and how many strokes they hold. A file is named after the
 * lesson's name and classroom id, as in Maths_5.wbf; an earlier drawing of the same lesson is put
 * aside as "Maths_5 (2).wbf". The usual path is setAutosaveFile(), drawLine(), then autosaveWbf()
 * or clearLocalContent(), after which savedFiles() and linesIn() look at the result. init() renews
 * the model and the folder, so a test sees only its own files.
 */
#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/zelsettings.h"
#include "boardtest.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxshape.h"
#include "zelxpainter.h"
#include "zelxpainterbase.h"

#include <QRegularExpression>
#include <QTemporaryDir>

/** What the class hears of an X board's document, and where the board keeps itself. */
class XPainterDocumentsTest : public QObject
{
    Q_OBJECT

    static void drawLine(const ShownXBoard &board)
    {
        // One drag through three points makes one stroke, so the number from linesIn() can be
        // compared with the number of drawLine() calls.
        const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
        board->setBoardToolNew(&pen);
        board.drag({{300, 300}, {500, 350}, {600, 300}});
    }

    // entryList() sorts by name, and a space sorts before a dot. That is why "Maths_5 (2).wbf"
    // stands before "Maths_5.wbf" in the expected lists. A folder that does not exist yet gives an
    // empty list.
    QStringList savedFiles() const { return QDir(m_folder->filePath("HalvionWbf")).entryList(QDir::Files); }
    // Reads the file on a board of its own, so that the board under test keeps its content and its
    // file.
    int linesIn(const QString &file) const
    {
        const ShownXBoard reader("reader", 2);
        reader->load(m_folder->filePath("HalvionWbf/" + file), false, false);
        return reader->getScene()->getShapeCountZelx();
    }

    std::unique_ptr<Model> m_model;
    // Assigning a new folder in init() deletes the previous one together with its files.
    std::unique_ptr<QTemporaryDir> m_folder;

private slots:
    void init()
    {
        ZelXPainterBase::clearLocalFootpath(); // or a board shows what the last test has drawn in this lesson
        ZelEngine::CoreEngine::instance()->setUserId(7);
        m_model = std::make_unique<Model>();
        m_model->setUser(7, {"", User::Teacher, true, 0});
        m_model->setName("Maths");
        m_model->setClassroomId(5);
        m_model->getCommandClassroomState()->setName("Maths");
        m_folder = std::make_unique<QTemporaryDir>();
        ZelSettings::instance()->setDefaultSaveFilesPath(m_folder->path());
        ZelSettings::instance()->setSetting("Blackboard/DocumentKey", "abcdefghijklmnopqrstuvwxyz012");
    }

    void classHearsOfTheLesson_data()
    {
        QTest::addColumn<int>("businessType");
        QTest::addColumn<quint64>("owner");
        QTest::addColumn<QString>("name");
        QTest::addColumn<bool>("mayCreateFile");
        // With business type 0 the name given with the owner is reported unchanged. With type 1 it
        // is the lesson's name and 14 digits.
        QTest::newRow("other hosts") << 0 << quint64(7) << "^a\\.b\\.wbf$" << true;
        QTest::newRow("own document") << 1 << quint64(7) << "^Maths_\\d{14}$" << true;
        // The document belongs to user 8 while the current user is 7, so createFile must be false.
        QTest::newRow("somebody else's") << 1 << quint64(8) << "^Maths_\\d{14}$" << false;
    }
    void classHearsOfTheLesson()
    {
        QFETCH(int, businessType);
        QFETCH(quint64, owner);
        QFETCH(QString, name);
        const ShownXBoard board;
        board->setBusinessType(businessType);
        board->getScene()->addWbfOwner(0, owner, "a.b.wbf");
        ZelPainterBase::MoleFileInfo info;
        board->getFileInfo(info);
        QVERIFY2(QRegularExpression(name).match(info.name).hasMatch(), info.name);
        QTEST(info.createFile, "mayCreateFile");

        // The digits go in before the first dot, not before the ending: "Board.x.wbf" becomes
        // "Board_", 14 digits and ".x.wbf". This holds for both business types.
        info.name = "Board.x.wbf";
        board->setFileInfo(info, true);
        board->getFileInfo(info);
        QVERIFY2(QRegularExpression("^Board_\\d{14}\\.x\\.wbf$").match(info.name).hasMatch(), info.name);
    }

    void boardHasItsFileFromTheStart()
    {
        m_model->getCommandClassroomState()->setType(1);
        ZelXPainter board(nullptr, 1280, 590, 1, ResizeFit, false, 1);
        board.initName("bb", BoardClassroom, false);
        board.setAutosaveFile(); // before anybody has said whether it is shared
        board.setAuthority(true);
        board.createShape(1003, 200, 200);
        QTRY_VERIFY(!board.isEmpty());
        board.autosaveWbf(false);
        QCOMPARE(savedFiles(), QStringList("Maths_5.wbf"));
    }

    // Each row is a script that runs between the Maths drawing and the Physics drawing. All of
    // them contain "begin" and at least one call that empties the board, before or after it, and
    // all must end with the same two files.
    void eachLessonHasItsFile_data()
    {
        QTest::addColumn<QStringList>("calls");
        QTest::newRow("told") << QStringList{"begin", "tell", "clear"};
        QTest::newRow("not told") << QStringList{"begin", "clear"};
        QTest::newRow("cleared for everybody") << QStringList{"begin", "clear all"};
        QTest::newRow("saved by the host") << QStringList{"begin", "save", "clear"};
        QTest::newRow("cleared on request") << QStringList{"begin", "request"};
        QTest::newRow("cleared before") << QStringList{"clear", "begin", "tell"};
        QTest::newRow("cleared long before") << QStringList{"clear", "save", "begin"};
        // The stroke from "draw" is wiped by "request" and belongs to neither expected count,
        // which stay at 2 and 3.
        QTest::newRow("drawn on and wiped between") << QStringList{"clear", "draw", "request", "save", "begin"};
        QTest::newRow("cleared for everybody before") << QStringList{"save", "clear all", "begin"};
        // Lesson 8 goes by without a stroke, and no file for it is expected.
        QTest::newRow("after one without a drawing") << QStringList{"clear", "pass", "tell", "begin"};
        QTest::newRow("file chosen by the host") << QStringList{"begin", "file", "clear"};
    }
    /** With all that was drawn in it, however a host goes on to the next one. */
    void eachLessonHasItsFile()
    {
        QFETCH(QStringList, calls);
        m_model->getCommandClassroomState()->setType(1);
        const ShownXBoard board;
        board->setAutosaveFile();
        drawLine(board);
        board->autosaveWbf(false);
        // Drawn after the save, so Maths_5.wbf has only one of its two strokes at this point. In a
        // row such as "begin", "clear" no save is asked for before Physics is drawn, so the change
        // itself has to write the second one.
        drawLine(board);
        for (const QString &call : calls) {
            if (call == "begin") {
                m_model->getCommandClassroomState()->setName("Physics");
                m_model->setClassroomId(6);
            } else if (call == "pass") {
                m_model->setClassroomId(8);
            } else if (call == "file") {
                board->setAutosaveFile();
            } else if (call == "tell") {
                board->updateClassroomInfo(7, 5, 0);
            } else if (call == "save") {
                board->autosaveWbf(false);
            } else if (call == "clear") {
                board->clearLocalContent();
            } else if (call == "request") {
                board->clearRequested();
            } else if (call == "draw") {
                drawLine(board);
            } else {
                // In the rows above only "clear all" gets here. A misspelt call in a new row would
                // end up here as well.
                board->deleteAllPermanently(true);
            }
        }
        // Three strokes against two in Maths, so that strokes in the wrong file show in the
        // counts.
        for (int i = 0; i < 3; ++i)
            drawLine(board);
        board->autosaveWbf(false);
        QCOMPARE(savedFiles(), QStringList({"Maths_5.wbf", "Physics_6.wbf"}));
        QCOMPARE(linesIn("Maths_5.wbf"), 2);
        QCOMPARE(linesIn("Physics_6.wbf"), 3);
    }

    /** Students may still draw when the host has cleared the board. */
    void whatIsPutAwayIsKept()
    {
        m_model->getCommandClassroomState()->setType(1);
        const ShownXBoard board;
        board->setAutosaveFile();
        drawLine(board);
        drawLine(board);
        board->clearLocalContent();
        // The board is empty now. This save must not overwrite the two strokes that
        // clearLocalContent() has put away.
        board->autosaveWbf(false);
        QCOMPARE(savedFiles(), QStringList("Maths_5.wbf"));
        // The first round starts a new drawing, and the old file is put aside. The second round
        // calls setAutosaveFile() again in the middle of that drawing, which must not put anything
        // aside: its stroke joins the first, giving 2 lines and no third file.
        for (int time = 0; time < 2; ++time) {
            board->setAutosaveFile();
            drawLine(board);
            board->autosaveWbf(false);
        }
        QCOMPARE(savedFiles(), QStringList({"Maths_5 (2).wbf", "Maths_5.wbf"}));
        QCOMPARE(linesIn("Maths_5 (2).wbf"), 2);
        QCOMPARE(linesIn("Maths_5.wbf"), 2);

        // Slides take turns in one file.
        board->clearLocalContent();
        board->setIsOnline(true);
        // Under the new scene name the single stroke takes the place of what Maths_5.wbf held, so
        // its count falls from 2 to 1 and the number of files stays at 2.
        board->setSceneName("another board");
        drawLine(board);
        QTRY_VERIFY(!board->isEmpty());
        board->autosaveWbf(false);
        QCOMPARE(savedFiles().size(), 2);
        QCOMPARE(linesIn("Maths_5.wbf"), 1);

        // Somebody else saves what comes now.
        board->clearLocalContent();
        // The owner is user 8 and the current user is 7, so this board's autosave must not add a
        // file.
        board->getScene()->addWbfOwner(0, 8, "other.wbf");
        drawLine(board);
        QTRY_VERIFY(!board->isEmpty());
        board->autosaveWbf(false);
        QCOMPARE(savedFiles(), QStringList({"Maths_5 (2).wbf", "Maths_5.wbf"}));
    }

    void drawingThatComesBackHasOneFile()
    {
        m_model->getCommandClassroomState()->setType(1);
        std::unique_ptr<ShownXBoard> board;
        for (const bool isNewBoard : {true, false, false, true}) {
            if (isNewBoard) {
                // The old board has to be gone before the next one of the same name is made.
                // Assignment alone would construct the new one first.
                board.reset();
                board = std::make_unique<ShownXBoard>("comes back");
                (*board)->setAutosaveFile();
            } else {
                (*board)->clearLocalContent();
                (*board)->setIsOnline(false);
            }
            (*board)->setIsOnline(true);
            // Only the first round draws. Later a file exists already, so the content awaited
            // below can only be that first stroke coming back, and it must not be taken for a new
            // drawing with a second file.
            if (savedFiles().isEmpty())
                drawLine(*board);
            QTRY_VERIFY(!(*board)->isEmpty());
            (*board)->autosaveWbf(false);
            QCOMPARE(savedFiles(), QStringList("Maths_5.wbf"));
        }
    }

    void fileStaysWhileNothingIsDrawn()
    {
        m_model->getCommandClassroomState()->setType(1);
        const ShownXBoard board;
        board->setAutosaveFile();
        drawLine(board);
        board->clearLocalContent();
        m_model->setClassroomId(6);
        drawLine(board);
        board->autosaveWbf(false);
        m_model->setClassroomId(5);
        board->clearLocalContent();
        // Back in lesson 5 with an empty board: saving must leave the one stroke in Maths_5.wbf.
        board->autosaveWbf(false);
        // The drawing now comes from the lesson's own file. Saving it again must not put that file
        // aside as an earlier drawing, so no "(2)" is expected.
        board->load(m_folder->filePath("HalvionWbf/Maths_5.wbf"), false, false);
        board->autosaveWbf(false);
        QCOMPARE(savedFiles(), QStringList({"Maths_5.wbf", "Maths_6.wbf"}));
        QCOMPARE(linesIn("Maths_5.wbf"), 1);
    }

    void earlierDrawingIsKept_data()
    {
        QTest::addColumn<bool>("isRestart");
        QTest::newRow("the board comes back to a lesson") << false;
        QTest::newRow("the program starts anew") << true;
    }
    void earlierDrawingIsKept()
    {
        QFETCH(bool, isRestart);
        m_model->getCommandClassroomState()->setType(1);
        auto board = std::make_unique<ShownXBoard>();
        (*board)->setAutosaveFile();
        drawLine(*board);
        (*board)->autosaveWbf(false);
        if (isRestart) {
            board.reset();
            // Without this the new board would bring back the stroke of the old one, and it would
            // not be a fresh start.
            ZelXPainterBase::clearLocalFootpath();
            board = std::make_unique<ShownXBoard>();
            (*board)->setAutosaveFile();
        } else {
            (*board)->clearLocalContent();
            // The lesson goes from 5 to 6 and back to 5, and the board is told each time. Nothing
            // is drawn in 6, so it gets no file.
            for (const int lesson : {6, 5}) {
                m_model->setClassroomId(lesson);
                (*board)->updateClassroomInfo(7, 5, 0);
            }
        }
        drawLine(*board);
        drawLine(*board);
        (*board)->autosaveWbf(false);
        QCOMPARE(savedFiles(), QStringList({"Maths_5 (2).wbf", "Maths_5.wbf"}));
        // The older drawing with its 1 stroke has moved to the "(2)" name, and the 2 new strokes
        // have the plain one.
        QCOMPARE(linesIn("Maths_5 (2).wbf"), 1);
        QCOMPARE(linesIn("Maths_5.wbf"), 2);
    }

    /** The host clears the board only after the next lesson has begun. */
    void lateStrokeLeavesTheEarlierLesson()
    {
        m_model->getCommandClassroomState()->setType(1);
        // The first round leaves one stroke for lesson 5. The second draws in lesson 6 and,
        // without clearing, again in lesson 5, so that board holds two strokes when it is cleared.
        // Expected are therefore 2 lines in Maths_5.wbf and the first round's 1 line under "(2)".
        for (const QList<int> &lessons : {QList<int>{5}, {6, 5}}) {
            const ShownXBoard board;
            for (const int lesson : lessons) {
                m_model->setClassroomId(lesson);
                board->setAutosaveFile();
                drawLine(board);
            }
            board->clearLocalContent();
        }
        QCOMPARE(savedFiles(), QStringList({"Maths_5 (2).wbf", "Maths_5.wbf", "Maths_6.wbf"}));
        QCOMPARE(linesIn("Maths_5 (2).wbf"), 1);
        QCOMPARE(linesIn("Maths_5.wbf"), 2);
    }

    void whatIsDrawnLateStaysInItsLesson_data()
    {
        QTest::addColumn<bool>("isTold");
        QTest::newRow("told") << true;
        QTest::newRow("not told") << false;
    }
    void whatIsDrawnLateStaysInItsLesson()
    {
        QFETCH(bool, isTold);
        m_model->getCommandClassroomState()->setType(1);
        const ShownXBoard board;
        board->setAutosaveFile();
        board->clearLocalContent(); // the lesson has begun
        board->autosaveWbf(false);
        drawLine(board);
        m_model->getCommandClassroomState()->setName("Physics");
        m_model->setClassroomId(6);
        if (isTold)
            board->updateClassroomInfo(7, 5, 0);
        // No autosaveWbf() follows the stroke, so it has to be written by the change of lesson or
        // by this clearing. It goes to the lesson it was drawn in, although the model already says
        // Physics and 6.
        board->clearLocalContent();
        QCOMPARE(savedFiles(), QStringList("Maths_5.wbf"));
    }

    void boardIsBackAfterARestart()
    {
        {
            // The inner block ends this board before the next one is made.
            const ShownXBoard board;
            board->setAutosaveFile();
            drawLine(board);
            QTRY_COMPARE(board->getScene()->getShapeCountZelx(), 1);
            board->autosaveWbf(false);
        }
        const ShownXBoard next;
        next->loadAutosavedWbf();
        QTRY_COMPARE(next->getScene()->getShapeCountZelx(), 1);
    }

    void sharedBoardIsSavedWhenItsLessonEnds_data()
    {
        QTest::addColumn<QString>("lesson");
        QTest::addColumn<QString>("file");
        QTest::newRow("named") << "Maths"
                               << "Maths_5.wbf";
        // The files of other boards are not for lessons.
        QTest::newRow("without a name") << ""
                                        << "_5.wbf";
        QTest::newRow("named like another board") << "OS"
                                                  << "OS_5.wbf";
    }
    void sharedBoardIsSavedWhenItsLessonEnds()
    {
        QFETCH(QString, lesson);
        QFETCH(QString, file);
        m_model->getCommandClassroomState()->setName(lesson);
        m_model->getCommandClassroomState()->setType(1);
        const ShownXBoard board;
        board->setIsOnline(true);
        board->setAutosaveFile();
        drawLine(board);
        QTRY_VERIFY(board->isContentChanged());
        const auto passAMinute = [&board] {
            // Sends the ids 1 to 499 directly instead of waiting for a real timer. This works only
            // as long as the board's timer id lies in that range.
            for (int timer = 1; timer < 500; ++timer) { // one of them is the board's
                QTimerEvent event(timer);
                QCoreApplication::sendEvent(board.get(), &event);
            }
        };
        const auto now = quint32(board->getCurTime());
        // Neither an end time of 0 nor one 1000 ahead may cause a save. With the end only 60 ahead
        // the same timer events must write the file.
        for (const quint32 end : {0u, now + 1000}) {
            m_model->setEndTime(end);
            passAMinute();
            QVERIFY(savedFiles().isEmpty());
        }
        m_model->setEndTime(now + 60);
        passAMinute();
        QTRY_COMPARE(savedFiles(), QStringList{file});
    }
};

QTEST_MAIN(XPainterDocumentsTest)
#include "tst_xpainterdocuments.moc"
