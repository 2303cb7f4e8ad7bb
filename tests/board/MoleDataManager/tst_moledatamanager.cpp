/*
 * Draws on boards, changes slides back and forth and checks that each slide comes back with the
 * content it was left with; the last test writes and reads page files directly. SlideBoard carries
 * out a change of slide and counts in `loaded` how often a slide was announced as read. Since
 * records can reach a board later through the event loop, a test calls show(), waits for that
 * count to rise and then compares content. readPage() needs no waiting: it listens while a file is
 * read and turns the signals into a list.
 */
#include "MoleDataManager/moledatamanager.h"

#include "LinkEngine/model.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelUtils/zelsettings.h"
#include "boardtest.h"
#include "fulldisk.h"
#include "sync/boardplayer.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxshape.h"

#include <QTemporaryDir>

namespace {

// Paths for different i differ in shape as well as place, because the third point moves by 3 while
// the others move by 7: way(0) ends at 150,200 and way(2), which starts at 114,100, at 156,200.
QVector<QPointF> way(int i)
{
    return {{100.0 + 7 * i, 100}, {200.0 + 7 * i, 300}, {150.0 + 3 * i, 200}};
}

/** A board that shows one slide after the other. */
struct SlideBoard : TestBoard
{
    explicit SlideBoard(bool isOnline = false)
    {
        scene()->setIsOnline(isOnline);
        scene()->initName("slide-0", BoardSmall);
        view()->setCoursewareCached(true);
        // The content is copied inside the signal handler, so a test can tell whether the slide
        // was complete at that very moment or was filled later.
        QObject::connect(cache(), &MoleDataManager::loadCachePptMoleDataFinish, view(), [this] {
            ++loaded;
            shownWhenLoaded = content();
        });
    }
    MoleDataManager *cache() const { return scene()->getMoleDataManager(); }
    /** As a host changes them. */
    void show(int slide)
    {
        const QString name = QString("slide-%1").arg(slide);
        // The board is emptied before it takes the new name, and the name is set before the load
        // that is asked for under it. The call may return before the slide is there, so callers
        // wait until `loaded` has risen by one.
        view()->clearOperation();
        scene()->deleteAllPermanently(false);
        scene()->setSceneName(name);
        cache()->loadPptCacheMoleData(name);
    }

    int loaded = 0;
    QStringList shownWhenLoaded;
};

} // namespace

/** What was drawn on a page of a courseware, and the files that keep it longer. */
class TestMoleDataManager : public QObject
{
    Q_OBJECT

    /** What a page's file gives: the records, and how the reading ended. */
    static QByteArrayList readPage(MoleDataManager &cache, const QString &name)
    {
        QSignalSpy records(&cache, &MoleDataManager::loadPptMoleData);
        QSignalSpy finished(&cache, &MoleDataManager::loadCachePptMoleDataFinish);
        cache.readPptMoleCacheFile(name);
        QByteArrayList read;
        for (const QVariantList &record : qAsConst(records))
            read.append(record.at(2).toByteArray());
        // One more entry tells how the reading ended, so a page with records a and b reads as a,
        // b, whole. Anything but exactly one closing signal with true counts as missing.
        read.append(finished.size() == 1 && finished.first().first().toBool() ? "whole" : "missing");
        return read;
    }

private slots:
    void initTestCase()
    {
        // Slides are to change while records are on their way.
        ZelSettings::instance()->setSetting("BB_TIME_INTERVAL", 5);
    }

    void slidesComeBackAsTheyWereLeft_data()
    {
        QTest::addColumn<bool>("isOnline");
        QTest::newRow("offline") << false;
        QTest::newRow("in class, on a slow channel") << true;
    }

