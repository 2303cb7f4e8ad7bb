// Copy and paste: between boards, and from other programs.

#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "boardtest.h"
#include "boxanswer.h"
#include "imagehandler.h"
#include "multioperate/zelscenecontrol.h"
#include "pngbytes.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxtext.h"

#include <QClipboard>
#include <QMessageBox>
#include <QMimeData>
#include <QTimer>

namespace {

// Copies shapes from one board and pastes them on another or the same, and checks what comes,
// where it lies and that one undo removes it. All of it runs through the application's single
// clipboard: copy() selects shapes and fills it, slotPaste() reads it, and setText() or
// setMimeData() play other programs. Whatever is put there replaces what was there before, so the
// order of these calls matters. Results are read from the scene and the selection, and looks()
// turns shapes into text lines that can be compared between boards.
struct PasteBoard : TestBoard
{
    // The name tells a paste whether it is at home. Another board object called "board" gets the
    // copies beside the place of the originals, one called "other" gets them in the middle of its
    // page.
    explicit PasteBoard(const QString &name = QStringLiteral("board"), quint8 device = 1, quint64 user = 7)
        : TestBoard(device, user)
    {
        scene()->setSceneName(name);
        scene()->setHasAuthority(true);
    }

    ZelXDataMgr *documents() const { return scene()->getDataMgr(); }
    ZelSceneControl *control() const { return view()->getSceneCtl(); }
    int mode() const { return view()->getBoardToolNew()->getPaintMode(); }
    void copy(const QList<ZelXShape *> &shapes) const
    {
        // slotCopy() takes no shapes but works on the selection, so that has to be set first.
        control()->setSelectedData(shapes, true);
        documents()->slotCopy();
    }
    QList<ZelXShape *> topItems() const
    {
        QList<ZelXShape *> items;
        // Members are skipped because their group stands for them. Selecting the groups is enough
        // to copy both.
        for (ZelXShape *shape : scene()->getAllShapes()) {
            if (!shape->isInGroup())
                items.append(shape);
        }
        return items;
    }
    /** From the lowest layer up, groups last: what lies there, and where from a corner. */
    static QStringList looks(QList<ZelXShape *> shapes, QPointF corner)
    {
        // The list is a copy, so sorting it leaves the scene's order alone. The stable partition
        // then moves groups behind the other shapes and keeps the layers within both parts.
        std::sort(shapes.begin(), shapes.end(), ZelXShape::isBelow);
        std::stable_partition(shapes.begin(), shapes.end(), [](ZelXShape *shape) { return !shape->isShapeGroup(); });
        QStringList lines;
        for (ZelXShape *shape : shapes) {
            // Subtracting the corner makes shifted boards comparable: a copy at 120 with the
            // corner at 20 is written as 100, like its original.
            const QRectF rect = shape->getSceneRect().translated(-corner);
            lines += QString("%1 at %2 %3 size %4 %5 turned %6 %7")
                         .arg(shape->getType())
                         .arg(qRound(rect.x()))
                         .arg(qRound(rect.y()))
                         .arg(qRound(rect.width()))
                         .arg(qRound(rect.height()))
                         .arg(qRound(shape->getRotation()))
                         .arg(shape->getLineColor().name());
        }
        return lines;
    }
    QRectF extent(const QList<ZelXShape *> &shapes) const
    {
        // Starts as a null rectangle, which does not count when rectangles are united. For an
        // empty list it stays null.
        QRectF rect;
        for (ZelXShape *shape : shapes)
            rect |= shape->getSceneRect();
        return rect;
    }
};

/** One of each kind, all on the first page. */
void drawEverything(PasteBoard &board)
{
    ZelXShape *stroke = board.draw({{100, 100}, {180, 130}, {260, 110}});
    // Turned, so that a paste which lost the rotation would show in looks().
    stroke->setPosAndRotation(stroke->getX(), stroke->getY(), 30);
    board.draw({{300, 100}, {400, 160}}, ShapeRectangle);
    board.draw({{120, 200}, {180, 260}}, ShapeEllipse);
    board.view()->createShape(2316, 300, 300);
    board.view()->insertAudio("1-2", "https://example.org/song.mp3", "song.mp3", 3000);
    QPixmap pixmap(60, 40);
    pixmap.fill(Qt::red);
    ZelXPixmap *picture = nullptr;
    board.scene()->getImageHandler()->insertPixmap(pixmap, picture, 0, QString(), true);
    // The text comes in by way of the clipboard and overwrites it. Callers must therefore copy
    // after this function, not before. It is the seventh top item, after stroke, rectangle,
    // ellipse, group, sound and picture.
    QGuiApplication::clipboard()->setText(QString::fromUtf8("Gr\u00fc\u00dfe"));
    board.documents()->slotPaste();
}

// The caller passes the result to setMimeData(), which takes ownership of it.
QMimeData *clipboardWith(const QMap<QString, QByteArray> &formats)
{
    auto *data = new QMimeData;
    for (auto format = formats.begin(); format != formats.end(); ++format)
        data->setData(format.key(), format.value());
    return data;
}

/** Of a program that hangs. The user waits seconds for each of these questions. */
class UnansweredData : public QMimeData
{
public:
    QStringList formats() const override
    {
        // The count is mutable because Qt asks for the formats through a const method.
        ++questions;
        return {};
    }
    mutable int questions = 0;
};

using Formats = QMap<QString, QByteArray>;

} // namespace

