#pragma once

#include "sync/strokesenders.h"

#include <QObject>
#include <QPointer>
#include <QStringList>
#include <QTimer>

#include <memory>

class BoardChannelState;
class BoardPlayer;
class BoardReceiver;
class BoardSender;
class MoleDataManager;
class QThread;
class ZelGraphicsScene;

/**
 * A classic board's way to its class: the sender and the receiver, a thread for each, and the path that is registered
 * with the channel. Owned by the scene, used on the GUI thread. X boards have none.
 */
class BoardLink : public QObject
{
public:
    /** The slides keep what is drawn on the pages of a courseware. May be null. */
    BoardLink(ZelGraphicsScene &scene, MoleDataManager *slides);
    ~BoardLink() override;

    /** Sends and receives from now on. Named anew, the board gets all that the class has of that path. */
    void start(const QString &path);
    /** The same sender and receiver serve another path. The registration is not renewed. */
    void moveTo(const QString &path);
    /**
     * Leaves the class, or returns to it. True when all that the class has follows: until that begins, nothing that
     * the class has sent counts.
     */
    bool setOnline(bool online);
    /** When it returns, all that was made so far has left, or has been told to be back. */
    void sendAll();
    /** The player gets what the receiver tells, and kept slides. From the start on the scene's own one does. */
    void playOn(BoardPlayer *player);
    /**
     * Only an online board can take its path or leave it. Both give the channel's answer, or 0. What was given back
     * alone is settled when the board returns.
     */
    int registerPath();
    int unregisterPath();
    /** The same for a slide that is not on show. It stays the board's until the host gives it back. */
    int registerPath(const QString &path);
    int unregisterPath(const QString &path);
    /** What was made last still leaves. */
    void end();

    /** Null before the start and after the end. */
    BoardSender *sender() const { return m_sender.get(); }
    BoardReceiver *receiver() const { return m_receiver.get(); }
    /** Whose board it was when it started. */
    quint64 userId() const;

private:
    bool keepsLeftPaths() const;
    int giveBackPaths();
    void startAnew();
    void takePathsAnew();
    void sendLeftSlides();
    void createSender();
    void createReceiver();
    void takeAnswer(int request);

    ZelGraphicsScene &m_scene;
    const QPointer<MoleDataManager> m_slides;
    QString m_path;
    /** The board may have got another path since. */
    QStringList m_registeredPaths;
    QStringList m_hostPaths;
    bool m_isGivenBackAlone = false;
    /** False from leaving the class until the history that the return has asked for, and where a path is taken anew. */
    bool m_isHeard;
    /** False from when the view has ended it. The receiver, in its thread, ends it a little later. */
    bool m_isReceiving = true;
    /** The last history that was asked for. */
    int m_request = 0;
    /** Runs while nobody knows whether the class will tell anything. */
    QTimer m_silence;
    StrokeSenders m_strokeSenders;
    /** What the threads may know of this board. */
    const std::shared_ptr<BoardChannelState> m_state;
    std::unique_ptr<BoardSender> m_sender;
    std::unique_ptr<BoardReceiver> m_receiver;
    std::unique_ptr<QThread> m_sendThread;
    std::unique_ptr<QThread> m_receiveThread;
};
