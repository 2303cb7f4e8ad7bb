/*
 * Keeps one group of checkable buttons, whose ids are the places of the tools, and builds the tool
 * in hand from the checked button and the settings in its popup. A click on a tool, or a change in
 * the popup of the tool in hand, ends in toolChosen with a newly built tool. The other way,
 * showTool() takes a tool from outside and sets button and popup to match. Marks of homework get
 * their buttons only when they are first offered, and measuring tools stay outside the group.
 */
#include "toolpalette.h"

#include "ZelUtils/zelsettings.h"
#include "fontboxforroom.h"
#include "popups/rubberwidget.h"

#include <QBuffer>
#include <QButtonGroup>
#include <QFile>
#include <QImageReader>
#include <QMenu>
#include <QShortcut>
#include <QToolButton>

#include <algorithm>

namespace {

struct Mark
{
    HomeworkGrade grade;
    const char *name;
    const char *picture;
    const char *text;
};
// The position in this table is part of a button's id: GradeHalfRight stands at index 2, so its id
// is PlaceMarks + 2, and tool() subtracts PlaceMarks to come back to the row. The texts are only
// marked for translation here; offerMarks() translates them.
const Mark marks[] = {
    {GradeGood, "mark-good", "trophy_lastframe.png", QT_TRANSLATE_NOOP("ToolPalette", "Trophy")},
    {GradeRight, "mark-right", "taskright.png", QT_TRANSLATE_NOOP("ToolPalette", "Right")},
    {GradeHalfRight, "mark-half-right", "taskhalfright.png", QT_TRANSLATE_NOOP("ToolPalette", "Half right")},
    {GradeWrong, "mark-wrong", "taskwrong.png", QT_TRANSLATE_NOOP("ToolPalette", "Wrong")},
    {GradeBad, "mark-bad", "taskbad.svg", QT_TRANSLATE_NOOP("ToolPalette", "Thumb down")},
};

ToolPlace placeOfMark(HomeworkGrade grade)
{
    const Mark *mark =
        std::find_if(std::begin(marks), std::end(marks), [grade](const Mark &m) { return m.grade == grade; });
    return mark == std::end(marks) ? PlaceView : ToolPlace(PlaceMarks + (mark - marks));
}

// The reverse of tool(): finds the button that stands for a given tool. Shapes other than
// highlighter and circle belong to the pen's button, as its popup chooses among them.
ToolPlace placeOf(const BoardToolBase &tool)
{
    switch (tool.getPaintMode()) {
    case ZelPainterBase::ModePen:
        switch (tool.toBoardToolPen()->getShapeType()) {
        case ShapeHighlighter:
            return PlaceHighlighter;
        case ShapeCircle:
            return PlaceCircle;
        default:
            return PlacePen;
        }
    case ZelPainterBase::ModeText:
        return PlaceText;
    case ZelPainterBase::ModeEraser:
        return PlaceEraser;
    case ZelPainterBase::ModeSelect:
        return PlaceSelect;
    case ZelPainterBase::ModeHomework:
        return placeOfMark(tool.toBoardToolTask()->getTaskType());
    default:
        return PlaceView;
    }
}

} // namespace