// The alias is needed here: the comma in QMap<QString, QByteArray> would split the macro's
// argument in two.
Q_DECLARE_METATYPE(Formats)

class TestClipboard : public QObject
{
    Q_OBJECT

private slots:
    // QtTest calls this after each test function and each of its rows, so none of them finds the
    // clipboard of the one before.
    void cleanup() { QGuiApplication::clipboard()->clear(); }

    void pastesAreOneStepOnAllBoards_data()
    {
        QTest::addColumn<QString>("target");
        QTest::addColumn<int>("pages");
        QTest::addColumn<int>("pageHeight");
        QTest::addColumn<int>("shownPage");
        QTest::addColumn<QPointF>("way"); // of the copies, or null when they lie in the middle of the page
        // The last column is the expected shift. A null point means that the test works it out
        // from the middle of the visible page.
        QTest::newRow("beside the original") << "board" << 3 << 720 << 0 << QPointF(20, 20);
        QTest::newRow("another page") << "board" << 3 << 720 << 1 << QPointF();
        QTest::newRow("another board") << "other" << 3 << 720 << 0 << QPointF();
        QTest::newRow("another board with other pages") << "other" << 50 << 590 << 7 << QPointF();
        // More pages do not make it another board: the copies still lie beside the originals.
        QTest::newRow("the same after more pages came") << "board" << 5 << 720 << 0 << QPointF(20, 20);
    }
    void pastesAreOneStepOnAllBoards()
    {
        QFETCH(QString, target);
        QFETCH(int, pages);
        QFETCH(int, pageHeight);
        QFETCH(int, shownPage);
        QFETCH(QPointF, way);

        PasteBoard source;
        drawEverything(source);
        QCOMPARE(source.topItems().size(), 7);
        // Includes the members of the group, unlike topItems(), and is what the pasted shapes are
        // compared with.
        const QList<ZelXShape *> originals = source.scene()->getAllShapes();
        const QRectF copied = source.extent(originals);
        source.copy(source.topItems());

        PasteBoard mine(target, 2, 8), other(target, 3, 9);
        TestChannel channel;
        for (PasteBoard *board : {&mine, &other}) {
            // Both boards get the same pages before they join, so that they differ in nothing but
            // the paste.
            board->view()->reviseTotalPageCount(pages, 1280, pageHeight);
            board->view()->turnToPage(shownPage, false, false);
            channel.join(*board);
        }
        mine.documents()->slotPaste();
        const QList<ZelXShape *> pasted = mine.scene()->getAllShapes();
        const QRectF place = mine.extent(pasted);
        // The middle of what was copied should come to lie in the middle of the visible page.
        if (way.isNull())
            way = mine.view()->getVisibleSceneRect().center() - copied.center();
        // Subtracting the way puts the copies back onto the originals, so kind, size, rotation,
        // colour and place relative to each other are checked at once.
        QCOMPARE(PasteBoard::looks(pasted, way), PasteBoard::looks(originals, {}));
        QVERIFY((place.center() - copied.center() - way).manhattanLength() < 1);
        // The selection holds the group but not its members, hence the comparison with the top
        // items.
        QCOMPARE(mine.control()->getSelectedData().size(), source.topItems().size());
        QCOMPARE(mine.mode(), int(ZelPainterBase::ModeSelect));

        // Delivers first and then compares both the contents and the looks of the two boards.
        const auto areAlike = [&] {
            channel.deliverAll();
            return other.content() == mine.content() && PasteBoard::looks(other.scene()->getAllShapes(), {}) ==
                                                            PasteBoard::looks(mine.scene()->getAllShapes(), {});
        };
        QVERIFY(areAlike());
        // Each board in turn undoes the paste. A single undo has to empty both, whoever pasted,
        // and a single redo has to bring everything back.
        for (const PasteBoard *who : {&mine, &other}) {
            who->scene()->undo(false);
            QVERIFY(areAlike());
            QCOMPARE(mine.scene()->getShapeCountZelx(), 0);
            who->scene()->redo(false);
            QVERIFY(areAlike());
            QCOMPARE(mine.scene()->getAllShapes().size(), originals.size());
        }
    }

