/*
 * Checks how a board view turns its pages, from single steps, animations and wheel notches to
 * limits on who may turn. A test builds a view, asks it for a page through the view itself or its
 * child TurnPageHandler, and then compares the page index, the target index, the scene rectangle
 * and the currentPageChanged signal. Tips land in a list in place of the screen, and a record sink
 * collects what the scene sends out. Page indexes count from zero and may be fractions, so 1.5
 * lies halfway between the second page and the third.
 */
#include "LinkEngine/model.h"
#include "ZelUtils/organization.h"
#include "boardtest.h"
#include "turnpagehandler.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainter.h"

#include <QTranslator>
#include <QWheelEvent>

#include <cmath>
#include <limits>

namespace {

constexpr int PageWidth = 1280;
constexpr int PageHeight = 590;

/** Keeps the tips instead of showing them. */
class TipView : public ZelGraphicsView
{
public:
    // Authority is granted here because the page keys do nothing without it, as
    // pageKeysAskWhoMayTurn shows by taking it away.
    explicit TipView(int pages)
        : ZelGraphicsView(nullptr, PageWidth, PageHeight, pages, ResizeFit, false, 1)
    {
        getScene()->setHasAuthority(true);
    }

    void showMessage(QString message) override { tips.append(message); }

    QStringList tips;
};

class Texts : public QTranslator
{
public:
    using QTranslator::QTranslator;
    // A QTranslator without a loaded file counts as empty, and installTranslator() returns false
    // for an empty one.
    bool isEmpty() const override { return false; }
    // Only the page tip needs real text, since its numbers are filled in. Any other text comes
    // back as its id, which lets a test compare tips with ids whatever the language.
    QString translate(const char *, const char *id, const char *, int) const override
    {
        return qstrcmp(id, "ID_turnpagehandler_PageParamterOfParamter") == 0 ? QStringLiteral("%1 of %2")
                                                                             : QString::fromLatin1(id);
    }
};

} // namespace

