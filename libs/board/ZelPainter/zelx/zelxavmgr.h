#pragma once

#include "zelpainterglobal.h"

#include <QJsonArray>
#include <QList>
#include <QObject>
#include <QPoint>
#include <QPointer>
#include <QRectF>

class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXAudio;
class ZelXCard;
class ZelXShape;
class ZelXVideo;

/** An audio or video file of the cloud, as the host describes it. */
struct AudioAndVideoCloudInfo
{
    QString fileId;
    QString fileName;
    QString url;
    QString thumbnail;
    int duration = 0; // in milliseconds
    int type = 0;     // 0 is a sound, anything else a film
};

/**
 * The audio and video cards on a board: puts new ones into the visible part, plays one sound at a time, and passes on
 * what the host knows of their files. The scene owns it and the cards.
 */
class ZELPAINTER_EXPORT ZelXAVMgr : public QObject
{
    Q_OBJECT

public:
    static constexpr int AudioLimit = 10;
    static constexpr int VideoLimit = 5;

    ZelXAVMgr(ZelGraphicsScene *scene, ZelGraphicsView *view);

    ZelXAudio *insertAudio(const QString &fileId, const QString &url, const QString &fileName, quint32 durationMs);
    ZelXVideo *insertVideo(const QString &fileId, const QString &url, const QString &thumbnail, const QString &fileName,
                           quint32 durationMs);
    /** Ends with a message at the first file for which there is no room. */
    void insertAudioAndVideo(const QList<AudioAndVideoCloudInfo> &files);
    void addAVShape(ZelXShape *shape);
    void removeAVShape(ZelXShape *shape);
    /** The cards leave the board. */
    void clearAllAVItems();
    int getAudioCount() const { return m_audios.size(); }
    int getVideoCount() const { return m_videos.size(); }

    /**
     * A click on a card. It plays once the event has ended: the host may close the board then, or open a dialog, and
     * the pointer's way back leads through the board.
     */
    void play(ZelXCard *card);
    // The host may close the board before these return.
    void playAudio(ZelXAudio *audio);
    void playVideo(ZelXVideo *video);
    void pausePlayingAudio();

    void answerHomeworkFile(const QString &fileId, const QString &url);
    void answerHomeworkFileInfo(const QJsonObject &info, bool play);

    QJsonArray getAudioData() const;
    QJsonArray getVedioData() const;

    void warningAudio();
    void warningVideo();

private:
    static QPoint nextInsertPos(QPoint current, const QRectF &visible);
    void passOccupiedPlaces(const QRectF &visible);
    bool isOccupied(QPoint place) const;
    template <typename Card, typename Fill>
    Card *insertCard(int type, const Fill &fill);
    template <typename Card>
    void playLater(Card *card, const QList<Card *> &cards, void (ZelXAVMgr::*play)(Card *));
    QJsonObject describe(const ZelXCard *card, const char *type) const;

    QPoint m_insertPos{100, 100};
    QPointer<ZelXAudio> m_playingAudio;
    QList<ZelXAudio *> m_audios;
    QList<ZelXVideo *> m_videos;
    ZelGraphicsScene *m_scene;
    ZelGraphicsView *m_view;
};
