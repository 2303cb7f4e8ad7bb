#include "ZelUtils/zelsettings.h"
#include "popups/sliderbarwidget.h"
#include "zelfontbox.h"

#include <QButtonGroup>
#include <QToolButton>

// What the rows of all popups have in common.

namespace {

int storedIndex(const QString &key, int def)
{
    const int index = ZelSettings::instance()->getSetting(key, def).toInt();
    return index < 0 ? def : index;
}

} // namespace

QButtonGroup *ZelFontBox::makeLineStyleGroup()
{
    m_lineStyleGroup = new QButtonGroup(this);
    connect(m_lineStyleGroup, &QButtonGroup::idClicked, this, &ZelFontBox::onLineStyleButtonClicked);
    return m_lineStyleGroup;
}

QButtonGroup *ZelFontBox::makeShapeGroup()
{
    m_shapeGroup = new QButtonGroup(this);
    connect(m_shapeGroup, &QButtonGroup::idClicked, this, &ZelFontBox::onShapeButtonClicked);
    return m_shapeGroup;
}

QToolButton *ZelFontBox::addButton(QButtonGroup *group, const QSize &size, const QString &imagePath,
                                   const QString &styleSheet)
{
    const int id = group->buttons().size();
    auto *button = new QToolButton(this);
    button->setFixedSize(size);
    button->setCheckable(true);
    button->setFocusPolicy(Qt::NoFocus); // the keyboard belongs to the board
    button->setStyleSheet(styleSheet.arg(imagePath).arg(id));
    group->addButton(button, id);
    return button;
}

SliderBarWidget *ZelFontBox::makeSizeSlider(bool dark, int defaultIndex)
{
    m_slider = new SliderBarWidget(this, dark);
    m_slider->setCount(getSizes().size());
    connect(m_slider, &SliderBarWidget::selectFinish, this, &ZelFontBox::onSizeButtonClicked);
    setSizeSelector(m_slider, defaultIndex);
    return m_slider;
}

void ZelFontBox::setSizeSelector(FontSizeInterface *selector, int defaultIndex)
{
    m_sizeSelector = selector;
    selector->setCurrenIndex(qMin(storedIndex(settingsKey("Size"), defaultIndex), getSizes().size() - 1));
}

void ZelFontBox::checkStoredLineStyle()
{
    checkStored(m_lineStyleGroup, "LineType", 0);
}

void ZelFontBox::checkStoredShape()
{
    checkStored(m_shapeGroup, settingsKey("Shape"), 0);
}

void ZelFontBox::checkStoredSize(int defaultId)
{
    checkStored(m_sizeGroup, settingsKey("Size"), defaultId);
}

void ZelFontBox::checkStoredColor(int defaultId)
{
    checkStored(m_colorGroup, settingsKey("Color"), defaultId);
}

void ZelFontBox::checkStored(QButtonGroup *group, const QString &key, int defaultId)
{
    if (!check(group, storedIndex(key, defaultId)))
        check(group, defaultId);
}
