// What the user has in hand.

#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/zelsettings.h"
#include "zelxpainter.h"
#include "zelxpaintertool.h"

#include <QCoreApplication>

using namespace ZelPainterBase;

namespace {

// Both modes count as selecting, so slotSwitchSelectAndViewMode() leaves either of them for the
// view mode.
bool isSelecting(PaintMode mode)
{
    return mode == ModeSelect || mode == ModeLasso;
}

} // namespace

void ZelXPainter::setBoardToolNew(const BoardToolBase *tool, bool, bool *changed)
{
    // Set at once, so that the caller finds a defined value after the early returns below as well.
    if (changed)
        *changed = false;
    if (!tool)
        return;
    const BoardToolEraser *eraser = tool->toBoardToolEraser();
    // Clearing everything is an action and not a tool to hold. The board is cleared, the tool in
    // hand stays, and neither the statistics nor the host hear of a change.
    if (eraser && eraser->getEraserType() == EraserClearAll) {
        clearBoardAll();
        return;
    }
    // Compared before the base class is handed the tool, while getBoardToolNew() still gives the
    // earlier one.
    const bool isNew = !tool->equal(getBoardToolNew());
    if (isNew)
        setPaintMode(tool->getPaintMode());
    // The base class gets an equal tool too. Just the paint mode, the statistics and the
    // announcement are kept for a real change. The second argument is true whatever the caller
    // passed.
    ZelGraphicsViewBase::setBoardToolNew(tool, true, changed);
    if (!isNew)
        return;
    trackToolChoice();
    announceTool(false);
}

PaintMode ZelXPainter::selectionMode()
{
    // A missing setting, 0, or text that is no number gives ModeSelect. Any other number gives
    // ModeLasso.
    return getSetting(QStringLiteral("SelectType"), 0).toInt() == 0 ? ModeSelect : ModeLasso;
}

BoardToolBase *ZelXPainter::getBoardToolNewSelected()
{
    return getBoardToolNew();
}

void ZelXPainter::setCurrentDrawMode()
{
    if (getPaintMode() == ModePen)
        return;
    setPaintMode(ModePen);
    setCurrentPaintMode(ModePen);
    announceTool(false);
}

/** The board has changed the tool by itself. To the host all marks are one mode. */
void ZelXPainter::onCurrentPaintModeChange(ZelPainterBase::PaintMode mode)
{
    // This relies on the order of the enum: each mode from ModeMarkRight upwards is reported as
    // ModeHomework. A mode added behind it would be reported so as well.
    setPaintMode(mode >= ModeMarkRight ? ModeHomework : mode);
    announceTool(false);
}

void ZelXPainter::slotSwitchSelectAndViewMode()
{
    // From a pen the first call leads to the user's kind of selection and the second to the view
    // mode. Without authority nothing changes.
    if (getHasAuthority())
        setCurrentPaintMode(isSelecting(getCurrentPaintMode()) ? ModeView : selectionMode());
}

void ZelXPainter::createShape(int type, int x, int y)
{
    // A pen stays in hand while a shape is made. From other modes the board goes over to selecting
    // first, and the host is told before the shape exists.
    if (getPaintMode() != ModePen) {
        setCurrentPaintMode(selectionMode());
        announceTool(false);
    }
    ZelGraphicsViewBase::createShape(type, x, y);
}

QString ZelXPainter::getFontFilePath()
{
    return QCoreApplication::applicationDirPath() + QStringLiteral("/html");
}

QString ZelXPainter::getFontType()
{
    return ZelSettings::instance()->getUiLang();
}

ZelXPainterTool *ZelXPainter::getCurrentTool()
{
    // The board owns the snapshot and replaces it at each call, so a pointer from an earlier call
    // must not be used any more. Changes made to a snapshot come back to the board through
    // updateCurrentTool().
    delete m_ownSnapshot;
    m_ownSnapshot = new ZelXPainterTool;
    m_ownSnapshot->setCurrentMode(getCurrentPaintMode());
    m_ownSnapshot->setEraseSize(getEraserParam());
    m_ownSnapshot->setLineParam(getLineParam());
    m_ownSnapshot->setTextParam(getTextParam());
    return m_ownSnapshot;
}

void ZelXPainter::updateCurrentTool(QPointer<ZelXPainterTool> tool)
{
    if (!tool)
        return;
    // Line, text and mode are set just when they differ, so handing back an untouched snapshot
    // does not set them again. The eraser is set each time. The mode comes last, when the
    // parameters are already in place.
    if (tool->getLineParam() != getLineParam())
        setLineParam(tool->getLineParam(), false);
    if (tool->getTextParam() != getTextParam())
        setTextParam(tool->getTextParam());
    setEraserParam(tool->getEraserSize());
    if (tool->getPaintMode() != getCurrentPaintMode())
        setCurrentPaintMode(tool->getPaintMode());
}

// How pens draw

namespace {

// The key is looked up in the settings, and the name is what the result map uses. The type of the
// default also decides how a value is converted, so 1 and 1.0 are not interchangeable in the
// table.
struct CurveValue
{
    const char *key;
    const char *name;
    QVariant byDefault;
    QVariant forPressureLines;
};

} // namespace

QMap<QString, QVariant> ZelXPainter::getBezierConfig(bool isPressureLine)
{
    // Whole numbers are counts of at most 255. One name is spelled as its readers spell it.
    static const CurveValue values[] = {
        {"enableEndPointFix", "enableEndPointFix", 1, 1},
        {"headPointNumber", "headPointNumber", 6, 6},
        {"tipPointNumber", "tipPointNumber", 8, 0},
        {"tipFirstHalfScale", "tipFirstHalfScale", 0.25, 0.25},
        {"secondHalfScale", "secondHalfSacle", 0.25, 0.25},
        {"minPenWidthScale", "minPenWidthScale", 1.0, 0.3},
        {"maxPenWidthScale", "maxPenWidthScale", 1.0, 2.0},
        {"pressureWeight", "pressureWeight", 1.0, 1.0},
        {"speedWeight", "speedWeight", 0.0, 0.0},
        {"firstPointScale", "firstPointScale", 1.0, 0.5},
        {"speedMaxDistance", "speedMaxDistance", 900.0, 900.0},
        {"changeScaleRange", "changeScaleRange", 2.0, 2.0},
        {"changeScaleLimit", "changeScaleLimit", 0.15, 0.15},
    };
    QMap<QString, QVariant> config;
    for (const CurveValue &value : values) {
        const QVariant usual = isPressureLine ? value.forPressureLines : value.byDefault;
        // The table's value for this kind of line is the fallback. Without a setting,
        // tipPointNumber is 8 for usual lines and 0 for pressure lines.
        const QVariant set = ZelSettings::instance()->getLocalThenNet(QLatin1String("Blackboard/") + value.key, usual);
        // The default is asked and not the setting, which may arrive as text. Counts keep their
        // low eight bits, so 300 would come out as 44. Everything else becomes a float.
        const bool isCount = usual.type() == QVariant::Int;
        config.insert(value.name, isCount ? QVariant(int(quint8(set.toUInt()))) : QVariant(set.toFloat()));
    }
    return config;
}

bool ZelXPainter::isSupportDistancePressLine()
{
    return ZelSettings::instance()->getLocalThenNet(QStringLiteral("Blackboard/LineTypeNewRender"), false).toBool();
}

bool ZelXPainter::getIsPressureLine()
{
    return ZelSettings::instance()->getPressureLineFlag();
}
