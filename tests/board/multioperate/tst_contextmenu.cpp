/*
 * Puts items on a board, selects them and works the menu that comes up, with its buttons and
 * popups, by mouse and by finger. MenuBoard does the handiwork: it draws, selects, finds the pixel
 * of a button from its id and lets waiting events run, since the menu is updated later than the
 * selection. The tests look at which buttons are offered, what they do to the items, where bar and
 * popups lie, and when a click is meant for the item below instead. The Model and the touch screen
 * from initTestCase() serve all of them.
 */
#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelPainterBase/paintparam.h"
#include "boardtest.h"
#include "fontboxforroom.h"
#include "multioperate/achoritemmanager.h"
#include "multioperate/itemmodifylayer.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelscenecontrol.h"
#include "multioperate/zelxmenuitem.h"
#include "popups/sliderbarwidget.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxshape.h"
#include "zelx/zelxtext.h"

#include <QButtonGroup>
#include <QToolButton>

#include <algorithm>

#include <qpa/qwindowsysteminterface.h>

using Menu = ZelGraphicsContextMenu;
using Ids = std::vector<int>;

// Test tables keep their cells as QVariant, which needs the type to be declared.
Q_DECLARE_METATYPE(Ids)

/** A board in a window, with the select tool in hand and its menu open. */
class MenuBoard : public ShownBoard
{
public:
    MenuBoard()
    {
        take(BoardToolBase(ZelPainterBase::ModeSelect));
        control()->openContextMenu(false);
    }

    ZelGraphicsScene *scene() const { return get()->getScene(); }
    ZelSceneControl *control() const { return get()->getSceneCtl(); }
    Menu *menu() const { return control()->getContextMenu(); }
    QList<ZelXShape *> items() const { return scene()->getAllShapes(); }
    QList<ZelXShape *> selection() const { return control()->getSelectedData(); }

    void take(const BoardToolBase &tool) { get()->setBoardToolNew(&tool); }
    /** Ends with the select tool in hand and the item selected. */
    ZelXShape *drawAndSelect(ShapeType type, const QVector<QPoint> &way = {{300, 200}, {500, 300}})
    {
        take(BoardToolPen(type, 4, "#F33B1F", LineSolid));
        drag(way);
        take(BoardToolBase(ZelPainterBase::ModeSelect));
        // The newest item is expected at the end of the list, so this holds only right after
        // drawing.
        ZelXShape *item = items().last();
        select({item});
        return item;
    }
    ZelXShape *writeAndSelect(QPoint place, int size = 24)
    {
        take(BoardToolText(size, "#FFFFFF"));
        // A drag of one point is a plain click, which starts a text at this place.
        drag({place});
        QTest::keyClicks(get(), "Mercury is small and hot");
        take(BoardToolBase(ZelPainterBase::ModeSelect));
        click({100, 100}); // gives the menu back
        ZelXShape *text = items().last();
        select({text});
        return text;
    }
    void select(const QList<ZelXShape *> &items)
    {
        control()->setSelectedData(items, false);
        QCoreApplication::processEvents(); // the menu follows later
    }

    /** Pixels of the board. */
    QPoint place(int id) const
    {
        // The map sorts the visible buttons by the x of their middle, so its values run from left
        // to right like the ids of getVisibleMenuItems().
        QMap<double, QPoint> fromLeft;
        for (const QGraphicsItem *child : menu()->childItems()) {
            const QPointF middle = child->sceneBoundingRect().center();
            if (child->isVisible())
                fromLeft.insert(middle.x(), get()->mapFromScene(middle));
        }
        const Ids ids = get()->getVisibleMenuItems();
        // The n-th id belongs to the n-th button from the left: in {9, 0, 10} the id 10 has index
        // 2 and gets the third point. An id that isn't shown gives an index past the end, for
        // which value() returns a null point.
        return fromLeft.values().value(int(std::find(ids.begin(), ids.end(), id) - ids.begin()));
    }
    void click(QPoint point)
    {
        QCursor::setPos(get()->mapToGlobal(point)); // popups look where it is
        press(point);
        release(point);
        // Lets the menu and the popups take in the click before the caller looks at them.
        QCoreApplication::processEvents();
    }
};

