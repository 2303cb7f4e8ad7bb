/*
 * Writes boards to documents, reads them back and compares what the user would see. Sound
 * documents come from a PaperBoard through its document manager; damaged ones are put together
 * byte by byte with document and record. Reading a large document lets events through, so zero
 * timers are used to interfere halfway. Background saves run in order on another thread, so tests
 * wait for a file or a signal before they judge the result. All tests share one temporary folder,
 * and init restores key and save path before each of them.
 */
#include "LinkEngine/model.h"
#include "ZelUtils/zelsettings.h"
#include "boardtest.h"
#include "boxanswer.h"
#include "commands/newcommands/taggedbinary.h"
#include "fulldisk.h"
#include "interface/zelmix.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxtext.h"

#include <cmath>
#include <limits>

#include <sys/stat.h>

/** Boards as documents: what comes back, what is refused, and what a save may overwrite. */
class ZelXDataMgrTest : public QObject
{
    Q_OBJECT

    /** A board outside a class, with its document manager. */
    struct PaperBoard : TestBoard
    {
        // Tests of lesson autosaves pass an id of their own, because the file name contains it, as
        // in BoardEditor_5.crypt; with a shared id they would read each other's files.
        explicit PaperBoard(quint64 userId = 7)
            : TestBoard(1, userId)
        {
            scene()->setIsOnline(false);
        }

        ZelXDataMgr *documents() const { return scene()->getDataMgr(); }
        // Each rectangle is 20 by 40 and lies one unit right of the one before. Every call starts
        // again at x = 10, so a later call draws over the first shapes rather than beside them.
        void drawSome(int count)
        {
            for (int i = 0; i < count; ++i)
                draw({{10.0 + i, 10}, {30.0 + i, 50}}, ShapeRectangle);
        }
        QByteArray bytes() const
        {
            QByteArray out;
            documents()->writeToBytes(out, 0);
            return out;
        }
        /** What the user sees, from the lowest layer up: ids and layers are new on every board. */
        QStringList looks() const
        {
            // Word 4 of a content line is taken as the layer and sorts the result as a number, so
            // 10 comes after 9. Two items on one layer would leave a single entry, which is why
            // the size of this list also shows that layers differ.
            QMap<int, QString> byLayer;
            for (const QString &line : content()) {
                const QStringList words = line.split(' ');
                byLayer.insert(words[4].toInt(), words[2] + ' ' + words.mid(5).join(' '));
            }
            return byLayer.values();
        }
    };

    /** A document with any header and records. */
    static QByteArray document(quint16 version, quint16 pages, quint16 count, float height, float width,
                               const QByteArray &records)
    {
        // The header takes its bytes in this order: the magic with its length in front (4 + 4, as
        // the closing zero is written too), version at offset 8, one byte at 10, pages at 11,
        // count at 13, height at 15, width at 19. The arguments are not checked, so a test can
        // claim more records than it appends.
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        // Without this the stream writes a float as eight bytes, and every field after the height
        // would be out of place.
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        stream << "wbf" << version << quint8(0) << pages << count << height << width << quint8(0)
               << Board::_tagBinary("1.0") << qint64(0) << quint32(0) << quint32(0);
        return bytes + records;
    }
    static QByteArray record(quint8 type, quint32 length, quint16 index)
    {
        // A bare record is 1 + 4 + 1 + 2 + 4 + 4 + 3 * 4 = 28 bytes long, and length counts all of
        // them, itself included. Tests pass 28 for a good record and another number for a broken
        // one.
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        // The three doubles at the end also shrink to four bytes each, which the length of 28
        // relies on.
        stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
        stream << type << length << quint8(50) << index << qint32(index) << quint32(0) << 0.0 << 1.0 << 1.0;
        return bytes;
    }

    // Lives as long as the test object, so a file name used twice meets the file of the earlier
    // test.
    QTemporaryDir m_folder;
    QString inFolder(const QString &name) const { return m_folder.filePath(name); }

private slots:
    // Qt Test calls this before each test function and each data row. failedSaveChangesNothing
    // also calls it by hand to get the key back.
    void init()
    {
        ZelSettings::instance()->setSetting("Blackboard/DocumentKey", "abcdefghijklmnopqrstuvwxyz012");
        ZelSettings::instance()->setDefaultSaveFilesPath(m_folder.path());
    }

