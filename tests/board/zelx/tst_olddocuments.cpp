#include "boardtest.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxtext.h"

namespace {

// The same stroke and text on three pages.

const QByteArray version30 = QByteArray::fromHex("00000004 77626600" // wbf
                                                 "001e 0003"         // version, pages
                                                 "00000002"          // items
                                                 // A stroke
                                                 "0000 00000007 00000002"                    // type, layer, locks
                                                 "0000000000000000 3ff0000000000000"         // rotation, scale
                                                 "00000010 00112233445566778899aabbccddeeff" // id
                                                 "00000003 ff302010"                         // width, colour
                                                 "00000002 00000020"                         // points, bytes
                                                 "000000000000d03f 000000000000e03f"         // 0.25, 0.5
                                                 "000000000000e03f 000000000000e83f"         // 0.5, 0.75
                                                 // A text
                                                 "0003 00000002 00000000"
                                                 "0000000000000000 3ff0000000000000"
                                                 "00000010 10112233445566778899aabbccddeeff"
                                                 "3fc0000000000000 3fd0000000000000" // 0.125, 0.25
                                                 "00000018 fe605040"                 // size, colour
                                                 "00000005 4772c3bc6e");

const QByteArray version20 = QByteArray::fromHex("00000004 77626600"
                                                 "0014 0003"
                                                 "00000002"
                                                 "0000 00000007 00000002"
                                                 "00000010 00112233445566778899aabbccddeeff"
                                                 "00000003 ff302010"
                                                 "00000002 00000020"
                                                 "000000000000d03f 000000000000e03f"
                                                 "000000000000e03f 000000000000e83f"
                                                 "0003 00000002 00000000"
                                                 "00000010 10112233445566778899aabbccddeeff"
                                                 "3fc0000000000000 3fd0000000000000"
                                                 "00000018 fe605040"
                                                 "00000005 4772c3bc6e");

const QByteArray version40 = QByteArray::fromHex("00000004 77626600"
                                                 "0028 0003"
                                                 "00000002"
                                                 "4082700000000000 4094000000000000" // page height 590, width 1280
                                                 "00000000 00"
                                                 "00000003 312e30"  // application version
                                                 "000000005fe5a000" // time
                                                 "00000000"         // no background
                                                 // A stroke
                                                 "00 0000006b 28"                    // type, length, version
                                                 "0000000000000007 0000000000000001" // id
                                                 "0000000000000007"                  // owner
                                                 "00000007 00000002"                 // layer, locks
                                                 "0000000000000000 3ff0000000000000 3ff0000000000000"
                                                 "00000003 ff302010 00" // width, colour, no dashes
                                                 "00000002"             // points
                                                 "3fd0000000000000 3fe0000000000000"
                                                 "3fe0000000000000 3fe8000000000000"
                                                 // A text
                                                 "03 00000067 28"
                                                 "0000000000000007 0000000000000002"
                                                 "0000000000000007"
                                                 "00000002 00000000"
                                                 "0000000000000000 3ff0000000000000 3ff0000000000000"
                                                 "3fc0000000000000 3fd0000000000000"
                                                 "00000018 fe605040"
                                                 "3fc0000000000000" // width
                                                 "00000005 4772c3bc6e");

} // namespace

/** Documents of the versions 13 to 40 open like today's. */
class OldDocumentsTest : public QObject
{
    Q_OBJECT

    struct PaperBoard : TestBoard
    {
        PaperBoard() { scene()->setIsOnline(false); }

        ZelXDataMgr *documents() const { return scene()->getDataMgr(); }
        /** The items as the user sees them, the lowest first. */
        QStringList looks() const
        {
            QList<ZelXShape *> shapes = scene()->getAllShapes();
            std::sort(shapes.begin(), shapes.end(), ZelXShape::isBelow);
            QStringList looks;
            for (ZelXShape *shape : qAsConst(shapes)) {
                const QPointF corner = shape->getSceneRect().topLeft();
                const auto *text = dynamic_cast<ZelXText *>(shape);
                looks << QString("type %1 at %2,%3 width %4 in %5 locks %6 %7")
                             .arg(shape->getType())
                             .arg(corner.x(), 0, 'f', 1)
                             .arg(corner.y(), 0, 'f', 1)
                             .arg(shape->getPenWidth())
                             .arg(shape->getLineColor().name(QColor::HexArgb))
                             .arg(shape->getFlags())
                             .arg(text ? text->toPlainText() : QString())
                             .trimmed();
            }
            return looks;
        }
    };

private slots:
    void init() { QLoggingCategory::setFilterRules("zel.*.info=false"); }