class TestTurnPageHandler : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { QCoreApplication::installTranslator(new Texts(this)); }
    // Runs after each test function and carries out pending deleteLater() calls, so that no object
    // lives on into the next test.
    void cleanup() { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); }

    // Tries each pair of places from 0.0 to 4.0 in tenths, the whole range of five pages. Pairs
    // with equal ends are included, so a turn to the page already shown must report once as well.
    void turnInOneStepEndsExactlyOnItsTarget()
    {
        TipView view(5);
        QSignalSpy changed(view.findChild<TurnPageHandler *>(), &TurnPageHandler::currentPageChanged);
        for (int from = 0; from <= 40; ++from) {
            for (int to = 0; to <= 40; ++to) {
                // The second argument decides whether the turn is sent to others, the third
                // whether it is animated. With both false the turn is over when the call returns.
                view.turnToPage(from / 10.0, false, false);
                changed.clear();
                view.turnToPage(to / 10.0, false, false);
                QCOMPARE(changed.size(), 1);
                QCOMPARE(changed.first().first().toDouble(), to / 10.0);
                // Compared with == because QCOMPARE lets doubles differ slightly, and a turn must
                // not leave a rounding error behind.
                QVERIFY(view.getCurrentPageIndex() == to / 10.0);
                QVERIFY(view.sceneRect() == QRectF(0, to / 10.0 * PageHeight, PageWidth, PageHeight));
            }
        }
    }

    void pageThatIsNotFiniteIsIgnored()
    {
        QList<QByteArray> sent;
        TipView view(5);
        view.getScene()->setRecordSink([&sent](const QByteArray &record) { sent.append(record); });
        // Starting from page 2 makes a fall back to page 0 visible in the checks below.
        view.turnToPage(2.0, false, false);
        QSignalSpy changed(view.findChild<TurnPageHandler *>(), &TurnPageHandler::currentPageChanged);
        for (double page :
             {std::nan(""), std::numeric_limits<double>::infinity(), -std::numeric_limits<double>::infinity()}) {
            // Sending is requested both with and without animation, so the empty list below shows
            // that the page is rejected before a record is made.
            view.turnToPage(page, true, true);
            view.turnToPage(page, true, false);
        }
        QCOMPARE(view.getCurrentPageIndex(), 2.0);
        QCOMPARE(view.getCurrentTargetPageIndex(), 2.0);
        QVERIFY(changed.isEmpty());
        QVERIFY(sent.isEmpty());
    }

    void animatedTurnReportsOnceAtItsEnd()
    {
        TipView view(5);
        QSignalSpy changed(view.findChild<TurnPageHandler *>(), &TurnPageHandler::currentPageChanged);
        view.turnToPage(1.0);
        // The target changes at once, while the current index stays put until the animation has
        // run in the event loop.
        QCOMPARE(view.getCurrentPageIndex(), 0.0);
        QCOMPARE(view.getCurrentTargetPageIndex(), 1.0);
        QTRY_COMPARE(changed.size(), 1);
        QCOMPARE(view.getCurrentPageIndex(), 1.0);
        QCOMPARE(view.tips.size(), 1);

        // A second turn first finishes the one that is under way.
        view.turnToPage(2.0);
        view.turnToPage(1.5);
        // No events were processed since the call, so the signal for page 2.0 must have come from
        // inside the second turnToPage().
        QCOMPARE(changed.size(), 2);
        QCOMPARE(changed.last().first().toDouble(), 2.0);
        QTRY_COMPARE(changed.size(), 3);
        QCOMPARE(changed.last().first().toDouble(), 1.5);
    }

    /** Each step waits until the page is painted. */
    void animatedTurnOfSlowPagesTakesFewerSteps()
    {
        TipView view(5);
        QSignalSpy changed(view.findChild<TurnPageHandler *>(), &TurnPageHandler::currentPageChanged);
        view.turnToPage(1.0);
        int steps = 0;
        for (; changed.isEmpty(); ++steps) {
            // Sleeping blocks the event loop as a slow paint would. The animation has to follow
            // elapsed time: with rounds of 50 ms it must end after two to five of them, however
            // many steps it would take on a fast machine.
            QTest::qSleep(50);
            QCoreApplication::processEvents();
        }
        QVERIFY(steps >= 2 && steps <= 5);
        QCOMPARE(view.getCurrentPageIndex(), 1.0);
    }

    void pagesBeyondTheBoardAreClampedAndNamed()
    {
        TipView view(3);
        QSignalSpy changed(view.findChild<TurnPageHandler *>(), &TurnPageHandler::currentPageChanged);
        view.turnToPage(9.0, false, false);
        QCOMPARE(view.getCurrentPageIndex(), 2.0);
        view.turnToPage(9.0, false, false);
        QCOMPARE(changed.size(), 2);
        // Tips count pages from one, so index 2.0 of three pages reads "3.0 of 3". The second call
        // starts on the last page already and gets the other tip, though it still emits the
        // signal.
        QCOMPARE(view.tips, QStringList({"3.0 of 3", "ID_turnpagehandler_LastPage"}));
    }

    void eachSentTurnIsTwoRecords()
    {
        QList<QByteArray> sent;
        TipView view(5);
        view.getScene()->setRecordSink([&sent](const QByteArray &record) { sent.append(record); });
        view.turnToPage(0.5, true, false);
        // Repeating the same turn is deliberate: it is sent again in full, which makes four
        // records in all.
        view.turnToPage(0.5, true, false);
        QCOMPARE(sent.size(), 4);
        for (int i = 0; i < 4; i += 2) {
            QCOMPARE(sent.at(i), QByteArray::fromHex("051e3fe000000000000001"));
            QCOMPARE(sent.at(i + 1).size(), 28);
            QCOMPARE(sent.at(i + 1).right(8), QByteArray::fromHex("3fe0000000000000"));
        }

        sent.clear();
        // Two separate reasons for silence: the first turn does not ask to be sent, and the second
        // asks while the scene is offline.
        view.turnToPage(1.0, false, false);
        view.getScene()->setIsOnline(false);
        view.turnToPage(2.0, true, false);
        QVERIFY(sent.isEmpty());
    }

    void pageKeysAskWhoMayTurn()
    {
        // The model is never handed to the view. A living instance is enough for the page keys to
        // find the organization's limits.
        Model model;
        TipView view(5);
        view.getScene()->setBoardType(BoardClassroom);
        TurnPageHandler *pages = view.findChild<TurnPageHandler *>();

        Organization organization;
        organization.setLimitsStudentScroll(true);
        model.setOrganization(organization);
        pages->goLastPage();
        QCOMPARE(view.getCurrentTargetPageIndex(), 0.0);

        model.setOrganization(Organization());
        pages->goLastPage();
        QCOMPARE(view.getCurrentPageIndex(), 4.0);
        pages->goPrevPage();
        QCOMPARE(view.getCurrentTargetPageIndex(), 3.0);
        // The previous turn is still under way, so this one counts from its target: 3.0 becomes
        // 2.0.
        pages->goPrevPage();
        QCOMPARE(view.getCurrentTargetPageIndex(), 2.0);

        view.getScene()->setHasAuthority(false);
        pages->goFirstPage();
        QCOMPARE(view.getCurrentTargetPageIndex(), 2.0);
    }

    void wheelAndPageKeysAgree_data()
    {
        QTest::addColumn<int>("angle");
        // Qt reports 120 for one notch of an ordinary wheel, and finer wheels report parts of it.
        QTest::newRow("full notches") << 120;
        QTest::newRow("quarter notches") << 30;
    }
    void wheelAndPageKeysAgree()
    {
        QFETCH(int, angle);
        TipView view(5);
        TurnPageHandler *pages = view.findChild<TurnPageHandler *>();
        QList<QByteArray> sent;
        view.getScene()->setRecordSink([&sent](const QByteArray &record) { sent.append(record); });
        const auto roll = [&view](int angle) {
            QWheelEvent event(QPointF(10, 10), QPointF(10, 10), QPoint(), QPoint(0, angle), Qt::NoButton,
                              Qt::NoModifier, Qt::NoScrollPhase, false);
            QCoreApplication::sendEvent(view.viewport(), &event);
        };
        for (int tenths = 0; tenths <= 40; ++tenths) {
            view.turnToPage(0, false, false);
            sent.clear();
            for (int turned = 0; turned < tenths * 120; turned += angle)
                roll(-angle);
            const double place = view.getCurrentTargetPageIndex();
            // A full notch moves a tenth of a page. With an angle of 30, three tenths take twelve
            // events and must end at 0.3 exactly.
            QVERIFY(place == tenths / 10.0);
            // Parts of a notch are saved up until they make a whole one, so the number of records
            // depends on the distance and not on the number of events.
            QCOMPARE(sent.size(), 2 * tenths);
            pages->goNextPage();
            // The keys go to whole pages. From 2.5 the next page is 25 / 10 + 1 = 3, and from 4.0
            // it stays at 4.
            QCOMPARE(view.getCurrentTargetPageIndex(), double(qMin(tenths / 10 + 1, 4)));
            view.turnToPage(place, false, false);
            pages->goPrevPage();
            // Rounds up before stepping back: from 2.5 it gives 34 / 10 - 1 = 2, from 2.0 it gives
            // 29 / 10 - 1 = 1.
            QCOMPARE(view.getCurrentTargetPageIndex(), double(qMax((tenths + 9) / 10 - 1, 0)));
        }
        // At the end there is nowhere to go, and nothing to tell.
        view.turnToPage(4, false, false);
        sent.clear();
        roll(-120);
        QVERIFY(sent.isEmpty());
    }

    void linesAddUpToPages()
    {
        const ShownBoard board;
        TurnPageHandler *pages = board->findChild<TurnPageHandler *>();
        for (int i = 0; i < 10; ++i)
            board->turnToNextLine();
        // Adding 0.1 ten times in doubles gives slightly less than 1, hence the strict comparison.
        QVERIFY(board->getCurrentPageIndex() == 1.0);
        pages->goNextPage();
        QCOMPARE(board->currentPageIndexRequested(), 2.0);
        board->turnToPrevLine(); // from where the turn will end
        QCOMPARE(board->currentPageIndexRequested(), 1.9);
        // Unlike goNextPage(), this keeps the fraction: 1.9 becomes 2.9, not 2.0.
        board->turnToNextPage();
        QCOMPARE(board->currentPageIndexRequested(), 2.9);
        board->turnToLastPage();
        QCOMPARE(board->currentPageIndexRequested(), 49.0);
        board->turnToFirstPage();

        // Without the classroom's upper region a page turn is one screenful.
        Model model;
        model.getCommandClassroomState()->setRegionAVisible(false);
        board->resize(1280, 295);
        board->turnToNextPage();
        QCOMPARE(board->currentPageIndexRequested(), 0.5);

        // With the painter disabled neither lines nor page jumps move the board, so the index
        // stays at 0.5.
        board->setPainterEnable(false);
        board->turnToNextLine();
        board->turnToLastPage();
        QCOMPARE(board->currentPageIndexRequested(), 0.5);
    }

    void saveDialogTurnsLinesForItself()
    {
        QList<QByteArray> sent;
        const ShownBoard board("SaveAndShareWbfFileDialog");
        board->setIsOnline(true);
        board->getScene()->setRecordSink([&sent](const QByteArray &record) { sent.append(record); });
        // Under this name a single line is turned locally only, while a whole page still goes out
        // as the usual two records.
        board->turnToNextLine();
        QVERIFY(sent.isEmpty());
        board->turnToNextPage();
        QCOMPARE(sent.size(), 2);
    }

    void fewerPagesShowTheLastOne()
    {
        TipView view(9);
        view.turnToPage(6, false, false);
        view.turnToPage(7); // is under way when the pages go
        // Created after both turns, so it counts only what the loss of pages causes: one signal,
        // with the interrupted animation reporting nothing extra.
        QSignalSpy changed(view.findChild<TurnPageHandler *>(), &TurnPageHandler::currentPageChanged);
        view.reviseTotalPageCount(2, PageWidth, PageHeight);
        QCOMPARE(view.getCurrentTargetPageIndex(), 1.0);
        QCOMPARE(view.sceneRect(), QRectF(0, PageHeight, PageWidth, PageHeight));
        QCOMPARE(changed.size(), 1);
    }

    void tallWindowOnTheLastPageStaysOnTheBoard()
    {
        TipView view(3);
        view.getScene()->setBoardType(BoardClassroom);
        view.setSceneRect(0, 0, PageWidth, 720);
        view.turnToPage(2.0, false, false);
        // Three pages are 1770 high. Starting at page 2 the window would reach 1180 + 720 = 1900,
        // so the view moves up to 1770 - 720 = 1050.
        QCOMPARE(view.sceneRect(), QRectF(0, 3 * PageHeight - 720, PageWidth, 720));
    }
};

QTEST_MAIN(TestTurnPageHandler)
#include "tst_turnpagehandler.moc"