    void slidesComeBackAsTheyWereLeft()
    {
        // A random walk: of eight equally likely numbers one undoes, one redoes, one may clear the
        // board, two change the slide and three draw. The fixed seed repeats the same choices in
        // each run, so a failure can be looked into again.
        QFETCH(bool, isOnline);
        ZelLoopback::reset();
        ZelLoopback::setDelay(20);
        std::unique_ptr<Model> classroom;
        if (isOnline)
            classroom = std::make_unique<Model>();
        SlideBoard board(isOnline);
        for (const char *slide : {"slide-1", "slide-2"})
            board.scene()->regMoleCallback(slide);
        QMap<int, QStringList> left;
        int slide = 0;
        QRandomGenerator random(5);
        for (int i = 0; i < (isOnline ? 80 : 300); ++i) {
            switch (random.bounded(8)) {
            case 0:
                board.scene()->undo();
                break;
            case 1:
                board.scene()->redo();
                break;
            case 2:
                if (i % 5 == 0)
                    board.scene()->deleteAllPermanently(true);
                break;
            case 3:
            case 4: {
                // The content is noted before show() empties the board. The new slide can be the
                // present one, which then has to come back as just noted; one not visited so far
                // has no entry and has to be empty.
                left[slide] = board.content();
                slide = random.bounded(3);
                const int loaded = board.loaded;
                board.show(slide);
                QTRY_COMPARE(board.loaded, loaded + 1);
                // In class the last steps are still on their way.
                if (isOnline)
                    QTRY_COMPARE(board.content(), left.value(slide));
                // Offline there is no second chance: the content has to be right once the load is
                // announced.
                QCOMPARE(board.content(), left.value(slide));
                break;
            }
            default:
                board.draw(way(i));
            }
            if (random.bounded(3) == 0)
                QCoreApplication::processEvents();
        }
        QVERIFY(!left.value(0).isEmpty());
    }

    void documentAddedToASlideLeavesWhatIsThere_data()
    {
        QTest::addColumn<bool>("isDrawnOn");
        QTest::newRow("a drawing on a background") << true;
        QTest::newRow("a background") << false;
    }
    /** It may bring other pages, and what is kept of a slide refers to those that it was made on. */
    void documentAddedToASlideLeavesWhatIsThere()
    {
        QFETCH(bool, isDrawnOn);
        const QTemporaryDir folder;
        const QString file = folder.filePath("pages.wbf");
        TestBoard pages;
        pages.view()->reviseTotalPageCount(50, 1280, 720);
        pages.draw(way(1));
        QVERIFY(pages.scene()->getDataMgr()->save(file, 0, false));

        SlideBoard board;
        QPixmap picture(64, 36);
        picture.fill(Qt::red);
        board.scene()->skinInfoRequested({}, picture, true, true);
        // Noted before the document arrives, since the background has to return to the place it
        // had then.
        const QRectF place = board.scene()->getSkin()->getSceneRect();
        if (isDrawnOn)
            board.draw(way(2));
        board.scene()->getDataMgr()->onOpenWbfFile(file);
        const QStringList left = board.content();
        // The document brings one stroke, and the board's own makes two.
        QCOMPARE(left.size(), isDrawnOn ? 2 : 1);
        board.show(1);
        // With the background taken off here, the one found at the end must have come with what
        // was kept of slide 0.
        board.scene()->clearSkin();
        board.show(0);
        QTRY_COMPARE(board.loaded, 2);
        QCOMPARE(board.content(), left);
        QVERIFY(board.scene()->getSkin());
        QTRY_COMPARE(board.scene()->getSkin()->getSceneRect(), place);
    }

