/*
 * Follows a photo from the phone to the host: ImageUploader asks the server for a page address,
 * shows it as a QR code, takes the delivered picture, lets the user turn and confirm it in a
 * dialog, and reports acceptance or rejection. One test posts over a socket, others hand the data
 * straight to CommandUploadPhoto. The uploader is a single instance shared by the tests, so init()
 * and cleanup() give it a fresh container, model and server. The dialog runs its own event loop,
 * hence actions on it are armed with whenPhotoIsShown() before the photo is delivered.
 */
#include "LinkEngine/commanduploadphoto.h"
#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/zelutils.h"
#include "ZelWidgets/zelmessagebox.h"
#include "boardtest.h"
#include "cloudmodel.h"
#include "imageuploader.h"
#include "pngbytes.h"
#include "qrcodewidget.h"
#include "uploadphotodialog.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"

#include <QAbstractButton>
#include <QApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTimer>
#include <QUrlQuery>
#include <QtTest>

#include <memory>

namespace {

// Three different numbers, so that ids mixed up with one another would not match.
constexpr int SchoolId = 11;
constexpr int CourseId = 12;
constexpr int ClassroomId = 13;

/** Runs the action once a photo is shown. The dialog has an event loop of its own. */
void whenPhotoIsShown(const std::function<void(UploadPhotoDialog *)> &action)
{
    // With an interval of 0 it fires on each turn of whichever event loop runs, also the dialog's
    // own. It goes on until a photo shows, so arm it just where one is expected.
    auto *timer = new QTimer(qApp);
    QObject::connect(timer, &QTimer::timeout, timer, [timer, action] {
        auto *dialog = qobject_cast<UploadPhotoDialog *>(QApplication::activeModalWidget());
        if (!dialog)
            return;
        // Stopped before the action, which may itself process events and would otherwise be
        // started again. The timer is deleted later because this lambda belongs to its connection
        // and is still running.
        timer->stop();
        timer->deleteLater();
        action(dialog);
    });
    timer->start(0);
}

void click(QWidget *window, const char *button)
{
    // The name is the object name of a button inside the window; it has to exist, as the result is
    // used at once.
    window->findChild<QAbstractButton *>(button)->click();
}

template <typename Window>
QList<Window *> shown()
{
    // A window handed to deleteLater() can still be visible. Deleting it now keeps it out of the
    // list.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QList<Window *> windows;
    for (QWidget *each : QApplication::topLevelWidgets()) {
        // The cast picks the kind of window; shown<QWidget>() therefore lists whatever is visible
        // at top level, the container included.
        auto *window = qobject_cast<Window *>(each);
        if (window && window->isVisible())
            windows.append(window);
    }
    return windows;
}

QString dataUri(const QByteArray &picture, const char *start = "data:image/png;base64,")
{
    return start + QString::fromLatin1(picture.toBase64());
}

QByteArray photos(const QStringList &uris)
{
    return QJsonDocument(QJsonArray::fromStringList(uris)).toJson();
}

} // namespace

/** Photos from the phone: the code, the windows, and what reaches the host. */
class TestImageUploader : public QObject
{
    Q_OBJECT

private slots:
    void init()
    {
        // The order matters: the server needs the folder, the engine needs the server's address,
        // and the spies follow openContainer() so that they start empty.
        m_folder = std::make_unique<QTemporaryDir>();
        m_cloud = std::make_unique<CloudModel>(m_folder->path());
        m_cloud->onRequest = [this](const WebServer::Request &request, WebServer::Reply &) {
            // Keeps the index sent with the latest request. appendix() returns it as TimeStamp,
            // which ties a photo to that request. A test that sets its own onRequest stops this
            // record.
            m_timeStamp = QUrlQuery(request.body).queryItemValue("imageIndex");
        };
        auto *engine = ZelEngine::CoreEngine::instance();
        engine->setWebServerBase(m_cloud->address());
        engine->setAccountName("Ada");
        m_classroom = std::make_unique<Model>();
        m_classroom->setSchoolId(SchoolId);
        m_classroom->setCourseId(CourseId);
        m_classroom->setClassroomId(ClassroomId);
        openContainer();
        m_accepted = std::make_unique<QSignalSpy>(m_uploader, &ImageUploader::acceptUploadImage);
        m_rejected = std::make_unique<QSignalSpy>(m_uploader, &ImageUploader::rejectUploadImage);
        m_codes = std::make_unique<QSignalSpy>(m_uploader, &ImageUploader::loadQrCodeSignal);
    }

