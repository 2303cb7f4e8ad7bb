/*
 * Drives the menu bar of selected board items with simulated mouse and touch input and checks what
 * the bar shows and what it does to the items. A board fixture draws a box or writes text and
 * selects it, after which the bar's visible buttons are read from left to right and addressed by
 * their position. Clicks go to the native window, so they pass through event delivery as real
 * input does. The results are read back from the item, the scene, the popups and the grabbed
 * pixels. Because positions serve as button names, adding or moving a button in the bar shifts the
 * numbers used in the tests.
 */
#include "LinkEngine/model.h"
#include "ZelBaseSupport/zelhomeworkmenu.h"
#include "ZelBaseSupport/zelxinterfacemngr.h"
#include "ZelBasicWidgets/zelcolorpickerwidget.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelPainterBaseInterface/zelinterfacemngr.h"
#include "ZelPainterBaseInterface/zelmenumngr.h"
#include "ZelPainterBaseInterface/zelwebproxy.h"
#include "boardtest.h"
#include "multioperate/itemmodifylayer.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelscenecontrol.h"
#include "zelfontbox.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxshape.h"
#include "zelxpainter.h"

#include <QButtonGroup>

#include <algorithm>

#include <qpa/qwindowsysteminterface.h>

using Menu = ZelGraphicsContextMenu;
using ZelPainterBase::ZelMenuItem;

/** An X board on which a student does homework, with the menu of selected items open. */
class HomeworkBoard : public ShownXBoard
{
public:
    HomeworkBoard()
        : ShownXBoard("homework")
    {
        get()->setInClassroom(false);
        get()->setBoardUseType(UseHomework);
        get()->getSceneCtl()->openContextMenu(true);
    }

    // The tool goes in by address and callers pass temporaries, so the pointer is good only until
    // the calling statement ends.
    void take(const BoardToolBase &tool) { get()->setBoardToolNew(&tool); }
    // Needs at least one shape in the scene, since last() on an empty list is not allowed.
    ZelXShape *item() const { return get()->getScene()->getAllShapes().last(); }
    void select()
    {
        get()->getSceneCtl()->setSelectedData({item()}, false);
        QCoreApplication::processEvents(); // the menu follows later
    }
    void drawBox()
    {
        // The pen has to give way to the select mode before select(), or the board would still be
        // in its drawing mode when the menu is used.
        take(BoardToolPen(ShapeRectangle, 4, "#F33B1F", LineSolid));
        drag({{300, 100}, {500, 200}});
        take(BoardToolBase(ZelPainterBase::ModeSelect));
        select();
    }
    void writeText()
    {
        // Press and release share one point, so this is a click and not a drag; the keys then go
        // to the board itself.
        take(BoardToolText(48, "#FFFFFF"));
        press({300, 100});
        release({300, 100});
        QTest::keyClicks(get(), "text");
        take(BoardToolBase(ZelPainterBase::ModeSelect));
        select();
    }

    /** All that can be seen in the bar, from left to right. */
    QList<ZelMenuItem *> buttons() const
    {
        QList<ZelMenuItem *> found;
        for (QGraphicsItem *child : get()->getSceneCtl()->getContextMenu()->childItems()) {
            if (auto *button = dynamic_cast<ZelMenuItem *>(child); button && button->isVisible())
                found.append(button);
        }
        // childItems() comes in stacking order, which says nothing about the layout. Sorting by x
        // makes index 0 the leftmost button, and placeOf() depends on that.
        std::sort(found.begin(), found.end(), [](const auto *a, const auto *b) { return a->x() < b->x(); });
        return found;
    }
};

/** A host that brings its own way to the cloud. */
class OwnCloud : public ZelXInterfaceMngr
{
public:
    using ZelXInterfaceMngr::ZelXInterfaceMngr;

    ZelPainterBase::ZelWebProxy *createWebProxy() override
    {
        class Proxy : public ZelPainterBase::ZelWebProxy
        {
            // The bodies stay empty because the test asks only whether a button is offered; no
            // picture is transferred.
            void mattingPixmap(const QString &, const QString &) override {}
            void startUploadPix2Cos(QString, QPixmap) override {}
            void downloadPixFromCos(QString, QString, bool) override {}
            void requestGetClouddiskFilesInfoByHomeworkFileId(QString) override {}
            QString getFullUrl(QString path) override { return path; }
        };
        return new Proxy;
    }
};

