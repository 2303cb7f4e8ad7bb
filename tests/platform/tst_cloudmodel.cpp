#include "cloudmodel.h"
#include "pngbytes.h"

#include "LinkEngine/commanduploadphoto.h"
#include "ZelUtils/zelnetworkutil.h"

#include <QPainter>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QtTest>

namespace {

/** A folder below another, where a secret lies that must not get out. */
class Cloud
{
public:
    Cloud()
        : model(outside.path() + "/files")
    {
        QFile secret(outside.path() + "/secret.png");
        secret.open(QIODevice::WriteOnly);
        secret.write("secret");
        model.openForPhones(QHostAddress("127.0.0.2"));
    }

    // Must stay above model, whose folder is built from this path; in the other order the path
    // would be read before the directory object exists. The model is also destroyed first, before
    // its files are deleted.
    QTemporaryDir outside;
    CloudModel model;
};

/** Sends the text as it stands. Another computer has another address, and knows the one for phones. */
QByteArray answerTo(const CloudModel &cloud, const QByteArray &request, bool fromHere = true)
{
    QTcpSocket socket;
    socket.bind(QHostAddress(fromHere ? "127.0.0.1" : "127.0.0.3"));
    socket.connectToHost(QHostAddress(fromHere ? "127.0.0.1" : "127.0.0.2"), cloud.serverPort());
    socket.write(request);
    QSignalSpy ended(&socket, &QTcpSocket::disconnected);
    // Returns when the server closes, or otherwise after its time limit. What has come by then is
    // the answer, possibly nothing.
    ended.wait();
    return socket.readAll();
}

int statusOf(const QByteArray &answer)
{
    // "HTTP/1.1 404 Not Found" gives 404. An empty answer has no second part and gives 0, which
    // matches no expected status.
    return answer.split(' ').value(1).toInt();
}

std::shared_ptr<ZelNetworkResult> resultOf(const ZelNetworkUtil::Task &task)
{
    std::shared_ptr<ZelNetworkResult> result;
    task->run().then([&result](const std::shared_ptr<ZelNetworkResult> &answer) { result = answer; });
    return QTest::qWaitFor([&result] { return bool(result); }) ? result : nullptr;
}

QString photoPage(const CloudModel &cloud)
{
    // pageUrl is a path without a host, "/photo/" and 32 hex digits, and the result is empty if no
    // answer came. The four numbers come back later as the appendix of the photo.
    const auto result = resultOf(ZelNetworkUtil::instance()->getPostByUrlEncodeTask(
        cloud.address() + "/api/halvion.api.php?action=getPicQcode",
        {{"SID", "11"}, {"clientCourseId", "12"}, {"clientClassId", "13"}, {"imageIndex", "14"}}));
    return result ? result->getDataJsonObject().value("pageUrl").toString() : QString();
}

} // namespace

class TestCloudModel : public QObject
{
    Q_OBJECT

private slots:
    void filesStayAfterTheProgram()
    {
        Cloud cloud;
        QCOMPARE(statusOf(answerTo(cloud.model, "PUT /20260203/a.png HTTP/1.1\r\nContent-Length: 4\r\n\r\nfile")), 200);
        // The second server has the same folder and runs beside the first, so it finds the file on
        // disk and not in memory.
        CloudModel next(cloud.outside.path() + "/files");
        QVERIFY(answerTo(next, "GET /20260203/a.png HTTP/1.1\r\n\r\n").endsWith("\r\n\r\nfile"));
    }