    void savedBoardComesBack()
    {
        PaperBoard board;
        board.draw({{100, 100}, {300, 200}}, ShapeRectangle);
        board.draw({{50, 900}, {400, 1500}}, ShapeLine);
        board.draw({{500, 100}, {550, 130}, {600, 100}}, ShapeStroke);
        board.draw({{150, 150}, {250, 350}}, ShapeEllipse);
        for (bool crypt : {false, true}) {
            const QString file = inFolder("a.wbf");
            QVERIFY(board.documents()->save(file, 0, crypt));
            QVERIFY(!board.scene()->isDataModified());
            PaperBoard other;
            // Loading adds to what is there: this circle stays lowest and the four loaded items
            // come above it, 1 + 4 = 5. Hence mid(1) in the comparison.
            other.draw({{10, 10}, {20, 20}}, ShapeCircle);
            QVERIFY(other.documents()->load(file, crypt));
            QCOMPARE(other.looks().size(), 5);
            QCOMPARE(other.looks().mid(1), board.looks());
            // Opening a file counts as a change to the board, although saving has just cleared the
            // flag on the first one.
            QVERIFY(other.scene()->isDataModified());
        }
    }

    void otherBoardsShowTheOpenedContent()
    {
        PaperBoard source;
        source.draw({{100, 100}, {300, 200}}, ShapeRectangle);
        ZelXShape *turned = source.draw({{500, 100}, {550, 130}, {600, 100}}, ShapeStroke);
        turned->setPosAndRotation(turned->getX(), turned->getY(), 70);
        QByteArray bytes = source.bytes();
        TestBoard teacher(1);
        TestBoard pupil(2, 8);
        TestChannel channel;
        channel.join(teacher);
        channel.join(pupil);
        QVERIFY(teacher.scene()->getDataMgr()->load(bytes));
        channel.deliverAll();
        QCOMPARE(teacher.content().size(), 2);
        QCOMPARE(pupil.content(), teacher.content());
        // Equal content only proves that both class boards agree with each other. The picture ties
        // them to the source, including the stroke turned by 70.
        QCOMPARE(pupil.grab(), source.grab());
    }

    void emptyBoardHasThisForm()
    {
        PaperBoard board;
        QList<ZelXShape *> none;
        QByteArray out;
        board.documents()->writeWbf(none, out, 1, 0, nullptr, true);
        // Written out in full so that a change of the format cannot pass unnoticed: 00000004 and
        // 77626600 are the magic, 0032 is version 50, then a zero byte, one page, no items,
        // 44340000 is 720 and 44a00000 is 1280.
        QCOMPARE(out.left(24).toHex(), QByteArray("0000000477626600003200"
                                                  "00010000"
                                                  "4434000044a0000000"));
        QCOMPARE(out.right(8).toHex(), QByteArray("0000000000000000"));
    }

    void noBoardIsRefused_data()
    {
        QTest::addColumn<QByteArray>("bytes");
        const float nan = std::nanf("");
        // This header loads as it is, as pagesInUseOutliveAShorterDocument shows. The rows spoil
        // it in one respect each, so a refusal can be put down to that alone.
        const QByteArray good = document(50, 1, 0, 720, 1280, {});
        QTest::newRow("empty") << QByteArray();
        // Without records the header is the whole document, so one byte less already cuts into it.
        QTest::newRow("cut") << good.left(good.size() - 1);
        QTest::newRow("version 35") << document(35, 1, 0, 720, 1280, {});
        QTest::newRow("no page") << document(50, 0, 0, 720, 1280, {});
        QTest::newRow("no size") << document(50, 1, 0, 0, 1280, {});
        QTest::newRow("not a number") << document(50, 1, 0, 720, nan, {});
        QTest::newRow("too many pages of this size") << document(50, 65535, 0, 1e6f, 1280, {});
        QByteArray packed = good;
        // Offset 10 is the byte after the version: 4 of length, 4 of magic, 2 of version.
        packed[10] = 1;
        QTest::newRow("not packed") << packed;
        // The new first four bytes announce a magic of 2147483647 bytes, far more than follows.
        QTest::newRow("long magic") << QByteArray::fromHex("7fffffff") + good;
    }
    void noBoardIsRefused()
    {
        QFETCH(QByteArray, bytes);
        PaperBoard board;
        board.drawSome(1);
        const QStringList before = board.looks();
        QSignalSpy finished(board.view(), &ZelPainterBase::ZelPainter::loadWbfFinished);
        // An announced message covers one warning and fails the test if it does not come. It is
        // therefore repeated before each of the three ways into the document.
        QTest::ignoreMessage(QtWarningMsg, "unsupported wbf, version error!");
        QVERIFY(!board.documents()->load(bytes));
        QTest::ignoreMessage(QtWarningMsg, "unsupported wbf, version error!");
        board.documents()->setPainterContent(bytes, false);
        // Starting from 1 shows that the size is really set to zero and not just left alone.
        double width = 1;
        double height = 1;
        QTest::ignoreMessage(QtWarningMsg, "unsupported wbf, version error!");
        board.documents()->getPainterSize(bytes, width, height);
        QCOMPARE(QSizeF(width, height), QSizeF(0, 0));
        QCOMPARE(board.looks(), before);
        QCOMPARE(board.view()->getPageNum(), 3);
        QVERIFY(finished.isEmpty());
    }