class TestContextMenu : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase()
    {
        m_classroom = std::make_unique<Model>();
        // Registered with Qt for the whole run, so the tests don't delete it.
        m_screen = new QTouchDevice;
        m_screen->setType(QTouchDevice::TouchScreen);
        m_screen->setCapabilities(QTouchDevice::Position);
        QWindowSystemInterface::registerTouchDevice(m_screen);
    }

    void buttons_data()
    {
        QTest::addColumn<QVector<int>>("types");
        QTest::addColumn<Ids>("teacher");
        QTest::addColumn<Ids>("student");
        // The ids are listed from left to right. Compared with closed shapes, a line lacks 1, and
        // strokes lack 1 and 4. Several items together lose 0, 1, 4 and 10, whether they are of
        // one kind or not. The student's lists are the teacher's without 3 and 4.
        const QVector<int> closed{ShapeRectangle, ShapeCircle, ShapeEllipse};
        for (int type : closed)
            QTest::addRow("type %d", type)
                << QVector<int>{type} << Ids{9, 0, 1, 10, 3, 4, 5, 6, 7} << Ids{9, 0, 1, 10, 5, 6, 7};
        QTest::newRow("line") << QVector<int>{ShapeLine} << Ids{9, 0, 10, 3, 4, 5, 6, 7} << Ids{9, 0, 10, 5, 6, 7};
        for (int type : {ShapeStroke, ShapeHighlighter})
            QTest::addRow("type %d", type) << QVector<int>{type} << Ids{9, 0, 10, 3, 5, 6, 7} << Ids{9, 0, 10, 5, 6, 7};
        QTest::newRow("two of a kind") << QVector<int>{ShapeLine, ShapeLine} << Ids{9, 3, 5, 6, 7} << Ids{9, 5, 6, 7};
        QTest::newRow("two kinds") << QVector<int>{ShapeLine, ShapeCircle} << Ids{9, 3, 5, 6, 7} << Ids{9, 5, 6, 7};
    }
    void buttons()
    {
        QFETCH(QVector<int>, types);
        QFETCH(Ids, teacher);
        QFETCH(Ids, student);
        MenuBoard board;
        // Without a selection the open menu has no buttons.
        QVERIFY(board->getVisibleMenuItems().empty());
        for (int type : types)
            board.drawAndSelect(ShapeType(type));
        board.select(board.items());
        QCOMPARE(board->getVisibleMenuItems(), teacher);
        // A teacher keeps all buttons for locked items, or nobody could unlock them again.
        board.control()->clickLockAll(true);
        QCOMPARE(board->getVisibleMenuItems(), teacher);
        QVERIFY(board->isShowMenu());

        board->setInClassroom(false); // outside, everybody is a student
        board.select(board.items());
        // The items are still locked, and for a student that means no menu at all. The call below
        // must not bring it back either.
        QVERIFY(!board->isShowMenu());
        board.control()->slotLeft(false);
        QVERIFY(board->getVisibleMenuItems().empty());
        board.control()->clickLockAll(false);
        board.select(board.items());
        QCOMPARE(board->getVisibleMenuItems(), student);

        // Being the teacher makes no difference in homework: the buttons are those of a student.
        board->setHomewrokIsTeacher(true);
        board->setBoardUseType(UseHomework); // has no locks
        board.select(board.items());
        QCOMPARE(board->getVisibleMenuItems(), student);
    }

    /** From popups and buttons of one board to another on a slow channel, with undo from both sides. */
    void choicesReachTheOthers()
    {
        TestChannel channel;
        TestBoard board(1), other(2);
        channel.join(board);
        channel.join(other);
        ZelXShape *box = board.draw({{100, 100}, {300, 200}}, ShapeRectangle);
        board.draw({{120, 120}, {320, 220}}, ShapeEllipse);
        channel.deliverAll();
        // An item has the same id on each board, which is how its copy is found.
        const ZelXShape *copy = other.scene()->findShape(box->getItemId());
        // Packs line colour, fill colour, pen width and line style into one string, such as
        // "#0097f0 #ffffff 4 0", so that one comparison covers all four.
        const auto look = [](const ZelXShape *item) {
            return QStringLiteral("%1 %2 %3 %4")
                .arg(item->getLineColor().name(), item->getFillColor().name())
                .arg(item->getPenWidth())
                .arg(item->getLineStyle());
        };

        ZelSceneControl *control = board.view()->getSceneCtl();
        control->setSelectedData({box}, false);
        const auto popup = [&board](bool fill) {
            for (FontBoxForRoom *box : board.view()->findChildren<FontBoxForRoom *>()) {
                // The popups for line and fill are of the same class. The one for fill is told by
                // its 13 colours.
                if (box->isChalk() && (box->getColorGroup()->buttons().size() == 13) == fill)
                    return box;
            }
            return static_cast<FontBoxForRoom *>(nullptr);
        };
        // Entry n is the look after n of the four choices below, so an undo has to lead from one
        // entry to the one before.
        const QStringList looks{look(box), "#0097f0 #ffffff 4 0", "#0097f0 #98cd46 4 0", "#0097f0 #98cd46 8 0",
                                "#0097f0 #98cd46 8 1"};
        popup(false)->setColor(9);
        popup(true)->setColor(7);
        popup(false)->setSize(3);
        popup(false)->onLineStyleButtonClicked(1);
        QCOMPARE(look(box), looks[4]);
        // Nothing has been delivered yet, so the copy still looks as it did at first.
        QCOMPARE(look(copy), looks[0]);
        channel.deliverAll();
        QCOMPARE(look(copy), looks[4]);
        // The other board takes back what was chosen on this one: first the line style, which
        // leaves entry 3, then the pen width, which leaves entry 2.
        for (int step : {3, 2}) {
            other.scene()->undo();
            channel.deliverAll();
            QCOMPARE(look(box), looks[step]);
            QCOMPARE(look(copy), looks[step]);
        }
        QCOMPARE(popup(false)->getSelectedSize(), 4); // the menu shows what the others have done
        box->changePenWidth(20);
        control->setSelectedData({box}, false);
        QCOMPARE(popup(false)->getSelectedSize(), 8); // the nearest that it offers
        // Back to the width that the two undos have left, so that redo() starts from the right
        // state.
        box->changePenWidth(4);
        board.scene()->redo();
        control->clickLayerTop();
        control->clickCopy();
        channel.deliverAll();
        QCOMPARE(other.content(), board.content());
        QCOMPARE(control->getSelectedData().size(), 1);
        // The copy is what is selected now. It has to lie 20 to the right of and 20 below its
        // original, apart from rounding.
        const QPointF way =
            control->getSelectedData().first()->getSceneRect().topLeft() - box->getSceneRect().topLeft();
        QVERIFY((way - QPointF(20, 20)).manhattanLength() < 0.1);
    }

    void clicksWorkByMouseAndFinger_data()
    {
        QTest::addColumn<bool>("byFinger");
        QTest::newRow("mouse") << false;
        QTest::newRow("finger") << true;
    }
    void clicksWorkByMouseAndFinger()
    {
        QFETCH(bool, byFinger);
        MenuBoard board;
        const auto click = [&](QPoint point) { byFinger ? tap(board, point) : board.click(point); };
        ZelXShape *box = board.drawAndSelect(ShapeRectangle);
        // A click that falls through the menu to the board would change the selection or the
        // items, so this shows that it was caught.
        const auto isSame = [&] { return board.selection() == QList<ZelXShape *>{box} && board.items().size() == 1; };

        // A popup stays open over several choices, and its bare ground does nothing.
        for (int id : {Menu::ItemBorder, Menu::ItemFill}) {
            click(board.place(id));
            QWidget *popup = openPopup(board);
            QVERIFY(popup);
            for (int colour : {9, 5}) {
                // The number of a button in its group is also the index of its colour in the
                // palette.
                auto *button = qobject_cast<FontBoxForRoom *>(popup)->getColorGroup()->button(colour);
                // Clicks are given in pixels of the board, so the middle of the button has to be
                // mapped to it.
                click(button->mapTo(board.get(), button->rect().center()));
                QCOMPARE((id == Menu::ItemFill ? box->getFillColor() : box->getLineColor()).rgb(),
                         PaintParam::palette()[colour].rgb());
                QVERIFY(byFinger ? popup->isVisible() : isSame());
            }
            click(popup->mapTo(board.get(), QPoint(3, 3)));
            QVERIFY(isSame());
        }
        // The loop has left the popup for fill open.
        click(board.place(Menu::ItemFill));
        QVERIFY(!openPopup(board)); // the second click on its button
        click(board.place(Menu::ItemLockAll));
        QVERIFY(box->isLockAll() && isSame());
        click(board.place(Menu::ItemLockAll));
        QVERIFY(!box->isLockAll() && isSame());
        click(board.place(Menu::ItemLockSize));
        QVERIFY(box->isLockSize() && !box->isLockAll() && isSame());
        click(board.place(Menu::ItemLayer));
        QVERIFY(qobject_cast<ItemModifyLayer *>(openPopup(board)));
        // The copy is selected as soon as it is made, so the Delete key below removes it and
        // leaves the box.
        click(board.place(Menu::ItemCopy));
        QCOMPARE(board.items().size(), 2);
        QTest::keyClick(board.get(), Qt::Key_Delete);
        QCOMPARE(board.items(), QList<ZelXShape *>{box});
        board.select({box});
        click(board.place(Menu::ItemDelete));
        QVERIFY(board.items().isEmpty());
        QVERIFY(!board->isShowMenu());
    }

    /** What others do meanwhile doesn't take the button from under the pointer. */
    void clickGoesOnWhileOthersWork()
    {
        MenuBoard board;
        ZelXShape *box = board.drawAndSelect(ShapeRectangle);
        const QPoint copy = board.place(Menu::ItemCopy);
        board.press(copy);
        box->setLineColor(QColor(Qt::green));
        board.control()->updateSelectedData(false);
        // The change has to reach the menu while the mouse button is still held down, so the late
        // update is run before the release.
        QCoreApplication::processEvents();
        board.release(copy);
        QCOMPARE(board.items().size(), 2);
    }

    void roundButtonOpensTheBar()
    {
        MenuBoard board;
        ZelXShape *box = board.drawAndSelect(ShapeRectangle);
        board.click(board.place(Menu::ItemClose));
        QVERIFY(!board->isShowMenu());
        QVERIFY(!board.scene()->isShowMenu()); // the next start remembers
        // A new selection must not open a bar that was closed by hand.
        board.select({box});
        QVERIFY(!board->isShowMenu());

        // The second half of a double click hits what has opened under it.
        const QPoint button =
            board->mapFromScene(board.control()->getAchorItemManager()->menuAnchor()) + QPoint(-8, 16);
        // The first click lands on the round button and opens the bar. Its second half then falls
        // on the button for locking, which has come up at the same place. The lines below make
        // sure that this button is there and that it wasn't triggered.
        QTest::mouseDClick(board->windowHandle(), Qt::LeftButton, {}, button);
        QVERIFY(board->isShowMenu());
        QCoreApplication::processEvents();
        QCOMPARE(board->itemAt(button), board->itemAt(board.place(Menu::ItemLockAll)));
        QVERIFY(!box->isLockAll());

        // On a button of the open bar it is two clicks.
        QSignalSpy locks(board.menu(), &Menu::clickLockSize);
        QTest::mouseDClick(board->windowHandle(), Qt::LeftButton, {}, board.place(Menu::ItemLockSize));
        // Both halves count here: the first one locks the size and the second unlocks it.
        QCOMPARE(locks, QList<QVariantList>({{true}, {false}}));

        // A closed bar is not in the way.
        const QPoint place = board.place(Menu::ItemDelete);
        board.click(board.place(Menu::ItemClose));
        board.click(place);
        QVERIFY(board.selection().isEmpty());
    }

    void textsOpenBelowTheMenu_data()
    {
        QTest::addColumn<bool>("isBarOpen");
        QTest::addColumn<bool>("isSelected");
        QTest::newRow("bar") << true << false;
        QTest::newRow("round button") << false << false;
        QTest::newRow("round button of what is selected") << false << true;
    }
    /** It comes up over what is tall and ends in the last line of a page. */
    void textsOpenBelowTheMenu()
    {
        QFETCH(bool, isBarOpen);
        QFETCH(bool, isSelected);
        MenuBoard board;
        ZelXShape *text = board.writeAndSelect({500, 430}, 64);
        // Read in advance, while the text is selected and the bar is open. Later the same pixel is
        // clicked with the menu gone or closed.
        const QPoint bin = board.place(Menu::ItemDelete);
        const QPoint middle = board->mapFromScene(board.control()->getAchorItemManager()->menuAnchor()) + QPoint(0, 16);
        const QPoint place = isBarOpen ? bin : middle;
        // Only where text and menu overlap is there a choice between them, so without this the
        // test would prove nothing.
        QVERIFY(text->getSceneRect().contains(board->mapToScene(place)));
        if (!isBarOpen)
            board.click(board.place(Menu::ItemClose));
        if (!isSelected) {
            for (int click = 0; click < 3; ++click) {
                board.select({});
                // This click far away lies between two rounds, so that the next one can't form a
                // double click with the last.
                board.click({100, 100});
                board.click(place);
                QCOMPARE(board.selection(), QList<ZelXShape *>{text});
                // The click selects the text, and the menu comes up in the state in which it was
                // left, with a button right under the pointer.
                QCOMPARE(board->isShowMenu(), isBarOpen);
                // The second one comes too late for a double click, and too early to be meant for the menu.
                board.click(place);
                QCOMPARE(board.selection(), QList<ZelXShape *>{text});
                QCOMPARE(board->isShowMenu(), isBarOpen);
            }
        }
        // In each row the double click is meant for the text and has to open it for typing,
        // whatever part of the menu lies over it.
        QTest::mouseDClick(board->windowHandle(), Qt::LeftButton, {}, place);
        QVERIFY(board->isEditingText());
        QTest::keyClicks(board.get(), "!");
        // A click elsewhere ends the typing, so that the text below can be read with the new sign
        // at its end.
        board.click({100, 100});
        QVERIFY(dynamic_cast<ZelXText *>(text)->getText().endsWith("hot!"));
    }

    void menuIsNewForASecond_data()
    {
        QTest::addColumn<bool>("byFinger");
        QTest::newRow("slow clicks") << false;
        QTest::newRow("taps with the text tool, which bring it up anew") << true;
    }
    /** Also for whoever goes on clicking. */
    void menuIsNewForASecond()
    {
        QFETCH(bool, byFinger);
        MenuBoard board;
        board.writeAndSelect({500, 430}, 64);
        // Later the bar comes up with this button under the pointer, so clicks that follow too
        // soon hit it without being meant for it.
        const QPoint bin = board.place(Menu::ItemDelete);
        board.select({});
        board.click({100, 100});
        if (byFinger)
            board.take(BoardToolText(24, "#FFFFFF"));
        byFinger ? tap(board, bin) : board.click(bin);
        // Four rounds of 400 ms are longer than the second for which the menu is new. Clicks made
        // meanwhile must not start that time again, or the item would never be deleted.
        for (int i = 0; i < 4 && !board.items().isEmpty(); ++i) {
            // The mouse button is held down during the wait, so a slow click is pressed early and
            // released late. A tap comes as a whole after the wait.
            if (!byFinger)
                board.press(bin);
            QTest::qWait(400);
            byFinger ? tap(board, bin) : board.release(bin);
        }
        QVERIFY(board.items().isEmpty());
    }

    /** The text grows and shrinks meanwhile. */
    void sizesAreTriedOneAfterTheOther()
    {
        MoleDataManagerLi::setUsingBlackBoardNew(false); // with a slider
        MenuBoard board;
        ZelXShape *text = board.writeAndSelect({300, 200});
        board.click(board.place(Menu::ItemFont));
        const QWidget *popup = openPopup(board);
        const auto *slider = popup->findChild<SliderBarWidget *>();
        // Both ends are measured only once, so the popup has to keep its place while the size of
        // the text changes under it.
        const QPoint left = slider->mapTo(board.get(), QPoint(8, 8));
        const QPoint right = slider->mapTo(board.get(), QPoint(slider->width() - 8, 8));
        // Pulling 200 pixels past an end must give the limit itself, 64 or 10, and not go beyond
        // it.
        const QPoint beyond(200, 0);
        const auto pull = [&board](QPoint from, QPoint to) {
            QCursor::setPos(board->mapToGlobal(to));
            board.drag({from, to});
            QCoreApplication::processEvents();
        };
        for (int round = 0; round < 2; ++round) {
            pull(left, right + beyond);
            QCOMPARE(text->getPenWidth(), 64);
            pull(right, left - beyond);
            QCOMPARE(text->getPenWidth(), 10);
        }
        pull(left, right);
        // The second click on its button closes the popup. Until then the menu stays where it was,
        // although the text has grown.
        board.click(board.place(Menu::ItemFont));
        QVERIFY(!popup->isVisible());
        QVERIFY(board.menu()->sceneBoundingRect().top() > text->getSceneRect().bottom()); // now it follows
    }

    /** Such as a ruler. */
    void popupsCoverWhatLiesOverTheBoard()
    {
        QWidget room;
        QWidget overlay(&room);
        // Becomes null when the popup is deleted, which is checked after the board is gone.
        QPointer<QWidget> popup;
        {
            MenuBoard board;
            board.drawAndSelect(ShapeRectangle);
            // The board now lies in a larger widget together with the overlay. The room is
            // declared outside the block and so outlives the board.
            board->setParent(&room);
            for (QWidget *widget : {&room, &overlay, static_cast<QWidget *>(board.get())})
                widget->resize(1280, 590);
            board->move(0, 0);
            overlay.raise();
            board->show();
            room.show();
            const auto open = [&board] {
                // The overlay lies over the board and would take a mouse click, so the button is
                // triggered directly.
                static_cast<ZelXMenuItem *>(board->itemAt(board.place(Menu::ItemLayer)))->click();
            };
            open();
            // Looked for in the room, as a popup inside the board could never lie over the
            // overlay.
            popup = room.findChild<ItemModifyLayer *>();
            QVERIFY(popup->isVisible());
            // childAt() returns the topmost widget, which has to be the popup or a part of it.
            QVERIFY(popup->isAncestorOf(room.childAt(popup->geometry().center())));
            board->hide();
            QVERIFY(!popup->isVisible());
        }
        // The room still exists, so the popup has to go with its board and not with its parent.
        QVERIFY(!popup);
    }

    void opensAfterTheBoardWasCleared()
    {
        MenuBoard board;
        board.drawAndSelect(ShapeRectangle);
        board->clearRequested();
        QCoreApplication::processEvents();
        QVERIFY(!board->isShowMenu());
        // The items the menu belonged to are gone, but it has to work for the next one.
        board.drawAndSelect(ShapeEllipse);
        QVERIFY(board->isShowMenu());
    }

    void staysWithItsSelection()
    {
        MenuBoard board;
        board.drawAndSelect(ShapeRectangle);
        // It is enough if either the anchor or a part of the bar lies in the visible part of the
        // scene.
        const auto isInSight = [&board] {
            const QRectF seen = board->getVisibleSceneRect();
            return seen.contains(board.control()->getAchorItemManager()->menuAnchor()) ||
                   seen.intersects(board.menu()->sceneBoundingRect());
        };
        QVERIFY(isInSight());
        board->turnToPage(2, false, false);
        QCoreApplication::processEvents();
        // The selection stays on the first page, and the menu must not follow to another one.
        QVERIFY(!isInSight());
        board->turnToPage(0, false, false);
        QCoreApplication::processEvents();
        QVERIFY(isInSight());
    }

    void staysInsideTheBoard_data()
    {
        QTest::addColumn<QSize>("size");
        QTest::newRow("whole") << QSize(1280, 590);
        // Half as large in both directions, while the row below changes only the width and so the
        // proportions.
        QTest::newRow("small") << QSize(640, 295);
        QTest::newRow("squashed") << QSize(900, 590);
    }
    void staysInsideTheBoard()
    {
        QFETCH(QSize, size);
        MenuBoard board;
        board->resize(size);
        QCoreApplication::processEvents();
        const QRect screen(board->mapToGlobal({}), size);
        for (const QPoint corner : {QPoint(0, 0), QPoint(1, 0), QPoint(1, 1), QPoint(0, 1)}) {
            // Leaves 5 pixels to the edge for an item of 50: with a width of 1280 it reaches from
            // 5 to 55 or from 1225 to 1275.
            const QPoint from(corner.x() * (size.width() - 60) + 5, corner.y() * (size.height() - 60) + 5);
            board.drawAndSelect(ShapeRectangle, {from, from + QPoint(50, 50)});
            const QRect bar = board->getMenuItemsScreenRect();
            QVERIFY(qAbs(bar.height() - 41) <= 1); // at each zoom
            // One pixel more on each side allows for rounding, as with the height.
            QVERIFY(screen.adjusted(-1, -1, 1, 1).contains(bar));
            for (int id : {Menu::ItemBorder, Menu::ItemLayer}) {
                board.click(board.place(id));
                const QWidget *popup = openPopup(board);
                QVERIFY(screen.contains(QRect(popup->mapToGlobal({}), popup->size())));
                // Closed before the next button is clicked, so that openPopup() can't find the old
                // one.
                board.menu()->hideAllPopups();
            }
        }
    }

    void picturesExist_data()
    {
        QTest::addColumn<bool>("light");
        QTest::newRow("dark") << false;
        QTest::newRow("light") << true;
    }
    /** Where one is missing, Qt says so while it paints. */
    void picturesExist()
    {
        QFETCH(bool, light);
        MenuBoard board;
        if (light) {
            board->setInClassroom(false);
            board->setHomewrokIsTeacher(true);
            board->setBoardUseType(BoardUseType(2));
        }
        ZelXShape *box = board.drawAndSelect(ShapeRectangle);
        missing.clear();
        // The handler that was there before is kept and put back at the end, so that later tests
        // print their messages as usual.
        const QtMessageHandler before =
            qInstallMessageHandler([](QtMsgType, const QMessageLogContext &, const QString &text) {
                if (text.contains("Cannot open"))
                    missing += text;
            });
        const auto paintAll = [&](const Ids &ids) {
            board.select({box});
            board->grab();
            for (int id : ids) {
                // A button may have another picture while the pointer is over it, so each one is
                // painted in that state too.
                board.move(board.place(id)); // the picture under the pointer
                board->grab();
            }
        };
        for (int colour = 0; colour < 13; ++colour) {
            // Lines have the colours 0 to 11 and fills one more, so the last round takes 11 for
            // the line and 12 for the fill.
            box->setLineColor(PaintParam::palette()[qMin(colour, 11)]);
            box->setFillColor(PaintParam::palette()[colour]);
            paintAll({Menu::ItemBorder, Menu::ItemFill});
        }
        paintAll(board->getVisibleMenuItems());
        // Locked items are painted once more, since the buttons can look different for them.
        box->setLockAll(true);
        paintAll(board->getVisibleMenuItems());
        qInstallMessageHandler(before);
        QCOMPARE(missing, QStringList());
    }

private:
    // Static because a message handler is a plain function pointer: its lambda can't capture
    // anything. Both rows share the list, so it is emptied before each use.
    static inline QStringList missing;

    static QWidget *openPopup(const MenuBoard &board)
    {
        // Looks only at direct children of the board and returns the first visible one of the two
        // kinds of popup, or null. A popup that belongs to another parent isn't found.
        for (QObject *child : board->children()) {
            auto *popup = qobject_cast<QWidget *>(child);
            if (popup && popup->isVisible() &&
                (qobject_cast<ZelFontBox *>(popup) || qobject_cast<ItemModifyLayerInterface *>(popup)))
                return popup;
        }
        return nullptr;
    }
    void tap(const MenuBoard &board, QPoint point)
    {
        QWindow *window = board->windowHandle();
        // QTest sends a touch when the temporary sequence is destroyed at the end of the
        // statement, so press and release arrive as two events.
        QTest::touchEvent(window, m_screen).press(0, point, window);
        QTest::touchEvent(window, m_screen).release(0, point, window);
        QCoreApplication::processEvents();
    }

    std::unique_ptr<Model> m_classroom;
    QTouchDevice *m_screen = nullptr;
};

QTEST_MAIN(TestContextMenu)
#include "tst_contextmenu.moc"
