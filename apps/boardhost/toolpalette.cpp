#include "toolpalette.h"

#include <QButtonGroup>
#include <QGridLayout>
#include <QPainter>
#include <QToolButton>

namespace {

const QRgb Colours[] = {0xFFFFFFFF, 0xFFCDD1D3, 0xFFF33B1F, 0xFFFF6E00, 0xFFF9BD10, 0xFF98CD46,
                        0xFF00D7D1, 0xFF0097F0, 0xFF8B6DC2, 0xFFFF9B9E, 0xFF000000};
const int Widths[] = {1, 2, 4, 8};

QIcon dot(const QColor &colour, int size)
{
    QPixmap picture(24, 24);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QColor(0x90, 0x94, 0x9C), 1));
    painter.setBrush(colour);
    const double radius = size / 2.0;
    painter.drawEllipse(QPointF(12, 12), radius, radius);
    return picture;
}

QToolButton *addChoice(QButtonGroup *group, int id, const QIcon &icon, const QString &tip)
{
    auto *button = new QToolButton;
    button->setIcon(icon);
    button->setToolTip(tip);
    button->setCheckable(true);
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::NoFocus); // the keyboard belongs to the board
    group->addButton(button, id);
    return button;
}

} // namespace

ToolPalette::ToolPalette(QWidget *parent)
    : QToolBar(tr("Tools"), parent)
    , m_colours(new QButtonGroup(this))
    , m_widths(new QButtonGroup(this))
{
    setMovable(false);
    addWidget(makeWidths());
    addSeparator();
    addWidget(makeColours());
    m_colours->button(0)->setChecked(true);
    m_widths->button(4)->setChecked(true);
    connect(m_colours, &QButtonGroup::idClicked, this, &ToolPalette::choosePen);
    connect(m_widths, &QButtonGroup::idClicked, this, &ToolPalette::choosePen);
}

BoardToolPen ToolPalette::pen() const
{
    return BoardToolPen(ShapeStroke, m_widths->checkedId(), QColor(Colours[m_colours->checkedId()]), LineSolid);
}

QWidget *ToolPalette::makeColours()
{
    auto *box = new QWidget;
    auto *grid = new QGridLayout(box);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(0);
    int id = 0;
    for (const QRgb colour : Colours) {
        QToolButton *button = addChoice(m_colours, id, dot(colour, 18), QColor(colour).name().toUpper());
        grid->addWidget(button, id / 2, id % 2);
        ++id;
    }
    return box;
}

QWidget *ToolPalette::makeWidths()
{
    auto *box = new QWidget;
    auto *grid = new QGridLayout(box);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(0);
    int place = 0;
    for (const int width : Widths) {
        QToolButton *button =
            addChoice(m_widths, width, dot(QColor(0x3A, 0x3E, 0x48), 3 + 2 * width), tr("Width %1").arg(width));
        grid->addWidget(button, place / 2, place % 2);
        ++place;
    }
    return box;
}

void ToolPalette::choosePen()
{
    emit toolChosen(pen());
}
