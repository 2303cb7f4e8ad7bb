/*
 * Holds the board's tool and puts it to work. setBoardToolNew() is the main way in: it settles the
 * selection, compares the new tool with the kept one, ends open input, stores a copy, lets
 * applyTool() set the pen values and the input mode, and then reports the change. While a
 * temporary tool is in use, the new one goes to m_savedBoardTool and waits. The last pen also
 * stays in m_currentDrawTool, whatever tool follows it. The rest passes text and input requests on
 * to the input manager and scene.
 */
#include "zelgraphicsview.h"

#include "LinkEngine/model.h"
#include "ZelBaseSupport/boardstatusmanager.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelTouchSupport/zeltouch.h"
#include "input/inputmngr.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointtexts.h"
#include "view/tooldrawing.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxtext.h"

#include <QSvgWidget>

namespace {

// The shape is not part of this. applyTool() hands it to setModeAndType() instead.
void takePen(PaintParam *param, const BoardToolPen &pen)
{
    param->setLineWidth(pen.getToolSize());
    param->setLineColor(pen.getToolColor());
    param->setLineStyle(pen.getLineStyle());
}

/** The name under which the school's statistics know a board. */
QString trackedBoard(int boardType, BoardUseType useType)
{
    switch (boardType) {
    case BoardClassroom:
        // The use type matters for the classroom board alone. A small board has one name whatever
        // it is used for.
        return useType == UseDocumentEditor ? QStringLiteral("wbf文件编辑器") : QStringLiteral("大黑板");
    case BoardSmall:
        return QStringLiteral("小黑板");
    default:
        return QStringLiteral("图片编辑器");
    }
}

} // namespace

/** With the tool's own values. A pen, text or eraser mode without them stays a plain tool. */
std::shared_ptr<BoardToolBase> ZelGraphicsView::copyTool(const BoardToolBase &tool)
{
    if (const BoardToolPen *pen = tool.toBoardToolPen())
        return std::make_shared<BoardToolPen>(*pen);
    if (const BoardToolText *text = tool.toBoardToolText())
        return std::make_shared<BoardToolText>(*text);
    if (const BoardToolEraser *eraser = tool.toBoardToolEraser())
        return std::make_shared<BoardToolEraser>(*eraser);
    if (const BoardToolHomework *homework = tool.toBoardToolTask())
        return std::make_shared<BoardToolHomework>(*homework);
    // Copies the base part only. A new kind of tool with values of its own needs a branch above,
    // or those values are cut off here.
    return std::make_shared<BoardToolBase>(tool);
}

void ZelGraphicsView::setBoardToolNew(const BoardToolBase *tool, bool quiet, bool *changed)
{
    // An early return here leaves *changed untouched, so the caller has to give it a value
    // beforehand.
    if (!tool || !getScene())
        return;
    const BoardToolEraser *wanted = tool->toBoardToolEraser();
    const bool isClearAll = wanted && wanted->getEraserType() == EraserClearAll;
    const Board::PaintMode mode = tool->getPaintMode();
    SelectedManager *selected = selectedManager();
    // A pending selection is dropped and an area selection awaited instead. The mode is set at
    // once, because a tool equal to the kept one returns further down, before applyTool() is
    // reached.
    if (selected && selected->isSelectionPending()) {
        clearSelectedItems();
        selected->setSelectionPending(false);
        selected->setAreaSelectPending(true);
        // A clear leaves the tool in hand, or the pen would erase from now on.
        const BoardToolBase *inHand = getBoardToolNew();
        setInputMode(isClearAll && inHand ? inHand->getPaintMode() : mode);
    } else if (mode != ZelPainterBase::ModeSelect) {
        clearSelectedItems();
    }

    // While a temporary tool is in hand, m_boardTool holds that one, so the comparison and the
    // storing use the saved slot instead.
    std::shared_ptr<BoardToolBase> &kept = m_isTemporaryTool ? m_savedBoardTool : m_boardTool;
    const bool isNew = !tool->equal(kept.get());
    if (changed)
        *changed = isNew;
    if (!isNew)
        return;

    // The text loses the focus and running input is cancelled while the old tool still applies.
    // Later, they would meet the new mode.
    if (m_currentEditingText)
        scene()->setFocusItem(nullptr);
    if (m_inputMngr)
        m_inputMngr->cancelOperation();
    if (selected)
        selected->setPressedShape(nullptr);

    // The caller's tool may be the very one that is replaced here.
    const std::shared_ptr<BoardToolBase> copy = copyTool(*tool);
    // The draw tool and the kept tool are now one shared object, so a value that setLineParam()
    // writes shows in both.
    if (const auto pen = std::dynamic_pointer_cast<BoardToolPen>(copy))
        m_currentDrawTool = pen;
    // A clear is never kept. With a pen in hand the pen stays in the slot, so a second clear again
    // differs from it and is carried out too.
    if (!isClearAll)
        kept = copy;
    // While the pen's button holds the view tool, the new one only waits for its release.
    if (!m_isTemporaryTool || isClearAll)
        applyTool(*copy);
    // Tracked even when quiet is set, which holds back the signal only.
    trackTool(*copy);
    setCursorStyle();
    if (!quiet)
        announceTool(false);
}