    void badRecordEndsTheReading_data()
    {
        QTest::addColumn<QByteArray>("bad");
        // With 28 bytes left, 29 is the smallest length that does not fit.
        QTest::newRow("longer than the rest") << record(1, 29, 1);
        QTest::newRow("shorter than its own start") << record(1, 4, 1);
        QTest::newRow("missing") << QByteArray();
    }
    void badRecordEndsTheReading()
    {
        QFETCH(QByteArray, bad);
        PaperBoard board;
        // The header promises three records: one of unknown type, one good, one bad. The first two
        // must get through, and the bad one ends the reading without making load fail.
        QByteArray bytes = document(51, 2, 3, 720, 1280, record(99, 28, 0) + record(1, 28, 0) + bad);
        QTest::ignoreMessage(QtWarningMsg, "unsupported wfb item,abort loading");
        QVERIFY(board.documents()->load(bytes));
        QVERIFY(board.documents()->hasLeftOutItems());
        // An item of an unknown type stands in the way of nothing and is not saved again.
        QCOMPARE(board.scene()->getAllShapes().size(), 2);
        QCOMPARE(board.view()->getPageNum(), 2);
        PaperBoard other;
        // The saved copy must count only what it contains. Were the unknown item still counted,
        // the second reading would miss a record and report left out items.
        QByteArray again = board.bytes();
        QVERIFY(other.documents()->load(again));
        QVERIFY(!other.documents()->hasLeftOutItems());
        QCOMPARE(other.scene()->getAllShapes().size(), 1);
        double width = 0;
        double height = 0;
        board.documents()->getPainterSize(bytes, width, height);
        // Height covers all pages: 2 * 720 = 1440.
        QCOMPARE(QSizeF(width, height), QSizeF(1280, 1440));
    }

    void hostsContentReplacesTheBoardAndLeavesItsModifiedFlag()
    {
        PaperBoard source;
        source.drawSome(2);
        QByteArray bytes = source.bytes();
        PaperBoard board;
        // The second round meets a board that already shows the content, so equal looks also prove
        // that items are replaced and not added.
        for (bool modified : {false, true}) {
            board.scene()->setIsDataModified(modified);
            board.documents()->setPainterContent(bytes, false);
            QCOMPARE(board.scene()->isDataModified(), modified);
            QCOMPARE(board.looks(), source.looks());
        }
    }

    void pagesInUseOutliveAShorterDocument()
    {
        QByteArray bytes = document(50, 1, 0, 720, 1280, {});
        PaperBoard board;
        // With pages 720 high, y = 1500 lies on the third one (1440 to 2160). The document has a
        // single page, yet the item would be out of reach if the board shrank to that.
        board.draw({{10, 1500}, {50, 1600}}, ShapeRectangle);
        QVERIFY(board.documents()->load(bytes));
        QCOMPARE(board.view()->getPageNum(), 3);
        board.scene()->deleteAllPermanently(false);
        QVERIFY(board.documents()->load(bytes));
        QCOMPARE(board.view()->getPageNum(), 1);
        // What hangs over the lower edge needs no page of its own.
        board.draw({{10, 600}, {50, 721}}, ShapeRectangle);
        QVERIFY(board.documents()->load(bytes));
        QCOMPARE(board.view()->getPageNum(), 1);
    }

