/*
 * Checks how a paged view counts its pages, steps through them and scales to its window. PagedView
 * has pages of 1280 by 600 and gives its scene authority. Scrolling is animated, so reached
 * positions are waited for, while layout and scale are compared at once.
 */
#include "LinkEngine/model.h"
#include "boardtest.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshape.h"

#include <cmath>

namespace {

class PagedView : public ZelGraphicsView
{
public:
    explicit PagedView(BoardResizeMode mode = ResizeFit, int pages = 5)
        : ZelGraphicsView(nullptr, 1280, 600, pages, mode, false, 1)
    {
        getScene()->setHasAuthority(true);
        resize(1280, 600);
    }
};

} // namespace

class TestBoardPages : public QObject
{
    Q_OBJECT

private slots:
    void cleanup() { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); }

    void pagesWithContentEndBelowTheLowestItem()
    {
        PagedView view;
        QCOMPARE(view.getValidScenePageNumber(), 1);
        ZelXShape *box = ZelXShape::createShape(ShapeRectangle, view.getScene());
        box->drawPt({100, 100}, false, true);
        // Pages are 600 high, so a lower edge at 1210 lies just inside the third page, which
        // starts at 1200.
        box->drawingPt({200, 1210});
        box->drawEnd();
        view.getScene()->userAddShape(box, false);
        QCOMPARE(view.getValidScenePageNumber(), 3);

        // The layout of a board with items changes only when the host insists.
        view.changeTotalPageCount(1280, 600, 9);
        QCOMPARE(view.getPageNum(), 5);
        view.reviseTotalPageCount(9, 1280, 600);
        QCOMPARE(view.getPageNum(), 9);
        // Nine pages of 600 make the height of 5400.
        QCOMPARE(view.getScene()->sceneRect(), QRectF(0, 0, 1280, 5400));
    }

    void stepsAreATenthOfAPage()
    {
        PagedView view;
        view.gotoNextStep();
        QTRY_COMPARE(view.getCurrentPageIndex(), 0.1);
        view.gotoNextStep();
        QTRY_COMPARE(view.getCurrentPageIndex(), 0.2);
        view.gotoPrevStep();
        QTRY_COMPARE(view.getCurrentPageIndex(), 0.1);

        PagedView single(ResizeFit, 1);
        // A single page leaves nowhere to step to, so the target stays at 0.
        single.gotoNextStep();
        QCOMPARE(single.getCurrentTargetPageIndex(), 0.0);
    }

    void visibleHeightFollowsTheClassroomsLayout()
    {
        PagedView view;
        view.resize(1600, 900);
        view.resetVisibleRect();
        QCOMPARE(view.sceneRect().height(), 600.0);

        Model model;
        model.getCommandClassroomState()->setRegionAVisible(false);
        view.resetVisibleRect();
        // The width gives a scale of 1600 / 1280 = 1.25, and 900 / 1.25 = 720 of the scene fit
        // into the window. With region A visible the height stays at 600.
        QCOMPARE(view.sceneRect().height(), 720.0);
        QCOMPARE(view.getYScale(), 1.25);
        model.getCommandClassroomState()->setRegionAVisible(true);
        view.resetVisibleRect();
        QCOMPARE(view.sceneRect().height(), 600.0);
    }

    void scalesComeOnlyFromRealSizes()
    {
        PagedView fitted;
        fitted.resetRatio();
        QCOMPARE(fitted.getXScale(), 1.0);
        // A view that fits itself to its window ignores a ratio from outside; only ResizePages
        // takes it.
        fitted.setRatio(3);
        QCOMPARE(fitted.getXScale(), 1.0);
        // An empty window would give a scale of 0, so the last good scale and height are kept.
        fitted.resize(0, 0);
        fitted.resetRatio();
        fitted.resetVisibleRect();
        QCOMPARE(fitted.getXScale(), 1.0);
        QCOMPARE(fitted.sceneRect().height(), 600.0);

        PagedView scaled(ResizePages);
        scaled.setRatio(2);
        // Zero, negative, NaN and infinite ratios must all leave the earlier 2 in place, in the
        // stored scale and in the transform.
        for (double ratio : {0.0, -1.0, std::nan(""), std::numeric_limits<double>::infinity()})
            scaled.setRatio(ratio);
        QCOMPARE(scaled.getXScale(), 2.0);
        QCOMPARE(scaled.transform(), QTransform::fromScale(2, 2));
    }
};

QTEST_MAIN(TestBoardPages)
#include "tst_boardpages.moc"
