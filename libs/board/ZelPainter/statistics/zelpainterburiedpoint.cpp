/*
 * Completes the numbered events of an X board and sends them under their final names. track() adds
 * the common entries, then either sends the event itself or passes it to a helper for edits,
 * selections, erasures, drawings or tool choices. The helpers replace internal entries such as
 * "itemType" and "timeEnd" by display texts from BuriedPointTexts, and read the current tool from
 * the painter. Only the erase clock carries over from one event to the next; painter and classroom
 * information stay as last set.
 */
#include "statistics/zelpainterburiedpoint.h"

#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zeltrack.h"
#include "statistics/buriedpointtexts.h"
#include "zelxpainter.h"

#include <utility>

using namespace BuriedPointTexts;

namespace {

/** Of an eraser so wide. The last one wipes the whole board. */
int eraserClass(uint width)
{
    // The limits belong to the lower class: 22 gives 0, 23 gives 1, 64 gives 2 and 65 gives 3.
    return width <= 22 ? 0 : width <= 42 ? 1 : width <= 64 ? 2 : 3;
}

QString editName(int eventType)
{
    using Event = ZelPainterBuriedPoint;
    static const QHash<int, QString> names{{Event::EditedLineColor, QStringLiteral("修改线条颜色")},
                                           {Event::EditedFillColor, QStringLiteral("修改填充颜色")},
                                           {Event::EditedTextColor, QStringLiteral("修改字体颜色")},
                                           {Event::Locked, QStringLiteral("锁定")},
                                           {Event::LockedSize, QStringLiteral("锁定大小")},
                                           {Event::Copied, QStringLiteral("复制")},
                                           {Event::Deleted, QStringLiteral("删除")},
                                           {Event::ScaledByCorner, QStringLiteral("拖动顶点缩放")},
                                           {Event::ScaledByGesture, QStringLiteral("手势缩放")},
                                           {Event::Rotated, QStringLiteral("旋转")},
                                           {Event::EditedLineStyle, QStringLiteral("修改线型")},
                                           {Event::EditedLineWidth, QStringLiteral("修改线宽")},
                                           {Event::EditedFontSize, QStringLiteral("修改字号")},
                                           {Event::BroughtToFront, QStringLiteral("置于顶层")},
                                           {Event::SentToBack, QStringLiteral("置于底层")},
                                           {Event::UnfoldedMenu, QStringLiteral("展开")},
                                           {Event::FoldedMenu, QStringLiteral("收起")},
                                           {Event::EditedFillOpacity, QStringLiteral("修改填充颜色透明度")}};
    return names.value(eventType);
}

/** On X boards highlighter ink is ink. */
QString nameOf(int itemType)
{
    // itemTypeName() has no text for the highlighter, hence the mapping. The -1 is no catalogue
    // code; it matters only for a ShapeGroup, which becomes "未知".
    return itemTypeName(itemType == ShapeHighlighter ? ShapeStroke : itemType, -1);
}

} // namespace

ZelPainterBuriedPoint::ZelPainterBuriedPoint() = default;
ZelPainterBuriedPoint::~ZelPainterBuriedPoint() = default;

void ZelPainterBuriedPoint::setPainter(QPointer<ZelXPainter> painter)
{
    // Held weakly: once the painter is gone, drawings are reported without their line and tool
    // choices not at all.
    m_painter = painter;
}

void ZelPainterBuriedPoint::setClassroomInfo(const QString &key, const QMap<QString, QVariant> &info)
{
    // Read only when an event is made, so new information counts from the next event on.
    m_classroom.setClassroomInfo(key, info);
}

void ZelPainterBuriedPoint::setClassroomInfo(const QMap<QString, QVariant> &info)
{
    m_classroom.setClassroomInfo(info);
}

