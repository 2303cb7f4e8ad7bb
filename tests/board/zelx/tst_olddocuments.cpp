/*
 * Writes drawings in several document versions, opens them on a board that is offline, and
 * compares how the items look as text. opened() is the usual path: it loads a document into a
 * fresh PaperBoard, lists the items with looks(), and adds an entry if something was left out. The
 * same drawing written as version 50 often serves as the expected result. Other tests cut or
 * overwrite documents, or check which pages the board gets; those that reuse one board have to
 * empty it between documents.
 */
#include "boardtest.h"
#include "olddocuments.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxtext.h"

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
            // Sorted from the lowest up, so that lists of different boards can be compared entry
            // by entry.
            std::sort(shapes.begin(), shapes.end(), ZelXShape::isBelow);
            QStringList looks;
            for (ZelXShape *shape : qAsConst(shapes)) {
                const QRectF rect = shape->getSceneRect();
                const auto *text = dynamic_cast<ZelXText *>(shape);
                const auto *picture = dynamic_cast<ZelXPixmap *>(shape);
                const QSize pixels = picture ? picture->pixmap().size() : QSize();
                // Positions and sizes are rounded to one decimal, so tiny differences between the
                // number formats of the versions do not count.
                looks << QString("type %1 at %2,%3 %4x%5 turned %6 pen %7 %8 locks %9")
                             .arg(shape->getType())
                             .arg(rect.x(), 0, 'f', 1)
                             .arg(rect.y(), 0, 'f', 1)
                             .arg(rect.width(), 0, 'f', 1)
                             .arg(rect.height(), 0, 'f', 1)
                             .arg(shape->getRotation())
                             .arg(shape->getPenWidth())
                             .arg(shape->getLineColor().name(QColor::HexArgb))
                             .arg(shape->getFlags());
                // Added after the arg() chain, because a percent sign with a number in the text
                // would be taken for a placeholder.
                if (text)
                    looks.last() += ' ' + text->toPlainText();
                if (picture)
                    looks.last() += QString(" pixels %1x%2").arg(pixels.width()).arg(pixels.height());
            }
            return looks;
        }
    };

    static QStringList opened(QByteArray document)
    {
        // A board of its own for each document, so nothing from an earlier one can appear in the
        // list. The entry for a failed load tells it apart from a document that opens but is
        // empty.
        PaperBoard board;
        if (!board.documents()->load(document))
            return {"not read"};
        return board.looks() + (board.documents()->hasLeftOutItems() ? QStringList("left out") : QStringList());
    }

