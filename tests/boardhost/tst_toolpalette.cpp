/*
 * Plays the user with mouse and key events on the host's window and judges a tool by the shape it
 * leaves in the scene. Before each test init() puts the stored choices back to known values and
 * opens a window, and cleanup() closes it. The tests pick tools and popup choices through click(),
 * and checkStroke() draws a line and compares the newest shape. The stored settings outlive a
 * window, so they carry choices from one window, or one test, into the next.
 */
#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/zelsettings.h"
#include "hostwindowtest.h"
#include "popups/rubberwidget.h"
#include "toolpalette.h"
#include "zelfontbox.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxshape.h"

#include <QLabel>
#include <QToolButton>

/** The tools of the host's window and their popups, from the user's click to the next stroke. */
class TestToolPalette : public HostWindowTest
{
    Q_OBJECT

private slots:
    void init()
    {
        // The settings are one object for the whole process, so a colour chosen in one test would
        // otherwise be the starting point of the next.
        ZelSettings *settings = ZelSettings::instance();
        for (const char *key : {"LineType", "chalkShape", "chalkColor", "textColor"})
            settings->setSetting(key, 0);
        settings->setSetting("chalkSize", 2);
        settings->setSetting("highlighterColor", "#F9BD10");
        openWindow({});
    }

    void cleanup() { closeWindow(); }

    void choicesAreInTheNextStroke()
    {
        click("pen");
        // The popup has to stay open through all three choices: popup() would return null for the
        // click after them if one of them had closed it.
        for (const char *choice : {"dotline", "ellipse", "color6"})
            click(choice);
        click(popup(), {123, 17}); // the widest
        checkStroke(ShapeEllipse, 8, LineDashed, "#FF6E00");

        // The next start of the program begins with them.
        cleanup();
        // Nothing is handed to the new window, so its first stroke can only match if the choices
        // were stored.
        m_window = std::make_unique<BoardWindow>();
        m_window->show();
        checkStroke(ShapeEllipse, 8, LineDashed, "#FF6E00");

        // Only a shape takes the pen. The highlighter has choices of its own, and no dashes.
        click("highlighter");
        checkStroke(ShapeHighlighter, 8, LineSolid, "#F9BD10");
        click("highlighter");
        click("color10");
        checkStroke(ShapeHighlighter, 8, LineSolid, "#0097F0");
        QTest::keyClick(m_window.get(), Qt::Key_A, Qt::AltModifier);
        checkStroke(ShapeHighlighter, 8, LineSolid, "#F33B1F");
        // The pen returns with its ellipse, dashes and colour, although the highlighter's colour
        // was changed twice in between.
        QTest::keyClick(m_window.get(), Qt::Key_1, Qt::AltModifier);
        checkStroke(ShapeStroke, 8, LineDashed, "#FF6E00");
    }

    void onlyTeachersHaveMarks()
    {
        openWindow({"homework", 1, false, true});
        QVERIFY(!m_window->findChild<QToolButton *>("mark-good"));
        click("teacher");
        // What the click has left in the queue must run first, because the next click goes to the
        // place of a button that did not exist before.
        QCoreApplication::processEvents();
        click("mark-good");
        drag({{300, 300}, {350, 320}, {400, 350}});
        QCOMPARE(items().size(), 1);
        QVERIFY(m_window->findChild<QLabel *>("mark-count")->text().startsWith("★1"));

        // Without the right the pen is back in hand.
        click("teacher");
        // The button exists by now and is only hidden, whereas at the start of the test it had not
        // been made at all.
        QVERIFY(!m_window->findChild<QToolButton *>("mark-good")->isVisible());
        QCOMPARE(m_window->board()->getPaintMode(), ZelPainterBase::ModePen);
    }

