#include "zelfontbox.h"

#include "ZelPainterBase/boardtools.h"
#include "ZelPainterBase/paintparam.h"
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zeltrack.h"
#include "popups/sliderbarwidget.h"
#include "zelpainterlog.h"

#include <QButtonGroup>
#include <QMouseEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QToolButton>

#include <algorithm>
#include <iterator>

namespace {

const QVector<int> PenSizes{1, 2, 4, 8};
const QVector<int> TextSizes{10, 14, 18, 24, 48, 64};
const ShapeType Shapes[] = {ShapeStroke, ShapeLine, ShapeEllipse, ShapeRectangle};

/** The text sizes that the host offers now. */
QVector<int> actualSizes()
{
    const QVector<int> sizes = ZelSettings::instance()->getTextFontSize();
    return sizes.isEmpty() ? TextSizes : sizes;
}

QString shapeName(ShapeType shape)
{
    switch (shape) {
    case ShapeStroke:
        return QStringLiteral("追踪线");
    case ShapeRectangle:
        return QStringLiteral("矩形");
    case ShapeEllipse:
        return QStringLiteral("椭圆");
    case ShapeLine:
        return QStringLiteral("直线");
    default:
        return {};
    }
}

} // namespace

ZelFontBox::ActionImages::ActionImages(const QString &normal, const QString &hover, const QString &disabled,
                                       const QString &checked, const QString &checkedHover,
                                       const QString &checkedDisabled)
    : normal(normal)
    , hover(hover)
    , disabled(disabled)
    , checkedDisabled(checkedDisabled)
    , checked(checked)
    , checkedHover(checkedHover)
{}

ZelFontBox::ActionImages::ActionImages(const QString &off, const QString &on)
    : ActionImages(off, on, off, on, on, on)
{}

ZelFontBox::ActionImages::ActionImages(const QString &off, const QString &on, const QString &disabled)
    : ActionImages(off, on, disabled, on, on, disabled)
{}

ZelFontBox::ZelFontBox(bool chalk, const QString &imagePath, QWidget *parent)
    : QWidget(parent)
    , m_chalk(chalk)
    , m_imagePath(imagePath)
    , m_sizeGroup(new QButtonGroup(this))
    , m_colorGroup(new QButtonGroup(this))
{
    if (!chalk) {
        connect(ZelSettings::instance(), &ZelSettings::textFontSizeChangeSignal, this,
                &ZelFontBox::onTextFontSettingChanged);
    }
    m_leaveTimer.setSingleShot(true);
    m_leaveTimer.setInterval(10);
    connect(&m_leaveTimer, &QTimer::timeout, this, &QWidget::hide);
    installEventFilter(this);
}

ZelFontBox::~ZelFontBox()
{
    removeEventFilter(this);
}

QColor ZelFontBox::getStoredTextColor()
{
    constexpr int Red = 4;
    const QVector<QColor> &colors = PaintParam::palette();
    return colors.value(ZelSettings::instance()->getSetting("textColor", Red).toInt(), colors[Red]);
}

int ZelFontBox::getStoredTextSize()
{
    const QVector<int> sizes = actualSizes();
    return sizes.value(ZelSettings::instance()->getSetting("textSize", 1).toInt(), sizes.first());
}

void ZelFontBox::setRelatedButton(QAbstractButton *button, bool drawColorMark)
{
    m_relatedButton = button;
    m_drawColorMark = drawColorMark;
    if (!button)
        return;
    updateButtonImages();
    button->installEventFilter(this);
}

void ZelFontBox::updateButtonImages()
{
    if (!m_relatedButton)
        return;
    const ActionImages images = getImages();
    const QMargins margins = m_relatedButton->contentsMargins();
    const QString styleSheet =
        QStringLiteral("%7{background: transparent; margin: %8px %9px %10px %11px; border-radius: 2px; image:url(%1);}"
                       "%7:hover{image:url(%2);}%7:disabled{image:url(%3);}%7:checked{image:url(%4);}"
                       "%7:checked:hover{image:url(%5);}%7:checked:disabled{image:url(%6);}")
            .arg(images.normal, images.hover, images.disabled, images.checked, images.checkedHover,
                 images.checkedDisabled)
            .arg(qobject_cast<QToolButton *>(m_relatedButton) ? "QToolButton" : "QPushButton")
            .arg(margins.top())
            .arg(margins.right())
            .arg(margins.bottom())
            .arg(margins.left());
    if (styleSheet != m_relatedButton->styleSheet())
        m_relatedButton->setStyleSheet(styleSheet);
}

