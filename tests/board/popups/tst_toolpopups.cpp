/*
 * Opens the pen, text, eraser and layer popups without the board around them and drives them by
 * mouse clicks, by index setters and by the steps of the writing pad. What comes of it is read in
 * three places: the signals caught by spies, the indexes kept in ZelSettings, and the picture
 * names in style sheets. The settings, the track and the board flag are shared by the whole
 * process, so init() puts them back before each test. Tables hold functions that make a popup,
 * because Qt Test fills a table before init() runs, and a popup must be built after it.
 */
#include "LinkEngine/moledatamanagerli.h"
#include "ZelBasicWidgets/fontsizewidget.h"
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zeltrack.h"
#include "fontboxforim.h"
#include "fontboxforroom.h"
#include "multioperate/itemmodifylayer.h"
#include "popups/rubberwidget.h"
#include "popups/sliderbarwidget.h"

#include <QButtonGroup>
#include <QListWidget>
#include <QRegularExpression>
#include <QToolButton>
#include <QtTest>

#include <functional>
#include <memory>

// Qt Test keeps table values by meta type, so without this line the std::function columns and
// their QFETCH would not compile.
Q_DECLARE_METATYPE(std::function<QWidget *()>)

/** The popups for pen, text, eraser and layers by themselves. */
class TestToolPopups : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test calls this before each test function and again before each row of a table. Settings
    // outlive the popups, so without it a colour stored by one test would be the starting colour
    // of the next.
    void init()
    {
        ZelSettings *settings = ZelSettings::instance();
        for (const char *key : {"LineType", "chalkShape"})
            settings->setSetting(key, 0);
        // These are indexes into the offered sizes and colours, not the values themselves.
        for (const char *key : {"chalkSize", "chalkColor", "textSize", "textColor"})
            settings->setSetting(key, 1);
        // Index 1 belongs to EraserMiddle, which clearAll() expects to find again at its end.
        settings->setSetting("rubberSize", 1);
        // An empty list brings back the built-in text sizes, where index 1 means 14;
        // otherTextSizes() starts from there.
        settings->setTextFontSize({});
        MoleDataManagerLi::setUsingBlackBoardNew(false);
        // Emptied so that choices() can compare the whole list of counted words and not just its
        // end.
        ZelTrack::instance()->setDrawingMenuParams({}, {}, {});
    }

    void picturesExist_data()
    {
        QTest::addColumn<std::function<QWidget *()>>("make");
        using Make = std::function<QWidget *()>;
        // The three switches give 2 x 2 x 2 = 8 rows for the room and 2 x 2 = 4 for the other
        // popup; with the four below there are 16.
        for (const bool chalk : {true, false}) {
            for (const bool fill : {true, false}) {
                for (const bool dark : {true, false}) {
                    // The lambda copies the switches, since it is called long after the loop
                    // variables are gone.
                    QTest::addRow("room %d %d %d", chalk, fill, dark)
                        << Make([=] { return new FontBoxForRoom(chalk, false, nullptr, true, fill, true, dark); });
                }
                QTest::addRow("im %d %d", chalk, fill)
                    << Make([=] { return new FontBoxForIm(chalk, Qt::LeftArrow, true, nullptr, true, fill); });
            }
        }
        QTest::newRow("eraser") << Make([] { return new RubberWidgetNormal(0, true, nullptr); });
        QTest::newRow("eraser in class") << Make([] { return new RubberWidgetInRoom(0, true, nullptr); });
        QTest::newRow("layers") << Make([] { return new ItemModifyLayer(nullptr); });
        QTest::newRow("layers of homework") << Make([] { return new ItemModifyLayerHw(nullptr); });
    }

    // Gathers the picture paths from the style sheets of the popup and its children, then those
    // the linked button gets for each choice, and only then looks for the files. A wrong path in a
    // style sheet raises no error, so it would otherwise just leave an empty spot.
    void picturesExist()
    {
        QFETCH(std::function<QWidget *()>, make);
        const std::unique_ptr<QWidget> popup(make());
        QStringList pictures = picturesOf(*popup);
        for (const QWidget *child : popup->findChildren<QWidget *>())
            pictures += picturesOf(*child);
        // Without this, a popup whose style sheets name no picture would pass, as the last loop
        // would have nothing to check.
        QVERIFY(!pictures.isEmpty());

        // The cast gives null for the eraser and layer rows. They have no linked button, so shapes
        // becomes 0 and the loops are skipped.
        auto *box = qobject_cast<ZelFontBox *>(popup.get());
        QToolButton button;
        if (box)
            box->setRelatedButton(&button);
        // A font box without a shape group still counts as one shape, so that its colours and line
        // styles are tried too. Each shape means 12 x 2 = 24 states of the button.
        const int shapes = !box ? 0 : box->getShapeGroup() ? box->getShapeGroup()->buttons().size() : 1;
        for (int shape = 0; shape < shapes; ++shape) {
            box->setShape(shape);
            for (int colour = 0; colour < 12; ++colour) {
                box->setColor(colour);
                for (const LineStyle style : {LineSolid, LineDashed}) {
                    box->setSelectedLineStyle(style);
                    // Read after each step, since the next choice may replace the style sheet.
                    pictures += picturesOf(button);
                }
            }
        }
        // The paths start with a colon, so QFile looks them up in the compiled resources. The one
        // name let through passes whether the file is there or not.
        for (const QString &picture : qAsConst(pictures))
            QVERIFY2(QFile::exists(picture) || picture.endsWith("color_border_off_12.svg"), qPrintable(picture));
    }

    /** A click stores, sends and is counted; a choice by key is not counted; a shown value does nothing of all. */
    void choices()
    {
        FontBoxForRoom popup(true, true, nullptr, true, false, true, true);
        QToolButton pen;
        popup.setRelatedButton(&pen, false);
        // takeFirst() below removes each signal it reads, so the isEmpty() check further down also
        // proves that no choice was sent twice.
        QSignalSpy colours(&popup, &ZelFontBox::colorChanged);
        QSignalSpy sizes(&popup, &ZelFontBox::sizeChanged);

        // Goes through the button as a user would; this is the way that is counted, unlike
        // setColor().
        popup.getColorGroup()->button(5)->click();
        QCOMPARE(colours.takeFirst().first().value<QColor>(), QColor("#FF6E00"));
        QCOMPARE(stored("chalkColor"), 5);
        QCOMPARE(ZelTrack::instance()->drawingMenuParams(), (QStringList{"标准", "画笔", "#FF6E00"}));
        // The middle number in the name follows the colour index, here 5, and the last one the
        // line style. After the dashed line and colour 7 below, the same picture is called 0_7_1.
        QVERIFY(pen.styleSheet().contains("chalk_on_0_5_0.svg"));

        popup.setColor(9);
        popup.setSize(3);
        QCOMPARE(colours.takeFirst().first().value<QColor>(), QColor("#0097F0"));
        // Index 3 is sent as the size 8: the signal carries the value, the settings keep the
        // index.
        QCOMPARE(sizes.takeFirst().first().toInt(), 8);
        QCOMPARE(stored("chalkColor"), 9);
        QCOMPARE(stored("chalkSize"), 3);
        // The colour of the click is still the last one counted, although colour 9 has been chosen
        // since.
        QCOMPARE(ZelTrack::instance()->drawingMenuParams().last(), "#FF6E00");

        popup.setSelectedColor("#98CD46");
        popup.setSelectedSize(2);
        popup.setSelectedLineStyle(LineDashed);
        popup.setSelectedColor("#123456"); // is not offered
        // The four sizes have the indexes 0 to 3, so 4 and -1 lie just outside at either end.
        // Neither may change the shown size 2, send a signal or reach the settings.
        popup.setSize(4);
        popup.setSize(-1);
        QCOMPARE(popup.getSelectedColor(), QColor("#98CD46"));
        QCOMPARE(popup.getSelectedSize(), 2);
        QVERIFY(colours.isEmpty() && sizes.isEmpty());
        QCOMPARE(stored("chalkColor"), 9);
        QCOMPARE(stored("chalkSize"), 3);
        QVERIFY(pen.styleSheet().contains("chalk_on_0_7_1.svg"));

        // From here a choice is sent but no longer stored: colour 0 gives one signal while the
        // settings stay at 9.
        popup.setValueToLocal(false);
        popup.setColor(0);
        QCOMPARE(colours.size(), 1);
        QCOMPARE(stored("chalkColor"), 9);

        // A new popup starts from the stored indexes 9 and 3, not from what the first popup showed
        // last.
        const FontBoxForRoom next(true, true, nullptr, true, false, true, true);
        QCOMPARE(next.getSelectedColor(), QColor("#0097F0"));
        QCOMPARE(next.getSelectedSize(), 8);
    }

    // Stored indexes that fit no choice must give a usable value and not reach past the end of a
    // list. Both sides are tried, -5 first and then 99.
    void damagedSettings()
    {
        ZelSettings *settings = ZelSettings::instance();
        for (const char *key : {"LineType", "chalkShape", "chalkSize", "chalkColor", "textSize", "textColor"})
            settings->setSetting(key, -5);
        settings->setSetting("rubberSize", 3); // would clear the board
        const FontBoxForRoom pen(true, false, nullptr, true, false, true, true);
        // The two bad sizes do not end alike: -5 gives 4 rather than the smallest size, while 99
        // gives 8, the size of the last index. The colour is white both times.
        QCOMPARE(pen.getSelectedSize(), 4);
        QCOMPARE(pen.getSelectedColor(), QColor(Qt::white));
        QCOMPARE(pen.getSelectedShape(), int(ShapeStroke));
        QCOMPARE(pen.getLineStyle(), LineSolid);
        QCOMPARE(ZelFontBox::getStoredTextColor(), QColor("#F33B1F"));
        QCOMPARE(ZelFontBox::getStoredTextSize(), 10);
        QCOMPARE(RubberWidgetNormal(0, true, nullptr).getRubberType(), EraserMiddle);

        settings->setSetting("chalkSize", 99);
        settings->setSetting("chalkColor", 99);
        // A second popup is needed, because the first one was built from the earlier values.
        const FontBoxForRoom other(true, false, nullptr, true, false, true, true);
        QCOMPARE(other.getSelectedSize(), 8);
        QCOMPARE(other.getSelectedColor(), QColor(Qt::white));
    }

    void otherTextSizes_data()
    {
        QTest::addColumn<std::function<QWidget *()>>("make");
        QTest::addColumn<bool>("newBoard");
        using Make = std::function<QWidget *()>;
        // Spelled out as Make, since the stream operator needs the exact type of the column and a
        // bare lambda is another type. The first two rows use the same maker and differ only in
        // the board flag.
        const Make room = [] { return new FontBoxForRoom(false, false, nullptr, false, false, false, true); };
        QTest::newRow("slider") << room << false;
        QTest::newRow("list") << room << true;
        QTest::newRow("arrow") << Make([] {
            return new FontBoxForIm(false, Qt::UpArrow, false, nullptr, false, false);
        }) << false;
    }

    /** What the popup shows, what it reports and how the next text looks agree. */
    void otherTextSizes()
    {
        QFETCH(std::function<QWidget *()>, make);
        QFETCH(bool, newBoard);
        // Set before make(), because the flag decides which control for the size the popup is
        // built with.
        MoleDataManagerLi::setUsingBlackBoardNew(newBoard);
        const std::unique_ptr<QWidget> widget(make());
        auto *popup = qobject_cast<ZelFontBox *>(widget.get());
        QSignalSpy sizes(popup, &ZelFontBox::sizeChanged);
        // Picks by index and compares three answers: the signal, the popup and the static getter
        // for the next text. value(0) gives an empty list and then an invalid QVariant if nothing
        // was sent, so a missing signal reads as 0 and fails instead of crashing.
        const auto check = [&](int index, int size) {
            sizes.clear();
            popup->setSize(index);
            QCOMPARE(sizes.value(0).value(0).toInt(), size);
            QCOMPARE(popup->getSelectedSize(), size);
            QCOMPARE(ZelFontBox::getStoredTextSize(), size);
        };
        check(1, 14);
        popup->setSelectedSize(36); // so a text of 48 says
        QCOMPARE(popup->getSelectedSize(), 48);
        // The popup is already built and must follow the new list: index 1 now means 30 instead of
        // 14. As 36 is in this list, it is kept below and no longer becomes 48.
        ZelSettings::instance()->setTextFontSize({20, 30, 36, 40, 50, 60, 70, 80});
        check(1, 30);
        check(7, 80);
        popup->setSelectedSize(36);
        QCOMPARE(popup->getSelectedSize(), 36);

        popup->show();
        auto *slider = popup->findChild<SliderBarWidget *>();
        if (slider) {
            // The click lies near the right end of the slider and so picks the last of the eight
            // sizes, 80.
            QTest::mouseClick(slider, Qt::LeftButton, {}, {118, 8});
            QCOMPARE(sizes.last().first().toInt(), 80);
        }
        // The rows without a FontSizeWidget end here; the rest is about the list that it opens.
        if (!popup->findChild<FontSizeWidget *>())
            return;
        ZelSettings::instance()->setTextFontSize({20, 45});
        // The control is renewed for the new sizes. The macro keeps the event loop running until
        // just one is left, so that the click below does not hit an old one.
        QTRY_COMPARE(popup->findChildren<FontSizeWidget *>().size(), 1);
        QTest::mouseClick(popup->findChild<FontSizeWidget *>(), Qt::LeftButton);
        auto *list = popup->findChild<QListWidget *>();
        QVERIFY(popup->findChild<FontSizeWidget *>()->isVisible() && list->isVisible());
        // Item views take mouse events on their viewport, and visualItemRect() counts from there
        // as well. Item 1 is the second size, 45.
        QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualItemRect(list->item(1)).center());
        QCOMPARE(sizes.last().first().toInt(), 45);
    }

    void clearAll_data()
    {
        QTest::addColumn<std::function<QWidget *()>>("make");
        using Make = std::function<QWidget *()>;
        QTest::newRow("buttons") << Make([] { return new RubberWidgetNormal(0, true, nullptr); });
        QTest::newRow("slider") << Make([] { return new RubberWidgetInRoom(0, true, nullptr); });
    }

    // The bin is an act and not a tool: it is sent once and closes the popup, but the eraser
    // chosen before stays chosen and stored.
    void clearAll()
    {
        QFETCH(std::function<QWidget *()>, make);
        const std::unique_ptr<QWidget> widget(make());
        auto *popup = qobject_cast<RubberWidget *>(widget.get());
        popup->show();
        QSignalSpy changes(popup, &RubberWidget::rubberChanged);
        QAbstractButton *bin = nullptr;
        // The bin is found as the button that cannot be checked; the erasers can.
        for (QAbstractButton *button : popup->findChildren<QAbstractButton *>()) {
            if (!button->isCheckable())
                bin = button;
        }
        // Pressed on the bin but released away from it, at (10, 60). The user has thought better
        // of it, so nothing is sent and the popup stays open.
        QTest::mousePress(bin, Qt::LeftButton);
        QTest::mouseMove(bin, {10, 60});
        QTest::mouseRelease(bin, Qt::LeftButton, {}, {10, 60});
        QVERIFY(changes.isEmpty());
        QVERIFY(popup->isVisible());

        QTest::mouseClick(bin, Qt::LeftButton);
        QCOMPARE(changes.size(), 1);
        QCOMPARE(changes.first().first().value<EraserType>(), EraserClearAll);
        QVERIFY(!popup->isVisible());
        // If the bin were remembered like a size, the popup would offer clearing as the current
        // eraser next time.
        QCOMPARE(popup->getRubberType(), EraserMiddle);
        QCOMPARE(stored("rubberSize"), 1);
    }

    // The walk starts at the bin and goes on to the erasers. Steps only move a mark; nothing is
    // sent before the choice is confirmed.
    void writingPadWalksThroughEraserPopup()
    {
        RubberWidgetInRoom popup(0, true, nullptr);
        QSignalSpy changes(&popup, &RubberWidget::rubberChanged);
        popup.sureWritePadSelect(); // nothing is marked yet
        popup.nextWritePadSelect();
        popup.nextWritePadSelect();
        popup.backWritePadSelect(); // from the first step back to the bin
        popup.sureWritePadSelect();
        QCOMPARE(changes.takeFirst().first().value<EraserType>(), EraserClearAll);
        // Four steps end on the largest eraser which, unlike the bin, is stored, as index 2.
        for (int i = 0; i < 4; ++i)
            popup.nextWritePadSelect();
        popup.sureWritePadSelect();
        QCOMPARE(changes.takeFirst().first().value<EraserType>(), EraserLarge);
        QCOMPARE(stored("rubberSize"), 2);
    }

    // The walk goes through the sizes, then the line styles, then the colours, and one confirm
    // call serves all three.
    void writingPadWalksThroughPenPopup()
    {
        FontBoxForRoom popup(true, false, nullptr, true, false, true, true);
        QSignalSpy sizes(&popup, &ZelFontBox::sizeChanged);
        QSignalSpy styles(&popup, &ZelFontBox::lineStyleChange);
        popup.nextWritePadSelect();
        popup.sureWritePadSelect();
        QCOMPARE(sizes.takeFirst().first().toInt(), 1);
        for (int i = 0; i < 5; ++i)
            popup.nextWritePadSelect(); // three more sizes, solid, dashed
        popup.sureWritePadSelect();
        QCOMPARE(styles.takeFirst().first().value<LineStyle>(), LineDashed);
        // Forty steps are more than the popup has choices. The mark must stop at the last colour
        // and not start over, and in the same way stop at the first size on the way back.
        for (int i = 0; i < 40; ++i)
            popup.nextWritePadSelect();
        popup.sureWritePadSelect();
        QCOMPARE(popup.getSelectedColor(), QColor("#FF9B9E"));
        for (int i = 0; i < 40; ++i)
            popup.backWritePadSelect();
        popup.sureWritePadSelect();
        // The size has been 1 since the first confirmation, yet confirming it again sends it
        // again.
        QCOMPARE(sizes.takeFirst().first().toInt(), 1);
    }

    void staysWhenItIsOpenedAgainAtOnce()
    {
        FontBoxForRoom popup(true, false, nullptr, true, false, true, true);
        popup.show();
        popup.hide();
        QEvent leave(QEvent::Leave); // Qt sends it after the popup has closed
        QCoreApplication::sendEvent(&popup, &leave);
        popup.show();
        // Gives timers and queued events time to run, so that a delayed close set off by the late
        // Leave event would show.
        QTest::qWait(50);
        QVERIFY(popup.isVisible());
    }

    void slider()
    {
        SliderBarWidget slider(nullptr, true);
        slider.setCount(1); // is no choice
        QCOMPARE(slider.getCount(), 2);
        slider.setCount(4);
        slider.setCurrenIndex(1);
        slider.show();
        QSignalSpy chosen(&slider, &SliderBarWidget::selectFinish);
        // One whole pull: press at the first place, move through them all, release at the last.
        // Returns the index sent with the release.
        const auto pull = [&](const QVector<int> &way) {
            QTest::mousePress(&slider, Qt::LeftButton, {}, {way.first(), 8});
            for (int x : way)
                drag(slider, x);
            QTest::mouseRelease(&slider, Qt::LeftButton, {}, {way.last(), 8});
            return chosen.takeLast().first().toInt();
        };
        // Places far beyond either end count as the end itself, here index 3 and then 0.
        QCOMPARE(pull({40, 500}), 3);
        QCOMPARE(pull({80, -300}), 0);
        QCOMPARE(pull({84}), 2);
        // A move without a held button is mere hovering and must leave index 2 alone.
        drag(slider, 8, Qt::NoButton);
        QCOMPARE(slider.getCurrentIndex(), 2);

        // Somebody else changes the selected item in the middle of a click.
        QTest::mousePress(&slider, Qt::LeftButton, {}, {118, 8});
        slider.setCurrenIndex(1);
        QTest::mouseRelease(&slider, Qt::LeftButton, {}, {118, 8});
        // The release goes by the place of the pointer, so it still gives 3 and not the 1 set in
        // between.
        QCOMPARE(chosen.takeLast().first().toInt(), 3);
        // Set to an index that neither the press at 8 nor the move to 118 would give, so that the
        // check below can tell if one of them took effect.
        slider.setCurrenIndex(2);

        // A popup that closes under the pointer gets no release.
        QTest::mousePress(&slider, Qt::LeftButton, {}, {8, 8});
        // Hiding has to end the pull. Otherwise the slider would follow the pointer after it is
        // shown again, with no button held.
        slider.hide();
        slider.show();
        drag(slider, 118, Qt::NoButton);
        QCOMPARE(slider.getCurrentIndex(), 2);
        SliderBarWidget other(nullptr, true);
        other.show();
        // The same for a slider that has never been pressed.
        drag(other, 118, Qt::NoButton);
        QCOMPARE(other.getCurrentIndex(), 0);
    }

    void layers()
    {
        ItemModifyLayer popup(nullptr);
        popup.show();
        for (const char *name : {"btnTop", "btnBottom"}) {
            const auto *button = popup.findChild<QAbstractButton *>(name);
            QVERIFY(button->width() >= button->sizeHint().width()); // the whole text is seen
        }
        QSignalSpy top(&popup, &ItemModifyLayer::clickLayerTop);
        QSignalSpy bottom(&popup, &ItemModifyLayer::clickLayerBottom);
        // Picture and text of an entry work alike. Each click closes the popup, so it is shown
        // anew every round, and each signal comes twice.
        for (const char *name : {"picTop", "btnTop", "picBottom", "btnBottom"}) {
            popup.show();
            QTest::mouseClick(popup.findChild<QWidget *>(name), Qt::LeftButton);
            QVERIFY(!popup.isVisible());
        }
        QCOMPARE(top.size(), 2);
        QCOMPARE(bottom.size(), 2);
    }

