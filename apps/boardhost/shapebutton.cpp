/*
 * Builds a tool button for choosing a shape and puts it on the button bar. A constant table gives
 * each shape a number, a label and an outline. The outline is drawn as the icon of a menu entry,
 * the label becomes its text, and the number goes to insertShape together with the board once the
 * entry is chosen. The whole menu is made when the button is added, and belongs to the button as
 * its child.
 */
#include "shapebutton.h"

#include "buttonbar.h"

#include <QCoreApplication>
#include <QMenu>
#include <QPixmap>
#include <QToolButton>

namespace {

struct Shape
{
    // Goes to insertShape unchanged, so it has to be a type which that function understands.
    int number;
    const char *name;
    // SVG path data in a field of 24 by 24 units.
    const char *path;
};

// The menu shows the shapes in this order.
const Shape Catalogue[] = {
    {2201, QT_TRANSLATE_NOOP("ShapeButton", "Line"), "M4 18.5L20 5.5"},
    {1003, QT_TRANSLATE_NOOP("ShapeButton", "Arrow"), "M4 18.5L19.5 6M13 5.5h7v7"},
    {2300, QT_TRANSLATE_NOOP("ShapeButton", "Triangle"), "M8.5 5L3.5 19h17z"},
    {2301, QT_TRANSLATE_NOOP("ShapeButton", "Right triangle"), "M7.5 4.5v15H16z"},
    {2302, QT_TRANSLATE_NOOP("ShapeButton", "Isosceles triangle"), "M12 4.5l-5.5 15h11z"},
    {2303, QT_TRANSLATE_NOOP("ShapeButton", "Isosceles right triangle"), "M5 5v14h14z"},
    {2304, QT_TRANSLATE_NOOP("ShapeButton", "Equilateral triangle"), "M12 5l-8.1 14h16.2z"},
    {2306, QT_TRANSLATE_NOOP("ShapeButton", "Quadrilateral"), "M7 8l13.5-3v13L3.5 19z"},
    {2307, QT_TRANSLATE_NOOP("ShapeButton", "Rectangle"), "M3.5 7h17v10h-17z"},
    {2308, QT_TRANSLATE_NOOP("ShapeButton", "Square"), "M5 5h14v14H5z"},
    {2309, QT_TRANSLATE_NOOP("ShapeButton", "Rhombus"), "M12 4l6.5 8-6.5 8-6.5-8z"},
    {2310, QT_TRANSLATE_NOOP("ShapeButton", "Parallelogram"), "M8 7h13l-5 10H3z"},
    {2311, QT_TRANSLATE_NOOP("ShapeButton", "Trapezoid"), "M6.5 7H13l8 10H3z"},
    {2312, QT_TRANSLATE_NOOP("ShapeButton", "Right trapezoid"), "M4.5 7h9.5l5.5 10h-15z"},
    {2313, QT_TRANSLATE_NOOP("ShapeButton", "Isosceles trapezoid"), "M8 7h8l5 10H3z"},
    {2315, QT_TRANSLATE_NOOP("ShapeButton", "Circle"), "M20 12a8 8 0 1 1-16 0 8 8 0 1 1 16 0z"},
    {2316, QT_TRANSLATE_NOOP("ShapeButton", "Sector"), "M5 19V5a14 14 0 0 1 14 14z"},
    {2317, QT_TRANSLATE_NOOP("ShapeButton", "Ellipse"), "M21 12a9 5.6 0 1 1-18 0 9 5.6 0 1 1 18 0z"},
};

/** Drawn like the pictures of the other buttons. */
QIcon iconOf(const char *path)
{
    const int side = 24;
    QIcon icon;
    for (int scale : {1, 2, 3}) {
        // The first arg fills both places of %1, the second fills %2. The viewBox stays at 24
        // units while the outer size grows, so one path serves all three scales.
        const QString svg = QStringLiteral("<svg xmlns='http://www.w3.org/2000/svg' width='%1' height='%1' "
                                           "viewBox='0 0 24 24' fill='none' stroke='#3A3E48' stroke-width='1.6' "
                                           "stroke-linecap='round' stroke-linejoin='round'><path d='%2'/></svg>")
                                .arg(side * scale)
                                .arg(path);
        QPixmap picture;
        picture.loadFromData(svg.toUtf8(), "SVG");
        // At scale 3 the picture is 72 pixels wide, and the ratio of 3 makes it count as 24 again.
        // That way the icon holds one size for three densities of screen.
        picture.setDevicePixelRatio(scale);
        icon.addPixmap(picture);
    }
    return icon;
}

} // namespace

void addShapeButton(ButtonBar *bar, ZelPainterBase::ZelPainter *board)
{
    // QT_TRANSLATE_NOOP only marks the labels. They are looked up here, while the button is made.
    const auto text = [](const char *source) { return QCoreApplication::translate("ShapeButton", source); };
    auto *button = new QToolButton(bar);
    auto *menu = new QMenu(button);
    for (const Shape &shape : Catalogue) {
        QAction *action = menu->addAction(iconOf(shape.path), text(shape.name));
        // The board is the context of the connection, which therefore ends when the board is
        // destroyed.
        QObject::connect(action, &QAction::triggered, board,
                         [board, type = shape.number] { insertShape(board, type); });
    }
    button->setObjectName("shapes");
    button->setIcon(iconOf("M7.5 3.5l4.5 8H3zM21 7.5a4 4 0 1 1-8 0 4 4 0 1 1 8 0zM8 15h9v6H8z"));
    button->setIconSize({24, 24});
    button->setFixedSize(32, 32);
    button->setToolTip(text(QT_TRANSLATE_NOOP("ShapeButton", "Shapes")));
    button->setFocusPolicy(Qt::NoFocus); // the keyboard belongs to the board
    ButtonBar::setMenu(button, menu);
    bar->add(PlaceShapes, button);
}
