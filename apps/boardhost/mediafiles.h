#pragma once

#include <QJsonArray>
#include <QMediaPlayer>
#include <QObject>
#include <QStringList>
#include <QTimer>

/**
 * The folder that stands for the storage of the cloud: files that were put on a board lie there under the ids that the
 * board knows them by. An object reads one list of files, tells of them and goes.
 */
class MediaFiles : public QObject
{
    Q_OBJECT

public:
    /** About some damaged files the player says nothing at all: after so many milliseconds they count as broken. */
    explicit MediaFiles(const QStringList &files, QObject *parent, int patience = 10000);

    /** For all boards of this program. */
    static void useAsStorage();
    /** Empty unless the file lies in the folder. */
    static QString path(const QString &fileId);
    /** As the user knows the file. */
    static QString name(const QString &fileId);

signals:
    /** In the board's form, and the names of files that can't be played. */
    void ready(const QJsonArray &cards, const QStringList &broken);

private:
    void readNext();
    void onStatusChanged(QMediaPlayer::MediaStatus status);
    void addCard();

    QStringList m_files; // the first one is being read
    QMediaPlayer *m_player = nullptr;
    QTimer m_patience;
    QJsonArray m_cards;
    QStringList m_broken;
};