/** Puts the tool's values and modes to work. Each kind of tool sets its own choice of them. */
void ZelGraphicsView::applyTool(const BoardToolBase &tool)
{
    // Needs a scene, which setBoardToolNew() has checked.
    PaintParam *param = getScene()->getPaintParam();
    if (const BoardToolPen *pen = tool.toBoardToolPen()) {
        takePen(param, *pen);
        setModeAndType(ZelPainterBase::ModePen, pen->getShapeType());
    } else if (const BoardToolText *text = tool.toBoardToolText()) {
        param->setTextFontSize(text->getToolSize());
        param->setTextColor(text->getToolColor());
        setModeAndType(ZelPainterBase::ModeText, ShapeText);
    } else if (const BoardToolEraser *eraser = tool.toBoardToolEraser()) {
        const EraserType type = eraser->getEraserType();
        // Only the sizes from EraserSmall to EraserLarge are stored. A clear is passed on without
        // being stored, so after EraserLarge and a clear the stored size is still EraserLarge.
        if (type >= EraserSmall && type <= EraserLarge)
            param->setEraserType(type);
        // An unknown one keeps the size.
        setModeEraserType(ZelPainterBase::ModeEraser, type == EraserClearAll ? type : param->getEraserType());
    } else if (const BoardToolHomework *homework = tool.toBoardToolTask()) {
        // Every task type other than GradeGood works with pictures.
        setModeAndType(ZelPainterBase::ModeHomework,
                       homework->getTaskType() == GradeGood ? ShapeGradeSticker : ShapePicture);
    } else {
        setInputMode(tool.getPaintMode());
    }
}

void ZelGraphicsView::trackTool(const BoardToolBase &tool)
{
    const BoardToolEraser *eraser = tool.toBoardToolEraser();
    // Selecting, viewing and homework tools are not counted in the statistics.
    if (!eraser && !tool.toBoardToolPen() && !tool.toBoardToolText())
        return;
    QMap<QString, QVariant> params;
    params["bb_scene"] = trackedBoard(getScene()->getBoardType(), m_boardUseType);
    if (const QPointer<Model> model = Model::getInstance()) {
        QMap<QString, QVariant> common;
        model->getCommonTrackParams(common);
        if (common.contains("lesson_type"))
            params["lesson_type"] = common.value("lesson_type").toString();
    }
    // Whatever is not a touch screen is reported as a mouse.
    params["input_device_type"] =
        ZelTouch::deviceType() == ZelTouch::TouchScreen ? QStringLiteral("触屏") : QStringLiteral("鼠标");
    if (eraser) {
        params["tool_name"] = QStringLiteral("橡皮");
        params["menuitem_name"] = BuriedPointTexts::eraserMenuName(eraser->getEraserType());
    }
    ZelTrack::instance()->track("BBDrawingToolbarMenuItemSelection", params);
}

/** Every item answers with a new cursor, and Qt looks for the item under the pointer each time, unless none is there.
 */
