#include "toolpalette.h"

#include <QButtonGroup>
#include <QGridLayout>
#include <QPainter>
#include <QToolButton>

#include <algorithm>
#include <iterator>

namespace {

struct Kind
{
    const char *icon;
    const char *name;
    Board::PaintMode mode;
    int value; // shape of a pen, size of an eraser
};

const Kind Kinds[] = {
    {"view", QT_TRANSLATE_NOOP("ToolPalette", "View"), ZelPainterBase::ModeView, 0},
    {"select", QT_TRANSLATE_NOOP("ToolPalette", "Select"), ZelPainterBase::ModeSelect, 0},
    {"pen", QT_TRANSLATE_NOOP("ToolPalette", "Pen"), ZelPainterBase::ModePen, ShapeStroke},
    {"highlighter", QT_TRANSLATE_NOOP("ToolPalette", "Highlighter"), ZelPainterBase::ModePen, ShapeHighlighter},
    {"line", QT_TRANSLATE_NOOP("ToolPalette", "Line"), ZelPainterBase::ModePen, ShapeLine},
    {"rectangle", QT_TRANSLATE_NOOP("ToolPalette", "Rectangle"), ZelPainterBase::ModePen, ShapeRectangle},
    {"ellipse", QT_TRANSLATE_NOOP("ToolPalette", "Ellipse"), ZelPainterBase::ModePen, ShapeEllipse},
    {"circle", QT_TRANSLATE_NOOP("ToolPalette", "Circle"), ZelPainterBase::ModePen, ShapeCircle},
    {"eraser-small", QT_TRANSLATE_NOOP("ToolPalette", "Small eraser"), ZelPainterBase::ModeEraser, EraserSmall},
    {"eraser-medium", QT_TRANSLATE_NOOP("ToolPalette", "Medium eraser"), ZelPainterBase::ModeEraser, EraserMiddle},
    {"eraser-large", QT_TRANSLATE_NOOP("ToolPalette", "Large eraser"), ZelPainterBase::ModeEraser, EraserLarge},
};
constexpr int FirstPen = 2;

const int Widths[] = {1, 2, 4, 8};
const QRgb Colours[] = {0xFFFFFFFF, 0xFFCDD1D3, 0xFFF33B1F, 0xFFFF6E00, 0xFFF9BD10, 0xFF98CD46,
                        0xFF00D7D1, 0xFF0097F0, 0xFF8B6DC2, 0xFFFF9B9E, 0xFF000000};
constexpr QRgb Ink = 0xFF3A3E48;

/** A highlighter covers a line of text. */
int widthFactor(int shape)
{
    return shape == ShapeHighlighter ? 3 : 1;
}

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

QIcon picture(const char *name)
{
    return QIcon(QStringLiteral(":/host/icons/%1.svg").arg(name));
}

QToolButton *makeButton(const char *name, const QIcon &icon, const QString &tip)
{
    auto *button = new QToolButton;
    button->setObjectName(name);
    button->setIcon(icon);
    button->setIconSize({24, 24});
    button->setToolTip(tip);
    button->setCheckable(true);
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::NoFocus); // the keyboard belongs to the board
    return button;
}

void addChoice(QGridLayout *grid, QButtonGroup *group, int id, QToolButton *button)
{
    const int place = grid->count();
    grid->addWidget(button, place / 2, place % 2);
    group->addButton(button, id);
}

} // namespace

ToolPalette::ToolPalette(QWidget *parent)
    : QToolBar(tr("Tools"), parent)
    , m_tools(new QButtonGroup(this))
    , m_widths(new QButtonGroup(this))
    , m_colours(new QButtonGroup(this))
    , m_lastPen(FirstPen)
{
    setMovable(false);
    addTools();
    addWidths();
    addColours();
    m_tools->button(FirstPen)->setChecked(true);
    m_widths->button(4)->setChecked(true);
    m_colours->button(0)->setChecked(true);
    connect(m_tools, &QButtonGroup::idClicked, this, &ToolPalette::chooseTool);
    connect(m_widths, &QButtonGroup::idClicked, this, &ToolPalette::choosePen);
    connect(m_colours, &QButtonGroup::idClicked, this, &ToolPalette::choosePen);
    connect(m_dashed, &QToolButton::clicked, this, &ToolPalette::choosePen);
}

