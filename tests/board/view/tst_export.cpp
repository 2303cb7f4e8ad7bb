/*
 * Turns boards into pictures, printed sheets and PDFs and reads the results back, mostly by
 * looking at single pixels of filled boxes at known places. Paper supplies a board that is never
 * shown; the tests of writing and dragging use a ShownBoard, because they need real mouse and key
 * events. Exports run in one call through ZelPainter and BoardPictures, or in steps through
 * SteppedExport, where the event loop runs in between and the board may change or vanish. Several
 * tests compare the board or whole files before and after, since an export must leave selection,
 * page, text cursor and the modified flag alone. All files go to one temporary folder.
 */
#include "LinkEngine/model.h"
#include "ZelPainterBase/boardtools.h"
#include "boardtest.h"
#include "fulldisk.h"
#include "multioperate/zelscenecontrol.h"
#include "view/boardpictures.h"
#include "view/steppedexport.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxshape.h"
#include "zelx/zelxtext.h"

namespace {

// qRgb() sets full opacity, so comparing with pixel() also demands that the place is not
// transparent.
const QRgb Red = qRgb(255, 0, 0);
const QRgb PrintedWhite = qRgb(0x73, 0x73, 0x73);

/** A board of which pictures are made. Boxes are filled, so that single pixels tell where they are. */
struct Paper
{
    // Height comes before width here, while ZelPainter takes the width first.
    explicit Paper(int pages = 3, int pageHeight = 590, int pageWidth = 1280)
        : board(std::make_unique<ZelPainter>(nullptr, pageWidth, pageHeight, pages, ResizeFit, false, 1))
    {}
    ~Paper()
    {
        // The board goes first, then whatever it handed to deleteLater() is deleted at once, so
        // nothing of it is left for the next test. After a test has closed the board itself, the
        // reset does nothing.
        board.reset();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }

    // Draws the box as a user would, from one corner to the opposite one, and gives it to the
    // scene only when it is finished and coloured. Tests may go on using the returned pointer but
    // do not delete it.
    ZelXShape *addBox(const QRectF &area, const QColor &colour)
    {
        ZelXShape *box = ZelXShape::createShape(ShapeRectangle, board->getScene());
        box->drawPt(area.topLeft(), false, true);
        box->drawingPt(area.bottomRight());
        box->drawEnd();
        box->setLineColor(colour);
        box->setFillColor(colour);
        board->getScene()->userAddShape(box, false);
        return box;
    }

    std::unique_ptr<ZelPainter> board;
};

// A file that cannot be opened gives an empty array, the same as an empty file. Callers that
// compare two results first make sure that there is content.
QByteArray contentOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

} // namespace

/** Boards as pictures and PDFs: all of the content is there, failures are told, and the board stays as it was. */
class TestExport : public QObject
{
    Q_OBJECT