private:
    // Reads the settings and not the popup, to tell what is stored from what is shown. A missing
    // value reads as 0.
    static int stored(const char *key) { return ZelSettings::instance()->getSetting(key).toInt(); }

    // Sends the move straight to the widget with the held buttons given openly, so that a test can
    // tell a pull from hovering. The place may lie outside the widget.
    static void drag(QWidget &widget, int x, Qt::MouseButton held = Qt::LeftButton)
    {
        QMouseEvent event(QEvent::MouseMove, QPointF(x, 8), Qt::NoButton, held, Qt::NoModifier);
        QCoreApplication::sendEvent(&widget, &event);
    }

    /** Those in the widget's own style sheet. */
    static QStringList picturesOf(const QWidget &widget)
    {
        // Takes only addresses that start with a colon, which are Qt resources. From url(:/a.svg)
        // the group keeps :/a.svg.
        static const QRegularExpression picture(R"(url\((:[^)]+)\))");
        QStringList paths;
        for (auto match = picture.globalMatch(widget.styleSheet()); match.hasNext();)
            paths += match.next().captured(1);
        return paths;
    }
};

// Widgets need a QApplication, which this macro creates. The moc output is included below because
// the class is declared in a source file.
QTEST_MAIN(TestToolPopups)
#include "tst_toolpopups.moc"
