#pragma once

#include <QList>
#include <QMap>
#include <QObject>
#include <QPointer>

namespace ZelPainterBase {
class ZelGraphicsViewBase;
} // namespace ZelPainterBase

/**
 * Connects the X boards of this process with the class while the increment switch is off. It sends what they draw and
 * brings them what arrives for their paths; a board that comes late gets what the path has had so far. One for the
 * process, on the GUI thread.
 */
class ZelMoleMngr : public QObject
{
    Q_OBJECT

public:
    static ZelMoleMngr *instance();

    /** From now on the board gets the path's records, first those that came before. Ends its earlier registration. */
    void regMoleCallback(const QString &path, ZelPainterBase::ZelGraphicsViewBase *board);
    void unRegMoleCallback(const QString &path, ZelPainterBase::ZelGraphicsViewBase *board);

    /** Sends a record that a board has made, with others of its path. Without a class it comes back at once. */
    void cacheData(const QString &path, const QByteArray &record);
    /** Clears the path for everybody. */
    void sendClear(const QString &path);

public slots:
    // Boards that are offline call them, too: then only the boards here get the record.
    void onReceiveClear(qulonglong uid, QString path);
    void onReceiveData(qulonglong uid, QString path, QByteArray ba, bool isRealTimeData);

private:
    ZelMoleMngr() = default;
};