    QTemporaryDir m_folder;
    QString inFolder(const QString &name) const { return m_folder.filePath(name); }

private slots:
    void everyPageIsThere_data()
    {
        QTest::addColumn<int>("pageHeight");
        QTest::newRow("usual pages") << 590;
        // 50 pages of 720 make 36000 rows, more than a signed 16-bit number can hold (32767); 50
        // pages of 590 make 29500 and stay below.
        QTest::newRow("high pages") << 720;
    }
    void everyPageIsThere()
    {
        QFETCH(int, pageHeight);
        Paper paper(50, pageHeight);
        paper.addBox({100, 100, 50, 50}, Qt::red);
        // The box ends 10 above the lower edge of the last page: with 590 it goes from 29440 to
        // 29490, and its middle is at 29465.
        const int last = 50 * pageHeight - 60;
        // The cast is needed because braces do not allow an int variable to become a double.
        paper.addBox({1100.0, double(last), 50, 50}, Qt::red);

        const QImage picture = paper.board->getImageFromView(Qt::blue, QString(), 0);
        QCOMPARE(picture.size(), QSize(1280, 50 * pageHeight));
        QCOMPARE(picture.pixel(125, 125), Red);
        QCOMPARE(picture.pixel(1125, last + 25), Red);
        QVERIFY(picture.pixel(1125, last - 20) != Red);

        // Collects the numbers of the sheets that show red, each once. Steps of 10 rows cannot
        // miss a box 50 high, and 90 is the left margin of a sheet.
        QList<int> red;
        int sheets = 0;
        QVERIFY(BoardPictures::paintSheets(*paper.board, [&](const QImage &sheet) {
            ++sheets;
            for (int y = 0; y < sheet.height(); y += 10) {
                for (int x : {90 + 125, 90 + 1125}) {
                    if (sheet.pixel(x, y) == Red && !red.contains(sheets))
                        red.append(sheets);
                }
            }
        }));
        // Only the first and the last sheet may show red. A box cut in two or printed twice would
        // add a number.
        QCOMPARE(red, QList<int>({1, sheets}));
        // With pages of 590 this is 27750 / 1780 = 15.6, rounded up to 16, so 17 sheets; with 720
        // it is 34250 / 1780 = 19.2, so 21.
        QCOMPARE(sheets, 1 + int(std::ceil((50 * pageHeight - 1670.0 - 80) / 1780)));
    }

    void itemsAboveTheBoardLeaveNoEmptyLines()
    {
        Paper paper;
        paper.addBox({100, 100, 50, 50}, Qt::red);
        const QSize size = paper.board->getImageFromView(Qt::blue, QString(), 0).size();
        // The box reaches from -100 to 50. The picture must still begin at the top edge of the
        // board, not 100 rows higher.
        paper.addBox({300, -100, 50, 150}, Qt::red);
        QCOMPARE(paper.board->getImageFromView(Qt::blue, QString(), 0).size(), size);
    }

    void boardMayChangeOrCloseDuringAnExport_data()
    {
        QTest::addColumn<QString>("event");
        for (const char *event : {"nothing", "change", "call off", "close"})
            QTest::newRow(event) << event;
    }
    void boardMayChangeOrCloseDuringAnExport()
    {
        QFETCH(QString, event);
        Paper paper(10);
        paper.addBox({100, 100, 50, 50}, Qt::red);
        paper.addBox({100, 10 * 590 - 60, 50, 50}, Qt::red);
        const QString file = inFolder(event + ".png");
        auto steps = std::make_unique<SteppedExport>(paper.board.get(), file, nullptr);
        const QSignalSpy parts(steps.get(), &SteppedExport::progress);
        const QSignalSpy finished(steps.get(), &SteppedExport::finished);
        steps->startPicture(Qt::blue, {});
        // Stops at the first sign of progress, so that the event falls into the middle of the
        // export.
        while (parts.isEmpty())
            QCoreApplication::processEvents(); // and no further
        QVERIFY(finished.isEmpty());
        if (event == "change") {
            // The box lies near the top, in a part that may be painted already. It must be in the
            // finished picture nevertheless.
            paper.addBox({300, 100, 50, 50}, Qt::red);
            paper.board->getScene()->countChange();
        } else if (event == "call off") {
            steps.reset();
        } else if (event == "close") {
            paper.board.reset();
        }
        if (event == "call off" || event == "close") {
            // Work in other threads ends first, then the event loop gets time to handle what they
            // sent. Only after that does a missing file prove that nothing is written late.
            QThreadPool::globalInstance()->waitForDone();
            QTest::qWait(50);
            QVERIFY(!QFile::exists(file));
            return;
        }
        QTRY_COMPARE(finished.size(), 1);
        const QImage picture(file);
        QCOMPARE(picture.pixel(125, 10 * 590 - 35), Red);
        // Red is expected here in the row "change" and must be absent in "nothing".
        QCOMPARE(picture.pixel(325, 125) == Red, event == "change");
    }