    void lateBoardsSeeWhatADocumentWasAddedTo_data()
    {
        QTest::addColumn<bool>("isDrawnOn");
        QTest::newRow("a drawing") << true;
        QTest::newRow("a background") << false;
    }
    void lateBoardsSeeWhatADocumentWasAddedTo()
    {
        QFETCH(bool, isDrawnOn);
        PaperBoard source;
        source.view()->reviseTotalPageCount(3, 1000, 600);
        source.draw({{400, 100}, {500, 200}}, ShapeRectangle);
        const QString file = inFolder("a.wbf");
        QVERIFY(source.documents()->save(file, 0, false));

        TestBoard teacher(1);
        TestChannel channel;
        TestBoard other(3, 9);
        channel.join(teacher);
        channel.join(other);
        QPixmap picture(64, 36);
        picture.fill(Qt::red);
        teacher.scene()->skinInfoRequested({}, picture, true, true);
        // Taken before the document is opened, because opening changes the pages while the
        // background has to stay where it was.
        const QRectF place = teacher.scene()->getSkin()->getSceneRect();
        if (isDrawnOn)
            teacher.draw({{100, 100}, {200, 200}}, ShapeRectangle);
        // From here both boards know the background and, in the first row, the drawing. What the
        // other board draws next stays in the channel until the following delivery, so the
        // document is opened in between.
        channel.deliverAll();
        if (!isDrawnOn)
            other.draw({{100, 100}, {200, 200}}, ShapeRectangle); // on its way while the document comes
        QSignalSpy opened(teacher.view(), &ZelPainterBase::ZelPainter::loadWbfFinished);
        teacher.scene()->getDataMgr()->onOpenWbfFile(file);
        QCOMPARE(opened.size(), 1);
        channel.deliverAll();
        // One rectangle from the class and one from the document, in either row.
        QCOMPARE(teacher.content().size(), 2);
        QCOMPARE(teacher.scene()->sceneRect(), source.scene()->sceneRect());

        TestBoard pupil(2, 8);
        // This board starts with the page layout of the document, and still has to show the
        // background at the place from before the opening.
        pupil.view()->reviseTotalPageCount(3, 1000, 600);
        channel.join(pupil);
        QCOMPARE(pupil.content(), teacher.content());
        QVERIFY(pupil.scene()->getSkin());
        QCOMPARE(pupil.scene()->getSkin()->getSceneRect(), place);
    }

    void documentsWaitForTheOneBeingRead()
    {
        PaperBoard large;
        // Enough items for load to let events through before it is done. With too few, the timer
        // would not fire in time and refused would stay false.
        large.drawSome(210);
        QByteArray first = large.bytes();
        PaperBoard small;
        small.draw({{10, 10}, {20, 20}}, ShapeEllipse);
        QByteArray second = small.bytes();
        small.draw({{10, 10}, {20, 20}}, ShapeCircle);
        QByteArray third = small.bytes();

        PaperBoard board;
        bool refused = false;
        // While one document is being read, load says no, whereas content set by the host is put
        // off until later.
        QTimer::singleShot(0, board.view(), [&] {
            refused = !board.documents()->load(second);
            board.documents()->setPainterContent(second, false);
        });
        QVERIFY(board.documents()->load(first));
        QVERIFY(refused);
        // The postponed document has not been applied yet when load returns.
        QCOMPARE(board.looks(), large.looks());
        board.documents()->setPainterContent(third, false);
        QTRY_COMPARE(board.looks(), small.looks());
        // Another round of events gives the postponed second document a chance to turn up late; it
        // must not cover the third.
        QCoreApplication::processEvents();
        QCOMPARE(board.looks(), small.looks());
    }

    void strokeOfTheClassStaysInPlaceWhileADocumentIsRead()
    {
        PaperBoard large;
        large.drawSome(210);
        QByteArray bytes = large.bytes();
        QList<QByteArray> records;
        TestBoard pupil(2, 8);
        // Set before pages and shape are made, so that the records of both are caught for replay
        // on the other board.
        pupil.scene()->setRecordSink([&records](const QByteArray &record) { records.append(record); });
        pupil.view()->reviseTotalPageCount(50, 1280, 590);
        const QRectF place = pupil.draw({{100, 700}, {300, 900}}, ShapeRectangle)->getSceneRect();

        PaperBoard board;
        board.scene()->setSceneName("bb");
        // The records arrive in the middle of the reading, when the board holds part of the
        // document and its page layout may still change.
        QTimer::singleShot(0, board.view(), [&] {
            for (const QByteArray &record : qAsConst(records))
                board.scene()->addCommand("bb", record, true);
        });
        QVERIFY(board.documents()->load(bytes));
        // 210 items from the document and one from the class.
        QCOMPARE(board.scene()->getAllShapes().size(), 211);
        // The margin of one unit keeps the search from failing on the rounding of an edge.
        QVERIFY(!board.scene()->getShapesIn(place.adjusted(-1, -1, 1, 1)).isEmpty());
        // The document cannot account for 50 pages, so they come from the replayed records and
        // outlast the end of the reading.
        QCOMPARE(board.view()->getPageNum(), 50);
    }

