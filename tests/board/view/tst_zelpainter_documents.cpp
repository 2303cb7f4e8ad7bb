/*
 * Writes small files into a temporary folder, opens them on a ZelPainter and checks where each one
 * went: onto the board, to the cloud upload or into a refusal tip. The outcome is read from the
 * board's signals and shape count, from the model's topmost tips and from the latest
 * OpenLocalFiles event in ZelTrack. Each test makes a Classroom before its board, because that
 * sets the user and empties the event list that tracked() searches. Where a question is expected,
 * the answer is registered before openFile() is called.
 */
#include "LinkEngine/commandgroup.h"
#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zeltrack.h"
#include "boxanswer.h"
#include "pngbytes.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"

#include <QAbstractButton>
#include <QLabel>
#include <QtTest>

/** Which road a file takes that the user opens on a board. */
class ZelPainterDocumentsTest : public QObject
{
    Q_OBJECT

    struct Classroom
    {
        // The engine's user id and the model's user are both 5, which makes the current user the
        // teacher. ZelTrack is shared by the whole program, so without clear() an event from an
        // earlier row could answer tracked().
        Classroom()
        {
            ZelEngine::CoreEngine::instance()->setUserId(5);
            User teacher;
            teacher.roles = User::Teacher;
            model.setUser(5, teacher);
            model.getCommandGroup()->setInMasterClassoom(false);
            ZelTrack::instance()->clear();
        }
        Model model;
    };

    // A size of 0 leaves the file as long as its content. A larger one only stretches it with
    // resize(), so a file of 500 MB needs no buffer of that size. The file is closed when the
    // function returns, before a caller opens the path.
    QString makeFile(const QString &name, const QByteArray &content, qint64 size = 0) const
    {
        QFile file(m_folder.filePath(name));
        if (file.open(QIODevice::WriteOnly)) {
            file.write(content);
            if (size > 0)
                file.resize(size);
        }
        return file.fileName();
    }
    // Gives the bytes of a valid document with that many rectangles, taken from a board that is
    // gone again on return. Tests write them out as .wbf files.
    static QByteArray boardWith(int items)
    {
        ZelPainter board(nullptr, 1280, 720, 1, ResizeFit, false, 1);
        addItems(board, items);
        QByteArray bytes;
        board.getPainterContent(bytes);
        return bytes;
    }
    static void addItems(ZelPainter &board, int count)
    {
        for (int i = 0; i < count; ++i)
            board.getScene()->userAddShape(ZelXShape::createShape(ShapeRectangle, board.getScene()), true);
    }
    // Searches from the newest event backwards. There are three results: the value, the text "no
    // such key" if the event lacks the key, and an invalid QVariant if there is no OpenLocalFiles
    // event at all. Hence isValid() tells whether an opening was recorded, whichever key is asked
    // for.
    static QVariant tracked(const char *key)
    {
        const QVector<ZelTrack::Event> events = ZelTrack::instance()->events();
        for (auto it = events.crbegin(); it != events.crend(); ++it) {
            if (it->name == QLatin1String("OpenLocalFiles"))
                return it->params.value(QLatin1String(key), "no such key");
        }
        return QVariant();
    }