// The order counts: prepareHighlighter() needs the highlighter's button, and it loads the saved
// values before connectPopups() listens, so loading them announces no tool. Checking the pen
// announces nothing either.
ToolPalette::ToolPalette(QWidget *window)
    : ButtonBar(tr("Tools"), window)
    , m_tools(new QButtonGroup(this))
    , m_penPopup(new FontBoxForRoom(true, true, window, true, false, true, true))
    , m_highlighterPopup(new FontBoxForRoom(true, true, window, false, false, false, true))
    , m_textPopup(new FontBoxForRoom(false, true, window, false, false, false, true))
    , m_eraserPopup(new RubberWidgetNormal(0, true, window))
    , m_popups(window)
{
    setStyleSheet("QToolButton{border:none;border-radius:5px;}"
                  "QToolButton:hover,QToolButton:checked{background:rgba(58,62,72,38);}"
                  "QToolButton::menu-indicator{image:none;}");
    addTool(PlaceView, "view", tr("View"))->setIcon(picture("view"));
    addTool(PlaceSelect, "select", tr("Select"))->setIcon(picture("select"));
    QToolButton *pen =
        addTool(PlacePen, "pen",
                tr("Pen. Hold it still at the end of a line, rectangle, circle or triangle to make it exact."));
    addTool(PlaceHighlighter, "highlighter", tr("Highlighter"));
    addTool(PlaceCircle, "circle", tr("Circle"))->setIcon(picture("circle"));
    addMeasuringTools();
    QToolButton *text = addTool(PlaceText, "text", tr("Text"));
    addTool(PlaceEraser, "eraser", tr("Eraser"))->setIcon(picture("eraser"));
    pen->setChecked(true);

    prepareHighlighter();
    connectPopups();
    addKeys();
    // These two show what was chosen in their popups.
    m_penPopup->setRelatedButton(pen, false);
    m_textPopup->setRelatedButton(text);
}

// Builds a new tool at each call, with the size, colour and line that the popups hold at that
// moment; it does not follow later changes.
std::unique_ptr<BoardToolBase> ToolPalette::tool() const
{
    const auto pen = [this](int shape) {
        return std::make_unique<BoardToolPen>(ShapeType(shape), m_penPopup->getSelectedSize(),
                                              m_penPopup->getSelectedColor(), m_penPopup->getLineStyle());
    };
    switch (m_tools->checkedId()) {
    case PlaceSelect:
        return std::make_unique<BoardToolBase>(ZelPainterBase::ModeSelect);
    case PlacePen:
        return pen(m_penPopup->getSelectedShape());
    case PlaceHighlighter:
        return std::make_unique<BoardToolPen>(ShapeHighlighter, m_highlighterPopup->getSelectedSize(),
                                              m_highlighterPopup->getSelectedColor(), LineSolid);
    case PlaceCircle:
        return pen(ShapeCircle);
    case PlaceText:
        return std::make_unique<BoardToolText>(m_textPopup->getSelectedSize(), m_textPopup->getSelectedColor());
    case PlaceEraser:
        return std::make_unique<BoardToolEraser>(m_eraserPopup->getRubberType());
    default:
        // A checked id from PlaceMarks up is used as an index into marks, so a further checkable
        // tool with such an id needs a case of its own above.
        if (m_tools->checkedId() >= PlaceMarks)
            return std::make_unique<BoardToolHomework>(marks[m_tools->checkedId() - PlaceMarks].grade);
        return std::make_unique<BoardToolBase>(ZelPainterBase::ModeView);
    }
}

// The buttons are made on the first call with true and afterwards only shown or hidden.
// leaveOutMark() therefore has an effect only before that call.
void ToolPalette::offerMarks(bool on)
{
    if (on && m_marks.isEmpty()) {
        const QList<QAction *> others = actions();
        for (const Mark &mark : marks) {
            // The ids of the others do not move, since they come from the table: without
            // GradeHalfRight, GradeWrong still has PlaceMarks + 3.
            if (mark.grade == m_missingMark)
                continue;
            const QString picture = QStringLiteral(":/images/homework/") + mark.picture;
            addTool(placeOfMark(mark.grade), mark.name, tr(mark.text))->setIcon(QIcon(picture));
        }
        // addTool() returns the button and not its action, so the new actions are found by
        // comparing with those that were there before.
        for (QAction *action : actions()) {
            if (!others.contains(action))
                m_marks.append(action);
        }
    }
    for (QAction *action : qAsConst(m_marks))
        action->setVisible(on);
    if (!on && m_tools->checkedId() >= PlaceMarks)
        take(PlacePen);
}