    /** It ends all the same, in steps, and tells how far it is. */
    void somebodyDrawsAllTheTime_data()
    {
        QTest::addColumn<QString>("name");
        QTest::newRow("picture") << "busy.png";
        QTest::newRow("paper") << "busy.pdf";
    }
    void somebodyDrawsAllTheTime()
    {
        QFETCH(QString, name);
        Paper paper(30);
        paper.addBox({100, 100, 50, 50}, Qt::red);
        paper.addBox({100, 30 * 590 - 60, 50, 50}, Qt::red);
        SteppedExport steps(paper.board.get(), inFolder(name), nullptr);
        QList<int> parts;
        // Each report of progress counts as a change of the board, so the export never finds it at
        // rest. One that began anew after each change would not end.
        connect(&steps, &SteppedExport::progress, [&](int done) {
            parts.append(done);
            paper.board->getScene()->countChange();
        });
        const QSignalSpy finished(&steps, &SteppedExport::finished);
        if (name.endsWith("pdf"))
            steps.startPdf();
        else
            steps.startPicture(Qt::blue, {});
        QTRY_COMPARE_WITH_TIMEOUT(finished.size(), 1, 20000);
        // The first argument of finished() tells whether the export succeeded.
        QVERIFY(finished.first().first().toBool());
        QVERIFY(parts.size() > 5);
        QVERIFY(*std::min_element(parts.begin(), parts.end()) >= 0);
        QCOMPARE(*std::max_element(parts.begin(), parts.end()), 100);
    }

    void whiteInkIsGreyOnPaper()
    {
        Paper paper;
        ZelXShape *white = paper.addBox({100, 100, 50, 50}, Qt::white);
        paper.addBox({200, 100, 50, 50}, Qt::red);
        // Adding boxes may have set the flag. It is cleared so that afterwards it speaks of the
        // export alone.
        paper.board->getScene()->setIsDataModified(false);
        QList<QImage> sheets;
        QVERIFY(BoardPictures::paintSheets(*paper.board, [&sheets](const QImage &sheet) { sheets.append(sheet); }));
        QCOMPARE(sheets.size(), 1);
        // On the first sheet the board is shifted by 90 and 200, so the middle of the box at (125,
        // 125) is found at (215, 325).
        QCOMPARE(sheets.first().pixel(90 + 125, 200 + 125), PrintedWhite);
        QCOMPARE(sheets.first().pixel(90 + 225, 200 + 125), Red);
        // The grey exists on the sheet only; the shape itself has to stay white.
        QCOMPARE(white->getLineXColor().toQColor(), QColor(Qt::white));
        QCOMPARE(white->getFillXColor().toQColor(), QColor(Qt::white));
        QVERIFY(!paper.board->getScene()->isDataModified());
    }

    void failuresAreToldAndSpareTheOldFile()
    {
        Paper paper;
        paper.addBox({100, 100, 50, 50}, Qt::red);
        ZelPainter *board = paper.board.get();
        // Three ways to save, brought into one form: a file name goes in, success comes out. Each
        // has to pass the same failures.
        const QMap<QString, std::function<bool(QString)>> exports{
            {"content.png", [board](const QString &file) { return board->savePngFile(file, Qt::blue, {}); }},
            {"over.png",
             [board](const QString &file) {
                 QPixmap picture(400, 300);
                 picture.fill(Qt::blue);
                 return board->savePngFile(file, picture);
             }},
            {"print.pdf", [board](const QString &file) { return board->savePdfFile(file, Qt::white); }},
        };
        for (auto it = exports.begin(); it != exports.end(); ++it) {
            const QString file = inFolder(it.key());
            QVERIFY(it.value()(file));
            const QByteArray good = contentOf(file);
            // Without this, the comparison below could hold for two empty arrays.
            QVERIFY(good.size() > 500);
            {
                const FullDisk disk(100);
                QVERIFY2(!it.value()(file), qPrintable(file));
            }
            // The failed export had the same name, so the old file must survive until a new one is
            // complete.
            QCOMPARE(contentOf(file), good);
            // On Linux this device can be opened, but each write reports a full disk. The next two
            // names fail earlier: one is a folder, the other lies in a folder that does not exist.
            QVERIFY(!it.value()("/dev/full"));
            QVERIFY(!it.value()(m_folder.path()));
            QVERIFY(!it.value()(inFolder("missing/" + it.key())));
        }
        // What has no picture's ending is a PNG.
        QVERIFY(board->savePngFile(inFolder("Unit 1.2"), Qt::blue, {}));
        QVERIFY(contentOf(inFolder("Unit 1.2")).startsWith("\x89PNG"));
    }

