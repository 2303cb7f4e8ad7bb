#pragma once

#include <QFile>

/**
 * Keeps a board for one program. The system lets go of it when the program ends, in whatever way. Computers that share
 * the user's home may not hear of that, so the file also names the computer, and a program that lives renews it.
 */
class BoardLock
{
public:
    /** Takes the board if it is free. The file stays, and is empty while nobody has the board. */
    explicit BoardLock(const QString &path);
    ~BoardLock();
    BoardLock(const BoardLock &) = delete;
    BoardLock &operator=(const BoardLock &) = delete;

    /** On which computer the board is open already. Empty if it isn't. */
    QString computer() const { return m_computer; }
    /**
     * Whether the board is this program's. It isn't where nothing can be written, nor after another computer has taken
     * it because this one slept. To be called several times a minute.
     */
    bool renew();

private:
    bool open();
    bool isRecent() const;

    QFile m_file;
    QByteArray m_owner;
    QString m_computer;
};
