/*
 * Builds a popup in dark or light style and lets a writing pad operate it. The constructor stacks
 * the rows that its flags allow and gathers their buttons in m_padButtons in the order of the
 * rows. m_padIndex is the place in that list; while it is -1, the pad functions turn to the size
 * selector first. When the text font setting changes, the size widget is replaced by a new one,
 * since it keeps the sizes it was made with.
 */
#include "fontboxforroom.h"

#include "LinkEngine/moledatamanagerli.h"
#include "ZelBasicWidgets/fontsizewidget.h"
#include "ZelUtils/decorationworker.h"
#include "popups/sliderbarwidget.h"

#include <QButtonGroup>
#include <QLabel>
#include <QStyle>
#include <QToolButton>
#include <QVBoxLayout>

namespace {

constexpr int DefaultSize = 2;

// %3 is the colour of the frame around a button under the pointer. "current" marks the place of the writing pad.
constexpr const char *LineStyleButton =
    "QToolButton{image: url(%1/linestyle_off_%2.svg); background: transparent; border:1px solid #00FFFFFF;"
    "border-radius: 4px;}"
    "QToolButton:hover{border: 1px solid %3;}"
    "QToolButton:checked{image: url(%1/linestyle_on_%2.svg);background: #FF6D6D6D;border: 1px solid #FF6D6D6D;}"
    "QToolButton:checked:hover{image: url(%1/linestyle_on_%2.svg);background: #FF6D6D6D;border: 1px solid %3;}"
    "QToolButton[current=true]{image: url(%1/linestyle_off_%2.svg); background: transparent; "
    "border: 1px solid #808080;border-radius: 4px;}"
    "QToolButton[current=true]:checked{image: url(%1/linestyle_on_%2.svg);background: #FF6D6D6D;"
    "border: 1px solid #808080;border-radius: 4px;}"
    "QToolButton:disabled{image: url(%1/linestyle_on_disenable_%2.svg);}"
    "QToolButton:disabled:hover{image: url(%1/linestyle_on_disenable_%2.svg);}";

constexpr const char *ShapeButton =
    "QToolButton{image: url(%1/shape_off_%2.svg); background: transparent; border:1px solid #00FFFFFF;}"
    "QToolButton:hover{border: 1px solid %3;border-radius: 4px;}"
    "QToolButton:checked{image: url(%1/shape_on_%2.svg);background: #FF6D6D6D;border:none;border-radius: 4px;}"
    "QToolButton[current=true]{image: url(%1/shape_off_%2.svg); background: transparent;  border: 1px solid %3;"
    "border-radius: 4px;}"
    "QToolButton[current=true]:checked{image: url(%1/shape_on_%2.svg);background: #FF6D6D6D;border: 1px solid %3;"
    "border-radius: 4px;}";

constexpr const char *ColorButton =
    "QToolButton{background:transparent;image: url(%1/color_off_%2.svg) no-repeat center;padding:1px; "
    "border:1px solid #00FFFFFF;}"
    "QToolButton:hover{border: 1px solid %3;border-radius: 4px;}"
    "QToolButton:checked{image: url(%1/color_on_%2.svg);}";

constexpr const char *DarkPadColorButton =
    "QToolButton[current=true]{image: url(%1/color_off_%2.svg) no-repeat center; border: 1px solid %3;"
    "border-radius: 4px;}"
    "QToolButton[current=true]:checked{image: url(%1/color_on_%2.svg);border: 1px solid %3;border-radius: 4px;}";

constexpr const char *LightPadColorButton =
    "QToolButton[current=true]{image: url(%1/color_fill_off_%2.svg) no-repeat center; border: 1px solid %3;"
    "border-radius: 4px;}"
    "QToolButton[current=true]:checked{image: url(%1/color_border_off_%2.svg);border: 1px solid %3;"
    "border-radius: 4px;}";

QHBoxLayout *addRow(QVBoxLayout *rows, int spacing)
{
    auto *row = new QHBoxLayout;
    row->setContentsMargins(4, 0, 4, 0);
    row->setSpacing(spacing);
    rows->addLayout(row);
    return row;
}

void addSeparator(QVBoxLayout *rows, bool dark, int above, int below)
{
    auto *line = new QLabel;
    line->setFixedSize(116, 1);
    line->setStyleSheet(dark ? "background-color:#0FFFFFFF; border: none;"
                             : "background-color:rgba(58,58, 58, 0.3); border: none;");
    rows->addSpacing(above);
    rows->addWidget(line, 0, Qt::AlignHCenter);
    rows->addSpacing(below);
}

} // namespace

