#pragma once

#include "zelpainterglobal.h"

#include <QMap>
#include <QMutex>
#include <QObject>
#include <QSet>

/**
 * Keeps what arrived for the small boards, path by path, until a board opens and loads it. One for the process; any
 * thread may call it.
 */
class ZELPAINTER_EXPORT ZelDataReceiverMngr : public QObject
{
    Q_OBJECT

public:
    static ZelDataReceiverMngr *instance();

    void appendData(const QString &path, const QList<QByteArray> &records);
    QList<QByteArray> getData(const QString &path) const;
    /** Removes the records; the path stays registered. */
    void clearData(const QString &path);
    bool hasData(const QString &path) const;

    /** Records are kept for registered paths only. */
    void setRegistered(const QString &path);
    bool isRegistered(const QString &path) const;

private:
    ZelDataReceiverMngr() = default;

    mutable QMutex m_lock;
    QMap<QString, QList<QByteArray>> m_data;
    QSet<QString> m_registered;
};
