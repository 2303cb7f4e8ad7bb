#pragma once

#include <QByteArray>

class ZelGraphicsScene;

/**
 * What becomes of a board's background when the board leaves its class and returns, or loses the network. Backgrounds
 * are no items, and the history that comes then need not name one. Then the one that this board had set in class is
 * sent again, and after a return any other goes. Records tell of both.
 */
class ClassBackground
{
public:
    /** This board has set one, and tells the others. */
    void noteSet(const QByteArray &record);
    /** Comes from the class. Whether it counts, and whose it is, the scene tells while it plays the record. */
    void startRecord(const QByteArray &record);
    void noteTold(bool isOwn);
    /** The host has set one without telling anybody. */
    void noteHidden() { m_isHidden = true; }
    bool isHidden() const { return m_isHidden; }
    /** The record that has told the class of a document's background. */
    void setOriginal(const QByteArray &record) { m_original = record; }
    QByteArray getOriginal() const { return m_original; }
    /** A document has brought the one that was set last. */
    void noteOriginal() { m_original = m_isAway ? m_setAlone : m_setInClass; }
    /** Whether the record sets the document's background, or once more the last one, as after a clear. */
    bool isPlayingKnown() const;
    /** The record that tells others of the one on show. */
    static QByteArray recordOf(ZelGraphicsScene &scene);
    /** This board's own clear has taken one that somebody else had just set. Boards that come late are to get it. */
    void bringBack(ZelGraphicsScene &scene);

    /** Also for a board that starts alone. The class has no say in what it was given before. */
    void leaveClass(bool wasInClass);
    /** False when there is no class to tell anything. */
    void returnToClass(bool isHistoryToCome);
    /** What was set alone stays behind. */
    void dropSetAlone() { m_setAlone.clear(); }
    void startHistory() { m_isTold = false; }
    /** No history has come that could tell of another one. */
    void keep() { m_isTold = true; }
    void endHistory(ZelGraphicsScene &scene);
    /** The board is another one now. */
    void forget();

private:
    /** By which this board has set the background that the class shows. Empty when somebody else has. */
    QByteArray m_setInClass;
    bool m_isOnItsWay = false;
    /** The board shows one that the class does not know. */
    bool m_isHidden = false;
    /** The last one. */
    QByteArray m_setAlone;
    QByteArray m_playing;
    QByteArray m_playedBefore;
    QByteArray m_original;
    bool m_isAway = false;
    bool m_wasInClass = false;
    bool m_isReturning = false;
    /** The history has named one, or somebody who is setting it right now. */
    bool m_isTold = true;
};