    void eachPasteLiesBesideTheLast()
    {
        PasteBoard board;
        ZelXShape *original = board.draw({{100, 100}, {200, 150}}, ShapeRectangle);
        const double x = original->getX();
        board.copy({original});
        // Each paste of the same copy goes 20 further than the last.
        for (int distance : {20, 40}) {
            board.documents()->slotPaste();
            QCOMPARE(qRound(board.control()->getSelectedData().first()->getX() - x), distance);
        }
        // Copying anew starts the count again, so the next paste lies 20 beside the original and
        // not 60.
        board.copy({original});
        board.documents()->slotPaste();
        QCOMPARE(qRound(board.control()->getSelectedData().first()->getX() - x), 20);
    }

    void noPasteHidesAnother_data()
    {
        QTest::addColumn<QRectF>("original"); // null for a copied text
        QTest::addColumn<QString>("target");
        QTest::newRow("in the middle") << QRectF(600, 300, 60, 40) << "board";
        QTest::newRow("lower right corner") << QRectF(1220, 680, 60, 40) << "board";
        QTest::newRow("lower left corner") << QRectF(0, 680, 60, 40) << "board";
        QTest::newRow("as wide as the page, lower edge") << QRectF(0, 680, 1270, 30) << "board";
        QTest::newRow("wide and tall") << QRectF(320, 20, 700, 660) << "board";
        QTest::newRow("below the page") << QRectF(600, 1000, 60, 40) << "board";
        QTest::newRow("another board") << QRectF(1220, 680, 60, 40) << "other";
        QTest::newRow("text") << QRectF() << "board";
    }
    void noPasteHidesAnother()
    {
        QFETCH(QRectF, original);
        QFETCH(QString, target);
        PasteBoard source;
        if (original.isNull())
            QGuiApplication::clipboard()->setText("Hello");
        else
            source.copy({source.draw({original.topLeft(), original.bottomRight()}, ShapeRectangle)});
        const PasteBoard board(target, 2, 8);
        const QRectF page = board.view()->getVisibleSceneRect();
        QList<QPoint> places;
        // Steps of 20 alone would not do for thirty pastes. On a page 1280 wide a shape from x =
        // 1220 would reach the limit of 1260 with the second one, so places have to be found
        // elsewhere on the page.
        for (int i = 0; i < 30; ++i) {
            board.documents()->slotPaste();
            const QRectF place = board.control()->getSelectedData().first()->getSceneRect();
            // Some of the copy must reach into the page less a strip of 20 at the right and lower
            // edges, so that there is enough left to see and grasp.
            QVERIFY(page.adjusted(0, 0, -20, -20).intersects(place));
            QVERIFY(place.left() > page.left() - 2); // half a line's width
            // Compares middles in whole points: a copy that lies exactly on an earlier one would
            // hide it.
            QVERIFY(!places.contains(place.center().toPoint()));
            places.append(place.center().toPoint());
        }
    }