void ZelGraphicsView::announceTool(bool byPenButton)
{
    // The old value is put back, not simply true, since the pointer may be elsewhere. Only slots
    // that run directly inside the emit profit from this.
    const bool isUnderMouse = testAttribute(Qt::WA_UnderMouse);
    setAttribute(Qt::WA_UnderMouse, false);
    emit boardToolNewChanged(byPenButton);
    setAttribute(Qt::WA_UnderMouse, isUnderMouse);
}

// The view owns the tool, and the next change may free it, so callers must not keep the pointer.
BoardToolBase *ZelGraphicsView::getBoardToolNew()
{
    return m_boardTool.get();
}

BoardToolPen *ZelGraphicsView::getCurrentDrawTool()
{
    return m_currentDrawTool.get();
}

void ZelGraphicsView::setCurrentDrawTool(BoardToolPen *tool)
{
    if (!tool)
        return;
    // A separate copy, so later changes through setLineParam() do not reach the caller's tool. The
    // scene's pen follows, but the board's tool and input mode stay as they are.
    m_currentDrawTool = std::make_shared<BoardToolPen>(*tool);
    if (ZelGraphicsScene *scene = getScene())
        takePen(scene->getPaintParam(), *m_currentDrawTool);
}

int ZelGraphicsView::getCurrentLineWidth()
{
    ZelGraphicsScene *scene = getScene();
    return scene ? scene->getPaintParam()->getLineWidth() : 1;
}

QColor ZelGraphicsView::getCurrentLineColor()
{
    ZelGraphicsScene *scene = getScene();
    return scene ? scene->getPaintParam()->getLineColor() : QColor(0, 0, 1);
}

void ZelGraphicsView::setLineParameter(int width, QColor colour)
{
    // Starts from the present values, so that the line's type and style survive a change of width
    // and colour.
    ZelPainterBase::LineParam line = getLineParam();
    line.setLineColor(colour);
    line.setLineWidth(width);
    setLineParam(line, false);
}

void ZelGraphicsView::setBoardUseType(BoardUseType type)
{
    m_boardUseType = type;
    ZelGraphicsScene *scene = getScene();
    if (!scene)
        return;
    scene->setIsHomework(type == UseHomework);
    // The teacher's role is only switched on here. Other use types leave it as it is, and
    // setHomewrokIsTeacher() can set it either way.
    if (type == UseOrdinary || type == UseMarking)
        scene->setIsHomeworkTeacher(true);
}

bool ZelGraphicsView::isForHomework() const
{
    return m_boardUseType == UseHomework || m_boardUseType == UseMarking;
}

void ZelGraphicsView::setHomewrokIsTeacher(bool on)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->setIsHomeworkTeacher(on);
}

void ZelGraphicsView::slotSwitchSelectAndViewMode()
{
    const ZelGraphicsScene *scene = getScene();
    if (!scene || !scene->getHasAuthority())
        return;
    const BoardToolBase *tool = getBoardToolNew();
    // No tool at all counts as not selecting, so the first switch leads to select mode.
    const bool isSelecting = tool && tool->getPaintMode() == ZelPainterBase::ModeSelect;
    const BoardToolBase next(isSelecting ? ZelPainterBase::ModeView : ZelPainterBase::ModeSelect);
    setBoardToolNew(&next);
}

/** What was pasted is selected, ready to be moved. */
void ZelGraphicsView::onFinishPaste()
{
    // setBoardToolNew() cancels running input, which is why it must wait for the pointer to be up.
    if (isPointerDown())
        return; // or the stroke under it would end
    const BoardToolBase select(selectionMode());
    setBoardToolNew(&select);
}

/** After a clear the user draws on with the pen in use. */
void ZelGraphicsView::slotClearBoard()
{
    ZelGraphicsScene *scene = getScene();
    if (!scene)
        return;
    const PaintParam *param = scene->getPaintParam();
    // The shape is a freehand stroke whatever was drawn before: after a red line of width 5 the
    // user gets a red stroke of width 5.
    const BoardToolPen pen(ShapeStroke, param->getLineWidth(), param->getLineColor(), param->getLineStyle());
    setBoardToolNew(&pen);
}

