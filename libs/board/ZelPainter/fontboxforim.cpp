/*
 * Builds a popup of rows for line style, shape, size and colour and paints a picture with an arrow
 * behind them. The constructor's flags decide which rows exist; a group is filled with its buttons
 * before one of them is checked. changeArrowDirection turns the picture and, for a given arrow,
 * fixes the size and the margins; paintEvent then stretches the picture over the widget.
 */
#include "fontboxforim.h"

#include "LinkEngine/moledatamanagerli.h"
#include "popups/sliderbarwidget.h"

#include <QButtonGroup>
#include <QLabel>
#include <QPainter>
#include <QToolButton>
#include <QVBoxLayout>
#include <qdrawutil.h>

namespace {

QHBoxLayout *addRow(QVBoxLayout *rows, const QMargins &margins)
{
    auto *row = new QHBoxLayout;
    row->setContentsMargins(margins);
    row->setSpacing(16);
    rows->addLayout(row);
    return row;
}

// The line sits in a row of its own with 4 on either side, so it takes 4 + 116 + 4 = 124 of the
// width.
void addSeparator(QVBoxLayout *rows, const char *colour, int above, int below)
{
    auto *line = new QLabel;
    line->setFixedSize(116, 1);
    line->setStyleSheet(QStringLiteral("background-color:%1; border: none;").arg(colour));
    rows->addSpacing(above);
    auto *row = new QHBoxLayout;
    row->setContentsMargins(0, 0, 0, 0);
    row->addSpacing(4);
    row->addWidget(line);
    row->addSpacing(4);
    rows->addLayout(row);
    rows->addSpacing(below);
}

} // namespace

FontBoxForIm::FontBoxForIm(bool chalk, Qt::ArrowType arrow, bool lineStyleRow, QWidget *parent, bool shapeRow,
                           bool fillMode)
    : ZelFontBox(chalk, ":/images/fontbox/light", parent)
    , m_hasLineStyleRow(lineStyleRow)
{
    const QString folder = getImagePath();
    auto *rows = new QVBoxLayout(this);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(1);

    if (chalk && !fillMode && lineStyleRow) {
        QHBoxLayout *row = addRow(rows, {2, 0, 2, 0});
        QButtonGroup *group = makeLineStyleGroup();
        for (int i = 0; i < 2; ++i) {
            row->addWidget(
                addButton(group, {48, 14}, folder,
                          "QToolButton{image: url(%1/im_linestyle_off_%2.svg); background: transparent; border: none;}"
                          "QToolButton:checked{image: url(%1/im_linestyle_on_%2.svg);}"
                          "QToolButton:disabled{image: url(%1/im_linestyle_on_disenable_%2.svg);}"));
        }
        checkStoredLineStyle();
        addSeparator(rows, "#0FFFFFFF", 9, 9);
    }
    if (chalk && !fillMode && shapeRow) {
        QHBoxLayout *row = addRow(rows, {4, 0, 4, 0});
        QButtonGroup *group = makeShapeGroup();
        for (int i = 0; i < 4; ++i) {
            row->addWidget(
                addButton(group, {14, 14}, folder,
                          "QToolButton{image: url(%1/shape_off_%2.svg); background: transparent; border:none;}"
                          "QToolButton:checked{image: url(%1/shape_on_%2.svg);}"));
        }
        group->button(0)->setChecked(true); // whatever is stored
        addSeparator(rows, "#EBEBEB", 9, 9);
    }
    // Chalk picks from four dots; text gets a slider, centred by the stretches on both sides; fill
    // mode gets neither.
    if (chalk && !fillMode) {
        QHBoxLayout *row = addRow(rows, {4, 0, 4, 0});
        QButtonGroup *group = getSizeGroup();
        connect(group, &QButtonGroup::idClicked, this, &FontBoxForIm::onSizeButtonClicked);
        for (int i = 0; i < 4; ++i) {
            row->addWidget(addButton(group, {14, 14}, folder,
                                     "QToolButton{image: url(%1/dot_off_%2.svg); background: transparent; border:none;}"
                                     "QToolButton:checked{image: url(%1/dot_on_%2.svg);}"));
        }
        checkStoredSize(0);
        addSeparator(rows, "#EBEBEB", 8, 4);
    } else if (!fillMode) {
        QHBoxLayout *row = addRow(rows, {});
        row->addStretch();
        row->addWidget(makeSizeSlider(false, 1));
        row->addStretch();
    }

    auto *grid = new QGridLayout;
    grid->setContentsMargins(4, 4, 3, 0);
    grid->setHorizontalSpacing(9);
    grid->setVerticalSpacing(4);
    rows->addLayout(grid);
    QButtonGroup *group = getColorGroup();
    connect(group, &QButtonGroup::idClicked, this, &FontBoxForIm::onColorButtonClicked);
    const QString styleSheet = "QToolButton{image: url(%1/color_off_%2.svg); background: transparent; border:none;}"
                               "QToolButton:checked{image: url(%1/color_on_%2.svg);}";
    // Fills rows of four: button 5 goes to row 1, column 1, and the twelve take rows 0 to 2.
    for (int i = 0; i < 12; ++i)
        grid->addWidget(addButton(group, {21, 21}, folder, styleSheet), i / 4, i % 4);

    changeArrowDirection(arrow, {});
    if (fillMode) {
        // Has to come after changeArrowDirection, which for a given arrow fixes the height at 183
        // or more for chalk and 140 or more for text.
        setFixedHeight(MoleDataManagerLi::getUsingBlackBoardNew() ? 144 : 120);
        grid->addWidget(addButton(group, {21, 21}, ":/images/homework", styleSheet), 4, 0); // the transparent colour
    }
    checkStoredColor(chalk ? 0 : 4);
}