    void popupComesAndGoes()
    {
        QVERIFY(!popup());
        click("pen");
        QVERIFY(popup());
        click("pen");
        QVERIFY(!popup());
        click("pen");
        click("highlighter"); // its popup takes the place of the pen's
        QVERIFY(popup());
        const QWidget *highlighter = m_window->findChild<QWidget *>("highlighter");
        // Both top left corners are compared on the screen, so the popup has to begin level with
        // the highlighter's button.
        QCOMPARE(popup()->mapToGlobal({}).y(), highlighter->mapToGlobal({}).y());

        // Nothing is drawn under it, and a press beside it draws at once.
        click(popup(), {5, 5});
        // The path is given in the window's coordinates, so the two points inside the popup are
        // mapped to the window first.
        drag({popup()->mapTo(m_window.get(), QPoint(5, 5)), popup()->mapTo(m_window.get(), QPoint(45, 35))}, true);
        QVERIFY(popup());
        QCOMPARE(items().size(), 0);
        drag({{700, 300}, {740, 330}}, true);
        QVERIFY(!popup());
        QCOMPARE(items().size(), 1);
        click("highlighter");
        drag({{600, 200}, {700, 300}});
        QVERIFY(!popup());
        QCOMPARE(items().size(), 2);
        QTest::keyClick(m_window.get(), Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(items().size(), 1);

        m_window->resize(700, 400);
        click("eraser");
        // geometry() counts from the popup's parent, so this comparison is meaningful only while
        // that parent is the window itself.
        QVERIFY(m_window->rect().contains(popup()->geometry()));
    }

    void eraser()
    {
        click("eraser");
        auto *sizes = qobject_cast<RubberWidget *>(popup());
        QVERIFY(sizes);
        click(sizes, {120, 16});
        QVERIFY(!popup());
        const BoardToolEraser *tool = m_window->board()->getBoardToolNewSelected()->toBoardToolEraser();
        QVERIFY(tool);
        QCOMPARE(tool->getEraserType(), EraserLarge);
        click("eraser");
        // The spy has to exist before the click that raises the signal. The pointer in sizes is
        // used again, which relies on the popup being hidden and shown, not made anew.
        const QSignalSpy clears(m_window->findChild<ToolPalette *>(), &ToolPalette::clearWanted);
        click(sizes, {18, 16});
        QCOMPARE(clears.size(), 1);
    }

    void boardChangesTheTool()
    {
        const BoardToolPen pen(ShapeRectangle, 1, "#8B6DC2", LineDashed);
        // The tool is set on the board and not through a button, so the palette has to learn of it
        // from the board.
        m_window->board()->setBoardToolNew(&pen);
        const QString picture = m_window->findChild<QToolButton *>("pen")->styleSheet();
        QVERIFY2(picture.contains("chalk_on_3_10_1.svg"), qPrintable(picture));
        const BoardToolBase select(ZelPainterBase::ModeSelect);
        m_window->board()->setBoardToolNew(&select);
        QVERIFY(m_window->findChild<QToolButton *>("select")->isChecked());
        // Only the shape changes from rectangle to circle; width 1, the dashes and the colour stay
        // from the pen that the board was given.
        click("circle");
        checkStroke(ShapeCircle, 1, LineDashed, "#8B6DC2");
        QCOMPARE(ZelSettings::instance()->getSetting("chalkColor").toInt(), 0); // the user has chosen nothing
    }

private:
    // Returns the visible popup, or null if none is open. The eraser's widget must exist even
    // while it is hidden, because it is asked without a check.
    QWidget *popup() const
    {
        for (ZelFontBox *box : m_window->findChildren<ZelFontBox *>()) {
            if (box->isVisible())
                return box;
        }
        auto *eraser = m_window->findChild<RubberWidget *>();
        return eraser->isVisible() ? eraser : nullptr;
    }

    QList<ZelXShape *> items() const
    {
        return static_cast<ZelPainter *>(m_window->board())->getScene()->getAllShapes();
    }

    // Each call adds a shape to the scene and takes the last in the list as the new one, so counts
    // of items shift by one. Colours are compared through rgb(), which leaves the opacity out.
    void checkStroke(int shape, int width, LineStyle style, const QColor &colour)
    {
        drag({{600, 200}, {700, 300}});
        const ZelXShape *item = items().last();
        QCOMPARE(int(item->getType()), shape);
        QCOMPARE(item->getPenWidth(), width);
        QCOMPARE(LineStyle(item->getLineStyle()), style);
        QCOMPARE(item->getLineColor().rgb(), colour.rgb());
    }

    /** A tool by its name, a choice in an open popup by its accessible name. */
    void click(const char *name)
    {
        // The object name is only the first guess: a visible button with this accessible name
        // takes precedence, and the last such button wins. One of the two must match, since the
        // result is used unchecked.
        QWidget *button = m_window->findChild<QToolButton *>(name);
        for (QToolButton *choice : m_window->findChildren<QToolButton *>()) {
            if (choice->isVisible() && choice->accessibleName() == name)
                button = choice;
        }
        click(button, button->rect().center());
    }
    void click(QWidget *widget, QPoint point)
    {
        // The event goes to the window and not straight to the widget, so Qt finds the receiver by
        // position and a popup lying over a button gets the click.
        QTest::mouseClick(m_window->windowHandle(), Qt::LeftButton, {}, widget->mapTo(m_window.get(), point));
    }
};

QTEST_MAIN(TestToolPalette)
#include "tst_toolpalette.moc"
