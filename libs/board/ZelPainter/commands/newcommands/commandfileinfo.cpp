/*
 * Hands a stored file description to the view, and carries it between boards as four fields behind
 * the common record bytes.
 */
#include "commands/newcommands/commandfileinfo.h"

#include "zelgraphicsview.h"

#include <QDataStream>

namespace Board {

CommandFileInfo::CommandFileInfo(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeFileInfo;
}

void CommandFileInfo::doCommand()
{
    if (m_view)
        m_view->setFileInfo(m_info, false);
}

QByteArray CommandFileInfo::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    // Append keeps the bytes of the base class; WriteOnly alone would empty the array first. The
    // fields carry no names, so their order is the format.
    QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
    stream << m_info.createFile << m_info.fileValue << m_info.ownerUid << m_info.name;
    return record;
}

void CommandFileInfo::deserialize(QDataStream &stream, bool isRealTime)
{
    CommandRedoUndo::deserialize(stream, isRealTime);
    stream >> m_info.createFile >> m_info.fileValue >> m_info.ownerUid >> m_info.name;
}

} // namespace Board
