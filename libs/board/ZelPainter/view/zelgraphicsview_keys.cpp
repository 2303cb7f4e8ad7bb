#include "zelgraphicsview.h"

#include "turnpagehandler.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxdatamgr.h"

#include <QAction>
#include <QDialog>

namespace {

enum Receiver { Document, View, Pages };

struct BoardKey
{
    int key;
    Receiver receiver;
    const char *slot;
};

const BoardKey everyBoardKeys[] = {
    {Qt::CTRL + Qt::Key_A, Document, SLOT(slotSelectAll())},
    {Qt::Key_Delete, Document, SLOT(slotDelete())},
    {Qt::CTRL + Qt::Key_D, Document, SLOT(slotDelete())},
    {Qt::Key_Backspace, Document, SLOT(slotDelete())},
    {Qt::CTRL + Qt::Key_Z, View, SLOT(slotUndo())},
    {Qt::CTRL + Qt::Key_Y, View, SLOT(slotRedo())},
    {Qt::CTRL + Qt::ALT + Qt::SHIFT + Qt::Key_4, View, SLOT(slotUndo())},
    {Qt::CTRL + Qt::ALT + Qt::SHIFT + Qt::Key_1, View, SLOT(slotSwitchSelectAndViewMode())},
    {Qt::CTRL + Qt::Key_C, Document, SLOT(slotCopy())},
    {Qt::CTRL + Qt::Key_V, Document, SLOT(slotPaste())},
};

const BoardKey classroomKeys[] = {
    {Qt::Key_PageUp, Pages, SLOT(goPrevPage())},
    {Qt::Key_PageDown, Pages, SLOT(goNextPage())},
    {Qt::Key_Home, Pages, SLOT(goFirstPage())},
    {Qt::Key_End, Pages, SLOT(goLastPage())},
    {Qt::CTRL + Qt::SHIFT + Qt::Key_O, Pages, SLOT(goCenterPage())},
    {Qt::CTRL + Qt::SHIFT + Qt::Key_Home, View, SLOT(slotLayerTop())},
    {Qt::CTRL + Qt::SHIFT + Qt::Key_End, View, SLOT(slotLayerBottom())},
    {Qt::CTRL + Qt::SHIFT + Qt::Key_PageUp, View, SLOT(slotLayerUp())},
    {Qt::CTRL + Qt::SHIFT + Qt::Key_PageDown, View, SLOT(slotLayerDown())},
};

const BoardKey clearKey = {Qt::CTRL + Qt::Key_N, Document, SLOT(slotClear())};

} // namespace

void ZelGraphicsView::createActions()
{
    const ZelGraphicsScene *scene = getScene();
    if (!scene)
        return;

    const auto add = [this, scene](const BoardKey &entry) {
        if (m_actions.contains(entry.key))
            return;
        QObject *receivers[] = {scene->getDataMgr(), this, m_pageHandler};
        auto *action = new QAction(this);
        action->setShortcut(entry.key);
        // Several boards in one window must not take each other's keys.
        action->setShortcutContext(Qt::WidgetShortcut);
        connect(action, SIGNAL(triggered()), receivers[entry.receiver], entry.slot);
        addAction(action);
        m_actions.insert(entry.key, action);
    };

    for (const BoardKey &entry : everyBoardKeys)
        add(entry);
    if (scene->getBoardType() == BoardClassroom) {
        for (const BoardKey &entry : classroomKeys)
            add(entry);
        if (scene->isTeacher())
            m_isClearAllowed = true;
    } else if (scene->getBoardType() == BoardEditor && scene->getName() == QLatin1String("ImageEditor")) {
        m_isClearAllowed = true;
    }
    if (m_isClearAllowed)
        add(clearKey);
}

/** Showing a child window for a moment activates the view's window, and with it the keys. */
void ZelGraphicsView::enableWhiteboardShortcut()
{
    auto *dialog = new QDialog(this, Qt::WindowFlags());
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->resize(1, 1);
    dialog->show();
    dialog->close();
}