    void longTextsStayReadable()
    {
        for (int words : {100, 400, 900}) {
            QGuiApplication::clipboard()->setText(QStringLiteral("word ").repeated(words));
            const PasteBoard board;
            const QRectF page = board.view()->getVisibleSceneRect();
            for (int i = 0; i < 20; ++i) {
                board.documents()->slotPaste();
                const QRectF place = board.control()->getSelectedData().first()->getSceneRect();
                QVERIFY(place.left() >= page.left() && place.right() <= page.right());
                // A text that leaves less than 80 of the page's height cannot be moved about as a
                // whole. It may run over the lower edge, but has to begin more than 100 above it.
                // Shorter texts must end on the page.
                const bool isAsTall = place.height() > page.height() - 80;
                QVERIFY(place.top() > page.top() - 2); // half a frame
                QVERIFY(isAsTall ? place.top() < page.bottom() - 100 : place.bottom() <= page.bottom());
            }
        }
    }

    /** Whatever the clipboard holds: what comes, and whether tool and selection change. */
    void clipboards_data()
    {
        QTest::addColumn<Formats>("formats");
        QTest::addColumn<int>("type");
        const QByteArray rich = R"({"url": "https://example.org/a.png", "from": 3})";
        // Stands for no shape at all; the test takes any negative type as that.
        const int nothing = -1;

        QTest::newRow("nothing") << Formats() << nothing;
        QTest::newRow("unknown") << Formats{{"application/pdf", "%PDF"}} << nothing;
        QTest::newRow("text") << Formats{{"text/plain", "Hello"}} << int(ShapeText);
        QTest::newRow("empty text") << Formats{{"text/plain", " \n"}} << nothing;
        QTest::newRow("text about a picture")
            << Formats{{"text/plain", "Look at this photo: cat.png"}} << int(ShapeText);
        // An address alone comes as text; it is not taken for the picture it names.
        QTest::newRow("address of a picture")
            << Formats{{"text/plain", "https://example.org/cat.png"}} << int(ShapeText);
        QTest::newRow("picture") << Formats{{"image/png", pngBytes({90, 60})}} << int(ShapePicture);
        // With both on the clipboard the picture wins, and just one item comes.
        QTest::newRow("picture and text")
            << Formats{{"image/png", pngBytes({90, 60})}, {"text/plain", "Hello"}} << int(ShapePicture);
        QTest::newRow("broken picture") << Formats{{"image/png", "no picture"}} << nothing;
        QTest::newRow("cloud picture") << Formats{{"image/png", pngBytes({90, 60})}, {"Zel_RichImage_Format", rich}}
                                       << int(ShapePicture);
        // Without an address nothing comes, even though the picture itself lies beside it in good
        // order.
        QTest::newRow("cloud picture from nowhere")
            << Formats{{"image/png", pngBytes({90, 60})}, {"Zel_RichImage_Format", R"({"from": 3})"}} << nothing;
        QTest::newRow("no items") << Formats{{"WbfData", "wbf"}, {"SceneData", "?"}} << nothing;
    }
    void clipboards()
    {
        QFETCH(Formats, formats);
        QFETCH(int, type);
        // Once with the pointer up and once in the middle of a stroke, where a paste must disturb
        // neither the tool nor the selection.
        for (bool isDrawing : {false, true}) {
            PasteBoard board;
            ZelXShape *old = board.draw({{100, 100}, {200, 150}}, ShapeRectangle);
            const BoardToolPen pen(ShapeStroke, 4, Qt::white, LineSolid);
            board.view()->setBoardToolNew(&pen);
            board.control()->setSelectedData({old}, true);
            const QPoint at(300, 300);
            const auto point = [&](PointStatus status) {
                board.view()->drawGeometry(
                    {1, at, board.view()->viewport()->mapToGlobal(at), 1.0, GesturePen, status, PriorityNone});
            };
            if (isDrawing)
                point(PointPress);
            QCOMPARE(board.view()->isPointerDown(), isDrawing);
            // Both lists are taken after the press, since that may change the selection or begin a
            // shape of its own.
            const QList<ZelXShape *> selected = board.control()->getSelectedData();
            const QList<ZelXShape *> before = board.scene()->getAllShapes();
            QGuiApplication::clipboard()->setMimeData(clipboardWith(formats));
            board.documents()->slotPaste();

            QList<ZelXShape *> come = board.scene()->getAllShapes();
            // What is left after removing the earlier shapes is what the paste brought.
            for (ZelXShape *shape : before)
                come.removeAll(shape);
            QCOMPARE(come.size(), type < 0 ? 0 : 1);
            if (type >= 0)
                QCOMPARE(come.first()->getType(), type);
            if (formats.contains("Zel_RichImage_Format") && type >= 0)
                QVERIFY(dynamic_cast<ZelXPixmap *>(come.first())->getPixmapUrl().endsWith("example.org/a.png"));
            // The tool changes to select only if something came and nobody is drawing. Otherwise
            // the pen and the old selection stay.
            const bool isSelected = type >= 0 && !isDrawing;
            QCOMPARE(board.mode(), int(isSelected ? ZelPainterBase::ModeSelect : ZelPainterBase::ModePen));
            QCOMPARE(board.control()->getSelectedData(), isSelected ? come : selected);
            QCOMPARE(board.view()->isPointerDown(), isDrawing);
            // The stroke is still open after the paste, so the pointer has to be lifted here.
            if (isDrawing)
                point(PointRelease);
        }
    }