    void textBelowThePageEndsAboveTheStrip()
    {
        const Paper paper(1);
        ZelXShape *text = ZelXShape::createShape(ShapeText, paper.board->getScene());
        static_cast<ZelXText *>(text)->setText(QString("MMMMMMMMMM\n").repeated(10));
        // Ten lines starting at 550 run far over the end of the only page at 590, so the picture
        // has to grow with the text.
        text->setPos(300, 550);
        paper.board->getScene()->userAddShape(text, false);
        QVERIFY(paper.board->savePngFile(inFolder("long.png"), Qt::blue, {"Lesson"}));
        const QImage picture(inFolder("long.png"));
        const int bottom = qRound(text->getSceneRect().bottom());
        QVERIFY(bottom > 590 + 100);
        QCOMPARE(picture.height(), bottom + 100);
        // The strip of 100 rows under the text must have a single colour in these columns, that of
        // its lower left pixel. A line of text reaching into it would break this.
        const QImage strip = picture.copy(300, bottom, 200, 100);
        QImage empty(strip.size(), strip.format());
        empty.fill(strip.pixelColor(0, 99));
        QCOMPARE(strip, empty);
        // The counterpart: directly above the strip there is something, so the text was not simply
        // cut off earlier.
        QVERIFY(picture.copy(300, bottom - 100, 200, 100) != empty);
    }

