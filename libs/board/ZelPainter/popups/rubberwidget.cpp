/*
 * Shows the popup for the eraser size and for clearing the board, once as a row of buttons and
 * once as a slider. A chosen size goes through choose, which tells the owner and stores it for the
 * next popup; clearing goes through clearAll and leaves the stored size alone. The button popup
 * closes after a choice, while the slider popup stays open when the pointer made it. The writing
 * pad's keys move a mark over the bin and the slider, and the popup and the slider each hold a
 * part of that mark, so both are reset together.
 */
#include "rubberwidget.h"

#include "ZelUtils/decorationworker.h"
#include "ZelUtils/zelsettings.h"
#include "sliderbarwidget.h"

#include <QButtonGroup>
#include <QHBoxLayout>
#include <QStyle>
#include <QStyleOption>
#include <QStylePainter>
#include <QToolButton>

namespace {

constexpr const char *SizeKey = "rubberSize";

// A stored number outside EraserSmall to EraserLarge gives the middle size, so the subclasses may
// use the result as an index.
EraserType storedSize()
{
    const int size = ZelSettings::instance()->getSetting(SizeKey, EraserMiddle).toInt();
    return size >= EraserSmall && size <= EraserLarge ? EraserType(size) : EraserMiddle;
}

// The button has no parent yet. It gets one when it is added to a layout that is already installed
// on the popup.
QToolButton *makeButton(const QSize &size, const QString &tip, const QString &styleSheet)
{
    auto *button = new QToolButton;
    button->setFixedSize(size);
    button->setToolTip(tip);
    button->setStyleSheet(styleSheet);
    button->setFocusPolicy(Qt::NoFocus); // the keyboard belongs to the board
    return button;
}

} // namespace

RubberWidget::RubberWidget(QWidget *parent)
    : QWidget(parent)
    , m_decoration(new DecorationWorker(this, DecorationWorker::RoundRectImage, 6, 6, 6, 6))
    , m_type(storedSize())
{
    setAttribute(Qt::WA_TranslucentBackground);
    setAttribute(Qt::WA_NoMousePropagation); // the board may lie below
    setStyleSheet("QWidget{background:transparent;border:none;border-width: 0px;}"
                  "QToolButton{ background: transparent;border-radius:0px; border: none;}");
}

RubberWidget::~RubberWidget() = default;

void RubberWidget::setLightBackground()
{
    m_decoration->setBackgorundImage(DecorationWorker::LightRoundRectImage);
}

// Hides instead of closing, so a popup that is set to delete itself on close survives the pointer
// leaving it.
void RubberWidget::leaveEvent(QEvent *event)
{
    QWidget::leaveEvent(event);
    if (m_leaveHide)
        hide();
}

void RubberWidget::paintEvent(QPaintEvent *)
{
    // A subclass of QWidget doesn't draw the background and border of its style sheet by itself;
    // this primitive does.
    QStyleOption option;
    option.initFrom(this);
    QStylePainter(this).drawPrimitive(QStyle::PE_Widget, option);
}

// The type is set before the signal, so a slot that asks getRubberType gets the new size. Choosing
// the same size again is reported, too.
void RubberWidget::choose(EraserType type)
{
    m_type = type;
    emit rubberChanged(type);
    ZelSettings::instance()->setSetting(SizeKey, int(type));
}

// EraserClearAll is an action and not a size, so it reaches neither m_type nor the settings.
void RubberWidget::clearAll()
{
    raise();
    emit rubberChanged(EraserClearAll);
    close();
}

// Must be called before the sizes are added, because the layout fills from the left.
void RubberWidget::addClearButton(QHBoxLayout *layout, QToolButton *button)
{
    // Not released: that also comes when the pointer was pulled off the button, which calls the click off.
    connect(button, &QToolButton::clicked, this, &RubberWidget::clearAll);
    auto *line = new QWidget;
    line->setStyleSheet("QWidget{background: #FF4B4B4B; border:none;}");
    line->setFixedSize(1, 10);
    layout->addWidget(button);
    layout->addSpacing(4);
    layout->addWidget(line);
}

