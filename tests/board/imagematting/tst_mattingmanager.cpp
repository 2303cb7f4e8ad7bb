#include "ZelCoreEngine/coreengine.h"
#include "boardtest.h"
#include "imagehandler.h"
#include "imagematting/mattingmanager.h"
#include "multioperate/multioperate.h"
#include "multioperate/zelscenecontrol.h"
#include "webserver.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"

#include <QBuffer>
#include <QGraphicsProxyWidget>
#include <QJsonDocument>
#include <QJsonObject>

/** Pictures lose their background while everybody goes on working. */
class MattingManagerTest : public QObject
{
    Q_OBJECT

    /** Too large for a draw record. */
    static QPixmap photo()
    {
        QImage image(800, 600, QImage::Format_RGB32);
        for (int y = 0; y < image.height(); ++y) {
            for (int x = 0; x < image.width(); ++x)
                image.setPixel(x, y, qRgb(x * y % 251, x / 4, y / 4));
        }
        return QPixmap::fromImage(image);
    }

    static ZelXPixmap *insert(const TestBoard &board, QPixmap pixmap)
    {
        ZelXPixmap *item = nullptr;
        board.scene()->getImageHandler()->insertPixmap(pixmap, item, 0, QString(), true);
        return item;
    }

    /** Has one result for whatever it is asked. */
    struct Cloud : WebServer
    {
        Cloud()
        {
            ZelEngine::CoreEngine::instance()->setWebApiBase(address());
            QImage result(800, 600, QImage::Format_ARGB32);
            result.fill(QColor(255, 0, 0, 100));
            QBuffer buffer(&files["/result.png"]);
            result.save(&buffer, "PNG");
            onRequest = [this](const Request &request, Reply &reply) {
                if (request.path == "/ai/rmbg") {
                    asked = QJsonDocument::fromJson(request.body).object();
                    reply = {200, QJsonDocument(answer).toJson(), ""};
                }
            };
            answer = {{"status", "SUCCESS"}, {"dst", address() + "/result.png"}};
        }
        ~Cloud() override { ZelEngine::CoreEngine::instance()->setWebApiBase(QString()); }

        QJsonObject answer;
        QJsonObject asked;
    };

    struct Class
    {
        TestBoard a{1, 7}, b{2, 8};
        TestChannel channel;
        Class()
        {
            channel.join(a);
            channel.join(b);
        }
    };

    static MattingManager *matting(const TestBoard &board) { return board.view()->getSceneCtl()->getMattingManager(); }

    static QList<ZelXPixmap *> pictures(const TestBoard &board)
    {
        QList<ZelXPixmap *> found;
        for (ZelXShape *shape : board.scene()->getAllShapes())
            found.append(dynamic_cast<ZelXPixmap *>(shape));
        return found;
    }

    /** Whether the board shows one picture and this is the one that came from the server. */
    static bool isCutOut(const TestBoard &board)
    {
        const QList<ZelXPixmap *> shown = pictures(board);
        return shown.size() == 1 && shown.first()->pixmap().hasAlphaChannel() && shown.first()->pixmap().width() == 800;
    }

private slots:
    void everyBoardHasTheResult()
    {
        Cloud cloud;
        Class boards;
        const auto all = [&](bool isResult) {
            boards.channel.deliverAll();
            return isCutOut(boards.a) == isResult && isCutOut(boards.b) == isResult;
        };
        ZelXPixmap *item = insert(boards.a, photo());
        ZelSceneControl *control = boards.a.view()->getSceneCtl();
        control->getOperate()->rotateShapes({item}, 30);
        control->getOperate()->setShapesLockSize({item}, true);
        const QRectF place = item->getSceneRect();
        control->onClickMatting();
        QTRY_VERIFY(all(true));
        QCOMPARE(boards.a.content(), boards.b.content());
        QCOMPARE(pictures(boards.a).first()->getSceneRect(), place);
        QVERIFY(pictures(boards.b).first()->isLockSize());
        QVERIFY(control->isSelected(pictures(boards.a).first()));

        for (const TestBoard *board : {&boards.a, &boards.b}) {
            board->scene()->undo();
            QTRY_VERIFY(all(false));
            QCOMPARE(pictures(boards.a).size(), 1);
            QCOMPARE(boards.a.content(), boards.b.content());
            board->scene()->redo();
            QTRY_VERIFY(all(true));
            QCOMPARE(boards.a.content(), boards.b.content());
        }

        TestBoard late(3, 9);
        boards.channel.join(late);
        QTRY_VERIFY(isCutOut(late));
        QCOMPARE(late.content(), boards.a.content());

        QByteArray document;
        boards.b.scene()->getDataMgr()->getPainterContent(document);
        TestBoard opened(4, 9);
        opened.scene()->setIsOnline(false);
        QVERIFY(opened.scene()->getDataMgr()->load(document));
        QVERIFY(isCutOut(opened));
    }
};

QTEST_MAIN(MattingManagerTest)
#include "tst_mattingmanager.moc"