// Qt Test calls initTestCase() first and then the private slots in the order of declaration. Each
// test builds its own board, so only the model, the touch device and the message list are shared.
class TestXMenu : public QObject
{
    Q_OBJECT

    static inline QStringList missing;

    // Made before the first board and kept until the test object goes. The boards are locals of
    // the test functions, so it outlives them.
    std::unique_ptr<Model> m_classroom;
    QTouchDevice *m_screen = nullptr;

    using Click = std::function<void(const HomeworkBoard &board, QPoint point)>;
    Click clickBy(bool finger) const
    {
        // The capture copies finger but reaches m_screen through this, so the returned function
        // must not outlive the test object.
        return [=](const HomeworkBoard &board, QPoint point) {
            QWindow *window = board->windowHandle();
            QCursor::setPos(board->mapToGlobal(point)); // popups look where it is
            if (finger) {
                // A touch sequence sends its event when the temporary is destroyed at the end of
                // the statement. Two statements therefore give two events, a press and then a
                // release of the same touch point 0.
                QTest::touchEvent(window, m_screen).press(0, point, window);
                QTest::touchEvent(window, m_screen).release(0, point, window);
            } else {
                QTest::mouseMove(window, point);
                QTest::mouseClick(window, Qt::LeftButton, {}, point);
            }
            QCoreApplication::processEvents();
        };
    }
    static QPoint placeOf(const HomeworkBoard &board, int button)
    {
        // Worked out anew for each click, because the bar may have moved or changed its buttons
        // since the last one. The index must be below the number of visible buttons.
        return board->mapFromScene(board.buttons().at(button)->sceneBoundingRect().center());
    }
    static ZelFontBox *openPopup(const HomeworkBoard &board)
    {
        // Hidden popups can remain children of the board, so finding one is not enough; it must be
        // visible. Null means that none is open.
        for (auto *popup : board->findChildren<ZelFontBox *>()) {
            if (popup->isVisible())
                return popup;
        }
        return nullptr;
    }

private slots:
    void initTestCase()
    {
        m_classroom = std::make_unique<Model>();
        m_screen = new QTouchDevice;
        m_screen->setType(QTouchDevice::TouchScreen);
        m_screen->setCapabilities(QTouchDevice::Position);
        QWindowSystemInterface::registerTouchDevice(m_screen);
    }

    void onlyHomeworkIsWhite_data()
    {
        QTest::addColumn<QString>("name");
        QTest::addColumn<int>("use");
        QTest::addColumn<bool>("inClassroom");
        QTest::addColumn<bool>("online");
        QTest::addColumn<bool>("isWhite");
        // The first row is the reference, and each later row changes one value of it. The enum
        // travels as int and is cast back in the test.
        QTest::newRow("homework") << "homework" << int(UseHomework) << false << false << true;
        QTest::newRow("other board") << "other" << int(UseOrdinary) << false << false << true;
        QTest::newRow("document editor") << "homework" << int(UseDocumentEditor) << false << false << false;
        QTest::newRow("in class") << "homework" << int(UseHomework) << true << false << false;
        QTest::newRow("online") << "homework" << int(UseHomework) << false << true << false;
        QTest::newRow("the class's board") << "bb" << int(UseHomework) << false << false << false;
    }
    void onlyHomeworkIsWhite()
    {
        QFETCH(QString, name);
        QFETCH(int, use);
        QFETCH(bool, inClassroom);
        QFETCH(bool, online);
        QFETCH(bool, isWhite);
        HomeworkBoard board;
        // These values replace those set by the fixture's constructor, and they must be in place
        // before drawBox() selects the item and brings up the menu.
        board->setSceneName(name);
        board->setInClassroom(inClassroom);
        board->setBoardUseType(BoardUseType(use));
        board->setIsOnline(online);
        board.drawBox();
        QCOMPARE(board->usesLightLook(), isWhite); // for the handles
        QCOMPARE(board->findChild<ItemModifyLayerHw *>() != nullptr, isWhite);
        const QList<ZelMenuItem *> buttons = board.buttons();
        const bool hasWhiteButtons = std::any_of(buttons.begin(), buttons.end(), [](ZelMenuItem *button) {
            return dynamic_cast<ZelHomeworkMenu::ZelMenuItemDefault *>(button);
        });
        QCOMPARE(hasWhiteButtons, isWhite);
        // The corner of the first button is sampled rather than its centre, to get the ground and
        // not the picture. Lightness runs from 0 to 255, so above 200 means a light bar.
        const QColor ground =
            board->grab().toImage().pixelColor(board->mapFromScene(buttons.first()->sceneBoundingRect().topLeft()));
        QCOMPARE(ground.lightness() > 200, isWhite);
    }