    void nothingLeadsOutOfTheFolder()
    {
        Cloud cloud;
        // The paths climb with plain, encoded and backslash separators, leave out the first slash,
        // or name a hidden file, the root or nothing.
        for (const char *path :
             {"/../secret.png", "/a/../../secret.png", "/%2e%2e/secret.png", "/..%2fsecret.png", "//secret.png",
              "../secret.png", "secret.png", "/..\\secret.png", "/.hidden", "/", ""}) {
            const QByteArray get = answerTo(cloud.model, QByteArray("GET ") + path + " HTTP/1.1\r\n\r\n");
            QVERIFY2(statusOf(get) == 404 && !get.contains("secret"), path);
            const QByteArray put =
                answerTo(cloud.model, QByteArray("PUT ") + path + " HTTP/1.1\r\nContent-Length: 1\r\n\r\nx");
            QVERIFY2(statusOf(put) == 403, path);
        }
        // The list counts folders too, so the refused PUTs may not even have made "files".
        QCOMPARE(QDir(cloud.outside.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
                 QStringList{"secret.png"});
    }

    void otherComputersGetPhotoPagesAlone()
    {
        Cloud cloud;
        const QByteArray page = photoPage(cloud.model).toUtf8();
        QVERIFY(QRegularExpression("^/photo/[0-9a-f]{32}$").match(page).hasMatch());
        QVERIFY(photoPage(cloud.model) != page);
        answerTo(cloud.model, "PUT /a.png HTTP/1.1\r\nContent-Length: 4\r\n\r\nfile");

        const QByteArray noBody = " HTTP/1.1\r\n\r\n";
        QCOMPARE(statusOf(answerTo(cloud.model, "GET " + page + noBody, false)), 200);
        for (const QByteArray &request :
             {QByteArray("GET /a.png"), QByteArray("PUT /a.png"), QByteArray("POST /cos/token"),
              QByteArray("POST /ai/rmbg"), QByteArray("POST /api/halvion.api.php?action=getPicQcode"),
              QByteArray("GET /photo/"), QByteArray("GET /photo/../a.png"), "GET " + page + "/../../a.png"})
            QVERIFY2(statusOf(answerTo(cloud.model, request + noBody, false)) == 404, request);
        // The file is there for this computer, so the 404 for it above comes from the sender's
        // address and not from a missing file.
        QVERIFY(answerTo(cloud.model, "GET /a.png" + noBody).endsWith("file"));
    }

    void bodiesHaveAnEnd()
    {
        Cloud cloud;
        // The first length is 50 MiB plus one byte (50 * 1024 * 1024 + 1), the second is too large
        // for 64 bits. No body follows, so the header alone must bring the 413.
        for (const char *length : {"52428801", "99999999999999999999999"}) {
            const QByteArray request = QByteArray("PUT /a.png HTTP/1.1\r\ncontent-length: ") + length + "\r\n\r\n";
            QCOMPARE(statusOf(answerTo(cloud.model, request)), 413);
        }
        QCOMPARE(answerTo(cloud.model, QByteArray(100000, 'x')), QByteArray());
    }

    void idleConnectionsKeepNobodyOut()
    {
        Cloud cloud;
        const QByteArray get = "GET " + photoPage(cloud.model).toUtf8() + " HTTP/1.1\r\n\r\n";
        std::vector<std::unique_ptr<QTcpSocket>> idle;
        const auto connectFrom = [&](const QString &address, int count) {
            for (int i = 0; i < count; ++i) {
                idle.push_back(std::make_unique<QTcpSocket>());
                idle.back()->bind(QHostAddress(address));
                idle.back()->connectToHost(QHostAddress("127.0.0.2"), cloud.model.serverPort());
            }
        };
        const auto openCount = [&idle] {
            return std::count_if(idle.cbegin(), idle.cend(), [](const std::unique_ptr<QTcpSocket> &each) {
                return each->state() == QAbstractSocket::ConnectedState;
            });
        };
        // Of 20 connections from one address 4 stay open. The loop below tries 15 more addresses
        // with 4 each, 60 in all, and the total stops at 32. New requests still get their answer
        // at both points.
        connectFrom("127.0.0.4", 20);
        QTRY_COMPARE(openCount(), 4);
        QCOMPARE(statusOf(answerTo(cloud.model, get, false)), 200);
        for (int host = 5; host < 20; ++host)
            connectFrom(QString("127.0.0.%1").arg(host), 4);
        QTRY_COMPARE(openCount(), 32);
        for (const bool fromHere : {true, false})
            QCOMPARE(statusOf(answerTo(cloud.model, get, fromHere)), 200);

        idle.clear();
        cloud.model.silenceMsec = 100;
        connectFrom("127.0.0.20", 1);
        const QSignalSpy ended(idle.back().get(), &QTcpSocket::disconnected);
        QTimer drip;
        // A byte every 10 ms keeps the line from being silent for 100 ms, yet the connection has
        // to end: bytes that trickle in do not extend its time.
        connect(&drip, &QTimer::timeout, idle.back().get(), [socket = idle.back().get()] { socket->write("x"); });
        drip.start(10);
        QTRY_COMPARE(ended.size(), 1);
    }

    void photosReachTheBoardThatAsked()
    {
        Cloud cloud;
        const QSignalSpy pages(&cloud.model, &CloudModel::photoPageMade);
        const QString page = photoPage(cloud.model);
        QCOMPARE(pages.size(), 1);
        QCOMPARE(pages.first().first().toString(),
                 QString("http://127.0.0.2:%1%2").arg(cloud.model.serverPort()).arg(page));

        CommandUploadPhoto command;
        QSignalSpy photos(&command, &CommandUploadPhoto::response);
        const QByteArray post = "POST " + page.toUtf8() + " HTTP/1.1\r\nContent-Length: 5\r\n\r\n[\"x\"]";
        QCOMPARE(statusOf(answerTo(cloud.model, post, false)), 200);
        QTRY_COMPARE(photos.size(), 1);
        QCOMPARE(command.getTag(), 1u);
        QCOMPARE(command.getPhotoData(), QByteArray("[\"x\"]"));
        // The ids from photoPage() return under other names: clientCourseId 12 as CourseID,
        // clientClassId 13 as CID and imageIndex 14 as TimeStamp.
        const QJsonObject expected{{"SID", "11"}, {"CourseID", "12"}, {"CID", "13"}, {"TimeStamp", "14"}};
        QCOMPARE(QJsonDocument::fromJson(command.getAppendix()).object(), expected);
        // The board takes one for each code.
        QCOMPARE(statusOf(answerTo(cloud.model, post, false)), 404);
    }

    void photoPagesGoWithTheirCode()
    {
        Cloud cloud;
        const auto status = [&cloud](const QByteArray &method, const QString &page) {
            return statusOf(answerTo(cloud.model, method + ' ' + page.toUtf8() + " HTTP/1.1\r\n\r\n", false));
        };
        const QString opened = photoPage(cloud.model);
        const QString unseen = photoPage(cloud.model);
        QCOMPARE(status("GET", opened), 200);
        // A GET is what keeps a page here: the unopened one goes, while the other stays until
        // forgetPhotoPages() drops it too.
        cloud.model.forgetUnopenedPages();
        QCOMPARE(status("GET", unseen), 404);
        QCOMPARE(status("GET", opened), 200);
        cloud.model.forgetPhotoPages();
        QCOMPARE(status("POST", opened), 404);
    }

    void photosAreSmallAndComeOneByOne()
    {
        Cloud cloud;
        const QByteArray post = "POST " + photoPage(cloud.model).toUtf8() + " HTTP/1.1\r\nContent-Length: ";
        // 16000000 bytes are refused by the header alone. The 15000000 below are let through and
        // then wait for a body that stops after three bytes.
        QCOMPARE(statusOf(answerTo(cloud.model, post + "16000000\r\n\r\n", false)), 413);
        QTcpSocket stalled;
        stalled.connectToHost(QHostAddress("127.0.0.2"), cloud.model.serverPort());
        stalled.write(post + "15000000\r\n\r\nabc");
        QTRY_COMPARE(stalled.bytesToWrite(), 0);
        // Gives the server time to read the first header, since bytesToWrite() at 0 says only that
        // the bytes have left this socket.
        QTest::qWait(50);
        const QSignalSpy ended(&stalled, &QTcpSocket::disconnected);
        // The half upload does not use up the one photo of the page: the complete one gets 200,
        // and the stalled connection is closed.
        QCOMPARE(statusOf(answerTo(cloud.model, post + "5\r\n\r\n[\"x\"]", false)), 200);
        QTRY_COMPARE(ended.size(), 1);
    }

    /** In a browser on the teacher's computer. */
    void pagesOfOthersCanDoNothing()
    {
        Cloud cloud;
        answerTo(cloud.model, "PUT /a.png HTTP/1.1\r\nContent-Length: 4\r\n\r\nfile");
        const QByteArray port = QByteArray::number(cloud.model.serverPort());
        const auto status = [&cloud](const QByteArray &headers) {
            return statusOf(answerTo(cloud.model, "GET /a.png HTTP/1.1\r\n" + headers + "\r\n"));
        };
        QCOMPARE(status("Host: 127.0.0.1:" + port + "\r\n"), 200);
        QCOMPARE(status("host: 127.0.0.2:" + port + "\r\nOrigin: http://127.0.0.2:" + port + "\r\n"), 200);
        // A foreign name may lead to this address, but the browser still sends that name as Host,
        // so the request can be told by it.
        QCOMPARE(status("Host: rebound.example:" + port + "\r\n"), 404);
        QCOMPARE(status("Host: 127.0.0.1:" + port + "\r\nOrigin: https://page.example\r\n"), 404);
        // Browsers send "null" as the origin of pages such as sandboxed frames, so it counts as
        // foreign.
        QCOMPARE(status("Host: 127.0.0.1:" + port + "\r\nOrigin: null\r\n"), 404);
    }

    void backgroundsAreRemoved()
    {
        QImage picture(60, 40, QImage::Format_RGB32);
        picture.fill(QColor(250, 250, 240));
        QPainter painter(&picture);
        painter.fillRect(0, 0, 60, 10, QColor(230, 240, 250)); // another shade of the wall
        painter.fillRect(20, 5, 20, 30, Qt::blue);
        painter.fillRect(25, 10, 10, 10, Qt::white); // enclosed
        painter.end();
        QBuffer file;
        picture.save(&file, "PNG");

        Cloud cloud;
        const auto remove = [&cloud](const QString &source) {
            const auto result = resultOf(ZelNetworkUtil::instance()->getPostByJsonTask(
                cloud.model.address() + "/ai/rmbg", {{"src", source}, {"cutout_quality", "normal"}, {"uuid", "1"}}));
            return result ? result->getJsonObject() : QJsonObject();
        };
        const auto keep = [&cloud](const QByteArray &path, const QByteArray &bytes) {
            answerTo(cloud.model, "PUT " + path + " HTTP/1.1\r\nContent-Length: " + QByteArray::number(bytes.size()) +
                                      "\r\n\r\n" + bytes);
        };
        keep("/a.png", file.data());
        const QJsonObject answer = remove(cloud.model.address() + "/a.png");
        QCOMPARE(answer.value("status").toString(), QString("SUCCESS"));
        const QString result = answer.value("dst").toString();
        QVERIFY(result.startsWith(cloud.model.address()));
        const QImage cut = QImage::fromData(resultOf(ZelNetworkUtil::instance()->getDownloadTask(result))->getData());
        QCOMPARE(cut.size(), picture.size());
        const auto alpha = [&cut](int x, int y) { return qAlpha(cut.pixel(x, y)); };
        // The first three points are the two shades of the wall and the pixel just left of the
        // blue box, and become see-through. The box starts at (20, 5) and stays, as does the white
        // at (30, 15): it looks like background, but the blue shuts it off from the border.
        QCOMPARE(QVector<int>({alpha(0, 0), alpha(59, 39), alpha(19, 20), alpha(20, 5), alpha(30, 15)}),
                 QVector<int>({0, 0, 0, 255, 255}));

        keep("/text.png", "no picture");
        // A missing file, a file that is no picture, an address without a path, another port, a
        // file address, a bare path and an empty text each have to come back as FAILED with a
        // message.
        for (const QString &source :
             {cloud.model.address() + "/missing.png", cloud.model.address() + "/text.png", cloud.model.address(),
              QString("http://127.0.0.1:1/a.png"), QString("file:///a.png"), QString("/a.png"), QString()}) {
            const QJsonObject failure = remove(source);
            QVERIFY2(failure.value("status") == "FAILED" && !failure.value("msg").toString().isEmpty(),
                     qPrintable(source));
        }
    }
};

QTEST_MAIN(TestCloudModel)
#include "tst_cloudmodel.moc"