std::unique_ptr<BoardToolBase> ToolPalette::tool() const
{
    const Kind &kind = Kinds[m_tools->checkedId()];
    if (kind.mode == ZelPainterBase::ModeEraser)
        return std::make_unique<BoardToolEraser>(EraserType(kind.value));
    if (kind.mode != ZelPainterBase::ModePen)
        return std::make_unique<BoardToolBase>(kind.mode);
    const int width = m_widths->checkedId() * widthFactor(kind.value);
    return std::make_unique<BoardToolPen>(ShapeType(kind.value), width, QColor(Colours[m_colours->checkedId()]),
                                          m_dashed->isChecked() ? LineDashed : LineSolid);
}

void ToolPalette::showTool(const BoardToolBase &tool)
{
    const BoardToolPen *pen = tool.toBoardToolPen();
    const BoardToolEraser *eraser = tool.toBoardToolEraser();
    const int value = pen ? int(pen->getShapeType()) : eraser ? int(eraser->getEraserType()) : 0;
    const auto kind = std::find_if(std::begin(Kinds), std::end(Kinds),
                                   [&](const Kind &k) { return k.mode == tool.getPaintMode() && k.value == value; });
    if (kind == std::end(Kinds))
        return;
    const int id = int(kind - Kinds);
    m_tools->button(id)->setChecked(true);
    if (!pen)
        return;
    m_lastPen = id;
    if (QAbstractButton *width = m_widths->button(pen->getToolSize() / widthFactor(pen->getShapeType())))
        width->setChecked(true);
    const auto colour = std::find(std::begin(Colours), std::end(Colours), pen->getToolColor().rgb());
    if (colour != std::end(Colours))
        m_colours->button(int(colour - Colours))->setChecked(true);
    m_dashed->setChecked(pen->getLineStyle() == LineDashed);
}

void ToolPalette::addTools()
{
    QGridLayout *grid = addGroup();
    int id = 0;
    for (const Kind &kind : Kinds)
        addChoice(grid, m_tools, id++, makeButton(kind.icon, picture(kind.icon), tr(kind.name)));
    addSeparator();
}

void ToolPalette::addWidths()
{
    QGridLayout *grid = addGroup();
    for (const int width : Widths)
        addChoice(grid, m_widths, width, makeButton("width", dot(Ink, 3 + 2 * width), tr("Width %1").arg(width)));
    m_dashed = makeButton("dashed", picture("dashed"), tr("Dashed"));
    grid->addWidget(m_dashed, 2, 0);
    addSeparator();
}

void ToolPalette::addColours()
{
    QGridLayout *grid = addGroup();
    int id = 0;
    for (const QRgb colour : Colours) {
        const QByteArray name = QColor(colour).name().toLatin1();
        addChoice(grid, m_colours, id++, makeButton(name, dot(colour, 18), name));
    }
}

QGridLayout *ToolPalette::addGroup()
{
    auto *box = new QWidget;
    auto *grid = new QGridLayout(box);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(0);
    addWidget(box);
    return grid;
}

void ToolPalette::choosePen()
{
    if (Kinds[m_tools->checkedId()].mode != ZelPainterBase::ModePen)
        m_tools->button(m_lastPen)->setChecked(true);
    chooseTool();
}

void ToolPalette::chooseTool()
{
    if (Kinds[m_tools->checkedId()].mode == ZelPainterBase::ModePen)
        m_lastPen = m_tools->checkedId();
    emit toolChosen(*tool());
}
