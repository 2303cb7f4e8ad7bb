/*
 * Sends drag and drop events to the viewport of a shown board and checks the frame, the action
 * reported back to the source, and the pictures that end up in the scene. Who may drop depends on
 * user 7, whom init() makes the current user and the tests describe in a Model. Pictures come from
 * a temporary folder or a local WebServer and may arrive after the drop has returned, so the tests
 * wait for them. The tests that lay pictures down are templates, run once for the classic board
 * and once for the X board.
 */
#include "LinkEngine/commandsingleusersettings.h"
#include "LinkEngine/model.h"
#include "LinkEngine/user.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelWidgets/dragframe.h"
#include "boardtest.h"
#include "boxanswer.h"
#include "pngbytes.h"
#include "webserver.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxtraceline.h"
#include "zelxpainter.h"

#include <QDragEnterEvent>
#include <QJsonDocument>
#include <QJsonObject>
#include <QMimeData>
#include <QTemporaryDir>

/** What can be dropped on the board, by whom, and what comes of it. */
class DropsTest : public QObject
{
    Q_OBJECT

    QUrl file(const QString &name, const QByteArray &content)
    {
        // The file is closed when the function returns, so its content is on disk before the
        // caller can drop the URL. A name used twice overwrites the earlier file.
        QFile out(m_folder.filePath(name));
        out.open(QIODevice::WriteOnly);
        out.write(content);
        return QUrl::fromLocalFile(out.fileName());
    }

    /** Gives the action that the source hears of. */
    template <typename Board>
    static Qt::DropAction enter(const Board &board, const QMimeData &data)
    {
        // The event begins as not accepted and with a move as its action. A copy therefore comes
        // back only if the board chose it itself; an event that nobody accepts counts as
        // IgnoreAction.
        QDragEnterEvent event({9, 9}, Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton, {});
        event.setDropAction(Qt::MoveAction);
        QCoreApplication::sendEvent(board->viewport(), &event);
        return event.isAccepted() ? event.dropAction() : Qt::IgnoreAction;
    }

