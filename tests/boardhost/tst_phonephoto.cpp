/*
 * Plays both sides of a photo upload: it clicks the phone button in a board window, then posts a
 * picture to the page that CloudModel made for it, as a phone would. Two windows are open at a
 * time to show which of them gets the code and the photo. The last test takes the server address
 * away from the shared CoreEngine, so it has to stay behind those that need the cloud.
 */
#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "boardwindow.h"
#include "cloudmodel.h"
#include "imageuploader.h"
#include "multioperate/zelscenecontrol.h"
#include "pngbytes.h"
#include "qrcodewidget.h"
#include "uploadphotodialog.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"

#include <QTemporaryDir>
#include <QTimer>
#include <QToolButton>
#include <QtTest>

/** The button for photos from the phone, in two windows that share one uploader. */
class TestPhonePhoto : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { ZelEngine::CoreEngine::instance()->setWebServerBase(m_cloud.address()); }

    void photoLandsOnTheBoardThatAsked()
    {
        BoardWindow first(place("bb", 1));
        BoardWindow second(place("other", 2));
        for (BoardWindow *window : {&first, &second})
            window->show();
        const QSignalSpy codes(ImageUploader::instance(), &ImageUploader::loadQrCodeSignal);
        askFor(first);
        QVERIFY(codeOf(first));
        QTRY_COMPARE(codes.size(), 1); // otherwise the page of this one may be made after the other
        askFor(second);
        // Asking in the second window takes the code away from the first.
        QVERIFY(!codeOf(first) && codeOf(second));
        QTRY_COMPARE(codes.size(), 2);

        QTimer accept;
        // Fires whenever the event loop is idle, so the dialog is accepted from within its own
        // modal loop once the photo has brought it up.
        connect(&accept, &QTimer::timeout, this, [] {
            if (auto *dialog = qobject_cast<UploadPhotoDialog *>(QApplication::activeModalWidget()))
                dialog->accept();
        });
        accept.start(0);
        QTcpSocket phone;
        phone.connectToHost(m_cloud.serverAddress(), m_cloud.serverPort());
        const QByteArray body = "[\"data:image/png;base64," + pngBytes({100, 60}).toBase64() + "\"]";
        // m_page holds the page made last, which is the one for the second window, so the photo
        // has to arrive there and leave the first board empty.
        phone.write("POST " + m_page + " HTTP/1.1\r\nContent-Length: " + QByteArray::number(body.size()) + "\r\n\r\n" +
                    body);
        QTRY_COMPARE(shapes(second).size(), 1);
        QCOMPARE(static_cast<ZelPainter *>(second.board())->getSceneCtl()->getSelectedAllData(), shapes(second));
        QVERIFY(shapes(first).isEmpty());
    }

    void codeLeavesWithItsWindow()
    {
        BoardWindow first(place("bb", 1));
        BoardWindow second(place("other", 2));
        for (BoardWindow *window : {&first, &second})
            window->show();
        askFor(first);
        second.close();
        QVERIFY(codeOf(first));
        first.close();
        QVERIFY(!codeOf(first));
    }

    void thereIsNoButtonWithoutCloudOrForHomework()
    {
        BoardPlace homework = place("homework", 1);
        homework.homework = true;
        QVERIFY(!BoardWindow(homework).findChild<QToolButton *>("phone"));
        ZelEngine::CoreEngine::instance()->setWebServerBase(QString());
        QVERIFY(!BoardWindow(place("bb", 1)).findChild<QToolButton *>("phone"));
    }

private:
    static BoardPlace place(const QString &name, unsigned char deviceCode)
    {
        BoardPlace place;
        place.name = name;
        place.deviceCode = deviceCode;
        return place;
    }

    void askFor(BoardWindow &window)
    {
        // Keeps just the path of the address, because the test opens the socket to the server
        // itself.
        connect(&m_cloud, &CloudModel::photoPageMade, this,
                [this](const QString &address) { m_page = QUrl(address).path().toUtf8(); });
        window.findChild<QToolButton *>("phone")->click();
    }

    static QWidget *codeOf(const BoardWindow &window)
    {
        // A widget given to deleteLater is still found by findChild until its deletion has run, so
        // pending deletions are carried out first.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        return window.findChild<QrcodeWidget *>();
    }

    static QList<ZelXShape *> shapes(const BoardWindow &window)
    {
        return static_cast<ZelPainter *>(window.board())->getScene()->getAllShapes();
    }

    Model m_classroom;
    QTemporaryDir m_folder;
    // Members are built in the order they are declared, so the folder has to stand above the cloud
    // that takes its path.
    CloudModel m_cloud{m_folder.path()};
    QByteArray m_page;
};

QTEST_MAIN(TestPhonePhoto)
#include "tst_phonephoto.moc"
