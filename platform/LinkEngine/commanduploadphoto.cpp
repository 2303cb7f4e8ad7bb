/*
 * Keeps a list of the living receivers, which they join when constructed and leave when destroyed,
 * and hands each photo to all of them.
 */
#include "LinkEngine/commanduploadphoto.h"

#include <QPointer>

namespace {
QList<QPointer<CommandUploadPhoto>> theReceivers;
}

CommandUploadPhoto::CommandUploadPhoto()
{
    theReceivers.append(this);
}

CommandUploadPhoto::~CommandUploadPhoto()
{
    theReceivers.removeOne(this);
}

void CommandUploadPhoto::deliver(quint32 tag, const QByteArray &appendix, const QByteArray &photoData)
{
    const QList<QPointer<CommandUploadPhoto>> all = theReceivers; // a photo may end one of them
    for (const QPointer<CommandUploadPhoto> &each : all) {
        if (!each)
            continue;
        // Set before the signal, which carries no arguments: slots fetch the photo through the
        // getters.
        each->m_tag = tag;
        each->m_appendix = appendix;
        each->m_photoData = photoData;
        emit each->response();
    }
}