    template <typename Board>
    static Qt::DropAction drop(const Board &board, const QMimeData &data)
    {
        // A drop follows an enter in real use, so the board gets one first. Its answer is not
        // needed here.
        enter(board, data);
        QDropEvent event({9, 9}, Qt::CopyAction | Qt::MoveAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(board->viewport(), &event);
        return event.isAccepted() ? event.dropAction() : Qt::IgnoreAction;
    }

    template <typename Board>
    static QList<ZelXPixmap *> pictures(const Board &board)
    {
        // The list is a snapshot of the scene at this moment, and the scene's shapes are not the
        // caller's to delete. Tests that wait for a picture call this again on each try.
        QList<ZelXPixmap *> found;
        for (ZelXShape *shape : board->getScene()->getAllShapes()) {
            if (auto *picture = dynamic_cast<ZelXPixmap *>(shape))
                found.append(picture);
        }
        return found;
    }

    QTemporaryDir m_folder;

    void addBothKinds()
    {
        QTest::addColumn<bool>("isXBoard");
        QTest::newRow("classic board") << false;
        QTest::newRow("X board") << true;
    }
    template <typename Board>
    void dropPictures();
    template <typename Board>
    void dropPreview();

private slots:
    // Runs before each row. The id has to be the one under which the tests enter their user in the
    // Model, or the board would not find that user's role.
    void init() { ZelEngine::CoreEngine::instance()->setUserId(7); }
    // Runs after failed tests too, which leave their function early, so no later test asks a
    // server that is gone.
    void cleanup() { ZelEngine::CoreEngine::instance()->setWebApiBase(QString()); }

    void frameSaysWhatADropDoes_data()
    {
        QTest::addColumn<QString>("user");
        QTest::addColumn<int>("board");
        QTest::addColumn<QList<QUrl>>("urls");
        QTest::addColumn<QString>("frame"); // "yes", "no" or none
        const QList<QUrl> picture{QUrl("file:///a.png")};
        const QList<QUrl> document{QUrl("file:///a.wbf")};
        // The ending has to be found in capitals and in front of a query.
        const QList<QUrl> onTheWeb{QUrl("http://example.org/a.PNG?size=3")};
        const int big = BoardClassroom, small = BoardSmall;
        QTest::newRow("teacher, picture") << "teacher" << big << picture << "yes";
        QTest::newRow("teacher, document") << "teacher" << big << document << "yes";
        QTest::newRow("teacher, picture of a browser") << "teacher" << big << onTheWeb << "yes";
        QTest::newRow("teacher, page") << "teacher" << big << QList<QUrl>{QUrl("http://example.org/")} << "";
        QTest::newRow("teacher, text") << "teacher" << big << QList<QUrl>() << "";
        // Several files at once show a frame that refuses them, whereas a document on a small
        // board shows none at all.
        QTest::newRow("teacher, several files") << "teacher" << big << picture + document << "no";
        QTest::newRow("teacher, editor") << "teacher" << int(BoardEditor) << picture << "";
        QTest::newRow("student with the right") << "authorized" << big << picture << "yes";
        QTest::newRow("student without it") << "student" << big << picture << "";
        QTest::newRow("nobody") << "nobody" << big << picture << "";
        QTest::newRow("small board, picture") << "teacher" << small << picture << "yes";
        QTest::newRow("small board, picture of a camera")
            << "teacher" << small << QList<QUrl>{QUrl("file:///photo.JPG")} << "yes";
        QTest::newRow("small board, document") << "teacher" << small << document << "";
        QTest::newRow("small board, several files") << "teacher" << small << picture + document << "no";
    }
    void frameSaysWhatADropDoes()
    {
        QFETCH(QString, user);
        QFETCH(int, board);
        QFETCH(QList<QUrl>, urls);
        QFETCH(QString, frame);
        std::unique_ptr<Model> model;
        // For "nobody" the pointer stays null, so the board has to manage without any Model.
        if (user != "nobody") {
            model = std::make_unique<Model>();
            model->setUser(7, {"", user == "teacher" ? User::Teacher : User::Student, true, 0});
            // Set in both directions, so that the right of one row does not depend on the row
            // before. The teacher gets false and may drop all the same.
            CommandSingleUserSettings(7).setAuthorized(user == "authorized");
        }
        const ShownBoard shown;
        shown->getScene()->setBoardType(BoardType(board));
        QMimeData data;
        data.setUrls(urls);
        // Each row carries text as well, so the row without URLs is a drag of plain text and not
        // an empty one.
        data.setText("text");
        const Qt::DropAction action = enter(shown, data);
        const auto *shownFrame = DragFrame::getInstance();
        QCOMPARE(shownFrame->isVisible(), !frame.isEmpty());
        // After a move the file manager would delete the files.
        QCOMPARE(action, frame.isEmpty() ? Qt::IgnoreAction : Qt::CopyAction);
        if (frame == "yes") {
            QVERIFY(shownFrame->isAccepted());
        } else if (frame == "no") {
            QVERIFY(!shownFrame->isAccepted());
            // The source must hear of the refusal at the drop too, not just at the enter.
            QCOMPARE(drop(shown, data), Qt::IgnoreAction);
        }
        QDragLeaveEvent leave;
        QCoreApplication::sendEvent(shown->viewport(), &leave);
        QVERIFY(!DragFrame::getInstance()->isVisible());
    }

    void droppedPicturesLieOnTheBoard_data() { addBothKinds(); }
    void droppedPicturesLieOnTheBoard()
    {
        QFETCH(bool, isXBoard);
        isXBoard ? dropPictures<ShownXBoard>() : dropPictures<ShownBoard>();
    }

    void previewsBecomeSharp_data()
    {
        QTest::addColumn<QByteArray>("answer");
        QTest::addColumn<int>("width");
        QTest::addColumn<bool>("isXBoard");
        // The answer is what the server says when asked for the full picture. With a path the 60
        // wide preview gives way to the 600 wide picture; without one, or with an error, the
        // preview stays.
        QTest::newRow("found") << QByteArray("{\"path\": \"/full.png\"}") << 600 << false;
        QTest::newRow("not found") << QByteArray("{}") << 60 << false;
        QTest::newRow("refused") << QByteArray() << 60 << false;
        QTest::newRow("X board, found") << QByteArray("{\"path\": \"/full.png\"}") << 600 << true;
        QTest::newRow("X board, not found") << QByteArray("{}") << 60 << true;
    }
    void previewsBecomeSharp()
    {
        QFETCH(bool, isXBoard);
        isXBoard ? dropPreview<ShownXBoard>() : dropPreview<ShownBoard>();
    }

    void frameGoesWithThePointerWhenTheSourceDies()
    {
        Model model;
        model.setUser(7, {"", User::Teacher, true, 0});
        QMimeData data;
        data.setUrls({QUrl("file:///a.png")});
        {
            const ShownBoard board;
            enter(board, data);
            QVERIFY(DragFrame::getInstance()->isVisible());
            // No leave event is sent here. A plain mouse move is enough to tell the board that the
            // drag is over.
            board.move({30, 30});
            QVERIFY(!DragFrame::getInstance()->isVisible());
            // The frame is shown once more, so that the board is destroyed while it is visible.
            enter(board, data);
        }
        const ShownBoard next; // the frame went with its board
        enter(next, data);
        QCOMPARE(DragFrame::getInstance()->parentWidget(), next.get());
    }
};

template <typename Board>
void DropsTest::dropPictures()
{
    Model model;
    model.setUser(7, {"", User::Teacher, true, 0});
    WebServer server;
    // The second picture exists only on the server, so it cannot be there unless the board has
    // fetched it.
    server.files = {{"/b.png", pngBytes({50, 30})}};
    const Board board;
    QMimeData data;
    data.setUrls({file("a.png", pngBytes({60, 40}))});
    QCOMPARE(drop(board, data), Qt::CopyAction);
    QTRY_COMPARE(pictures(board).size(), 1);
    data.setUrls({QUrl(server.address() + "/b.png")});
    QCOMPARE(drop(board, data), Qt::CopyAction);
    QTRY_COMPARE(pictures(board).size(), 2);
    data.setUrls({file("broken.png", "no picture")});
    drop(board, data);
}

template <typename Board>
void DropsTest::dropPreview()
{
    QFETCH(QByteArray, answer);
    QFETCH(int, width);
    Model model;
    model.setUser(7, {"", User::Teacher, true, 0});
    WebServer server;
    server.files = {{"/full.png", pngBytes({600, 400})}};
    QByteArray form;
    // Only the question for the shared file is answered here; for other paths the reply is left as
    // it came in. An empty answer stands for a refusal and is sent with status 500.
    server.onRequest = [&](const WebServer::Request &request, WebServer::Reply &reply) {
        if (request.path != "/file/shared")
            return;
        form = request.body;
        reply = {answer.isEmpty() ? 500 : 200, answer, ""};
    };
    ZelEngine::CoreEngine::instance()->setWebApiBase(server.address());
    ZelEngine::CoreEngine::instance()->setStorageHost(server.address());

    const Board board;
    const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
    board->setBoardToolNew(&pen);
    QMimeData data;
    data.setUrls({file("preview.png", pngBytes({60, 40}))});
    // The id is above 2147483647, the limit of a 32-bit int, and must reach the server in full,
    // neither cut off nor written with an exponent.
    const QJsonObject source{{"isThumbnail", true}, {"fileId", 3000000000.0}, {"shareUid", 5}, {"from", 1}};
    data.setData("Zel_RichImage_Format", QJsonDocument(source).toJson());
    drop(board, data);
    // The stroke begins before the waiting does. Pictures that come in or are exchanged while the
    // button is down must not end it.
    board.press({300, 300});
    board.move({350, 300});
    QTRY_COMPARE(pictures(board).size(), 1);
    // Checked without waiting: the question must have reached the server by the time the preview
    // lies on the board.
    QVERIFY(form.contains("3000000000"));
    QTRY_COMPARE(pictures(board).first()->pixmap().width(), width);
    board.move({500, 300});
    board.release({500, 300});
    for (ZelXShape *shape : board->getScene()->getAllShapes()) {
        // The stroke has to reach the last point at x = 500, which was drawn after the picture had
        // its final width.
        if (dynamic_cast<ZelXTraceline *>(shape))
            QVERIFY(shape->getSceneRect().right() >= 500);
    }
    // cleanup() resets only the web base, so the storage host is given back here.
    ZelEngine::CoreEngine::instance()->setStorageHost(QString());
}

QTEST_MAIN(DropsTest)
#include "tst_drops.moc"