    void clearedBoardStaysEmpty()
    {
        PaperBoard large;
        large.drawSome(210);
        QByteArray bytes = large.bytes();
        PaperBoard board;
        // Clears the board with part of the items read. Neither those nor the ones still to come
        // may be there afterwards, and load still reports success.
        QTimer::singleShot(0, board.view(), [&board] { board.scene()->deleteAllPermanently(false); });
        QVERIFY(board.documents()->load(bytes));
        QCOMPARE(board.looks(), QStringList());
    }

    void boardMayEndWhileItIsRead()
    {
        PaperBoard large;
        large.drawSome(210);
        QByteArray bytes = large.bytes();
        for (bool viaHost : {false, true}) {
            // The timer destroys the board while its own document manager is inside load. After
            // letting events through, that code may not touch a member before making sure the
            // board still exists; false is how load tells its caller. The bytes belong to the test
            // and outlive the board.
            auto board = std::make_unique<PaperBoard>();
            const QObject listener; // a late call ends with it
            QTimer::singleShot(0, &listener, [&board] { board.reset(); });
            if (viaHost)
                board->documents()->setPainterContent(bytes, true);
            else
                QVERIFY(!board->documents()->load(bytes));
            QVERIFY(!board);
        }
    }

    void failedSaveChangesNothing()
    {
        PaperBoard board;
        board.drawSome(1);
        const QString file = inFolder("kept.wbf");
        QVERIFY(board.documents()->save(file, 0, true));
        board.drawSome(1);
        // This device can be opened, but each write to it fails as on a full disk. The failure
        // thus comes after opening, unlike with the missing folder below.
        QVERIFY(!board.documents()->save("/dev/full", 0, false));
        {
            const FullDisk disk(50);
            QVERIFY(!board.documents()->save(file, 0, true));
        }
        QVERIFY(!board.documents()->save(inFolder("missing/a.wbf"), 0, false));
        QVERIFY(!board.documents()->save(file, QByteArray()));
        QVERIFY(!board.documents()->saveAsync({}, inFolder("temp.wbf"), m_folder.path(), 0, false, false));
        ZelSettings::instance()->setSetting("Blackboard/DocumentKey", QString());
        QVERIFY(!board.documents()->save(file, 0, true));
        // The second rectangle is in no file yet, so none of the refused saves may have cleared
        // the flag.
        QVERIFY(board.scene()->isDataModified());
        init();
        PaperBoard other;
        QVERIFY(other.documents()->load(file, true));
        // One item is the state of the first save: the file was neither emptied nor half
        // overwritten by the attempts after it.
        QCOMPARE(other.looks().size(), 1);
    }

    void slowDiskHoldsUpNobody()
    {
        PaperBoard board;
        board.drawSome(1);
        // Who writes to a pipe waits until somebody reads it.
        const QString pipe = inFolder("slow");
        QCOMPARE(mkfifo(QFile::encodeName(pipe), 0600), 0);
        const auto autosave = [&board](const QString &file) {
            return board.documents()->saveAsync(board.scene()->getAllShapes(), file, QString(), 0, true, false);
        };
        // Returns at once although the saving thread now hangs in the pipe. The short wait lets
        // that thread get there before more jobs are queued.
        QVERIFY(autosave(pipe));
        QTest::qWait(20);
        QVERIFY(autosave(inFolder("after.wbf")));
        board.documents()->autosaveWbf(true);
        // Jobs do not overtake each other, so this file cannot exist before the pipe is released.
        // Opening the reader does that.
        QVERIFY(!QFile::exists(inFolder("after.wbf")));
        QFile reader(pipe);
        QVERIFY(reader.open(QIODevice::ReadOnly));
        QTRY_VERIFY(QFile::exists(inFolder("after.wbf")));
    }