    void copiedFilesAreNamedAndNotPasted()
    {
        const QTemporaryDir folder;
        QByteArrayList addresses;
        for (const char *name : {"cat.png", "dog.png"}) {
            const QString path = folder.filePath(name);
            QFile picture(path);
            QVERIFY(picture.open(QIODevice::WriteOnly));
            picture.write(pngBytes({9, 9}));
            addresses += QUrl::fromLocalFile(path).toEncoded();
        }
        const PasteBoard board;
        // A plain path, one address, two addresses on separate lines, and the same address two
        // hundred times. The last must not fill the message: it has to stay below 200 characters.
        for (const QByteArray &text : {folder.filePath("cat.png").toUtf8(), addresses.first(), addresses.join("\r\n"),
                                       (addresses.first() + '\n').repeated(200)}) {
            QString told;
            // Must be set before the paste, which waits in the message box. The timer fires in the
            // box's own event loop, reads the text and closes it.
            QTimer::singleShot(0, qApp, [&told] {
                auto *box = qobject_cast<QMessageBox *>(QApplication::activeModalWidget());
                told = box->text();
                box->accept();
            });
            QGuiApplication::clipboard()->setMimeData(clipboardWith({{"text/plain", text}}));
            board.documents()->slotPaste();
            QVERIFY(told.contains("cat.png") && told.size() < 200);
            // The second file is named exactly when it was on the clipboard.
            QCOMPARE(told.contains("dog.png"), text.contains("dog.png"));
            QVERIFY(board.scene()->isSceneEmpty());
        }
    }