// Checking a button in code does not emit clicked(), so no popup opens. The tool must have a
// button: a mark may be shown only after offerMarks(true), and not when it was left out.
void ToolPalette::showTool(const BoardToolBase &tool)
{
    m_tools->button(placeOf(tool))->setChecked(true);
    const BoardToolPen *pen = tool.toBoardToolPen();
    // The highlighter is a pen by type, so it is told apart first, or its width and colour would
    // land in the pen's popup.
    if (pen && pen->getShapeType() == ShapeHighlighter) {
        m_highlighterPopup->setSelectedSize(pen->getToolSize());
        m_highlighterPopup->setSelectedColor(pen->getToolColor());
    } else if (pen) {
        m_penPopup->updateTool(pen);
        m_penPopup->setSelectedSize(pen->getToolSize());
        m_penPopup->setSelectedColor(pen->getToolColor());
        m_penPopup->setSelectedLineStyle(pen->getLineStyle());
    } else if (const BoardToolText *text = tool.toBoardToolText()) {
        m_textPopup->setSelectedSize(text->getToolSize());
        m_textPopup->setSelectedColor(text->getToolColor());
    }
}

QToolButton *ToolPalette::addButton(ToolPlace place, const char *name, const QString &text)
{
    auto *button = new QToolButton;
    button->setObjectName(name);
    button->setIconSize({24, 24});
    button->setFixedSize(32, 32);
    button->setToolTip(text);
    button->setFocusPolicy(Qt::NoFocus); // the keyboard belongs to the board
    add(place, button);
    return button;
}

// The place serves as the id in the group, which tool(), popupOf() and take() rely on. A click on
// the checked button announces the tool again and toggles its popup, so a second click closes it.
QToolButton *ToolPalette::addTool(ToolPlace place, const char *name, const QString &text)
{
    QToolButton *button = addButton(place, name, text);
    button->setCheckable(true);
    m_tools->addButton(button, place);
    connect(button, &QToolButton::clicked, this, [this, place, button] {
        emit toolChosen(*tool());
        if (QWidget *popup = popupOf(place))
            m_popups.toggle(popup, button);
    });
    return button;
}

/** They lie on the board and leave the tool in hand as it is. */
void ToolPalette::addMeasuringTools()
{
    const struct
    {
        RulerGaugeTool type;
        const char *icon;
        QString name;
    } tools[] = {
        {RulerTool, "ruler", tr("Ruler")},
        {SetSquare30Tool, "set-square-30", tr("Set square 30-60")},
        {SetSquare45Tool, "set-square-45", tr("Set square 45-45")},
        {ProtractorTool, "protractor", tr("Protractor")},
        {CompassesTool, "compasses", tr("Compasses")},
    };
    // Made with addButton() and not addTool(), so it never becomes the checked button.
    QToolButton *button = addButton(PlaceMeasuringTools, "measuring-tools", tr("Measuring tools"));
    button->setIcon(picture("measuring-tools"));
    auto *menu = new QMenu(this);
    for (const auto &tool : tools) {
        QAction *action = menu->addAction(picture(tool.icon), tool.name, this,
                                          [this, type = tool.type] { emit measuringToolWanted(type); });
        action->setObjectName(tool.icon);
    }
    setMenu(button, menu);
}

/** It remembers its own colour and width, and its button shows the colour. */
void ToolPalette::prepareHighlighter()
{
    const char *const colourKey = "highlighterColor";
    const char *const sizeKey = "highlighterSize";
    ZelSettings *settings = ZelSettings::instance();
    const QString yellow = QStringLiteral("#F9BD10");
    m_highlighterPopup->setValueToLocal(false); // that is the pen's memory
    m_highlighterPopup->setSelectedColor(settings->getSetting(colourKey, yellow).toString());
    m_highlighterPopup->setSelectedSize(settings->getSetting(sizeKey, 8).toInt());
    // Recolours the drawing by replacing the default yellow in the SVG source, so the file must
    // spell that colour exactly as #F9BD10, capitals included. It is rendered at 96 pixels for an
    // icon of 24, which leaves detail for dense screens.
    const auto showColour = [this, yellow] {
        QFile file(":/host/icons/highlighter.svg");
        file.open(QIODevice::ReadOnly);
        QByteArray drawing =
            file.readAll().replace(yellow.toLatin1(), m_highlighterPopup->getSelectedColor().name().toLatin1());
        QBuffer buffer(&drawing);
        QImageReader reader(&buffer, "svg");
        reader.setScaledSize({96, 96});
        m_tools->button(PlaceHighlighter)->setIcon(QPixmap::fromImageReader(&reader));
    };
    showColour();
    connect(m_highlighterPopup, &ZelFontBox::colorChanged, this, [=](const QColor &colour) {
        settings->setSetting(colourKey, colour.name());
        showColour();
    });
    connect(m_highlighterPopup, &ZelFontBox::sizeChanged, this, [=](int size) { settings->setSetting(sizeKey, size); });
}