private slots:
    // Runs before each test and replaces the whole set of rules, which also ends the silence that
    // some tests below switch on.
    void init() { QLoggingCategory::setFilterRules("zel.*.info=false"); }

    void workedOutByHand_data()
    {
        QTest::addColumn<int>("version");
        for (int version : {13, 15, 20, 30, 40})
            QTest::addRow("%d", version) << version;
    }
    void workedOutByHand()
    {
        QFETCH(int, version);
        const QByteArray document = OldDocuments::smallDocument(version);
        // Checks the writer against the bytes first, so that the other tests can rely on what it
        // writes. As hex, a difference is readable in the failure message.
        QCOMPARE(OldDocuments::write(version, OldDocuments::smallDrawing(version)).toHex(), document.toHex());
        QStringList looks{"type 4 at 160.0,1843.8 10.0x8.0 turned 0 pen 1 #00000000 locks 1 pixels 5x1",
                          "type 3 at 639.0,14749.0 29.0x49.0 turned 0 pen 30 #88556677 locks 0 \u00fc",
                          "type 0 at 317.5,3685.0 645.0x3692.5 turned 0 pen 5 #44112233 locks 0"};
        // The versions 13 and 15 give three items. Version 20 adds a fourth without its turn, and
        // later ones keep the turn. The centre stays at 480, 5531.25 while width and height change
        // places: 480 - 3689.5 / 2 = -1364.75 and 5531.25 - 322 / 2 = 5370.25, shown rounded.
        if (version == 20)
            looks << "type 1 at 319.0,3686.5 322.0x3689.5 turned 0 pen 2 #cc99aabb locks 0";
        else if (version > 20)
            looks << "type 1 at -1364.8,5370.3 3689.5x322.0 turned 90 pen 2 #cc99aabb locks 0";
        QCOMPARE(opened(document), looks);
    }

    void oneDrawingInSevenVersions()
    {
        const auto drawing = OldDocuments::drawing();
        const QStringList looks = opened(OldDocuments::write(50, drawing));
        QCOMPARE(looks.size(), drawing.size());
        for (int version : {13, 14, 15, 20, 30, 40})
            QCOMPARE(opened(OldDocuments::write(version, drawing)), looks);
        // These shapes are compared from version 20 on only, and turned items from version 30 on.
        const auto shapes = OldDocuments::shapes();
        const QStringList shapeLooks = opened(OldDocuments::write(50, shapes));
        QCOMPARE(shapeLooks.size(), shapes.size());
        for (int version : {20, 30, 40})
            QCOMPARE(opened(OldDocuments::write(version, shapes)), shapeLooks);
        auto turned = drawing + shapes;
        for (auto &item : turned)
            item.rotation = 30;
        // The turn changes the rectangles, so the expected looks have to be taken again.
        const QStringList turnedLooks = opened(OldDocuments::write(50, turned));
        for (int version : {30, 40})
            QCOMPARE(opened(OldDocuments::write(version, turned)), turnedLooks);
    }

    void cutAnywhereWhatIsWholeComes()
    {
        QLoggingCategory::setFilterRules("*=false");
        PaperBoard board;
        for (int version : {30, 40}) {
            const QByteArray whole = OldDocuments::smallDocument(version);
            const QStringList looks = opened(whole);
            // The number of items that the previous cut gave. Each further byte may complete one
            // more item at most, and no item may be lost again.
            int count = 0;
            for (int length = 0; length < whole.size(); ++length) {
                QByteArray cut = whole.left(length);
                if (!board.documents()->load(cut))
                    continue;
                const QStringList rest = board.looks();
                QVERIFY(rest.size() == count || rest.size() == count + 1);
                // An item that comes at all must look as it does in the whole document, never half
                // read.
                QVERIFY(std::all_of(rest.begin(), rest.end(),
                                    [&looks](const QString &look) { return looks.contains(look); }));
                QVERIFY(board.documents()->hasLeftOutItems());
                count = rest.size();
                // The next cut is loaded into the same board, where these items would be counted
                // again.
                board.scene()->deleteAllPermanently(false);
            }
            // Even with only the last byte missing the last item is not whole, so a document of
            // four items ends at three.
            QCOMPARE(count, looks.size() - 1);
        }
    }

    void wildNumbersDoNoHarm()
    {
        QLoggingCategory::setFilterRules("*=false");
        PaperBoard board;
        for (int version : {15, 20, 30, 40}) {
            const QByteArray whole = OldDocuments::smallDocument(version);
            // Four bytes are replaced at 8, 13, 18 and so on. The step of 5 makes the numbers
            // start at changing offsets within the fields. Nothing is compared: the test passes if
            // every load and the clearing after it return.
            for (int i = 8; i < whole.size(); i += 5) {
                for (const char *wild : {"ffffffff", "7ff00000"}) {
                    QByteArray document = whole;
                    document.replace(i, 4, QByteArray::fromHex(wild));
                    board.documents()->load(document);
                    board.scene()->deleteAllPermanently(false);
                }
            }
        }
    }

    void nothingToSee()
    {
        auto drawing = OldDocuments::drawing();
        // Taken before the drawing is changed. The text and the picture that lose their content
        // are the two lowest items, so mid(2) is what remains.
        const QStringList looks = opened(OldDocuments::write(50, drawing));
        drawing[2].text.clear();
        drawing[3].file = "no picture";
        for (int version : {13, 15, 20, 30, 40, 50}) {
            // Has to be announced again for each document, since it covers one message. The test
            // also fails if the message does not come.
            QTest::ignoreMessage(QtWarningMsg, "unsupported pixmap");
            QCOMPARE(opened(OldDocuments::write(version, drawing)), looks.mid(2) + QStringList("left out"));
        }
    }

    void unknownItem()
    {
        // Only since version 40 an item tells its length.
        const int firstType = 16;
        QByteArray document = OldDocuments::smallDocument(30);
        document[firstType + 1] = 20; // a group, which had no record yet
        PaperBoard board;
        QTest::ignoreMessage(QtWarningMsg, "unsupported wfb item,abort loading");
        QVERIFY(board.documents()->load(document));
        // Without a length the reader cannot step over the unknown item, so it stops there. It is
        // the first one, hence nothing comes, yet the load itself succeeds.
        QCOMPARE(board.looks().size(), 0);
        QVERIFY(board.documents()->hasLeftOutItems());
    }

    void pagesOfTheBoard()
    {
        const auto drawing = OldDocuments::drawing();
        PaperBoard board;
        // Gives the size of the scene after loading, or the invalid QSizeF() if the document is
        // refused.
        const auto pages = [&board](QByteArray document) {
            return board.documents()->load(document) ? board.scene()->sceneRect().size() : QSizeF();
        };
        QCOMPARE(pages(OldDocuments::write(40, drawing, {3, 1280, 720})), QSizeF(1280, 3 * 720));
        QVERIFY(board.scene()->isDataModified());
        // A page without width makes the whole document fail.
        QCOMPARE(pages(OldDocuments::write(40, drawing, {3, 0, 720})), QSizeF());
        board.scene()->deleteAllPermanently(false);
        board.scene()->setSceneName("os");
        // Under this scene name the board keeps to one page, though the document has three.
        QCOMPARE(pages(OldDocuments::write(40, drawing, {3, 1280, 720})), QSizeF(1280, 720));
        // Their items lie on the pages that the document has, and then the board gets the usual ones.
        for (int version : {20, 30}) {
            board.scene()->deleteAllPermanently(false);
            // These documents name three pages but no page size, and the board ends up with 50
            // pages of 590, a height of 29500.
            QCOMPARE(pages(OldDocuments::write(version, drawing, {3})), QSizeF(1280, 50 * 590));
            QCOMPARE(board.looks(), opened(OldDocuments::write(50, drawing)));
        }

        double width = 0;
        double height = 0;
        QByteArray document = OldDocuments::write(40, drawing, {3, 1000, 720});
        // getPainterSize() reads the size from the bytes without loading the items: three pages of
        // 720 make 2160.
        board.documents()->getPainterSize(document, width, height);
        QCOMPARE(QSizeF(width, height), QSizeF(1000, 3 * 720));
        document = OldDocuments::write(13, drawing);
        QTest::ignoreMessage(QtWarningMsg, "unsupported wbf, version error!");
        // Width and height still hold 1000 and 2160 here, so the zeros show that they are
        // overwritten for a version that is not supported.
        board.documents()->getPainterSize(document, width, height);
        QCOMPARE(QSizeF(width, height), QSizeF(0, 0));
    }
};

QTEST_MAIN(OldDocumentsTest)
#include "tst_olddocuments.moc"