// The first argument is ignored.
RubberWidgetNormal::RubberWidgetNormal(int, bool showClear, QWidget *parent)
    : RubberWidget(parent)
{
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(10, 0, 10, 0);
    layout->setSpacing(3);
    if (showClear) {
        addClearButton(layout,
                       makeButton({20, 20}, qtTrId("ID_ClearAll"),
                                  "QToolButton{image: url(:/images/ToolBar/rubber_clear.svg); background: transparent; "
                                  "border:none;}"
                                  "QToolButton:hover{image: url(:/images/ToolBar/rubber_clear_checked.svg);}"));
    }
    // Without the bin the row needs margins of 2 * 10, buttons of 3 * 20 and gaps of 2 * (3 + 9),
    // which makes 104. The bin adds 20 + 4 + 3 + 1 + 3 = 31, and 32 are given. Whoever changes a
    // button or a gap must change these widths as well.
    setFixedSize(showClear ? 136 : 104, 32);

    // The rows are looked up by the value of EraserType, so they must stay in its order, beginning
    // at 0.
    const struct
    {
        const char *picture;
        QString tip;
    } sizes[] = {{"small", qtTrId("ID_Small")}, {"middle", qtTrId("ID_Middle")}, {"big", qtTrId("ID_Big")}};
    auto *group = new QButtonGroup(this);
    for (int type = EraserSmall; type <= EraserLarge; ++type) {
        // One call of arg fills in all three places of %1.
        QToolButton *button = makeButton(
            {20, 20}, sizes[type].tip,
            QStringLiteral("QToolButton{image: url(:/images/ToolBar/rubber_%1.svg); background: transparent; "
                           "border:none;}"
                           "QToolButton:checked{image: url(:/images/ToolBar/rubber_%1_checked.svg);}"
                           "QToolButton:hover{image: url(:/images/ToolBar/rubber_%1_checked.svg);}")
                .arg(sizes[type].picture));
        button->setCheckable(true);
        button->setChecked(type == getRubberType());
        // The size is the id of its button, so idClicked hands it straight to choose.
        group->addButton(button, type);
        if (type != EraserSmall)
            layout->addSpacing(9);
        layout->addWidget(button);
    }
    // Only clicks come here, so the setChecked above stores and reports nothing. A click on the
    // button that is already checked also counts and closes the popup.
    connect(group, &QButtonGroup::idClicked, this, [this](int type) {
        choose(EraserType(type));
        close();
    });
}

RubberWidgetNormal::~RubberWidgetNormal() = default;

RubberWidgetInRoom::RubberWidgetInRoom(int, bool showClear, QWidget *parent)
    : RubberWidget(parent)
    , m_slider(new SliderBarWidget(this, true))
{
    setAccessibleName("RubberWidgetInRoom");
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(6, 0, 6, 0);
    layout->setSpacing(3);
    // The slider's steps 0 to 2 are cast directly to EraserType, so their number must match the
    // sizes.
    m_slider->setCount(3);
    // This doesn't emit selectFinish, so opening the popup is not taken for a choice.
    m_slider->setCurrenIndex(getRubberType());
    connect(m_slider, &SliderBarWidget::selectFinish, this, [this](int index) { choose(EraserType(index)); });
    if (showClear) {
        // Stays null without the bin. The methods for the writing pad take that as the sign that
        // there is only the slider.
        m_clearButton = makeButton(
            {22, 22}, qtTrId("ID_ClearAll"),
            "QToolButton{image: url(:/images/ToolBar/rubber_clear.svg); background: transparent; border: 1px "
            "solid #00FFFFFF;padding:1px;border-radius: 4px;}"
            "QToolButton:hover{image: url(:/images/ToolBar/rubber_clear_checked.svg);border: 1px solid "
            "#808080;}"
            "QToolButton[current=true]{image: url(:/images/ToolBar/rubber_clear.svg); background: "
            "transparent;border: 1px solid #808080;border-radius: 4px;}");
        m_clearButton->setAccessibleName("clear");
        addClearButton(layout, m_clearButton);
    }
    // 136 is the slider's fixed width of 124 and two margins of 6.
    setFixedSize(showClear ? 173 : 136, 40);
    layout->addWidget(m_slider);
}

RubberWidgetInRoom::~RubberWidgetInRoom() = default;

// With the bin, the first call marks the bin, the second leaves it for the slider's first step,
// and later ones go on to the slider's last step and stay there. Without it m_writePadIndex stays
// at -1 and each call goes to the slider.
void RubberWidgetInRoom::nextWritePadSelect()
{
    if (m_clearButton && m_writePadIndex < 0) {
        m_writePadIndex = 0;
        markClearButton(true);
        return;
    }
    if (m_writePadIndex == 0) {
        m_writePadIndex = 1;
        markClearButton(false);
    }
    m_slider->nextWritePadSelect();
}

// With the bin, the mark goes back through the slider, from its first step to the bin, and stays
// there. Without it the slider alone decides.
void RubberWidgetInRoom::backWritePadSelect()
{
    if (!m_clearButton || (m_writePadIndex > 0 && m_slider->getCurrentWritePadSelect() > 0)) {
        m_slider->backWritePadSelect();
    } else if (m_writePadIndex > 0) {
        m_writePadIndex = 0;
        markClearButton(true);
    }
}

// With the bin, the key does nothing until something is marked, and the popup stays open. A marked
// step travels through the slider's selectFinish to choose, like one picked with the pointer.
void RubberWidgetInRoom::sureWritePadSelect()
{
    if (m_clearButton && m_writePadIndex < 0)
        return;
    if (m_clearButton && m_writePadIndex == 0)
        clearAll();
    else
        m_slider->sureWritePadSelect();
    close();
    resetWritePadSelect();
}

void RubberWidgetInRoom::resetWritePadSelect()
{
    m_writePadIndex = -1;
    markClearButton(false);
    m_slider->resetWritePadSelect();
}

void RubberWidgetInRoom::markClearButton(bool marked)
{
    if (!m_clearButton)
        return;
    // Qt doesn't evaluate the selector [current=true] again when a property changes. Taking the
    // style off and putting it on again makes the border appear or vanish.
    m_clearButton->setProperty("current", marked);
    style()->unpolish(m_clearButton);
    style()->polish(m_clearButton);
}