    void fullDiskIsTold()
    {
        PaperBoard board;
        board.drawSome(1);
        QSignalSpy failed(board.documents(), &ZelXDataMgr::autosaveFailed);
        // The missing folder makes the write fail on the saving thread. The signal comes through
        // the event loop, so it has to be waited for, and the autosave counts as due again instead
        // of done.
        board.documents()->saveAsync(board.scene()->getAllShapes(), inFolder("missing/a.wbf"), QString(), 0, true,
                                     false);
        QTRY_COMPARE(failed.size(), 1);
        QVERIFY(board.documents()->isAutosaveDue());
    }

    void readingStopsBeforeTheMemoryIsFull()
    {
        // Strokes without an end: nobody draws them, but the record has room for a million points each.
        const QByteArray stroke = record(ShapeHighlighter, 28 + 8000000, 0) + QByteArray(8000000, '\0');
        PaperBoard board;
        QByteArray bytes = document(50, 1, 12, 720, 1280, stroke.repeated(12));
        QTest::ignoreMessage(QtWarningMsg, "too many points or letters in this document");
        QVERIFY(board.documents()->load(bytes));
        QCOMPARE(board.scene()->getAllShapes().size(), 9);

        // Long texts pack to nothing.
        PaperBoard writer;
        // The size of the document is no measure here, since 900000 equal letters shrink to very
        // little. What counts is the unpacked text, and the reader keeps three of the five.
        for (int i = 0; i < 5; ++i) {
            ZelXShape *text = ZelXShape::createShape(ShapeText, writer.scene());
            static_cast<ZelXText *>(text)->setText(QString(900000, 'x'));
            writer.scene()->userAddShape(text, true);
        }
        bytes = writer.bytes();
        PaperBoard reader;
        QTest::ignoreMessage(QtWarningMsg, "too many points or letters in this document");
        QVERIFY(reader.documents()->load(bytes));
        QCOMPARE(reader.scene()->getAllShapes().size(), 3);
    }

    void olderAutosaveGivesWayToASave()
    {
        PaperBoard board;
        const auto autosave = [&board](const QString &file) {
            board.documents()->saveAsync(board.scene()->getAllShapes(), file, QString(), 0, true, false);
        };
        board.drawSome(500);
        // The first job keeps the saving thread busy, so the second is still to come when the user saves.
        autosave(inFolder("busy.wbf"));
        autosave(inFolder("newest.wbf"));
        board.drawSome(1);
        QVERIFY(board.documents()->save(inFolder("newest.wbf"), 0, false));
        // Queued last, so once this file exists the older job for newest.wbf has had its turn. Had
        // it written its 500 items, the count below would not be 501.
        autosave(inFolder("last.wbf"));
        QTRY_VERIFY(QFile::exists(inFolder("last.wbf")));
        PaperBoard saved;
        QVERIFY(saved.documents()->load(inFolder("newest.wbf"), false));
        QCOMPARE(saved.looks().size(), 501);
    }

    void autosave_data()
    {
        QTest::addColumn<int>("classroomType");
        QTest::addColumn<QString>("file");
        QTest::addColumn<bool>("crypt");
        const QString data = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
        QTest::newRow("without a class") << 0 << data + "/HalvionAutosaved.wbf" << true;
        QTest::newRow("local lesson") << 2 << data + "/Account/wbf//BoardEditor_5.crypt" << true;
        // The slash in the name Maths/1 becomes an underscore, as it would otherwise open a
        // folder; the classroom id 77 follows. Files of a class are stored without encryption.
        QTest::newRow("class") << 3 << inFolder("HalvionWbf/Maths_1_77.wbf") << false;
        QTest::newRow("class without a name") << 4 << inFolder("HalvionWbf/_77.wbf") << false;
    }
    void autosave()
    {
        QFETCH(int, classroomType);
        QFETCH(QString, file);
        QFETCH(bool, crypt);
        // The first two files lie outside the temporary folder and may be left from an earlier
        // run, which would end the wait below at once.
        QFile::remove(file);
        std::unique_ptr<Model> model;
        if (classroomType) {
            // The board is not handed the model, yet its state decides name and place of the file.
            // It is therefore filled before the board is made and, being declared first, outlives
            // it.
            model = std::make_unique<Model>();
            User teacher;
            teacher.roles = User::Teacher;
            model->setUser(5, teacher);
            model->setClassroomId(77);
            model->getCommandClassroomState()->setType(classroomType);
            model->getCommandClassroomState()->setName(classroomType == 4 ? "" : "Maths/1");
        }
        PaperBoard board(5);
        // Type 3 is saved even with autosave switched off; the other rows need it on.
        board.documents()->setAutoSave(classroomType != 3); // which needs no leave
        board.scene()->addWbfOwner(0, 5, "a");
        board.drawSome(2);
        board.documents()->autosaveWbf(true);
        // With true the file is written in the background. With false, as the later tests use it,
        // it is complete on return.
        QTRY_VERIFY(QFile::exists(file));
        QCOMPARE(bool(QFile::permissions(file) & QFile::ReadOther), !crypt); // the class may see its own
        PaperBoard restored(5);
        QVERIFY(restored.documents()->load(file, crypt));
        QCOMPARE(restored.looks(), board.looks());
    }

