/*
 * Binds the keyboard shortcuts of a board to slots of the document manager, the page handler and
 * the view itself. createActions picks the groups of keys by board type and by whether the user is
 * a teacher. Each group goes through addKey, which records the actions in m_actions by key, so the
 * first binding of a key wins and a repeated call adds no duplicates.
 */
#include "zelgraphicsview.h"

#include "turnpagehandler.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxdatamgr.h"

#include <QAction>
#include <QDialog>

void ZelGraphicsView::createActions()
{
    const ZelGraphicsScene *scene = getScene();
    // The scene must be set before this call, or no keys are bound.
    if (!scene)
        return;
    addContentKeys();
    if (scene->getBoardType() == BoardClassroom) {
        addPageKeys(m_pageHandler);
        addLayerKeys();
        if (scene->isTeacher())
            m_isClearAllowed = true;
    } else if (scene->getBoardType() == BoardEditor && scene->getName() == QLatin1String("ImageEditor")) {
        m_isClearAllowed = true;
    }
    // The flag is only raised in this method and never lowered, so a value of true from before
    // also brings the key.
    if (m_isClearAllowed)
        addKey(clearKey, scene->getDataMgr(), SLOT(slotClear()));
}

void ZelGraphicsView::addContentKeys()
{
    // Looked up once, so the keys stay bound to the manager that is current at this moment.
    ZelXDataMgr *documents = documentManager();
    addKey(Qt::CTRL + Qt::Key_A, documents, SLOT(slotSelectAll()));
    for (const int key : {int(Qt::Key_Delete), int(Qt::CTRL + Qt::Key_D), int(Qt::Key_Backspace)})
        addKey(key, documents, SLOT(slotDelete()));
    addKey(Qt::CTRL + Qt::Key_Z, this, SLOT(slotUndo()));
    addKey(Qt::CTRL + Qt::Key_Y, this, SLOT(slotRedo()));
    addKey(Qt::CTRL + Qt::ALT + Qt::SHIFT + Qt::Key_4, this, SLOT(slotUndo()));
    addKey(Qt::CTRL + Qt::ALT + Qt::SHIFT + Qt::Key_1, this, SLOT(slotSwitchSelectAndViewMode()));
    addKey(Qt::CTRL + Qt::Key_C, documents, SLOT(slotCopy()));
    addKey(Qt::CTRL + Qt::Key_V, documents, SLOT(slotPaste()));
}

void ZelGraphicsView::addPageKeys(QObject *pages)
{
    addKey(Qt::Key_PageUp, pages, SLOT(goPrevPage()));
    addKey(Qt::Key_PageDown, pages, SLOT(goNextPage()));
    addKey(Qt::Key_Home, pages, SLOT(goFirstPage()));
    addKey(Qt::Key_End, pages, SLOT(goLastPage()));
    addKey(Qt::CTRL + Qt::SHIFT + Qt::Key_O, pages, SLOT(goCenterPage()));
}

void ZelGraphicsView::addLayerKeys()
{
    addKey(Qt::CTRL + Qt::SHIFT + Qt::Key_Home, this, SLOT(slotLayerTop()));
    addKey(Qt::CTRL + Qt::SHIFT + Qt::Key_End, this, SLOT(slotLayerBottom()));
    addKey(Qt::CTRL + Qt::SHIFT + Qt::Key_PageUp, this, SLOT(slotLayerUp()));
    addKey(Qt::CTRL + Qt::SHIFT + Qt::Key_PageDown, this, SLOT(slotLayerDown()));
}

void ZelGraphicsView::addKey(int key, QObject *receiver, const char *slot)
{
    // Qt calls neither of two actions that have one key.
    if (m_actions.contains(key))
        return;
    auto *action = new QAction(this);
    // The number is a key code with its modifiers added, which QKeySequence reads as one chord.
    action->setShortcut(key);
    // Several boards in one window must not take each other's keys.
    action->setShortcutContext(Qt::WidgetShortcut);
    // Connected by name, so a slot that is renamed or no longer declared as a slot still compiles
    // and fails only at run time, with a warning.
    connect(action, SIGNAL(triggered()), receiver, slot);
    // A shortcut works only once its action belongs to a widget.
    addAction(action);
    m_actions.insert(key, action);
}

/** Showing a child window for a moment activates the view's window, and with it the keys. */
void ZelGraphicsView::enableWhiteboardShortcut()
{
    auto *dialog = new QDialog(this, Qt::WindowFlags());
    // close() then also deletes the dialog, so repeated calls leave no children behind.
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->resize(1, 1);
    dialog->show();
    dialog->close();
}