QWidget *ToolPalette::popupOf(int place) const
{
    switch (place) {
    case PlacePen:
    case PlaceCircle:
        return m_penPopup;
    case PlaceHighlighter:
        return m_highlighterPopup;
    case PlaceText:
        return m_textPopup;
    case PlaceEraser:
        return m_eraserPopup;
    default:
        return nullptr;
    }
}

void ToolPalette::connectPopups()
{
    // A shape belongs to the pen, so choosing one puts the pen in hand, even in place of the
    // circle, which shares the popup.
    connect(m_penPopup, &ZelFontBox::shapeChanged, this, [this] { take(PlacePen); });
    for (ZelFontBox *popup : {m_penPopup, m_highlighterPopup, m_textPopup}) {
        popup->hide(); // until its button is clicked
        // The tool in hand goes on with what was chosen for it.
        const auto update = [this, popup] {
            // With the eraser in hand, a new pen colour is not announced; tool() reads it from the
            // popup when the pen is next taken.
            if (popupOf(m_tools->checkedId()) == popup)
                emit toolChosen(*tool());
        };
        connect(popup, &ZelFontBox::sizeChanged, this, update);
        connect(popup, &ZelFontBox::colorChanged, this, update);
        connect(popup, &ZelFontBox::lineStyleChange, this, update);
        connect(popup, &ZelFontBox::textFontSizeSettingChanged, this, update);
    }
    m_eraserPopup->hide();
    connect(m_eraserPopup, &RubberWidget::rubberChanged, this, [this](EraserType type) {
        // Clearing is a single deed and not a tool, so the tool in hand stays.
        if (type == EraserClearAll)
            emit clearWanted();
        else
            take(PlaceEraser);
    });
}

void ToolPalette::addKeys()
{
    // The tips of the buttons name the keys.
    const auto addKey = [this](const QAbstractButton *button, auto choose) {
        // The tip is parsed as a key sequence, so changing a tip changes the key.
        const auto *key = new QShortcut(QKeySequence(button->toolTip()), window());
        connect(key, &QShortcut::activated, this, choose);
    };
    const QButtonGroup *shapes = m_penPopup->getShapeGroup();
    for (QAbstractButton *button : shapes->buttons())
        addKey(button, [this, id = shapes->id(button)] { m_penPopup->setShape(id); });
    const QButtonGroup *colours = m_penPopup->getColorGroup();
    for (QAbstractButton *button : colours->buttons()) {
        addKey(button, [this, id = colours->id(button)] {
            // Looked up at each press, so the key colours the tool in hand: the highlighter's
            // popup when that is checked, and the pen's when the tool has no font box, as with
            // view. The id comes from the pen's colour group in either case.
            auto *popup = qobject_cast<ZelFontBox *>(popupOf(m_tools->checkedId()));
            (popup ? popup : m_penPopup)->setColor(id);
        });
    }
}

// For choices that are no click on the button: checking it emits no clicked(), so the tool is
// announced here, and its popup is not toggled.
void ToolPalette::take(ToolPlace place)
{
    m_tools->button(place)->setChecked(true);
    emit toolChosen(*tool());
}
