/*
 * Turns media files into cards, one file at a time. readNext loads the head of the list,
 * onStatusChanged takes it off as a card or as broken and queues readNext again; an empty list
 * ends in the ready signal. Files are not copied: the media folder holds links named by id, so
 * useAsStorage has to make that folder first.
 */
#include "mediafiles.h"

#include "ZelCoreEngine/coreengine.h"

#include <QDir>
#include <QFileInfo>
#include <QJsonObject>
#include <QStandardPaths>
#include <QUrl>
#include <QUuid>

#include <utility>

namespace {

QString folder()
{
    return QStandardPaths::writableLocation(QStandardPaths::AppDataLocation) + "/media";
}

} // namespace

void MediaFiles::useAsStorage()
{
    QDir().mkpath(folder());
    ZelEngine::CoreEngine::instance()->setStorageHost(QUrl::fromLocalFile(folder()).toString());
}

QString MediaFiles::path(const QString &fileId)
{
    // The id may come from a document of somebody else.
    const bool isName = !fileId.isEmpty() && fileId == QFileInfo(fileId).fileName();
    // isFile() follows the link, so a card whose original is gone gives an empty path. An id like
    // "a/b.mp3" does too, as its file name is just "b.mp3".
    const QFileInfo file(folder() + '/' + fileId);
    return isName && file.isFile() ? file.filePath() : QString();
}

// The id keeps only the suffix, so the name is read from the link's target; it is empty when the
// path is.
QString MediaFiles::name(const QString &fileId)
{
    return QFileInfo(QFileInfo(path(fileId)).symLinkTarget()).fileName();
}

MediaFiles::MediaFiles(const QStringList &files, QObject *parent, int patience)
    : QObject(parent)
    , m_files(files)
{
    m_patience.setSingleShot(true);
    m_patience.setInterval(patience);
    // A player that never reports would stop the whole list, so its file counts as broken after
    // the wait.
    connect(&m_patience, &QTimer::timeout, this, [this] { onStatusChanged(QMediaPlayer::InvalidMedia); });
    // Queued, so that the caller can connect to ready first, even when the list is empty.
    QMetaObject::invokeMethod(this, &MediaFiles::readNext, Qt::QueuedConnection);
}

/** Each file has a player of its own: one player might still tell of the file before. */
void MediaFiles::readNext()
{
    delete std::exchange(m_player, nullptr);
    if (m_files.isEmpty()) {
        // Deletion waits for the event loop, so the object outlives the handlers of ready.
        deleteLater();
        emit ready(m_cards, m_broken);
        return;
    }
    m_player = new QMediaPlayer(this);
    connect(m_player, &QMediaPlayer::mediaStatusChanged, this, &MediaFiles::onStatusChanged);
    m_patience.start();
    m_player->setMedia(QUrl::fromLocalFile(m_files.first()));
}

void MediaFiles::onStatusChanged(QMediaPlayer::MediaStatus status)
{
    if (status == QMediaPlayer::LoadedMedia || status == QMediaPlayer::BufferedMedia)
        addCard();
    else if (status == QMediaPlayer::InvalidMedia)
        m_broken.append(QFileInfo(m_files.takeFirst()).fileName());
    else
        return;
    m_patience.stop();
    // A file can report loaded and then buffered; the second report would take the next file off
    // the list.
    m_player->disconnect(this);
    // The player is in the middle of its report.
    QMetaObject::invokeMethod(this, &MediaFiles::readNext, Qt::QueuedConnection);
}

void MediaFiles::addCard()
{
    const QFileInfo file(m_files.takeFirst());
    // A new id each time lets the same file be inserted twice.
    const QString id = QUuid::createUuid().toString(QUuid::WithoutBraces) + '.' + file.suffix();
    if (!QFile::link(file.absoluteFilePath(), folder() + '/' + id)) {
        m_broken.append(file.fileName());
        return;
    }
    m_cards.append(QJsonObject{{"fileId", id},
                               {"fileName", file.fileName()},
                               {"duration", int(m_player->duration())},
                               {"type", m_player->isVideoAvailable() ? 1 : 0}});
}