    // One folder serves all tests of the class. Files of the same name are overwritten, as
    // makeFile() opens them with WriteOnly.
    QTemporaryDir m_folder;

private slots:
    void filesGoTheirWays_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<QByteArray>("content");
        QTest::addColumn<qint64>("size");
        QTest::addColumn<QString>("road");
        QTest::addColumn<QString>("type");
        // 524288000 bytes, which still fits the int arithmetic on the right. The limit itself is
        // allowed: "largest" has exactly this size, "too large" one byte more.
        const qint64 limit = 500 * 1024 * 1024;
        QTest::newRow("picture") << "a.PNG" << pngBytes({8, 8}) << qint64(0) << "board" << QStringLiteral("图片");
        // The content decides here: PNG bytes go to the board in spite of the ending, while the
        // tracked type remains "dat". In the next row the same bytes are called .wbt, and there
        // the ending wins.
        QTest::newRow("hidden picture") << "a.dat" << pngBytes({8, 8}) << qint64(0) << "board"
                                        << "dat";
        QTest::newRow("course") << "a.wbt" << pngBytes({8, 8}) << qint64(0) << "upload"
                                << "wbt";
        QTest::newRow("text document") << "a.docx" << QByteArray("x") << qint64(0) << "upload"
                                       << "word";
        QTest::newRow("largest") << "a.pdf" << QByteArray("x") << limit << "upload"
                                 << "pdf";
        QTest::newRow("too large") << "a.pdf" << QByteArray("x") << limit + 1 << "ID_zelpainter_FileSizeOverMaximum"
                                   << "";
        QTest::newRow("unknown") << "a.xlsm" << QByteArray("x") << qint64(0)
                                 << "ID_zelpainter_file_NotSupportOpenInClassroom"
                                 << "";
    }
    void filesGoTheirWays()
    {
        QFETCH(QString, name);
        QFETCH(QByteArray, content);
        QFETCH(qint64, size);
        QFETCH(QString, road);
        Classroom classroom;
        ZelPainter board(nullptr, 1280, 720, 1, ResizeFit, false, 1);
        QSignalSpy upload(&board, &ZelPainterBase::ZelPainter::uploadToCloudAndOpen);
        board.openFile(makeFile(name, content, size), true);
        // The road column feeds three checks. For "upload" there must be one signal, a file_num
        // other than 1 and no tip; a road that begins with "ID" is itself the only tip expected.
        QCOMPARE(upload.size(), int(road == "upload"));
        QCOMPARE(tracked("file_num") == 1, road == "board");
        QCOMPARE(classroom.model.topmostTips(), road.startsWith("ID") ? QStringList{road} : QStringList());
        QTEST(tracked("file_type").toString(), "type");
    }

    void teacherMayShareTheDesktopInstead()
    {
        Classroom classroom;
        classroom.model.getCommandGroup()->setInMasterClassoom(true);
        classroom.model.setScreenShareFlag(true);
        ZelPainter board(nullptr, 1280, 720, 1, ResizeFit, false, 1);
        QSignalSpy sharing(&board, &ZelPainterBase::ZelPainter::openDesktopSharing);
        QString text;
        whenBoxOpens([&text](ZelMessageBox *box) {
            text = box->findChild<QLabel *>()->text();
            box->button(ZelMessageBox::Ok)->click();
        });
        board.openFile(makeFile("a.exe", "x"), true);
        // Nothing is recorded yet when openFile() returns. The event appears while QTRY_COMPARE
        // runs the event loop.
        QVERIFY(!tracked("is_share").isValid());
        QTRY_COMPARE(tracked("is_share"), QVariant(true));
        QVERIFY2(text.endsWith("_NewShare"), qPrintable(text));
        QCOMPARE(sharing.size(), 1);
    }

    void userChoosesBetweenReplacingAndCombining_data()
    {
        QTest::addColumn<int>("answer");
        QTest::addColumn<int>("items");
        // The board holds 2 items and the file 3, so combining gives 2 + 3 = 5, replacing gives 3
        // and refusing leaves 2.
        QTest::newRow("combine") << int(ZelMessageBox::No) << 5;
        QTest::newRow("replace") << int(ZelMessageBox::Yes) << 3;
        QTest::newRow("neither") << int(ZelMessageBox::Cancel) << 2;
    }
    void userChoosesBetweenReplacingAndCombining()
    {
        QFETCH(int, answer);
        Classroom classroom;
        ZelPainter board(nullptr, 1280, 720, 1, ResizeFit, false, 1);
        addItems(board, 2);
        whenBoxOpens([answer](ZelMessageBox *box) {
            // button() gives null for an answer the box does not offer, and then the box is closed
            // instead.
            if (auto *button = box->button(ZelMessageBox::StandardButton(answer)))
                button->click();
            else
                box->close();
        });
        board.openFile(makeFile("a.wbf", boardWith(3)), true);
        QFETCH(int, items);
        QTRY_COMPARE(board.getScene()->getShapeCountZelx(), items);
        QCOMPARE(tracked("file_type").isValid(), answer != ZelMessageBox::Cancel);
    }

    // The first file replaces the 2 items with 3, and the second adds 4, which makes 7. In the
    // reverse order it would be 2 + 4 = 6 and then 3, so the sum also proves the order.
    void filesOpenedInARowComeInTheirOrder()
    {
        Classroom classroom;
        ZelPainter board(nullptr, 1280, 720, 1, ResizeFit, false, 1);
        addItems(board, 2);
        answerNextBox(ZelMessageBox::Yes);
        board.openFile(makeFile("a.wbf", boardWith(3)), true);
        answerNextBox(ZelMessageBox::No);
        board.openFile(makeFile("b.wbf", boardWith(4)), true);
        QTRY_COMPARE(board.getScene()->getShapeCountZelx(), 7);
    }

    void onlyTheBlackboardAutosavesWhatItOpens()
    {
        Classroom classroom;
        const int lessonSavedFromTheStart = 3;
        classroom.model.getCommandClassroomState()->setType(lessonSavedFromTheStart);
        classroom.model.getCommandClassroomState()->setName("Maths");
        ZelSettings::instance()->setDefaultSaveFilesPath(m_folder.path());
        const QDir saved(m_folder.filePath("HalvionWbf"));
        // Both rounds look into the same folder, so the name that must leave no file comes first.
        // After "bb" the count would stay at 1.
        for (const char *name : {"small board", "bb"}) {
            ZelPainter board(nullptr, 1280, 720, 1, ResizeFit, false, 1);
            board.setSceneName(name);
            QByteArray document = boardWith(3);
            ZelXDataMgr *documents = board.getScene()->getDataMgr();
            QVERIFY(documents->load(document));
            // Saves come one after another: once the next one is there, an autosave would be, too.
            const QString next = m_folder.filePath(name);
            // This save goes beside the HalvionWbf folder, not into it, so it is not counted as an
            // autosave below.
            documents->saveAsync(board.getScene()->getAllShapes(), next, QString(), 0, true, false);
            QTRY_VERIFY(QFile::exists(next));
            QCOMPARE(saved.entryList(QDir::Files).size(), int(board.getName() == "bb"));
        }
    }

    void refusedBoardChangesNothing()
    {
        Classroom classroom;
        int records = 0;
        ZelPainter board(nullptr, 1280, 720, 1, ResizeFit, false, 1);
        addItems(board, 2);
        // Set only after the two items have been added, so that their own records are not counted.
        board.getScene()->setRecordSink([&records](const QByteArray &) { ++records; });
        QString text;
        whenBoxOpens([&text](ZelMessageBox *box) {
            for (QLabel *label : box->findChildren<QLabel *>())
                text += label->text();
            box->close();
        });
        // Only the first 30 bytes of a valid document are written, so the board has to refuse it.
        board.openFile(makeFile("a.wbf", boardWith(3).left(30)), true);
        QVERIFY2(text.contains("ID_datamgr_BlackBoardDocumentNotSupport"), qPrintable(text));
        QCoreApplication::processEvents();
        QCOMPARE(board.getScene()->getShapeCountZelx(), 2);
        QCOMPARE(records, 0);
        QVERIFY(!tracked("file_type").isValid());
    }

    void boardMayEndUnderTheQuestion()
    {
        Classroom classroom;
        auto *board = new ZelPainter(nullptr, 1280, 720, 1, ResizeFit, false, 1);
        addItems(*board, 1);
        // The board is deleted while its question is open. It is therefore made with new, and
        // nothing touches it after openFile().
        whenBoxOpens([board](ZelMessageBox *) { delete board; });
        board->openFile(makeFile("a.wbf", boardWith(3)), true);
        QVERIFY(!tracked("file_type").isValid());
    }
};

QTEST_MAIN(ZelPainterDocumentsTest)
#include "tst_zelpainter_documents.moc"