void ZelPainterBuriedPoint::track(int eventType, Params params)
{
    // The number decides: 1 to 39 get the common entries, while EditedFillOpacity (40),
    // LoadedDocument and CountedItems go without. A new event type gets them or not by its value
    // alone.
    if (eventType >= RemovedBackground && eventType <= SelectedByLasso)
        addCommon(params);
    switch (eventType) {
    case RemovedBackground:
        send("RemovePictureBackground", params);
        break;
    case SelectedByTool:
    case SelectedByTwoFingers:
    case SelectedForTheMoment:
    case SelectedByLasso:
        trackSelection(eventType, std::move(params));
        break;
    case ErasedByTool:
    case ErasedByHand:
        trackErasing(eventType, std::move(params));
        break;
    case ErasedWholeBoard:
        // Wiping the board goes out as a use of the eraser tool; what tells it apart is the menu
        // item "清屏". It carries neither size nor duration.
        params.insert(QStringLiteral("erase_type"), eraseTypeName(ErasingByTool));
        params.insert(QStringLiteral("menuitem_name"), eraserMenuName(EraserClearAll));
        addClassroomInfo(params, m_classroom);
        send("UseEraser", params);
        break;
    case UsedText:
    case UsedTextToo:
        addInputDevice(params);
        addClassroomInfo(params, m_classroom);
        send("TextToUse", params);
        break;
    case Drew:
    case DrewRecognisedShape:
        trackDrawing(eventType, std::move(params));
        break;
    case DeletedResult:
        params.insert(QStringLiteral("lesson_type"), lessonType());
        // The result of removing a background is a picture, so its name is fixed and no item type
        // is expected from the caller.
        params.insert(QStringLiteral("select_type"), nameOf(ShapePicture));
        send("DeleteReturnPicture", params);
        break;
    case ChoseTool:
        trackToolChoice(std::move(params));
        break;
    case InsertedPictures:
        send("ImageUploadOperation", params);
        break;
    case LoadedDocument:
        send("LoadingTips", params);
        break;
    case CountedItems:
        params.insert(QStringLiteral("is_hdpi"), ZelSettings::instance()->getDpiAdaptFlag());
        send("ItemOnBlackBoardEventCAE", params);
        break;
    case 2:
    case 3:
    // These two lie within the range of edits below and would go out as an edit without an
    // operation text if they did not end here.
    case UnlockedSize:
    case DraggedAnchor:
        break;
    default:
        // EditedFillOpacity is an edit, too, but its number lies outside the range. Numbers that
        // match nothing are ignored.
        if ((eventType >= EditedLineColor && eventType <= FoldedMenu) || eventType == EditedFillOpacity)
            trackEdit(eventType, std::move(params));
    }
}

void ZelPainterBuriedPoint::trackEdit(int eventType, Params params) const
{
    QString operation = editName(eventType);
    // With 90 degrees the text becomes "旋转90°"; without the entry it stays "旋转".
    if (eventType == Rotated && params.contains(QStringLiteral("degrees")))
        operation += QStringLiteral("%1°").arg(params.value(QStringLiteral("degrees")).toUInt());
    params.insert(QStringLiteral("operation_type"), operation);
    // Of the edits, only scaling tells the device and the classroom.
    if (eventType == ScaledByCorner || eventType == ScaledByGesture) {
        addInputDevice(params);
        addClassroomInfo(params, m_classroom);
    }
    if (params.contains(QStringLiteral("itemType"))) {
        // take() removes the number, so that the event carries only the text made from it.
        const int itemType = params.take(QStringLiteral("itemType")).toInt();
        QString name = nameOf(itemType);
        // Replaces the general name "曲线" for ink: an opacity of 0.5 gives "荧光笔画", 1.0 gives "笔画".
        if (itemType == ShapeStroke) // whatever lacks an opacity counts as highlighter ink, too
            name = params[QStringLiteral("colorAlpha")].toFloat() < 1 ? QStringLiteral("荧光笔画")
                                                                      : QStringLiteral("笔画");
        params.insert(QStringLiteral("select_type"), name);
    } else if (params.contains(QStringLiteral("shapeCode"))) {
        params.insert(QStringLiteral("select_type"), shapeCodeName(params.take(QStringLiteral("shapeCode")).toInt()));
    }
    params.insert(QStringLiteral("lesson_type"), lessonType());
    send("UseSecondEditTool", params);
}

void ZelPainterBuriedPoint::trackSelection(int eventType, Params params) const
{
    // The lasso has no number in chooseTypeName(), so its text stands here.
    static const QHash<int, QString> names{{SelectedByTool, chooseTypeName(0)},
                                           {SelectedForTheMoment, chooseTypeName(1)},
                                           {SelectedByTwoFingers, chooseTypeName(2)},
                                           {SelectedByLasso, QStringLiteral("套索工具")}};
    params.remove(QStringLiteral("itemType"));
    addClassroomInfo(params, m_classroom);
    params.insert(QStringLiteral("lesson_type"), lessonType());
    params.insert(QStringLiteral("choose_type"), names.value(eventType));
    send("UseSelect", params);
}