    void backgroundsGoWhereThereIsACloud()
    {
        const ShownXBoard board;
        QPixmap picture(300, 200);
        picture.fill(Qt::green);
        board->getSceneCtl()->openContextMenu(true);
        const auto isOffered = [&] {
            // Clearing first makes the next call a real change of selection, so the menu is put
            // together again with the interface manager of that moment. Counting to exactly 1 also
            // catches a button offered twice.
            board->clearSelectedItems();
            board->getSceneCtl()->setSelectedData(board->getScene()->getAllShapes(), false);
            QCoreApplication::processEvents(); // the menu follows later
            const std::vector<int> buttons = board->getVisibleMenuItems();
            return std::count(buttons.begin(), buttons.end(), int(Menu::ItemMatting)) == 1;
        };
        board->pixRequested(picture);
        // The picture may arrive later, so this polls until the scene holds it; isOffered() needs
        // a shape to select.
        QTRY_COMPARE(board->getScene()->getShapeCountZelx(), 1);
        QVERIFY(!isOffered());
        board->setInterfaceMngr(new OwnCloud(board.get()));
        QVERIFY(isOffered());
    }

    void choicesAreOneStepEach_data()
    {
        QTest::addColumn<bool>("finger");
        QTest::newRow("mouse") << false;
        QTest::newRow("finger") << true;
    }
    void choicesAreOneStepEach()
    {
        QFETCH(bool, finger);
        const Click click = clickBy(finger);
        HomeworkBoard board;
        board.drawBox();
        // Close, outline and its ring, filling and its ring, line, layers, copy, delete
        QCOMPARE(board.buttons().size(), 9);
        // Outline and filling are joined as ARGB names, so a change of opacity alone also counts
        // as a new look.
        const auto look = [&board] {
            return board.item()->getLineXColor().toQColor().name(QColor::HexArgb) +
                   board.item()->getFillXColor().toQColor().name(QColor::HexArgb);
        };
        QStringList looks{look()};
        // Each call appends the current look, changed or not, so call it exactly once per expected
        // undo step.
        const auto hasChanged = [&] {
            const bool isNew = look() != looks.last();
            looks.append(look());
            return isNew;
        };

        // 1 is the outline and 3 the filling; button + 1 reaches the ring of each, 2 and 4.
        for (int button : {1, 3}) {
            click(board, placeOf(board, button));
            QVERIFY(openPopup(board));
            const QAbstractButton *colour = openPopup(board)->getColorGroup()->button(9);
            click(board, colour->mapTo(board.get(), colour->rect().center()));
            QVERIFY(hasChanged());

            // Rejecting comes first and must leave the look as it was, so it adds no entry to the
            // list. Accepting adds one: alpha 130 is 82 in hex, hence "#82010203".
            for (const bool isAccepted : {false, true}) {
                click(board, placeOf(board, button + 1));
                QVERIFY(!openPopup(board));
                const QPointer<ZelColorPickerWidget> picker = board->findChild<ZelColorPickerWidget *>();
                QVERIFY(picker && picker->isVisible());
                picker->setCurrentColor(QColor(1, 2, 3, 130));
                isAccepted ? picker->accept() : picker->reject();
                // Deferred deletion is not carried out by a plain processEvents() here, so it is
                // forced; the QPointer turning null then proves that the picker is gone.
                QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
                QVERIFY(!picker);
                if (isAccepted)
                    QVERIFY(hasChanged() && looks.last().contains("#82010203"));
                else
                    QCOMPARE(look(), looks.last());
            }
            click(board, placeOf(board, button));
            QCOMPARE(openPopup(board)->getColorGroup()->checkedId(), -1); // it has no such colour
            openPopup(board)->hide();
        }
        QTest::qWait(300); // until the board has heard of its own steps
        // Two buttons with two accepted choices each give four steps, so the list holds five looks
        // and the loop undoes four times. Had a choice taken two steps, one undo would stop
        // halfway and the next comparison would fail.
        while (looks.size() > 1) {
            QCOMPARE(look(), looks.takeLast());
            board->getScene()->undo(); // students have no key for it
        }
        QCOMPARE(look(), looks.last());

        board.select();
        click(board, placeOf(board, 6));
        QVERIFY(board->findChild<ItemModifyLayerHw *>()->isVisible());
        click(board, placeOf(board, 7));
        QCOMPARE(board->getScene()->getAllShapes().size(), 2);
        click(board, placeOf(board, 8));
        QCOMPARE(board->getScene()->getAllShapes().size(), 1);
        // The selected shape was just deleted, so the remaining one is selected to bring the bar
        // back before it is closed.
        board.select();
        click(board, placeOf(board, 0));
        QVERIFY(!board->isShowMenu());
    }

