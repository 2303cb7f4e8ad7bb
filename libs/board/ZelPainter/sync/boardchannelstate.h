#pragma once

#include <QMutex>
#include <QMutexLocker>
#include <QString>

#include <set>
#include <string>

/**
 * What the threads of one board's channel may know about the board. Held jointly by the scene, its sender and its
 * receiver; the scene and BoardReceiver::init write it, on the GUI thread. The sender's and the channel's threads read
 * nothing else of the board.
 */
class BoardChannelState
{
public:
    /** The path that the receiver accepts, compared as bytes: every receiver sees the units of all boards. */
    bool isReceiverPath(const std::string &path) const
    {
        const QMutexLocker locker(&m_lock);
        return m_receiverPath == path;
    }
    std::string receiverPath() const { return read(m_receiverPath); }
    void setReceiverPath(const QString &path) { write(m_receiverPath, path.toStdString()); }

    /** Also a path that the board does not show and still listens to: what is done there is kept for its return. */
    bool isHeard(const std::string &path) const
    {
        const QMutexLocker locker(&m_lock);
        return m_receiverPath == path || m_otherPaths.count(path) > 0;
    }
    void goOnHearing(const QString &path)
    {
        const QMutexLocker locker(&m_lock);
        m_otherPaths.insert(path.toStdString());
    }

    bool isOnline() const { return read(m_online); }
    void setOnline(bool online)
    {
        const QMutexLocker locker(&m_lock);
        m_online = online;
        ++m_changes;
    }
    /** How often the board has left or returned. What was handed over before the last time counts no more. */
    int changes() const { return read(m_changes); }

    quint64 userId() const { return read(m_userId); }
    void setUserId(quint64 userId) { write(m_userId, userId); }

private:
    template <typename T>
    T read(const T &value) const
    {
        const QMutexLocker locker(&m_lock);
        return value;
    }
    template <typename T>
    void write(T &value, const T &newValue)
    {
        const QMutexLocker locker(&m_lock);
        value = newValue;
    }

    mutable QMutex m_lock;
    std::string m_receiverPath;
    std::set<std::string> m_otherPaths;
    bool m_online = true;
    int m_changes = 0;
    quint64 m_userId = 0;
};