    void hangingProgramIsAskedOnce()
    {
        const PasteBoard board;
        auto *data = new UnansweredData;
        QGuiApplication::clipboard()->setMimeData(data);
        // Handing the data over may already cause questions. Those of the paste are counted from
        // here.
        data->questions = 0;
        board.documents()->slotPaste();
        QCOMPARE(data->questions, 1);
    }

    void longTextsFitThePage()
    {
        PasteBoard board;
        const QString emoji = QString::fromUtf8("\xF0\x9F\x98\x80");
        // The last text has 9999 letters and then an emoji, which takes two units in a QString. A
        // cut after 10000 units would split it, so the text is expected to end in front of it, at
        // 9999.
        for (const QString &text : {QString("word ").repeated(120), QString("line\n").repeated(60),
                                    QString("x").repeated(9999) + emoji + "more"}) {
            QGuiApplication::clipboard()->setText(text);
            board.documents()->slotPaste();
            auto *item = dynamic_cast<ZelXText *>(board.control()->getSelectedData().value(0));
            QVERIFY(item);
            const QRectF page = board.view()->getVisibleSceneRect();
            const QRectF box = item->getSceneRect();
            QVERIFY(page.adjusted(-2, -2, 2, 2).contains(box.topLeft()));
            QVERIFY(box.right() <= page.right() + 2);
            // Line breaks are left out on both sides, since fitting the text to the page may add
            // some.
            QString written = item->getText();
            QCOMPARE(written.remove('\n').size(), QString(text).remove('\n').left(9999).size());
            board.scene()->undo(false);
            QCOMPARE(board.scene()->getShapeCountZelx(), 0);
        }
    }

    void damagedCopiesDoNoHarm()
    {
        PasteBoard source;
        drawEverything(source);
        source.copy(source.topItems());
        // This object belongs to the clipboard and is gone once other data is set. The bytes are
        // therefore taken out before the first paste.
        const QMimeData *copied = QGuiApplication::clipboard()->mimeData();
        const QByteArray items = copied->data("WbfData");
        const QByteArray place = copied->data("SceneData");
        const PasteBoard board("other");
        // Gives the number of shapes that came, or -1 if a single undo did not remove them all.
        // The board is thus empty again for the next paste.
        const auto paste = [&board](const QByteArray &itemBytes, const QByteArray &placeBytes) {
            QGuiApplication::clipboard()->setMimeData(
                clipboardWith({{"WbfData", itemBytes}, {"SceneData", placeBytes}}));
            board.documents()->slotPaste();
            const int count = board.scene()->getShapeCountZelx();
            board.scene()->undo(false); // one step, however much came
            return board.scene()->getShapeCountZelx() == 0 ? count : -1;
        };
        const int whole = paste(items, place);
        QCOMPARE(whole, source.scene()->getShapeCountZelx());
        // Without a complete place nothing is pasted at all, although the items are whole.
        for (int size = 0; size < place.size(); size += 3)
            QCOMPARE(paste(items, place.left(size)), 0);
        // A longer piece may not bring fewer shapes than a shorter one, nor more than the whole
        // copy.
        int most = 0;
        for (int size = 0; size < items.size(); size += 7) {
            const int count = paste(items.left(size), place);
            QVERIFY(count >= most && count <= whole);
            most = count;
            QByteArray wild = items;
            wild[size] = '\xFF';
            // For a changed byte any number of shapes will do, as long as one undo takes them
            // back.
            QVERIFY(paste(wild, place) >= 0);
        }
        // Shows that cut copies bring the shapes that are still complete, and that the loop did
        // not just count zeros.
        QVERIFY(most > 1);
        // No board copies these.
        QByteArray old = items;
        old[9] = 40;
        QCOMPARE(paste(old, place), 0);
        QByteArray packed = items;
        packed[10] = 1;
        QCOMPARE(paste(packed, place), 0);
    }

