/*
 * Takes all calls to the player without acting on them, as each body is empty.
 */
#include "boardplayer.h"

BoardPlayer::BoardPlayer(QObject *parent)
    : QObject(parent)
{}

void BoardPlayer::onClear() {}
void BoardPlayer::onCopyFinished() {}
void BoardPlayer::onPlay(QString, qulonglong, QByteArray, bool) {}
void BoardPlayer::onLoadingContent(QByteArray) {}