void ZelFontBox::updateRelatedButton()
{
    updateButtonImages();
    if (m_relatedButton)
        m_relatedButton->update(); // the colour mark
}

void ZelFontBox::setIsSupportLineSwitch(bool on)
{
    if (!m_lineStyleGroup)
        return;
    for (QAbstractButton *button : m_lineStyleGroup->buttons())
        button->setEnabled(on);
}

void ZelFontBox::setSelectedColor(const QColor &color)
{
    if (check(m_colorGroup, PaintParam::palette().indexOf(color)))
        updateRelatedButton();
}

void ZelFontBox::clearSelectedColor()
{
    m_colorGroup->setExclusive(false);
    if (QAbstractButton *button = m_colorGroup->checkedButton())
        button->setChecked(false);
    m_colorGroup->setExclusive(true);
}

void ZelFontBox::setSelectedLineStyle(LineStyle style)
{
    if (check(m_lineStyleGroup, style == LineSolid ? 0 : 1))
        updateRelatedButton();
}

void ZelFontBox::setSelectedSize(int size)
{
    const QVector<int> sizes = getSizes();
    int index = sizes.indexOf(size);
    if (index < 0 && !m_chalk && size == 36)
        index = sizes.indexOf(48); // texts of this size report 36
    if (selectSize(index))
        updateRelatedButton();
}

void ZelFontBox::updateTool(const BoardToolPen *tool)
{
    const auto shape = tool ? std::find(std::begin(Shapes), std::end(Shapes), tool->getShapeType()) : std::end(Shapes);
    if (shape != std::end(Shapes) && check(m_shapeGroup, int(shape - Shapes)))
        updateRelatedButton();
}

int ZelFontBox::getSelectedShape() const
{
    return Shapes[checkedId(m_shapeGroup)];
}

int ZelFontBox::getSelectedSize() const
{
    noteMissingSizes();
    const QVector<int> sizes = getSizes();
    return sizes.value(m_sizeSelector ? m_sizeSelector->getCurrentIndex() : m_sizeGroup->checkedId(), sizes.first());
}

QColor ZelFontBox::getSelectedColor() const
{
    return PaintParam::palette()[checkedId(m_colorGroup)];
}

LineStyle ZelFontBox::getLineStyle() const
{
    return checkedId(m_lineStyleGroup) == 0 ? LineSolid : LineDashed;
}

QVector<QColor> ZelFontBox::getColors() const
{
    return PaintParam::palette();
}

QVector<int> ZelFontBox::getSizes() const
{
    if (m_chalk)
        return PenSizes;
    // A selector offers what the host offers. Buttons stand for fixed sizes and hide when theirs is not offered.
    return m_sizeGroup->buttons().isEmpty() ? actualSizes() : TextSizes;
}

int ZelFontBox::checkedId(const QButtonGroup *group)
{
    return group ? qMax(0, group->checkedId()) : 0;
}

void ZelFontBox::onLineStyleButtonClicked(int id)
{
    report(id == 0 ? QStringLiteral("实线") : QStringLiteral("虚线"));
    store("LineType", id);
    emit lineStyleChange(id == 0 ? LineSolid : LineDashed);
    updateRelatedButton();
}

void ZelFontBox::onShapeButtonClicked(int id)
{
    if (id < 0 || id >= int(std::size(Shapes)))
        return;
    if (!m_silent)
        report(shapeName(Shapes[id]));
    store(settingsKey("Shape"), id);
    emit shapeChanged(Shapes[id]);
    updateRelatedButton();
}

void ZelFontBox::onSizeButtonClicked(int id)
{
    const QVector<int> sizes = getSizes();
    if (id < 0 || id >= sizes.size())
        return;
    if (!m_silent)
        report(id < TextSizes.size() ? QStringLiteral("%1号大小").arg(id + 1) : QString());
    store(settingsKey("Size"), id);
    emit sizeChanged(sizes[id]);
    updateRelatedButton();
}

void ZelFontBox::onColorButtonClicked(int id)
{
    const QVector<QColor> &colors = PaintParam::palette();
    if (id < 0 || id >= colors.size())
        return;
    if (!m_silent)
        report(colors[id].name().toUpper());
    store(settingsKey("Color"), id);
    emit colorChanged(colors[id]);
    updateRelatedButton();
}

void ZelFontBox::setShape(int index)
{
    const QScopedValueRollback<bool> silence(m_silent, true);
    if (check(m_shapeGroup, index))
        onShapeButtonClicked(index);
}