/** The end of an erasure is the event, its start only starts the clock. */
void ZelPainterBuriedPoint::trackErasing(int eventType, Params params)
{
    // Restarted before the end is looked at: an event with both entries would report a duration of
    // about 0.
    if (params.contains(QStringLiteral("timeStart")))
        m_elapsed.restart();
    if (!params.contains(QStringLiteral("timeEnd")))
        return;
    params.remove(QStringLiteral("timeEnd"));
    // The whole board never comes here, as track() handles it itself; what is not the tool is the
    // hand.
    params.insert(QStringLiteral("erase_type"),
                  eraseTypeName(eventType == ErasedByTool ? ErasingByTool : ErasingByHand));
    if (params.contains(QStringLiteral("eraseSize"))) {
        // A width of 42 is class 1 and becomes "2号". Beyond 64 the event has no size text but
        // still its duration.
        const int sizeClass = eraserClass(params.take(QStringLiteral("eraseSize")).toUInt());
        if (sizeClass < 3)
            params.insert(QStringLiteral("erase_size"), QStringLiteral("%1号").arg(sizeClass + 1));
        // In milliseconds. The elapsed time of a timer that never started is undefined, so 0 is
        // sent then. The clock runs on after the end, which is why each erasure needs its own
        // start.
        params.insert(QStringLiteral("erase_duration"), quint32(m_elapsed.isValid() ? m_elapsed.elapsed() : 0));
    }
    addClassroomInfo(params, m_classroom);
    send("UseEraser", params);
}

void ZelPainterBuriedPoint::trackDrawing(int eventType, Params params) const
{
    const bool isRecognised = eventType == DrewRecognisedShape;
    params.insert(QStringLiteral("is_auto_rec_shape"), isRecognised);
    addInputDevice(params);
    if (params.contains(QStringLiteral("itemType"))) {
        // Taken out even without a painter, so that the bare number never reaches the event.
        const int itemType = params.take(QStringLiteral("itemType")).toInt();
        // For a plain stroke the painter's line type counts, not the given one, since
        // XBoardTracker reports highlighter ink as ShapeStroke, too. Only a recognised shape keeps
        // its own type.
        if (m_painter)
            addLine(params, isRecognised ? itemType : int(m_painter->getLineParam().lineType()));
    }
    addClassroomInfo(params, m_classroom);
    send("BlackboardDrawing", params);
}

void ZelPainterBuriedPoint::addLine(Params &params, int itemType) const
{
    // The caller must have checked the painter. The line is the one set now, so a drawing has to
    // be reported before the tool changes.
    const ZelPainterBase::LineParam line = m_painter->getLineParam();
    params.insert(QStringLiteral("line_shape"),
                  line.lineType() == ShapeHighlighter ? QStringLiteral("荧光线") : lineStyleName(line.lineStyle()));
    params.insert(QStringLiteral("line_colour"), line.lineColor().name());
    params.insert(QStringLiteral("write_content"), nameOf(itemType));
    params.insert(QStringLiteral("line_width"), line.lineWidth());
}

void ZelPainterBuriedPoint::trackToolChoice(Params params) const
{
    // Present even when empty, unlike in addClassroomInfo(), and without the file id.
    params.insert(QStringLiteral("bb_scene"), m_classroom.getBbScene());
    addInputDevice(params);
    params.insert(QStringLiteral("toolbar_pattern"), toolbarPattern());
    // Without a painter this counts as viewing, which ends in the default branch and sends
    // nothing.
    switch (m_painter ? m_painter->getCurrentPaintMode() : ZelPainterBase::ModeView) {
    case ZelPainterBase::ModeEraser:
        params.insert(QStringLiteral("tool_name"), QStringLiteral("橡皮"));
        // The cast relies on EraserType counting from 0 in the order small, middle, large, clear
        // all: a width of 64 gives class 2 and thus "3号大小".
        params.insert(QStringLiteral("menuitem_name"),
                      eraserMenuName(EraserType(eraserClass(uint(m_painter->getEraserParam().width())))));
        break;
    case ZelPainterBase::ModePen:
    // Pen and text add nothing of their own; the event goes out with what the caller has put in.
    case ZelPainterBase::ModeText:
        break;
    default:
        return;
    }
    send("BBDrawingToolbarMenuItemSelection", params);
}