    void nothingAndTooMuchAreNoPictures()
    {
        Paper empty;
        const QString file = inFolder("none.png");
        // A caption alone makes no picture; without content there is no file.
        QVERIFY(!empty.board->savePngFile(file, Qt::blue, {"Lesson"}));
        QVERIFY(empty.board->getImageFromView(Qt::blue, "Lesson", 100).isNull());
        QVERIFY(!empty.board->savePngFile(file, QPixmap()));
        QVERIFY(!empty.board->savePngFileAndSkin(file));
        QPixmap none;
        empty.board->savePngFile(none);

        Paper huge(2, 100000);
        huge.addBox({100, 100, 50, 150000}, Qt::red);
        // Besides keeping the log quiet, this demands the warning: the test fails if the message
        // does not come. It has to stand before the call that causes it.
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("^no export"));
        QVERIFY(!huge.board->savePngFile(file, Qt::blue, {}));
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("^no sheets"));
        QVERIFY(!huge.board->savePdfFile(file, Qt::white));
        // One name served all the attempts, so this covers each of them.
        QVERIFY(!QFile::exists(file));
    }

    void boardsOfFiftyPagesArePrinted_data()
    {
        QTest::addColumn<QSize>("page");
        QTest::newRow("large") << QSize(3840, 2160);
        QTest::newRow("small") << QSize(1024, 768);
    }
    void boardsOfFiftyPagesArePrinted()
    {
        QFETCH(QSize, page);
        // The large board is 50 times 2160 = 108000 high with its box at 107800, the small one
        // 38400 with its box at 38200.
        Paper panel(50, page.height(), page.width());
        panel.addBox({100, 50.0 * page.height() - 200, 50, 50}, Qt::red);
        QVERIFY(panel.board->savePdfFile(inFolder("panel.pdf"), Qt::white));
    }

    void backgroundIsStretchedAsOnTheBoard()
    {
        Paper paper(1);
        QPixmap square(400, 400);
        square.fill(Qt::blue);
        // The temporary painter is gone at the end of the statement, so the pixmap is free again
        // before it is used. Its left half is now green, its right half blue.
        QPainter(&square).fillRect(0, 0, 200, 400, Qt::green);
        ZelGraphicsScene *scene = paper.board->getScene();
        auto *background = new ZelXPixmap(scene);
        background->setSkinInfoWithPixmap({}, square);
        scene->setSkinImage(background, true);
        // The middle of the box is (370, 345) on a page of 1280 by 590. In a picture of 400 by 400
        // this becomes 370 / 1280 * 400 = 115 and 345 / 590 * 400 = 234.
        paper.addBox({320, 295, 100, 100}, Qt::red);
        const QString file = inFolder("skin.png");
        QVERIFY(paper.board->savePngFileAndSkin(file));
        const QImage picture(file);
        QCOMPARE(picture.size(), square.size());
        // The border of the colours lies at x = 200 from top to bottom, so the background fills
        // the full height and is not repeated or centred.
        for (int y : {5, 150, 395}) {
            QCOMPARE(picture.pixel(190, y), qRgb(0, 255, 0));
            QCOMPARE(picture.pixel(210, y), qRgb(0, 0, 255));
        }
        QCOMPARE(picture.pixel(115, 234), Red); // the middle of the box, in shares of the page
    }

    void boardStaysAsItWas()
    {
        Paper paper;
        ZelPainter *board = paper.board.get();
        ZelXShape *box = paper.addBox({100, 100, 50, 50}, Qt::red);
        paper.addBox({300, 100, 50, 50}, Qt::red);
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        board->setBoardToolNew(&select);
        board->getSceneCtl()->setSelectedData({box}, false);
        const QList<ZelXShape *> selection = board->getSceneCtl()->getSelectedData();
        board->turnToPage(1, false, false);
        // Comes after selecting and turning the page, so that the flag is false when the exports
        // begin.
        board->getScene()->setIsDataModified(false);
        const QRectF scene = board->getScene()->sceneRect();
        const QRectF page = board->sceneRect();

        QVERIFY(board->savePngFile(inFolder("a.png"), Qt::blue, {"Lesson", "today"}));
        QVERIFY(board->savePdfFile(inFolder("a.pdf"), Qt::white));
        QVERIFY(!board->getImageFromView(Qt::blue, "Lesson", 100).isNull());
        QCOMPARE(board->getSceneCtl()->getSelectedData(), selection);
        QCOMPARE(board->getScene()->sceneRect(), scene);
        QCOMPARE(board->sceneRect(), page);
        QVERIFY(!board->getScene()->isDataModified());

        // Nothing of the selection is in the picture.
        const QByteArray selected = contentOf(inFolder("a.png"));
        board->clearSelectedItems();
        QVERIFY(board->savePngFile(inFolder("a.png"), Qt::blue, {"Lesson", "today"}));
        QCOMPARE(contentOf(inFolder("a.png")), selected);
    }

    void whoWritesGoesOn()
    {
        const ShownBoard board("small");
        QVERIFY(QTest::qWaitForWindowExposed(board.get()));
        const BoardToolText pen(40, Qt::white);
        board->setBoardToolNew(&pen);
        board.press({300, 200});
        board.release({300, 200});
        QTest::keyClicks(board.get(), "Hello");
        // Selects the last letter. Typing "o" after the export replaces it, and the text is
        // "Hello" again. Had the export dropped the selection, there would be a letter more and
        // the two files below would differ.
        QTest::keyClick(board.get(), Qt::Key_Left, Qt::ShiftModifier);
        QVERIFY(board->savePngFile(inFolder("writing.png"), Qt::blue, {}));
        QTest::keyClicks(board.get(), "o");
        QVERIFY(board->isEditingText());
        QCOMPARE(board->getScene()->getShapeCountZelx(), 1);
        const BoardToolPen other(ShapeStroke, 4, Qt::white, LineSolid);
        // Changing the tool ends the writing, which gives the second picture a board without a
        // text cursor.
        board->setBoardToolNew(&other);
        QVERIFY(!board->isEditingText());
        // There was no caret in the picture, no frame, and nothing selected.
        QVERIFY(board->savePngFile(inFolder("written.png"), Qt::blue, {}));
        QCOMPARE(contentOf(inFolder("writing.png")), contentOf(inFolder("written.png")));

        // White letters are grey on paper, too.
        bool isGrey = false;
        BoardPictures::paintSheets(*board.get(), [&isGrey](const QImage &sheet) {
            // Covers the board from (300, 180) to (450, 260), around the place of the click,
            // shifted by the margins of the sheet. One grey pixel is enough.
            for (int x = 90 + 300; x < 90 + 450; ++x) {
                for (int y = 200 + 180; y < 200 + 260; ++y)
                    isGrey |= sheet.pixel(x, y) == PrintedWhite;
            }
        });
        QVERIFY(isGrey);
    }

    void whoDragsGoesOn()
    {
        const ShownBoard board;
        const BoardToolPen pen(ShapeRectangle, 4, Qt::white, LineSolid);
        board->setBoardToolNew(&pen);
        board.drag({{100, 100}, {200, 200}});
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        board->setBoardToolNew(&select);
        ZelXShape *box = board->getScene()->getAllShapes().first();
        board->getSceneCtl()->setSelectedData({box}, false);
        const double x = box->getX();
        board.press({150, 150});
        board.move({170, 150});
        board.move({200, 150});
        // Exports with the button still down. The drag must go on from its old start: from 150 to
        // 300 the box moves by 150, with some tolerance, and stays selected.
        QVERIFY(board->savePngFile(inFolder("dragged.png"), Qt::blue, {}));
        board.move({300, 150});
        board.release({300, 150});
        QVERIFY(qAbs(box->getX() - x - 150) < 10);
        QCOMPARE(board->getSceneCtl()->getSelectedData(), {box});
    }

    void captionKeepsItsLastLine()
    {
        Paper paper;
        paper.addBox({100, 100, 50, 50}, Qt::red);
        const auto heightWith = [&paper](const QString &caption) {
            return paper.board->getImageFromView(Qt::blue, caption, 0).height();
        };
        // The height without a caption and the height that one line adds are measured, so the test
        // does not depend on the font.
        const int bare = heightWith(QString());
        const int line = heightWith("one") - bare;
        QVERIFY(line > 30);
        // Words wrap earlier than the widths tell: 12 words of 10 letters, of which no part fits behind the others.
        const QString words = QString("abcdefghij ").repeated(12).trimmed();
        const QImage picture = paper.board->getImageFromView(Qt::blue, words + " zzzzzzzzzz", 0);
        const int lines = qRound(double(picture.height() - bare) / line);
        QVERIFY(lines >= 3);
        // The board is blue and the box red, so white can only come from the caption.
        const auto hasInk = [&picture](int top, int bottom) {
            for (int y = top; y < bottom; ++y) {
                for (int x = 0; x < picture.width(); ++x) {
                    if (picture.pixel(x, y) == qRgb(255, 255, 255))
                        return true;
                }
            }
            return false;
        };
        // Goes through the lines from the bottom up, leaving out the lowest 20 rows. Band 1 is the
        // last line; if it had been cut off, its band would hold no white.
        for (int i = 1; i <= lines; ++i)
            QVERIFY(hasInk(picture.height() - 20 - i * line, picture.height() - 20 - (i - 1) * line));
    }

    void pixmapIsFilledAtEveryRatio()
    {
        Paper paper(1);
        paper.addBox({1100, 500, 100, 80}, Qt::red);
        // At ratio 2 the pixmap still has 1280 by 590 pixels but counts as 640 by 295. pixel()
        // counts real pixels, so the middle of the box has to be at (1150, 540) both times.
        for (double ratio : {1.0, 2.0}) {
            QPixmap pixmap(1280, 590);
            pixmap.setDevicePixelRatio(ratio);
            pixmap.fill(Qt::blue);
            paper.board->savePngFile(pixmap);
            QCOMPARE(pixmap.toImage().pixel(1150, 540), Red);
        }
    }
};

QTEST_MAIN(TestExport)
#include "tst_export.moc"