    void hostsMayClearTheBoardMeanwhile()
    {
        PasteBoard source;
        drawEverything(source);
        source.copy(source.topItems());
        // The board is cleared at the first notice, then at the second and so on, which moves the
        // interruption through the steps of a paste.
        for (int notice = 1; notice < 25; ++notice) {
            PasteBoard board("other");
            board.scene()->setDataModifiedNotice(true);
            int heard = 0;
            connect(board.scene(), &ZelGraphicsScene::dataModified, board.view(), [&] {
                // Equality makes the clearing happen once. Should clearing give notice itself, the
                // count is already past and it does not start again.
                if (++heard == notice)
                    board.scene()->deleteAllPermanently(true);
            });
            board.documents()->slotPaste();
            // For the first five values of notice this proves that the board really was cleared on
            // the way.
            QVERIFY(heard >= std::min(notice, 5));
            // The selection may not keep shapes that the clearing took off the scene.
            for (ZelXShape *shape : board.control()->getSelectedData())
                QVERIFY(board.scene()->getAllShapes().contains(shape));
        }
    }

    void tooManyItemsAreNotCopied()
    {
        PasteBoard board;
        QGuiApplication::clipboard()->setText("before");
        ZelXShape *first = board.draw({{100, 100}, {200, 150}}, ShapeRectangle);
        // With the first shape this makes 2001. That is one too many; after removeLast() the
        // remaining 2000 are copied.
        for (int i = 0; i < 2000; ++i)
            board.scene()->userAddShape(first->clone(), true);
        QList<ZelXShape *> all = board.scene()->getAllShapes();
        // The refusal comes in a box that waits for an answer, so the answer is arranged before
        // copying.
        answerNextBox(ZelMessageBox::Ok);
        board.copy(all);
        // A refused copy leaves the clipboard as it was instead of emptying it.
        QCOMPARE(QGuiApplication::clipboard()->text(), QString("before"));
        all.removeLast();
        board.copy(all);
        QVERIFY(QGuiApplication::clipboard()->mimeData()->hasFormat("WbfData"));
    }

    void wideDocumentsFitTheBlackboard()
    {
        PasteBoard wide;
        wide.view()->reviseTotalPageCount(1, 1920, 1080);
        wide.draw({{1800, 900}, {1900, 1000}}, ShapeRectangle);
        QGuiApplication::clipboard()->setText(QString("W").repeated(60)); // almost as wide as the page
        wide.documents()->slotPaste();
        // The pasted text is what is selected now. Its width is needed later for comparison with
        // the smaller board.
        const QRectF written = wide.extent(wide.control()->getSelectedData());
        QVERIFY(written.width() > 1000);
        QByteArray document;
        wide.documents()->writeToBytes(document, 0);

        const ShownBoard blackboard;
        QVERIFY(blackboard->getScene()->getDataMgr()->load(document));
        const QList<ZelXShape *> shapes = blackboard->getScene()->getAllShapes();
        QCOMPARE(shapes.size(), 2);
        for (ZelXShape *shape : shapes) {
            const QRectF rect = shape->getSceneRect();
            // Everything shrinks by 1280 / 1920, or two thirds, so the rectangle's middle moves
            // from (1850, 950) to about (1233, 633). For the text just the ratio of the widths is
            // checked, to within 0.02.
            if (shape->getType() == ShapeText)
                QVERIFY(qAbs(rect.width() / written.width() - 1280.0 / 1920) < 0.02);
            else
                QVERIFY((rect.center() - QPointF(1850, 950) * 1280 / 1920).manhattanLength() < 1);
        }
    }
};

QTEST_MAIN(TestClipboard)
#include "tst_clipboard.moc"