    void letterAndSizeOpenOnePopup_data() { choicesAreOneStepEach_data(); }
    void letterAndSizeOpenOnePopup()
    {
        QFETCH(bool, finger);
        const Click click = clickBy(finger);
        HomeworkBoard board;
        board.writeText();
        // This pointer is used to the end of the test, so the bar must keep the same size button
        // through updates and a new selection.
        const auto *size = dynamic_cast<ZelHomeworkMenu::ZelFontSizeItem *>(board.buttons().at(2));
        QVERIFY(size);
        QCOMPARE(size->getFontSize(), 48);
        for (int button : {1, 2}) {
            click(board, placeOf(board, button));
            QVERIFY(openPopup(board));
            board->getSceneCtl()->updateButtonsAndMenu(); // it stays while the bar follows
            QVERIFY(openPopup(board));
            // The loop number does double duty, as the button's position and as the index into the
            // popup's sizes, so the two passes choose different entries.
            openPopup(board)->setSize(button);
            QCOMPARE(size->getFontSize(), openPopup(board)->getSizes()[button]);
            QCOMPARE(board.item()->getPenWidth(), size->getFontSize());
            openPopup(board)->hide();
            QCoreApplication::processEvents(); // the text is smaller now, and the bar follows
        }
        board.item()->changePenWidth(20); // another host may offer that
        board.select();
        QCOMPARE(size->getFontSize(), 20);
    }

    /** Where one is missing, Qt says so while it paints. */
    void picturesExist()
    {
        missing.clear();
        // A message handler is a plain function pointer, so the lambda can capture nothing and
        // collects into a static list. Other messages are dropped while it is installed.
        const QtMessageHandler before =
            qInstallMessageHandler([](QtMsgType, const QMessageLogContext &, const QString &text) {
                if (text.contains("Cannot open"))
                    missing += text;
            });
        HomeworkBoard board;
        const auto paintAll = [&board] {
            for (int button = 0; button < board.buttons().size(); ++button) {
                board.move(placeOf(board, button)); // the picture under the pointer
                board->grab();
            }
        };
        board.drawBox();
        paintAll();
        // A box without visible filling is painted as a case of its own; selecting again lets the
        // bar take up the change.
        board.item()->setFillColor(QColor(Qt::transparent));
        board.select();
        paintAll();
        board.writeText();
        paintAll();
        // Restored before the comparison, so that a failure is reported through the usual handler.
        qInstallMessageHandler(before);
        QCOMPARE(missing, QStringList());
    }
};

// Supplies main() with the application object. The Q_OBJECT class is declared in a source file, so
// its moc output has to be included after it.
QTEST_MAIN(TestXMenu)
#include "tst_xmenu.moc"
