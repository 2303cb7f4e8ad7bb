/*
 * Checks the bookkeeping of a scene: finding items by id, their layers, normalized coordinates and
 * the count of pictures being loaded. Each test has a board of its own and calls the scene
 * directly. After a removal findShape gives nothing, while userFindShape still gives the item,
 * because removed items are kept until clearRemovedShapeCache.
 */
#include "boardtest.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxshapegroup.h"

#include <limits>

/** Items by id, and the coordinates that all boards share. */
class SceneTest : public QObject
{
    Q_OBJECT

private slots:
    void removedItemsStayUntilTheCacheGoes()
    {
        TestBoard board;
        ZelGraphicsScene *scene = board.scene();
        ZelXShape *first = board.draw({{100, 100}, {200, 200}}, ShapeRectangle);
        // QPointer turns null when its object is deleted, so the test can ask later without
        // touching freed memory.
        const QPointer<ZelXShapeObj> firstLife = first->getShapeObj();
        const ZelXUuid id = first->getItemId();

        scene->userAddShape(first, true);
        QCOMPARE(scene->getShapeCountZelx(), 1);
        scene->userRemoveShape(first, true);
        QVERIFY(!scene->findShape(id));
        QCOMPARE(scene->userFindShape(id), first);

        // Another object takes over the id, as after a reshape. Undo may still ask for the first one.
        ZelXShape *second = first->clone();
        // Two objects now share one id, the first of them only in the cache. userFindShape must
        // prefer the one in the scene.
        second->setItemId(id);
        scene->userAddShape(second, true);
        QCOMPARE(scene->userFindShape(id), second);
        scene->userRemoveShape(second, true);
        scene->userAddShape(first, true);
        QCOMPARE(scene->findShape(id), first);

        const QPointer<ZelXShapeObj> secondLife = second->getShapeObj();
        scene->clearRemovedShapeCache();
        // No event loop runs here, so pending deleteLater calls are carried out by hand. The first
        // shape is back in the scene and must survive; the second was only in the cache and goes.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QVERIFY(firstLife);
        QVERIFY(!secondLife);
    }

    void groupsStandApart()
    {
        TestBoard board;
        ZelGraphicsScene *scene = board.scene();
        ZelXShape *line = board.draw({{100, 100}, {200, 200}}, ShapeLine);
        ZelXShape *group = ZelXShape::createShape(ShapeGroup, scene);
        scene->userAddShape(group, true);
        // The count takes in the line but not the group, although getAllShapes lists both. By id,
        // only userFindShape finds the group.
        QCOMPARE(scene->getShapeCountZelx(), 1);
        QCOMPARE(scene->getAllShapes(), QList<ZelXShape *>({line, group}));
        QVERIFY(!scene->findShape(group->getItemId()));
        QCOMPARE(scene->userFindShape(group->getItemId()), group);
        scene->userRemoveShape(group, true);
        QVERIFY(!scene->existInScene(group));
    }

    void coordinatesFollowTheSceneSize()
    {
        TestBoard board;
        ZelGraphicsScene &scene = *board.scene();
        scene.setSceneRect(QRectF(0, 0, 1280, 720));
        QCOMPARE(scene.normalizeX(640), 0.5);
        scene.changeNormalizeFactor(2.0, 1.0);
        QCOMPARE(scene.normalizeX(640), 1.0);
        // The factor works one way only: 640 normalizes to 640 / 1280 * 2 = 1.0, but 1.0 comes
        // back as the full width of 1280.
        QCOMPARE(scene.recoveryX(1.0), 1280.0);
        // No page yet, as while the view is built.
        scene.setSceneRect(QRectF(0, 0, 0, 1440));
        // A rect without width leaves the old size in force, so this is still 360 / 720. With the
        // next rect it is 360 / 1440 = 0.25.
        QCOMPARE(scene.normalizeY(360), 0.5);
        scene.setSceneRect(QRectF(0, 0, 1280, 1440));
        QCOMPARE(scene.normalizeY(360), 0.25);
    }

    void thereIsAlwaysALayerAboveAndBelow()
    {
        TestBoard board;
        ZelGraphicsScene *scene = board.scene();
        // Both ends of the int range are taken at once, so one more step up or down would
        // overflow.
        scene->updateZValueRange(std::numeric_limits<int>::max());
        scene->updateZValueRange(std::numeric_limits<int>::min());
        QCOMPARE(board.draw({{100, 100}, {200, 200}})->getZValue(), std::numeric_limits<int>::max());
        board.draw({{100, 100}, {200, 200}});
        // The lowest value stops one above the smallest int, which leaves room for a layer below
        // it.
        QCOMPARE(scene->getMinZValue(), std::numeric_limits<int>::min() + 1);
    }

    void loadingEndsWithTheLastPicture()
    {
        TestBoard board;
        ZelGraphicsScene *scene = board.scene();
        QSignalSpy loaded(board.view(), &ZelGraphicsView::finishLoadRemoteData);
        QSignalSpy downloaded(board.view(), &ZelGraphicsView::finishDownloadPixmap);
        scene->startDownloadPixmap();
        scene->startDownloadPixmap();
        // The data is complete here, but two pictures are still open. The first end leaves one, so
        // neither signal may come yet; the second brings both.
        scene->setRemoteData({}, true);
        scene->endDownloadPixmap();
        QVERIFY(loaded.isEmpty() && downloaded.isEmpty());
        scene->endDownloadPixmap();
        QCOMPARE(loaded.size(), 1);
        QCOMPARE(downloaded.size(), 1);
        // Pictures that come later have nothing to do with it.
        scene->startDownloadPixmap();
        scene->endDownloadPixmap();
        QCOMPARE(loaded.size(), 1);
        QCOMPARE(downloaded.size(), 2);
    }
};

QTEST_MAIN(SceneTest)
#include "tst_zelgraphicsscene.moc"