    void lessonIsRestoredAfterACrash()
    {
        Model model;
        User teacher;
        teacher.roles = User::Teacher;
        model.setUser(6, teacher);
        PaperBoard board(6);
        board.documents()->setAutoSave(true);
        board.drawSome(1);
        board.documents()->autosaveWbf(false);
        board.drawSome(2);
        // The user's own copy is another file.
        QVERIFY(board.documents()->save(inFolder("own.wbf"), 0, false));
        board.documents()->autosaveWbf(false);
        PaperBoard next(6);
        QSignalSpy restored(next.documents(), &ZelXDataMgr::autosavedWbfLoaded);
        next.documents()->loadAutosavedWbf();
        QCOMPARE(next.looks(), board.looks());
        QCOMPARE(restored.takeFirst().first().toString(), QString());
    }

    void autosaveThatIsNotReadWholeIsKept_data()
    {
        QTest::addColumn<bool>("hasKey");
        QTest::addColumn<int>("read");
        QTest::newRow("enciphered with another key") << false << 0;
        QTest::newRow("a bad record") << true << 1;
    }
    void autosaveThatIsNotReadWholeIsKept()
    {
        QFETCH(bool, hasKey);
        Model model;
        User teacher;
        teacher.roles = User::Teacher;
        model.setUser(8, teacher);
        PaperBoard board(8);
        // Three records are promised but the second is broken, so one item can be read at most.
        QByteArray stored = document(51, 2, 3, 720, 1280, record(1, 28, 0) + record(1, 4, 1));
        // In the other row the bytes stay unencrypted. Deciphering then yields no document, just
        // as with a foreign key, and nothing is read.
        if (hasKey)
            stored = board.view()->getMixMngr()->crypt(stored);
        QVERIFY(ZelXDataMgr::replaceFile(ZelXDataMgr::autosaveFileName(false, "BoardEditor", 8), stored));

        board.documents()->setAutoSave(true);
        QSignalSpy restored(board.documents(), &ZelXDataMgr::autosavedWbfLoaded);
        board.documents()->loadAutosavedWbf();
        QTEST(board.scene()->getAllShapes().size(), "read");
        board.drawSome(3);
        // Writes over the usual autosave file. The unread remainder survives only because loading
        // has put the old bytes under another name, which the signal carries.
        board.documents()->autosaveWbf(false);
        QFile kept(restored.takeFirst().first().toString());
        QVERIFY(kept.open(QIODevice::ReadOnly));
        QCOMPARE(kept.readAll(), stored);
        // The kept file is not in the temporary folder, so nothing else would clear it away.
        QVERIFY(kept.remove());
    }

    void changeDuringAnAutosaveIsNotForgotten()
    {
        PaperBoard board;
        const QString file = inFolder("changing.wbf");
        // The stroke is still under way during the first save, and what it gains later is not in
        // that file.
        Board::CommandDraw *stroke = board.press({10, 10});
        board.documents()->saveAsync(board.scene()->getAllShapes(), file, QString(), 0, true, false);
        QTRY_VERIFY(!board.scene()->isDataModified());
        // The pen has rested meanwhile.
        board.move(stroke, {{50, 50}});
        QVERIFY(board.scene()->isDataModified());
        board.release(stroke);
        board.documents()->saveAsync(board.scene()->getAllShapes(), file, QString(), 0, true, false);
        // Changes the board after the job has taken its shapes but before its success is reported.
        // stopTaskPool waits for the job and processEvents delivers the report, which must not
        // clear the flag of the newer change.
        board.scene()->deleteAllPermanently(false);
        board.documents()->stopTaskPool();
        QCoreApplication::processEvents();
        QVERIFY(board.scene()->isDataModified());
    }