    void cleanup()
    {
        // The uploader outlives the test, so it has to let go of the container before that is
        // destroyed. The rest goes in the reverse order of init().
        m_uploader->cleanContainer();
        m_container.reset();
        m_classroom.reset();
        m_cloud.reset();
    }

    void photoGoesAllTheWay()
    {
        QString page;
        connect(m_cloud.get(), &CloudModel::photoPageMade, this, [&page](const QString &address) { page = address; });
        m_uploader->uploadByQRCode("bb");
        // The window is there at once, before the server has answered with a code.
        QCOMPARE(shown<QrcodeWidget>().size(), 1);
        QVERIFY(m_codes->wait());
        QImage expected;
        // The same address is encoded again and compared pixel by pixel. QImage calls two images
        // equal only if their formats match too, hence the conversion.
        expected.loadFromData(ZelUtils::genQrCode(page, 1, Qt::black, "#FFFFFF"));
        QCOMPARE(m_codes->first().first().value<QPixmap>().toImage(), expected.convertToFormat(QImage::Format_RGB32));

        whenPhotoIsShown([](UploadPhotoDialog *dialog) {
            QVERIFY(shown<QrcodeWidget>().isEmpty());
            QCOMPARE(dialog->pixmap().size(), QSize(100, 60));
            // Five quarter turns are one full circle and one more, so 100 x 60 becomes 60 x 100.
            // Six turns back leave 5 - 6 = -1, again a quarter turn and the same size, but the
            // other way round.
            for (int turn = 0; turn < 5; ++turn)
                click(dialog, "rightRotateButton");
            QCOMPARE(dialog->pixmap().size(), QSize(60, 100));
            QVERIFY(!dialog->pixmap().hasAlphaChannel());
            for (int turn = 0; turn < 6; ++turn)
                click(dialog, "leftRotateButton");
            QCOMPARE(dialog->pixmap().size(), QSize(60, 100));
            click(dialog, "okButton");
        });
        // QTcpSocket keeps what is written while it is still connecting, so the request can follow
        // at once. It is sent when QTRY_COMPARE runs the event loop.
        QTcpSocket phone;
        phone.connectToHost(m_cloud->serverAddress(), m_cloud->serverPort());
        const QByteArray body = photos({dataUri(pngBytes({100, 60}))});
        phone.write("POST " + QUrl(page).path().toUtf8() +
                    " HTTP/1.1\r\nContent-Length: " + QByteArray::number(body.size()) + "\r\n\r\n" + body);
        QTRY_COMPARE(m_accepted->size(), 1);
        QCOMPARE(m_uploader->whiteboardName(), QString("bb"));
        const QImage photo = m_uploader->pixmap()->toImage();
        // The size is that of the turned photo, so the name is painted over the picture and adds
        // no height.
        QCOMPARE(photo.size(), QSize(60, 100));
        QCOMPARE(photo.pixelColor(30, 50), QColor(Qt::red));
        // Compares the lowest 20 rows with the top 20. In a picture of one colour they would be
        // equal; the name makes them differ.
        QVERIFY(photo.copy(0, 80, 60, 20) != photo.copy(0, 0, 60, 20)); // the name
        QVERIFY(m_rejected->isEmpty());
    }