    void eachLayout_data()
    {
        QTest::addColumn<QByteArray>("document");
        QTest::addColumn<QStringList>("looks");
        QTest::addColumn<QSize>("board");
        const QStringList looks{"type 3 at 159.0,441.5 width 24 in #fe405060 locks 0 Gr\u00fcn",
                                "type 0 at 318.5,883.5 width 3 in #ff102030 locks 2"};
        QTest::newRow("20") << version20 << looks << QSize(1280, 50 * 590);
        QTest::newRow("30") << version30 << looks << QSize(1280, 50 * 590);
        QTest::newRow("40") << version40 << looks << QSize(1280, 3 * 590);
    }
    void eachLayout()
    {
        QFETCH(QByteArray, document);
        QFETCH(QStringList, looks);
        QFETCH(QSize, board);
        PaperBoard paper;
        QVERIFY(paper.documents()->load(document));
        QCOMPARE(paper.looks(), looks);
        QCOMPARE(paper.scene()->sceneRect(), QRectF(QPointF(), board));
        QVERIFY(paper.scene()->isDataModified());
        QVERIFY(!paper.documents()->hasLeftOutItems());
    }

    void cutAnywhereWhatIsWholeComes()
    {
        QLoggingCategory::setFilterRules("*=false");
        for (const QByteArray &whole : {version20, version30, version40}) {
            PaperBoard board;
            QByteArray document = whole;
            QVERIFY(board.documents()->load(document));
            const QStringList looks = board.looks();
            int previous = 0;
            for (int length = 16; length < whole.size(); ++length) {
                board.scene()->deleteAllPermanently(false);
                document = whole.left(length);
                if (!board.documents()->load(document)) {
                    QCOMPARE(previous, 0);
                    continue;
                }
                // The stroke comes first in the document.
                const int count = board.looks().size();
                QVERIFY(count == previous || count == previous + 1);
                QCOMPARE(board.looks(), looks.mid(2 - count));
                QVERIFY(board.documents()->hasLeftOutItems());
                previous = count;
            }
            QCOMPARE(previous, 1);
        }
    }

    void wildNumbersDoNoHarm()
    {
        QLoggingCategory::setFilterRules("*=false");
        PaperBoard board;
        for (const QByteArray &whole : {version20, version30, version40}) {
            for (int i = 8; i < whole.size(); ++i) {
                for (const char *wild : {"ffffffff", "7fffffff", "7ff00000", "00000000"}) {
                    QByteArray document = whole;
                    document.replace(i, 4, QByteArray::fromHex(wild));
                    board.documents()->load(document);
                    board.scene()->deleteAllPermanently(false);
                }
            }
        }
    }

    void unknownItem()
    {
        // Only since version 40 an item tells its length.
        const int firstType = 16;
        QByteArray document = version30;
        document[firstType + 1] = 20; // a group, which had no record yet
        PaperBoard board;
        QTest::ignoreMessage(QtWarningMsg, "unsupported wfb item,abort loading");
        QVERIFY(board.documents()->load(document));
        QCOMPARE(board.looks().size(), 0);
        QVERIFY(board.documents()->hasLeftOutItems());
    }

    void pagesOfTheBoard()
    {
        PaperBoard board;
        board.scene()->setSceneName("os");
        QByteArray document = version40;
        QVERIFY(board.documents()->load(document));
        QCOMPARE(board.scene()->sceneRect(), QRectF(0, 0, 1280, 720));
        document = version30;
        document[11] = 0; // pages
        QVERIFY(board.documents()->load(document));
        QCOMPARE(board.scene()->sceneRect(), QRectF(0, 0, 1280, 50 * 590));
        QCOMPARE(board.looks().last(), QString("type 0 at 318.5,14748.5 width 3 in #ff102030 locks 2"));

        double width = 0;
        double height = 0;
        document = version40;
        board.documents()->getPainterSize(document, width, height);
        QCOMPARE(QSizeF(width, height), QSizeF(1280, 3 * 590));
        document = version30;
        QTest::ignoreMessage(QtWarningMsg, "unsupported wbf, version error!");
        board.documents()->getPainterSize(document, width, height);
        QCOMPARE(QSizeF(width, height), QSizeF(0, 0));
    }
};

QTEST_MAIN(OldDocumentsTest)
#include "tst_olddocuments.moc"