FontBoxForRoom::FontBoxForRoom(bool chalk, bool shortcutTips, QWidget *parent, bool shapeRow, bool fillMode,
                               bool lineStyleRow, bool darkStyle)
    : ZelFontBox(chalk, ":/images/fontbox/dark", parent)
    , m_isDark(darkStyle)
    , m_decoration(new DecorationWorker(this, DecorationWorker::RoundRectImage, 6, 6, 6, 6))
{
    const bool newBoard = MoleDataManagerLi::getUsingBlackBoardNew();
    const QString frame = darkStyle ? "#808080" : "rgba(58,58, 58, 1)";
    // Fills in %3 with replace, because arg would take the lowest marker, %1, first. %1 and %2
    // remain for addButton.
    const auto styleSheet = [&frame](const QString &text) { return QString(text).replace("%3", frame); };
    setAccessibleName("FontBoxForRoom");
    if (!darkStyle)
        m_decoration->setBackgorundImage(":/images/homework/formbackground.svg");
    setShowShortcutTips(shortcutTips);
    // In fill mode four rows of 22 with three gaps of 4 make 100, and the margins of 9 and 8 bring
    // that to 117 of the 120. Chalk takes 190 with line styles and 153 without, text 144 on the
    // new board and 120 otherwise.
    setFixedSize(137, fillMode ? 120 : chalk ? (lineStyleRow ? 190 : 153) : newBoard ? 144 : 120);
    setContentsMargins(6, 9, 6, 8);
    auto *rows = new QVBoxLayout(this);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(0);

    if (!fillMode) {
        // With the slider and in fill mode m_fontSizeWidget stays null, which onHide and
        // onTextFontSettingChanged test for.
        if (!chalk && newBoard) {
            m_fontSizeWidget = makeFontSizeWidget();
            rows->addWidget(m_fontSizeWidget);
        } else {
            rows->addWidget(makeSizeSlider(true, DefaultSize));
        }
        addSeparator(rows, darkStyle, newBoard ? 6 : 10, 6);
    }
    if (chalk && !fillMode && lineStyleRow) {
        QHBoxLayout *row = addRow(rows, 4);
        QButtonGroup *group = makeLineStyleGroup();
        for (const char *name : {"solidline", "dotline"}) {
            QToolButton *button = addButton(group, {57, 22}, getImagePath(), styleSheet(LineStyleButton));
            button->setAccessibleName(name);
            row->addWidget(button);
        }
        checkStoredLineStyle();
        // The order of these additions is the pad's path. If both optional rows exist, line styles
        // take 0 and 1, shapes 2 to 5 and colours 6 to 17.
        m_padButtons += group->buttons();
        addSeparator(rows, darkStyle, 6, 7);
    }
    if (chalk && !fillMode && shapeRow) {
        QHBoxLayout *row = addRow(rows, 9);
        QButtonGroup *group = makeShapeGroup();
        for (const char *name : {"curve", "line", "ellipse", "rectangle"}) {
            QToolButton *button = addButton(group, {22, 22}, getImagePath(), styleSheet(ShapeButton));
            button->setAccessibleName(name);
            // The button is already in its group, so the first one gets Alt+1 and the last Alt+4.
            if (shortcutTips)
                button->setToolTip(QStringLiteral("Alt+%1").arg(group->buttons().size()));
            row->addWidget(button);
        }
        checkStoredShape();
        m_padButtons += group->buttons();
        addSeparator(rows, darkStyle, 7, 7);
    }

    auto *grid = new QGridLayout;
    grid->setContentsMargins(4, 0, 4, 0);
    grid->setHorizontalSpacing(9);
    grid->setVerticalSpacing(4);
    rows->addLayout(grid);
    QButtonGroup *group = getColorGroup();
    connect(group, &QButtonGroup::idClicked, this, &FontBoxForRoom::onColorButtonClicked);
    const QString folder = darkStyle ? getImagePath() : ":/images/homework/fontbox";
    // Of style rules with equal weight the later one wins, so the marks for the pad come after the
    // hover and checked rules.
    const QString colorButton =
        styleSheet(ColorButton) + styleSheet(darkStyle ? DarkPadColorButton : LightPadColorButton);
    // Three rows of four letters, laid out like the grid: button 5 gets Alt+S in row 1, column 1.
    // The thirteenth button of fill mode has no letter, hence the check of the length below.
    const QString letters = "QWERASDFZXCV";
    for (int i = 0; i < (fillMode ? 13 : 12); ++i) {
        QToolButton *button = addButton(group, {22, 22}, folder, colorButton);
        button->setAccessibleName(QStringLiteral("color%1").arg(i + 1));
        if (shortcutTips && i < letters.size())
            button->setToolTip(QStringLiteral("Alt+") + letters[i]);
        grid->addWidget(button, i / 4, i % 4);
    }
    checkStoredColor(0);
    m_padButtons += group->buttons();
}