    void autosavesAreKeptForAWeek()
    {
        QDir().mkpath(inFolder("HalvionWbf"));
        // A failed QVERIFY in here leaves only the lambda: the test goes on but is still marked as
        // failed.
        const auto makeFile = [this](const QString &name, int days) {
            QFile file(inFolder("HalvionWbf/" + name));
            QVERIFY(file.open(QIODevice::WriteOnly));
            QVERIFY(file.setFileTime(QDateTime::currentDateTime().addDays(-days), QFileDevice::FileModificationTime));
        };
        // By the time of the cleaning this file is slightly older than seven times 24 hours and
        // must stay nevertheless; eight days are too many. Other file types are left alone
        // whatever their age.
        makeFile("seven.wbf", 7);
        makeFile("eight.wbf", 8);
        makeFile("eight.txt", 8);
        PaperBoard().documents()->deleteAutoSavedWbf();
        QVERIFY(QFile::exists(inFolder("HalvionWbf/seven.wbf")));
        QVERIFY(!QFile::exists(inFolder("HalvionWbf/eight.wbf")));
        QVERIFY(QFile::exists(inFolder("HalvionWbf/eight.txt")));
    }

    void pixelLimitsDependOnTheBoard()
    {
        PaperBoard board;
        const double infinite = std::numeric_limits<double>::max();
        // The limit itself is still allowed and one pixel more is over. The editor has none, so
        // even the largest double passes.
        const std::tuple<int, double, bool> cases[] = {{BoardClassroom, 60000000, false},
                                                       {BoardClassroom, 60000001, true},
                                                       {BoardSmall, 10000000, false},
                                                       {BoardSmall, 10000001, true},
                                                       {BoardEditor, infinite, false}};
        for (const auto &[type, pixels, isOver] : cases) {
            board.scene()->setBoardType(type);
            QCOMPARE(board.documents()->isImageOverSize(pixels, 0), isOver);
        }
    }

    void itemLimitsDependOnTheBoard()
    {
        struct Case
        {
            int type;
            int limit;
            bool onlyHomework;
        };
        // Each kind may reach its limit, and the next item is refused with code 1004. With
        // onlyHomework the limit falls away as soon as the board is no homework.
        for (const Case &c : {Case{ShapeAudio, 10, false}, Case{ShapeVideo, 5, false},
                              Case{ShapeGradeSticker, 20, true}, Case{ShapePicture, 5, true}}) {
            PaperBoard board;
            const auto makeItem = [&]() -> ZelXShape * {
                if (c.type != ShapePicture)
                    return ZelXShape::createShape(c.type, board.scene());
                // A picture is made directly and therefore has to be given its item id here.
                auto *picture = new ZelXPixmap(board.scene());
                picture->setItemId(board.view()->createNewItemId());
                return picture;
            };
            const auto refusal = [&board](ZelXShape *item) {
                int code = 0;
                return board.documents()->checkItemExceed(item, code, board.view()) ? 0 : code;
            };
            board.scene()->setIsHomework(true);
            for (int i = 0; i < c.limit; ++i) {
                ZelXShape *item = makeItem();
                QCOMPARE(refusal(item), 0);
                board.scene()->userAddShape(item, true);
            }
            ZelXShape *next = makeItem();
            // Arranged before the check, because the refusal opens a message box that has to be
            // answered for the call to return.
            answerNextBox(ZelMessageBox::Ok);
            QCOMPARE(refusal(next), 1004);
            board.scene()->setIsHomework(false);
            // No answer may be left waiting where no box is expected, or it would be meant for a
            // later one.
            if (!c.onlyHomework)
                answerNextBox(ZelMessageBox::Ok);
            QCOMPARE(refusal(next), c.onlyHomework ? 0 : 1004);
            // checkItemExceed only gives an answer; adding is a separate step, taken here even
            // after a refusal.
            board.scene()->userAddShape(next, true);
        }
    }
};

// Views, pixmaps and grabbed pictures need a full application object, unlike in the tests of plain
// geometry.
QTEST_MAIN(ZelXDataMgrTest)
#include "tst_zelxdatamgr.moc"
