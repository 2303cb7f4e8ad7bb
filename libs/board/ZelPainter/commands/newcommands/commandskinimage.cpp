/*
 * Writes the background picture behind the common part of a record, and on reading puts it
 * straight into the scene. The length that comes first decides between clearing the background,
 * dropping a cut-off record and decoding a picture.
 */
#include "commands/newcommands/commandskinimage.h"

#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/zelxpixmap.h"

#include <QDataStream>
#include <QDebug>

namespace Board {

namespace {

/** Length of a background record that holds no picture. */
const quint32 emptySkinLength = 41;

} // namespace

CommandSkinImage::CommandSkinImage(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : CommandRedoUndo(scene, view)
{
    m_type = TypeSkinImage;
}

QByteArray CommandSkinImage::serialize()
{
    QByteArray record = CommandRedoUndo::serialize();
    if (m_skin) {
        QDataStream stream(&record, QIODevice::WriteOnly | QIODevice::Append);
        m_skin->encodeSkin(stream);
    }
    return record;
}

void CommandSkinImage::deserialize(QDataStream &stream, bool isRealTime)
{
    CommandRedoUndo::deserialize(stream, isRealTime);
    // Our own live record is skipped unless the scene says that its skin has been overtaken.
    const bool isShown = isRealTime && isOwnCommand() && !m_scene->isSkinOvertaken();
    if (isShown || !canReadBody() || m_scene->isBlackBoardInClassroom())
        return;
    quint32 length = 0;
    stream >> length;
    // A length of 41 clears the background; 42 needs that many bytes still to follow.
    const bool isEmpty = length <= emptySkinLength;
    if (!isEmpty && length > stream.device()->bytesAvailable()) {
        qCWarning(logBoard) << "background record announces" << length << "bytes, but holds"
                            << stream.device()->bytesAvailable();
        return;
    }
    // Noted only after the length check, so a cut-off record leaves no trace in the scene.
    m_scene->noteToldSkin(isOwnCommand(), isRealTime);
    if (isEmpty) {
        m_scene->clearSkin();
        return;
    }
    // An existing skin item is reused and decodes the new picture into itself.
    if (!m_scene->getSkin())
        m_scene->setSkinImage(ZelXPixmap::create(m_scene), true);
    if (ZelXPixmap *skin = m_scene->getSkin())
        skin->decodeSkin(stream, true);
}

} // namespace Board
