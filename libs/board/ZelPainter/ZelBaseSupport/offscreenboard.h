#pragma once

#include <QByteArrayList>
#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QHash>
#include <QImage>
#include <QObject>
#include <QSize>
#include <QTimer>

#include <atomic>
#include <memory>

class ZelXPainter;

/** The size of a board's pages, and how many there are. */
struct BoardPages
{
    QSize size{1280, 590};
    int count = 50;
};

/**
 * An X board that nobody sees. It shows one small board after the other, each without anything of the one before, and
 * paints it. Widgets live on the GUI thread, and so does this object; AsyncOperatePainter calls it from its own thread,
 * and nobody has to wait.
 */
class OffscreenBoard : public QObject
{
    Q_OBJECT

public:
    OffscreenBoard();
    ~OffscreenBoard() override;

    // Any thread may call these.
    void show(const QByteArrayList &records, const BoardPages &pages);
    /** Whether records or pictures are still to come. */
    bool isBusy() const { return m_isBusy; }
    /** Whoever waited has lost patience: for some time no board waits for the pictures that are missing now. */
    void noteSilent();
    /** The board down to its lowest item comes with painted(). */
    void paint();

signals:
    /** Null when there is nothing on the board. */
    void painted(QImage picture);

private:
    void makeBoard();
    void load(const QByteArrayList &records, const BoardPages &pages);
    void updateBusy();
    /** The addresses whose pictures are still to come. */
    QStringList awaited() const;
    bool isWorthWaiting(const QString &address) const;

    std::unique_ptr<ZelXPainter> m_board;
    bool m_isPlayed = false;
    std::atomic_bool m_isBusy{false};
    /** While it is busy. */
    QTimer m_watch{this};
    QElapsedTimer m_shown;
    /** Until when each address is not waited for. */
    QHash<QString, QDeadlineTimer> m_silent;
};