    void aLongSlideHoldsUpNothingAndIsWholeWhenAnnounced()
    {
        SlideBoard board;
        for (int i = 0; i < 50; ++i)
            board.draw(way(i));
        const QStringList drawn = board.content();
        board.show(1);
        // Another board has come before it, so it waits for its turn.
        SlideBoard other;
        const auto keepBusy = [&other] { other.scene()->getBoardPlayer()->onHistory("slide-0", 0, "no record"); };
        keepBusy();
        board.show(0);
        QCOMPARE(board.content(), QStringList());
        // Drawn while the slide still comes: it lies above and stays.
        ZelXShape *fresh = board.draw(way(1000));
        const ZelXUuid id = fresh->getItemId();
        QTRY_COMPARE(board.loaded, 2);
        QCOMPARE(board.shownWhenLoaded.size(), drawn.size() + 1);
        QVERIFY(board.scene()->findShape(id));
        QCoreApplication::processEvents();
        // Undo takes back the fresh stroke, the last one drawn, and leaves the 50 that were read.
        board.scene()->undo();
        QTRY_COMPARE(board.content(), drawn);

        // Left at once, it does not spill over to the next one.
        keepBusy();
        board.show(0);
        board.show(2);
        // Four changes of slide, four announcements: the slide that was left at once is counted
        // too.
        QTRY_COMPARE(board.loaded, 4);
        QTest::qWait(50);
        QCOMPARE(board.content(), QStringList());
    }

    void pagesInFiles()
    {
        const QTemporaryDir folder;
        ZelSettings::instance()->setDefaultSaveFilesPath(folder.path());
        const TestBoard board;
        MoleDataManager cache(board.view());
        QCOMPARE(cache.createPptMoleDataDir("17"), folder.path() + "/pptMole/7/17");
        // A page gets its file with initPath(), so a record written before that is not kept.
        cache.writePptMoleCacheFile(9, "page", {"not named yet"});
        QCOMPARE(readPage(cache, "page"), QByteArrayList({"missing"}));

        cache.initPath("page");
        cache.writePptMoleCacheFile(9, "page", {"a", QByteArray(), ""});
        cache.writePptMoleCacheFile(9, "page", {"b"});
        // Records without bytes keep their place, and a second write goes behind the first.
        const QByteArrayList whole{"a", QByteArray(), "", "b", "whole"};
        QCOMPARE(readPage(cache, "page"), whole);

        // Half an entry would make all that follow unreadable.
        {
            const FullDisk disk(100);
            cache.writePptMoleCacheFile(9, "page", {QByteArray(500, 'x')});
        }
        QCOMPARE(readPage(cache, "page"), whole);
        QFile file(cache.createPptMoleDataFilePath("page"));
        QVERIFY(file.resize(file.size() - 1));
        // With its last byte gone, b is dropped, while the entries before it still count as a
        // whole page.
        QCOMPARE(readPage(cache, "page"), QByteArrayList({"a", QByteArray(), "", "whole"}));
        {
            // As after a kill.
            MoleDataManager next(board.view());
            next.setFileId("17");
            next.initPath("page");
            // The file still ends in the rest of b, which must not stay in front of d; e then
            // follows d as usual.
            next.writePptMoleCacheFile(9, "page", {"d"});
            next.writePptMoleCacheFile(9, "page", {"e"});
        }
        QCOMPARE(readPage(cache, "page"), QByteArrayList({"a", QByteArray(), "", "d", "e", "whole"}));
        const QFile::Permissions others = QFile::ReadGroup | QFile::WriteGroup | QFile::ReadOther | QFile::WriteOther;
        QCOMPARE(file.permissions() & others, QFile::Permissions());

        // Another courseware has pages of its own, wherever its id and their names want to lead.
        cache.setFileId("../17");
        QCOMPARE(readPage(cache, "page"), QByteArrayList({"missing"}));
        cache.initPath("../17/page");
        cache.writePptMoleCacheFile(9, "../17/page", {"c"});
        QCOMPARE(readPage(cache, "../17/page"), QByteArrayList({"c", "whole"}));
        cache.setFileId("17");
        // Five records and the closing entry: what was written under ../17 has not touched them.
        QCOMPARE(readPage(cache, "page").size(), 6);

        QVERIFY(QDir(folder.path()).mkpath("pptMole/8"));
        MoleDataManager::clearAllPptMoleCacheDir();
        // Folder 7 goes with the pages written above, while folder 8 stays.
        QCOMPARE(QDir(folder.path() + "/pptMole").entryList(QDir::Dirs | QDir::NoDotAndDotDot), QStringList("8"));
    }
};

QTEST_MAIN(TestMoleDataManager)
#include "tst_moledatamanager.moc"
