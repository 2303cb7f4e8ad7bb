/*
 * Puts one item on the board, and takes it off again on undo, both in the scene and in the scene
 * control. The item comes from setItem; without one, doCommand does nothing and the record is just
 * the header.
 */
#include "commands/newcommands/commanddata.h"

#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxshape.h"

#include <QDataStream>

namespace Board {

CommandData::CommandData(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeData;
}

void CommandData::setItem(ZelXShape *item, bool pretest)
{
    m_item = item;
    m_pretest = pretest;
}

bool CommandData::isValid() const
{
    // A fully locked item makes the command invalid, just as a missing one does.
    return m_item && !m_item->isLockAll();
}

void CommandData::doCommand()
{
    if (m_done || !m_item)
        return;
    m_done = true;
    m_scene->setIsDataModified(true);
    if (m_isUndo) {
        m_scene->userRemoveShape(m_item, true);
        if (ZelSceneControl *control = m_scene->getSceneControl())
            control->removeDatas({m_item});
    } else {
        m_scene->userAddShape(m_item, true);
    }
    m_item->updateGeometry();
}

QByteArray CommandData::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    if (m_item) {
        QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
        // The item is written whole, together with its current layer.
        m_item->encode(stream, SaveFullSize, m_item->getZValue());
    }
    return record;
}

} // namespace Board