    void onlyPhotosOfTheRequestAreShown_data()
    {
        QTest::addColumn<int>("tag");
        // An empty key leaves the appendix right. Otherwise this one entry is replaced, so that a
        // row tests a single mismatch.
        QTest::addColumn<QString>("changedKey");
        QTest::addColumn<QVariant>("changedValue");
        QTest::addColumn<QByteArray>("list");
        QTest::addColumn<QString>("result"); // photo, retry or nothing

        const QString good = dataUri(pngBytes({50, 40}));
        const QString broken = dataUri("no picture");
        const QByteArray one = photos({good});
        QTest::newRow("right") << 1 << "" << QVariant() << one << "photo";
        QTest::newRow("another tag") << 2 << "" << QVariant() << one << "nothing";
        QTest::newRow("another school") << 1 << "SID" << QVariant("9") << one << "nothing";
        QTest::newRow("another course") << 1 << "CourseID" << QVariant("9") << one << "nothing";
        QTest::newRow("another classroom") << 1 << "CID" << QVariant("9") << one << "nothing";
        // The value is the right one, 13, but a JSON number where the appendix holds text; it does
        // not count as a match.
        QTest::newRow("number for text") << 1 << "CID" << QVariant(ClassroomId) << one << "nothing";
        QTest::newRow("earlier request") << 1 << "TimeStamp" << QVariant("1") << one << "nothing";

        // The entry that is no data URI is passed over and the next one taken. The size of 50 x 40
        // tells it from the 70 x 70 picture behind it.
        QTest::newRow("first one") << 1 << "" << QVariant() << photos({"text", good, dataUri(pngBytes({70, 70}))})
                                   << "photo";
        QTest::newRow("no list") << 1 << "" << QVariant() << QByteArray("{\"a\": 1}") << "retry";
        QTest::newRow("no JSON") << 1 << "" << QVariant() << QByteArray("photo") << "retry";
        // A list of many that take long to fail would keep the board busy for minutes.
        QTest::newRow("broken first") << 1 << "" << QVariant() << photos({broken, good}) << "retry";
        // The bytes are a valid PNG; the declared type alone has to turn it down.
        QTest::newRow("no picture type") << 1 << "" << QVariant()
                                         << photos({dataUri(pngBytes({50, 40}), "data:text/html;base64,")}) << "retry";
        // Again a valid PNG, but a long parameter pushes the base64 marker far behind the start of
        // the URI.
        QTest::newRow("late marker")
            << 1 << "" << QVariant()
            << photos({dataUri(pngBytes({50, 40}), "data:image/png;name=a-long-name-for-a-small-photo.png;base64,")})
            << "retry";
        QTest::newRow("SVG") << 1 << "" << QVariant()
                             << photos({dataUri("<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"9\" height=\"9\"/>",
                                                "data:image/svg+xml;base64,")})
                             << "retry";
    }

    void onlyPhotosOfTheRequestAreShown()
    {
        QFETCH(int, tag);
        QFETCH(QString, changedKey);
        QFETCH(QVariant, changedValue);
        QFETCH(QByteArray, list);
        QFETCH(QString, result);
        // Comes before appendix(), because the request made here sets the time stamp that goes
        // into it.
        showCode();
        QJsonObject appendix = this->appendix();
        if (!changedKey.isEmpty())
            appendix[changedKey] = QJsonValue::fromVariant(changedValue);

        QSize size;
        // Armed for rows with a photo only; in the others the timer would go on waiting and reject
        // the dialog of the second delivery below.
        if (result == "photo")
            whenPhotoIsShown([&size](UploadPhotoDialog *dialog) {
                size = dialog->pixmap().size();
                dialog->reject();
            });
        CommandUploadPhoto::deliver(quint32(tag), QJsonDocument(appendix).toJson(), list);
        QTRY_COMPARE(m_rejected->size(), result == "photo" ? 1 : 0);
        // Without a dialog the size stays the invalid QSize(), so a photo shown by mistake is
        // noticed.
        QCOMPARE(size, result == "photo" ? QSize(50, 40) : QSize());
        QTRY_COMPARE(shown<ZelMessageBox>().size(), result == "retry" ? 1 : 0);
        QVERIFY(shown<QrcodeWidget>().isEmpty());
        if (result == "photo")
            return;
        // The right one may still come, and then no box remains.
        whenPhotoIsShown([](UploadPhotoDialog *dialog) {
            QVERIFY(shown<ZelMessageBox>().isEmpty());
            click(dialog, "okButton");
        });
        deliver(photos({dataUri(pngBytes({50, 40}))}));
        QTRY_COMPARE(m_accepted->size(), 1);
    }

    void everyFlowCanEndAtAnyTime_data()
    {
        QTest::addColumn<QString>("status");
        QTest::addColumn<QString>("end");
        // Six states by four ends make 24 rows. Closing the code window is added for "loading"
        // alone.
        for (const char *status : {"loading", "code", "refused", "reading", "photo", "no photo"}) {
            for (const char *end : {"cancel", "new request", "container dies", "container changes"})
                QTest::addRow("%s, %s", status, end) << status << end;
        }
        QTest::newRow("loading, window closed") << "loading"
                                                << "window closed";
    }

