#include "mediafiles.h"

#include "ZelCoreEngine/coreengine.h"

#include <QDir>
#include <QFileInfo>
#include <QJsonObject>
#include <QMediaPlayer>
#include <QStandardPaths>
#include <QUrl>
#include <QUuid>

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
    const QFileInfo file(folder() + '/' + fileId);
    return isName && file.isFile() ? file.filePath() : QString();
}

QString MediaFiles::name(const QString &fileId)
{
    return QFileInfo(QFileInfo(path(fileId)).symLinkTarget()).fileName();
}

MediaFiles::MediaFiles(const QStringList &files, QObject *parent)
    : QObject(parent)
    , m_files(files)
    , m_player(new QMediaPlayer(this))
{
    connect(m_player, &QMediaPlayer::mediaStatusChanged, this, [this](QMediaPlayer::MediaStatus status) {
        // A file may be reported as loaded and then as buffered, too.
        if (!m_isReading)
            return;
        if (status == QMediaPlayer::LoadedMedia || status == QMediaPlayer::BufferedMedia)
            addCard();
        else if (status == QMediaPlayer::InvalidMedia)
            m_broken.append(QFileInfo(m_files.takeFirst()).fileName());
        else
            return;
        m_isReading = false;
        // The player is in the middle of its report.
        QMetaObject::invokeMethod(this, &MediaFiles::readNext, Qt::QueuedConnection);
    });
    QMetaObject::invokeMethod(this, &MediaFiles::readNext, Qt::QueuedConnection);
}

void MediaFiles::readNext()
{
    if (!m_files.isEmpty()) {
        m_isReading = true;
        m_player->setMedia(QUrl::fromLocalFile(m_files.first()));
        return;
    }
    deleteLater();
    emit ready(m_cards, m_broken);
}

void MediaFiles::addCard()
{
    const QFileInfo file(m_files.takeFirst());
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
