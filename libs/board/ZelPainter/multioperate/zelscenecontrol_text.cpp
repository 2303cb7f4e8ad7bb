// The selection while somebody writes a text: the frame follows the letters, and the menu keeps out of the way.

#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxtext.h"

/** Writing hides the menu. The next press gives it back as the user had it, open or closed. */
void ZelSceneControl::noteMenuBeforeText()
{
    if (!m_menuBeforeText)
        m_menuBeforeText = m_contextMenu->scene() != nullptr;
}

void ZelSceneControl::restoreMenuAfterText()
{
    if (!m_menuBeforeText)
        return;
    m_showMenu = *m_menuBeforeText;
    m_menuBeforeText.reset();
    if (m_showMenu)
        openContextMenu(false);
    else
        hideContextMenu();
}

void ZelSceneControl::initText()
{
    noteMenuBeforeText();
    m_contextMenu->initMenu();
    setCurrentStatus(StatusSelected);
}

void ZelSceneControl::insertText(ZelXShape *text)
{
    if (!text)
        return;
    setSelectedData({text}, true);
    m_contextMenu->refreshTextItems(text);
    initTextContextMenu();
    // A click on the menu leaves the caret in the text.
    if (m_showMenu)
        m_contextMenu->setTextFocus(dynamic_cast<QGraphicsItem *>(text));
}

void ZelSceneControl::initTextContextMenu()
{
    m_showMenu = m_view->showsMenuWithTexts();
    if (!m_showMenu) {
        hideContextMenu();
        return;
    }
    openContextMenu(false);
    updateContextMenu();
}

void ZelSceneControl::updateText(ZelXShape *text)
{
    if (!text)
        return;
    noteMenuBeforeText();
    if (m_unlocked != QList<ZelXShape *>{text})
        setSelectedData({text}, false);
    updateRange();
    m_showMenu = false;
    m_contextMenu->setTextFocus(nullptr);
    hideContextMenu();
    updateCursorStyle();
    emit selectChanged(getSelectedRange());
}

void ZelSceneControl::clearText()
{
    m_contextMenu->setTextFocus(nullptr);
    if (!m_scene->isShowMenu())
        closeContextMenu(false);
    m_view->setInsertText(nullptr);
    updateRange();
    updateCursorStyle();
}

/** Each text is counted once, when its writer turns to something else. */
void ZelSceneControl::trackWrittenText(const QList<ZelXShape *> &deselected) const
{
    auto text = deselected.size() == 1 ? dynamic_cast<ZelXText *>(deselected.first()) : nullptr;
    BuriedPointManager *tracker = m_scene->getBuriedPointManager();
    if (!text || !text->isUsageReportPending() || text->getText().isEmpty() || !tracker)
        return;
    tracker->trackTextToUse({{QStringLiteral("type_size"), text->getPenWidth()},
                             {QStringLiteral("text_colour"), text->defaultTextColor().name()}});
    text->setUsageReportPending(false);
}