    void everyFlowCanEndAtAnyTime()
    {
        QFETCH(QString, status);
        QFETCH(QString, end);
        // Holds the end by value and is copied into the photo handler. Codes seen so far are
        // dropped, so that later counts start from this moment.
        const auto finish = [this, end] {
            m_codes->clear();
            if (end == "cancel")
                m_uploader->cancelUploadByQRCode();
            else if (end == "container dies")
                m_container.reset();
            else if (end == "container changes")
                m_uploader->cleanContainer();
            else if (end == "window closed")
                click(shown<QrcodeWidget>().first(), "btnClose");
            else
                m_uploader->uploadByQRCode("bb");
        };
        if (status == "loading") {
            // Holds the answer back, so that the flow ends while the code is still on its way.
            m_cloud->setHeld(true);
            m_uploader->uploadByQRCode("bb");
            finish();
        } else if (status == "refused") {
            m_cloud->onRequest = [](const WebServer::Request &, WebServer::Reply &reply) { reply.status = 500; };
            m_uploader->uploadByQRCode("bb");
            QTRY_COMPARE(shown<ZelMessageBox>().size(), 1);
            // The requests that follow must get the server's normal answer again, or no code could
            // come at the end.
            m_cloud->onRequest = nullptr;
            finish();
        } else {
            showCode();
            bool isShown = false;
            // Here the flow is ended from inside the dialog's event loop, while the dialog is
            // still open.
            if (status == "photo")
                whenPhotoIsShown([finish, &isShown](UploadPhotoDialog *) {
                    finish();
                    isShown = true;
                });
            // "reading" gets the same photo as "photo" but goes to finish() without waiting for
            // the dialog; "no photo" sends an empty list and waits for the box.
            if (status != "code")
                deliver(status == "no photo" ? "[]" : photos({dataUri(pngBytes({50, 40}))}));
            if (status == "photo")
                QTRY_VERIFY(isShown);
            if (status == "no photo")
                QTRY_COMPARE(shown<ZelMessageBox>().size(), 1);
            if (status != "photo")
                finish();
        }
        QVERIFY(shown<UploadPhotoDialog>().isEmpty());
        QVERIFY(shown<ZelMessageBox>().isEmpty());
        const bool goesOn = end == "new request";
        QCOMPARE(shown<QrcodeWidget>().size(), goesOn ? 1 : 0);

        // Held answers may go out now, among them the one to a request that has already ended.
        m_cloud->setHeld(false);
        // An ended flow must not block the next one: with a new container, a fresh request has to
        // bring a code. After "new request" that request is already under way.
        if (!goesOn) {
            openContainer();
            m_uploader->uploadByQRCode("bb");
        }
        QTRY_COMPARE(m_codes->size(), 1);
        QCOMPARE(shown<QrcodeWidget>().size(), 1);
        QVERIFY(m_rejected->isEmpty());
    }

    void failedCodeCanBeAskedForAgain_data()
    {
        QTest::addColumn<int>("status");
        QTest::addColumn<QByteArray>("answer");
        QTest::newRow("server fails") << 500 << QByteArray();
        QTest::newRow("no JSON") << 200 << QByteArray("<html>");
        // Builds the server's JSON answer. The "refused" row still names a page, so an address
        // alone must not be enough for a code.
        const auto reply = [](int errorNo, const QString &page) {
            const QJsonObject error{{"errno", errorNo}, {"error", "closed"}};
            const QJsonObject data{{"pageUrl", page}, {"imageIndex", errorNo == 1 ? "" : "0"}};
            return QJsonDocument({{"error_info", error}, {"data", data}}).toJson();
        };
        QTest::newRow("refused") << 200 << reply(7, "/photo");
        QTest::newRow("leads nowhere") << 200 << reply(1, "");
        // A QR code holds at most 2953 bytes, and lower-case letters need its byte mode, so 3000
        // of them cannot be encoded.
        QTest::newRow("too long for a code") << 200 << reply(1, QString(3000, 'a'));
    }

    void failedCodeCanBeAskedForAgain()
    {
        QFETCH(int, status);
        QFETCH(QByteArray, answer);
        m_cloud->onRequest = [=](const WebServer::Request &, WebServer::Reply &reply) { reply = {status, answer, ""}; };
        m_uploader->uploadByQRCode("bb");
        QTRY_COMPARE(shown<ZelMessageBox>().size(), 1);
        QVERIFY(m_codes->isEmpty());
        // Ok asks again. The server still gives the same answer, so the code window returns first
        // and a second box follows.
        shown<ZelMessageBox>().first()->button(ZelMessageBox::Ok)->click();
        QCOMPARE(shown<QrcodeWidget>().size(), 1);
        QTRY_COMPARE(shown<ZelMessageBox>().size(), 1);
        QVERIFY(m_rejected->isEmpty());
        // Giving up is what rejects the upload; the failures before it did not. Of the windows
        // just the container may remain.
        shown<ZelMessageBox>().first()->button(ZelMessageBox::Cancel)->click();
        QCOMPARE(m_rejected->size(), 1);
        QVERIFY(shown<QWidget>() == QList<QWidget *>{m_container.get()});
    }