void ZelGraphicsView::setShowMenuWhenInsertText(bool on)
{
    const ZelGraphicsScene *scene = getScene();
    // Status 1 means that the menu shows and 2 that it does not. showsMenuWithTexts() tests for 1,
    // so any other status, or no manager, counts as no.
    if (BoardStatusManager *status = scene ? scene->getBoardStatusManager() : nullptr)
        status->setStatus(on ? 1 : 2);
}

bool ZelGraphicsView::showsMenuWithTexts() const
{
    const ZelGraphicsScene *scene = getScene();
    const BoardStatusManager *status = scene ? scene->getBoardStatusManager() : nullptr;
    return status && status->getStatus() == 1;
}

void ZelGraphicsView::insertText(QPoint global)
{
    if (m_inputMngr)
        m_inputMngr->insertText(global);
}

ZelXShape *ZelGraphicsView::getInsertText() const
{
    return m_insertText ? m_insertText->shape() : nullptr;
}

void ZelGraphicsView::setInsertText(ZelXShape *text)
{
    // Kept by its shape object. getInsertText() asks that object for the shape each time.
    m_insertText = text ? text->getShapeObj() : nullptr;
}

ZelXText *ZelGraphicsView::getCurrentEditingText() const
{
    return m_currentEditingText;
}

void ZelGraphicsView::setCurrentEditingText(ZelXText *text)
{
    m_currentEditingText = text;
}

bool ZelGraphicsView::drawText(const QString &text)
{
    return m_inputMngr && m_inputMngr->drawText(text);
}

void ZelGraphicsView::removeUnfinishText()
{
    if (m_inputMngr)
        m_inputMngr->removeUnfinishText();
}

void ZelGraphicsView::finishCurrentOperationText()
{
    if (m_inputMngr)
        m_inputMngr->finishCurrentOperationText();
}

void ZelGraphicsView::clearOperation()
{
    // The input manager lets go first, then the drawing in progress and the recognized shape end,
    // and the cursor is set last, when none of them is active.
    if (m_inputMngr)
        m_inputMngr->clearOperation();
    m_toolDrawing->end();
    if (SelectedManager *selected = selectedManager())
        selected->clearRecognizedShape();
    if (m_eraseModeCursor)
        m_eraseModeCursor->hide();
    setCursorStyle();
}

void ZelGraphicsView::interruptOperation()
{
    if (m_inputMngr)
        m_inputMngr->interruptOperation();
}

bool ZelGraphicsView::isOperating() const
{
    // Either a tool drawing or the input manager is enough to count as busy.
    return m_toolDrawing->isDrawing() || (m_inputMngr && m_inputMngr->isOperating());
}

bool ZelGraphicsView::isPointerDown() const
{
    return m_inputMngr && m_inputMngr->isPointerDown();
}

void ZelGraphicsView::clearSelectedItems()
{
    // The edit ends before the selection is cleared, while its text is still the selected one.
    if (m_currentEditingText)
        m_currentEditingText->stopEdit_newCommand();
    if (m_sceneCtl)
        m_sceneCtl->clearSelectedItems();
}

void ZelGraphicsView::finishOperate(quint64 uid)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->finishOperate(uid);
}

bool ZelGraphicsView::isDownloadingPixmap()
{
    const ZelGraphicsScene *scene = getScene();
    return scene && scene->isDownloadingPixmap();
}

bool ZelGraphicsView::isShowClearPromt()
{
    const ZelGraphicsScene *scene = getScene();
    return scene && scene->isShowClearPromt();
}

bool ZelGraphicsView::isEmpty()
{
    const ZelGraphicsScene *scene = getScene();
    // Blanks count as no letters, so a lone open box with two spaces is an empty board. With a
    // stroke beside it the shape count is 2 and the board is not empty.
    if (!scene || scene->isSceneEmpty())
        return true;
    // An open box without letters goes when its edit ends.
    return scene->getShapeCountZelx() == 1 && m_currentEditingText &&
           m_currentEditingText->fullText().trimmed().isEmpty();
}

/** Ids made from now on carry the new group. */
void ZelGraphicsView::onGroupSwitched()
{
    const QPointer<Model> model = Model::getInstance();
    // Without a model the group is 0.
    setGroupId(model ? model->getGroupId(ZelEngine::CoreEngine::instance()->userId()) : 0);
}