void ZelFontBox::setSize(int index)
{
    const QScopedValueRollback<bool> silence(m_silent, true);
    const bool isButtonForText = !m_chalk && !m_sizeSelector;
    const int id = isButtonForText ? index + ZelSettings::instance()->getTextFontValue() : index;
    if (selectSize(id))
        onSizeButtonClicked(id);
}

void ZelFontBox::setColor(int index)
{
    const QScopedValueRollback<bool> silence(m_silent, true);
    if (check(m_colorGroup, index))
        onColorButtonClicked(index);
}

void ZelFontBox::setNextColor()
{
    const int next = m_colorGroup->checkedId() + 1;
    setColor(m_colorGroup->button(next) ? next : 0);
}

void ZelFontBox::setForwardColor()
{
    constexpr int Last = 11;
    const int previous = m_colorGroup->checkedId() - 1;
    setColor(m_colorGroup->button(previous) ? previous : Last);
}

void ZelFontBox::onTextFontSettingChanged()
{
    const QVector<int> offered = actualSizes();
    const int offset = ZelSettings::instance()->getTextFontValue();
    for (int i = 0; i < TextSizes.size(); ++i) {
        QAbstractButton *button = m_sizeGroup->button(i);
        if (!button)
            continue;
        const bool isOffered = offered.contains(TextSizes[i]);
        button->setVisible(isOffered);
        if (isOffered && m_showShortcutTips)
            button->setToolTip(QStringLiteral("Alt+%1").arg(i + 1 - offset));
    }
    if (m_sizeGroup->checkedId() == 4)
        check(m_sizeGroup, 3);
    if (m_slider)
        m_slider->setCount(offered.size());
    emit textFontSizeSettingChanged();
}

bool ZelFontBox::eventFilter(QObject *watched, QEvent *event)
{
    // The button may be no button any more: it says goodbye from its destructor.
    if (event->type() == QEvent::Paint && watched == m_relatedButton && m_drawColorMark) {
        constexpr int Side = 4;
        const QRect contents = m_relatedButton->contentsRect();
        QPainter painter(m_relatedButton);
        const QRect mark(contents.right() - Side, contents.bottom() - Side - 3, Side, Side);
        painter.fillRect(mark.adjusted(-1, -1, 1, 1), QColor(0x3A, 0x3E, 0x48)); // white on a light bar, too
        painter.fillRect(mark, getSelectedColor());
        return false; // the button paints itself over it
    }
    if (watched == this && (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonRelease)) {
        event->accept(); // the board may lie below
        return true;
    }
    return QWidget::eventFilter(watched, event);
}

void ZelFontBox::enterEvent(QEvent *event)
{
    m_leaveTimer.stop();
    setCursor(Qt::ArrowCursor);
    QWidget::enterEvent(event);
}

void ZelFontBox::leaveEvent(QEvent *event)
{
    // Qt also tells a popup that has just closed that the pointer is gone.
    if (m_leaveHide && isVisible() && !rect().contains(mapFromGlobal(QCursor::pos())))
        m_leaveTimer.start();
    QWidget::leaveEvent(event);
}

void ZelFontBox::hideEvent(QHideEvent *event)
{
    m_leaveTimer.stop(); // the popup may be opened again at once
    onHide();
    QWidget::hideEvent(event);
}

void ZelFontBox::onHide()
{
    hide();
}

QString ZelFontBox::settingsKey(const char *value) const
{
    return QLatin1String(m_chalk ? "chalk" : "text") + QLatin1String(value);
}

void ZelFontBox::noteMissingSizes() const
{
    if (!m_chalk && !m_sizeSelector && m_sizeGroup->buttons().isEmpty())
        qCInfo(logBoard, "slider nullptr");
}

bool ZelFontBox::check(const QButtonGroup *group, int id)
{
    QAbstractButton *button = group ? group->button(id) : nullptr;
    if (button)
        button->setChecked(true);
    return button;
}

bool ZelFontBox::selectSize(int id)
{
    noteMissingSizes();
    if (!m_sizeSelector)
        return check(m_sizeGroup, id);
    if (id < 0 || id >= getSizes().size())
        return false;
    m_sizeSelector->setCurrenIndex(id);
    return true;
}

void ZelFontBox::report(const QString &choice) const
{
    ZelTrack::instance()->setDrawingMenuParams(QStringLiteral("标准"),
                                               m_chalk ? QStringLiteral("画笔") : QStringLiteral("文字"), choice);
}

void ZelFontBox::store(const QString &key, int id) const
{
    if (m_valueToLocal)
        ZelSettings::instance()->setSetting(key, id);
}