    void anotherBoardTakesOver()
    {
        const QSignalSpy changes(m_uploader, &ImageUploader::whiteboardChanged);
        showCode();
        m_uploader->uploadByQRCode("bb");
        QVERIFY(m_rejected->isEmpty() && changes.isEmpty());
        QString declined;
        // Reads the name while the signal is being sent: it still has to be the board that is
        // turned down, not the one taking over.
        const auto connection = connect(m_uploader, &ImageUploader::rejectUploadImage, this,
                                        [&] { declined = m_uploader->whiteboardName(); });
        m_uploader->uploadByQRCode("other");
        // Ends the connection before the next request, so that the name noted for the first change
        // is kept.
        disconnect(connection);
        QCOMPARE(declined, QString("bb"));
        QCOMPARE(m_rejected->size(), 1);
        m_uploader->uploadByQRCode("third");
        QCOMPARE(m_rejected->size(), 1);
        QCOMPARE(changes.size(), 2);
        // The signal carries the old name first and the new one second.
        QCOMPARE(changes.last(), QVariantList({"other", "third"}));
    }

    void photoWaitsForTheEndOfTheLine()
    {
        const ShownBoard board;
        const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
        board->setBoardToolNew(&pen);
        // The request is open before the pen goes down, so the photo arrives in the middle of a
        // line.
        showCode();
        board.press({100, 100});
        board.move({200, 100});
        bool isShown = false;
        whenPhotoIsShown([&isShown](UploadPhotoDialog *dialog) {
            isShown = true;
            dialog->reject();
        });
        deliver(photos({dataUri(pngBytes({50, 40}))}));
        // Ten moves with 10 ms each run the event loop for about 100 ms, enough turns for a photo
        // that does not wait to show up.
        for (int x = 210; x <= 300; x += 10) {
            board.move({x, 100});
            QTest::qWait(10);
        }
        QVERIFY(!isShown);
        board.release({300, 100});
        QTRY_VERIFY(isShown);
        const QList<QGraphicsItem *> items = board->getScene()->getAllItems();
        QCOMPARE(items.size(), 1);
        // From x = 100 to 300 the line is 200 wide. Had the delivery cut it off at x = 200, about
        // 100 would be left.
        QVERIFY(items.first()->sceneBoundingRect().width() > 190);
    }

private:
    void openContainer()
    {
        // A container still held from before is destroyed by this assignment, before the uploader
        // is given the new one.
        m_container = std::make_unique<QWidget>();
        m_container->resize(600, 400);
        m_container->show();
        m_uploader->initContainer(m_container.get());
    }

    void showCode()
    {
        m_uploader->uploadByQRCode("bb");
        // wait() needs a signal sent after it starts, so it relies on the code arriving through
        // the event loop.
        QVERIFY(m_codes->wait());
    }

    QJsonObject appendix() const
    {
        // The ids are written as text, the form the "number for text" row shows to be required.
        return {{"SID", QString::number(SchoolId)},
                {"CourseID", QString::number(CourseId)},
                {"CID", QString::number(ClassroomId)},
                {"TimeStamp", m_timeStamp}};
    }

    void deliver(const QByteArray &photos) const
    {
        // Uses tag 1, the one accepted in the table above, and the appendix of the latest recorded
        // request.
        CommandUploadPhoto::deliver(1, QJsonDocument(appendix()).toJson(), photos);
    }

    // Shared by the tests and not owned here, so what one test leaves in it would reach the next.
    ImageUploader *m_uploader = ImageUploader::instance();
    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<CloudModel> m_cloud;
    std::unique_ptr<Model> m_classroom;
    QString m_timeStamp;
    std::unique_ptr<QWidget> m_container;
    std::unique_ptr<QSignalSpy> m_accepted;
    std::unique_ptr<QSignalSpy> m_rejected;
    std::unique_ptr<QSignalSpy> m_codes;
};

QTEST_MAIN(TestImageUploader)
#include "tst_imageuploader.moc"
