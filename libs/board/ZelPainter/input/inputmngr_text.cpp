/*
 * Lets the text tool pick an existing text or open a new box, and carries typed text to the scene.
 * startText creates shape and command but keeps the command back in m_textCommand, with
 * m_isNewText set. The first letters in drawText hand it over, later ones update it, and
 * finishTextCommand closes it; a box that stayed empty is taken away by removeUnfinishText.
 * Presses that hit a text borrow the moves and the release of the selection.
 */
#include "ZelPainterBase/paintparam.h"
#include "ZelTouchSupport/zelxgesturepoint.h"
#include "commands/newcommands/commanddraw.h"
#include "commands/newcommands/commandfactory.h"
#include "input/inputmngr.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "zelfontbox.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxtext.h"

namespace {

ZelXText *highestTextAt(const QGraphicsScene *scene, QPointF scenePoint)
{
    // Other shapes are passed over, so a text beneath a picture is still found. The first hit is
    // the highest only as long as the list starts at the top.
    for (ZelXShape *shape : itemsAtScenePoint(scene, scenePoint)) {
        if (auto text = dynamic_cast<ZelXText *>(shape))
            return text;
    }
    return nullptr;
}

} // namespace

void InputMngr::textPress(const ZelXGesturePoint &point)
{
    if (!m_view || !m_scene || !m_control)
        return;
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    if (m_view->isOutDrawingArea(scenePoint) || m_control->menuContainsPt(scenePoint) || isOnEditedText(scenePoint))
        return;
    // Before the test for the menu button, so a press on the button ends the open text too; the
    // click itself follows at the release.
    finishText();
    if (m_control->menuButtonContainsPt(scenePoint))
        return;
    if (ZelXText *text = highestTextAt(m_scene, scenePoint)) {
        // m_selecting is needed as well, because selectMove starts a copy drag only while it is
        // set.
        m_textSelecting = true;
        m_selecting = true;
        m_copyStarted = false;
        m_control->mousePressSelectText(point, text);
        return;
    }

    m_control->clearSelectedItems();
    m_view->sendDrawTrack();
    // The stored colour and size must be in the paint parameters before startText creates the
    // shape.
    if (m_view->showsMenuWithTexts()) {
        m_scene->getPaintParam()->setTextColor(ZelFontBox::getStoredTextColor());
        m_scene->getPaintParam()->setTextFontSize(ZelFontBox::getStoredTextSize());
    }
    startText(scenePoint);
}

void InputMngr::textMove(const ZelXGesturePoint &point)
{
    if (m_textSelecting)
        selectMove(point);
}

void InputMngr::textRelease(const ZelXGesturePoint &point)
{
    // Kept in a local, since the flags are reset even when view or control is gone.
    const bool wasSelecting = m_textSelecting;
    m_textSelecting = false;
    m_selecting = false;
    m_copyStarted = false;
    if (!m_view || !m_control)
        return;
    const QPointF scenePoint = m_view->transPtFromGesture2Scene(point);
    if (isOnEditedText(scenePoint))
        return;
    // Also over the menu: a drag ends wherever it does.
    if (wasSelecting)
        m_control->mouseReleaseSelect(point);
    else if (!m_control->menuContainsPt(scenePoint) && m_control->menuButtonContainsPt(scenePoint))
        m_control->clickMenuButton();
}

void InputMngr::insertText(QPoint global)
{
    if (!m_view || !m_scene || !m_control)
        return;
    clearOperation();
    m_view->setFocus();
    m_view->activateWindow();
    // For a viewport whose corner is at (200, 100) on the screen, the global point (250, 160)
    // becomes (50, 60) in the viewport and is then mapped to the scene.
    startText(m_view->mapToScene(m_view->viewport()->mapFromGlobal(global)));
}

/** Nobody else hears of a new text before its first letter. */
void InputMngr::startText(QPointF scenePoint)
{
    auto command = dynamic_cast<Board::CommandDraw *>(Board::createCommand(Board::TypeDraw, m_scene, m_view, true));
    if (!command)
        return;
    command->drawPt(ShapeText, ZelXTabletPoint(scenePoint));
    command->updateItem(false, true);
    auto text = dynamic_cast<ZelXText *>(command->getItem());
    if (!text) {
        // Nothing else holds the command yet, so it is freed here.
        delete command;
        return;
    }
    // While this is set, finishCurrentOperationText leaves the box alone.
    m_view->setInsertText(text);
    m_control->initText();
    m_scene->userAddShape(text, false);
    m_control->insertText(text);
    text->startEdit();
    m_textCommand = command;
    m_isNewText = true;
}

bool InputMngr::drawText(const QString &text)
{
    // Host code may end the text at each hand-over.
    const QPointer<Board::CommandDraw> command = m_textCommand;
    // An empty string is refused only for a new box. Once letters were sent, deleting them all is
    // passed on like any other change.
    if (!command || !m_scene || !m_view || (m_isNewText && text.isEmpty()))
        return false;
    if (m_isNewText) {
        // Cleared before the hand-over: host code that ends the text there must find it announced,
        // or removeUnfinishText would throw it away.
        m_isNewText = false;
        m_view->setInsertText(nullptr);
        m_scene->addCommand(command);
        m_scene->setIsDataModified(true);
    }
    if (command) {
        command->setText(text);
        m_scene->addCommand(command);
    }
    return true;
}

void InputMngr::removeUnfinishText()
{
    // A text that was already announced is closed like any other; only an unannounced one is
    // removed without a record.
    if (!m_textCommand || !m_isNewText) {
        finishTextCommand();
        return;
    }
    // Fetched first, as the command is gone after the next line while the shape still has to be
    // removed from control and scene.
    ZelXShape *text = m_textCommand->getItem();
    delete m_textCommand;
    m_view->setInsertText(nullptr);
    m_control->removeDatas({text});
    m_scene->userRemoveShape(text, false);
}

void InputMngr::finishTextCommand()
{
    const QPointer<Board::CommandDraw> command = m_textCommand;
    // Cleared before the hand-over, so a nested call finds no command and cannot finish it twice.
    m_textCommand.clear();
    if (!command || !m_scene)
        return;
    command->finish();
    m_scene->addCommand(command);
}

void InputMngr::finishCurrentOperationText()
{
    if (!m_view || m_view->getInsertText())
        return;
    finishTextCommand();
    if (ZelXText *text = m_view->getCurrentEditingText())
        text->finishNewText();
}

void InputMngr::finishText()
{
    // It takes the last word from the input method first: only then one can say whether a new box is empty.
    if (ZelXText *text = m_view ? m_view->getCurrentEditingText() : nullptr)
        text->stopEdit_newCommand();
}

bool InputMngr::isOnEditedText(QPointF scenePoint) const
{
    const ZelXText *text = m_view ? m_view->getCurrentEditingText() : nullptr;
    // Tested in the text's own coordinates, so its position and any rotation are taken into
    // account.
    return text && text->contains(text->mapFromScene(scenePoint));
}

bool InputMngr::isOperating() const
{
    const SelectedManager *selected = selectedManager();
    // A shape that was recognised follows the pen until the release.
    if (m_textCommand || isDrawing() || (m_selecting && selected && selected->getRecognizedShape()))
        return true;
    if (!m_control)
        return false;
    // A press that has not moved does not count: StatusMovePressed falls to the default,
    // StatusMoving returns true.
    switch (m_control->getStatus()) {
    case ZelSceneControl::StatusScaling:
    case ZelSceneControl::StatusGroupCornerDragging:
    case ZelSceneControl::StatusMoving:
    case ZelSceneControl::StatusRotating:
        return true;
    default:
        return false;
    }
}