FontBoxForRoom::~FontBoxForRoom() = default;

void FontBoxForRoom::setLightBackground()
{
    m_decoration->setBackgorundImage(DecorationWorker::LightRoundRectImage);
}

void FontBoxForRoom::nextWritePadSelect()
{
    FontSizeInterface *sizes = sizeSelector();
    // While a size follows the marked one, the selector moves its own mark. With five sizes and
    // the mark on index 4, 4 + 1 < 5 fails and the pad goes on to button 0. At the last button
    // nothing happens; the walk doesn't wrap.
    if (m_padIndex < 0 && sizes && sizes->getCurrentWritePadSelect() + 1 < getSizes().size()) {
        sizes->nextWritePadSelect();
    } else if (m_padIndex + 1 < m_padButtons.size()) {
        setCurrentWritePadSelectState(false);
        ++m_padIndex;
        setCurrentWritePadSelectState(true);
    }
}

void FontBoxForRoom::backWritePadSelect()
{
    if (m_padIndex < 0) {
        if (sizeSelector())
            sizeSelector()->backWritePadSelect();
        return;
    }
    // Leaving button 0 makes the index -1: the second call for the mark then does nothing, and the
    // next step back goes to the size selector.
    setCurrentWritePadSelectState(false);
    --m_padIndex;
    setCurrentWritePadSelectState(true);
}

void FontBoxForRoom::sureWritePadSelect()
{
    // click() emits the same signals as a press with the pointer, so the slots connected to the
    // groups run; setChecked would not emit idClicked.
    if (m_padIndex >= 0)
        m_padButtons[m_padIndex]->click();
    else if (sizeSelector())
        sizeSelector()->sureWritePadSelect();
}

void FontBoxForRoom::resetWritePadSelect()
{
    // Has to precede the reset of the index, which tells which button carries the mark.
    setCurrentWritePadSelectState(false);
    m_padIndex = -1;
    if (sizeSelector())
        sizeSelector()->resetWritePadSelect();
}

void FontBoxForRoom::setCurrentWritePadSelectState(bool marked)
{
    if (m_padIndex < 0)
        return;
    QAbstractButton *button = m_padButtons[m_padIndex];
    button->setProperty("current", marked);
    // A style sheet doesn't follow a changed property by itself; unpolish and polish make the
    // style match the [current=true] rules again.
    style()->unpolish(button);
    style()->polish(button);
    update();
}

ZelFontBox::ActionImages FontBoxForRoom::getImages() const
{
    if (!isChalk())
        return {":/images/fontbox/text_off.svg", ":/images/fontbox/text_on.svg", ":/images/fontbox/text_disabled.svg"};
    // Shape 2, colour 5 and line style 1 give chalk_off_2_5_1.svg, so each combination needs
    // pictures of its own.
    const QString choice = QStringLiteral("%1_%2_%3.svg")
                               .arg(checkedId(getShapeGroup()))
                               .arg(checkedId(getColorGroup()))
                               .arg(int(getLineStyle()));
    return {":/images/fontbox/chalk/chalk_off_" + choice, ":/images/fontbox/chalk/chalk_on_" + choice};
}

/** It shows the same sizes for as long as it lives. */
FontSizeWidget *FontBoxForRoom::makeFontSizeWidget()
{
    auto *widget = new FontSizeWidget(this, getSizes(), m_isDark);
    connect(widget, &FontSizeWidget::sigClickIndex, this, &FontBoxForRoom::onSizeButtonClicked);
    setSizeSelector(widget, DefaultSize);
    return widget;
}

void FontBoxForRoom::onHide()
{
    if (m_fontSizeWidget)
        m_fontSizeWidget->hideFontSelectPopup();
}

void FontBoxForRoom::onTextFontSettingChanged()
{
    // m_padButtons holds no button of the size widget, so m_padIndex stays right across the
    // exchange.
    if (FontSizeWidget *old = m_fontSizeWidget) {
        m_fontSizeWidget = makeFontSizeWidget();
        // Carries the choice over while the old widget still exists.
        m_fontSizeWidget->setCurrenIndex(old->getCurrentIndex());
        // replaceWidget hands back the old layout item, which then belongs to the caller; the
        // widget in it is not deleted along with it.
        delete layout()->replaceWidget(old, m_fontSizeWidget);
        old->deleteLater();
    }
    ZelFontBox::onTextFontSettingChanged();
}