FontBoxForIm::~FontBoxForIm() = default;

void FontBoxForIm::changeArrowDirection(Qt::ArrowType arrow, const QString &picturePath)
{
    const QPixmap picture(picturePath.isEmpty() ? getImagePath() + "/right_arrow_bkg.png" : picturePath);
    // Chalk with a line style row gets 183 + 27 = 210, text without one 140.
    const int height = (isChalk() ? 183 : 140) + (m_hasLineStyleRow ? 27 : 0);
    int degrees = 0;
    QMargins margins;
    // The picture is taken to point right, and positive degrees turn clockwise, so 90 points it
    // down. Margins run left, top, right, bottom: with a left or right arrow, the arrow's side
    // gets 16 and the opposite one 15.
    switch (arrow) {
    case Qt::UpArrow:
        degrees = -90;
        margins = {12, 17, 10, 14};
        break;
    case Qt::DownArrow:
        degrees = 90;
        margins = {15, 15, 10, 15};
        break;
    case Qt::LeftArrow:
        degrees = 180;
        margins = {16, 13, 15, 10};
        break;
    case Qt::RightArrow:
        margins = {15, 13, 16, 10};
        break;
    case Qt::NoArrow:
        break;
    }
    // NoArrow leaves size and margins as they are; only the picture is replaced.
    if (arrow != Qt::NoArrow) {
        setFixedSize(167, height);
        setContentsMargins(margins);
    }
    m_background = picture.transformed(QTransform().rotate(degrees));
    update();
}

ZelFontBox::ActionImages FontBoxForIm::getImages() const
{
    if (!isChalk())
        return {":/images/fontbox/text_off.svg", ":/images/fontbox/text_green.svg"};
    // Picture numbers start at 1: the checked id 0 gives chalk_off1.svg.
    const QString shape = QString::number(checkedId(getShapeGroup()) + 1);
    return {":/images/fontbox/chalk_off" + shape + ".svg", ":/images/fontbox/chalk_green" + shape + ".svg"};
}

// FontBoxForRoom closes the popup of its size widget here; this box makes no such widget.
void FontBoxForIm::onHide() {}

void FontBoxForIm::paintEvent(QPaintEvent *event)
{
    ZelFontBox::paintEvent(event);
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    // The outer 10 pixels left and top and 20 right and bottom keep their thickness, while the
    // middle stretches to fit. These margins apply to the picture as already turned.
    qDrawBorderPixmap(&painter, rect(), {10, 10, 20, 20}, m_background);
}
