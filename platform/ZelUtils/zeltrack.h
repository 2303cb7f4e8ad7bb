#pragma once

#include <QMap>
#include <QMutex>
#include <QString>
#include <QStringList>
#include <QVariant>
#include <QVector>

#include <deque>

/**
 * The host's usage statistics. Nothing leaves the process: the last events are kept, so that a host can pass them on
 * and a test can read them. The log category "zel.usage" prints each event; it is off until a host wants it.
 * Thread-safe.
 */
class ZelTrack
{
public:
    enum OPerationMode : int { TrackPen = 1, TrackText = 2, TrackEraser = 3 };
    enum DeviceType : int { TrackMouse = 1, TrackTouch = 2, TrackStylus = 3 };

    struct Event
    {
        QString name;
        QMap<QString, QVariant> params;
    };

    static ZelTrack *instance();

    void track(QString event, QMap<QString, QVariant> params);
    void trackDrawEvent(QString board, OPerationMode mode, DeviceType device);
    /** What the user chose in the drawing menu, for the events that follow. */
    void setDrawingMenuParams(QString first, QString second, QString third);
    /** From which page of the host the next local file is opened. */
    void setOpenLocalFileForwardPage(QString page);

    /** The last events, oldest first. */
    QVector<Event> events();
    QStringList drawingMenuParams();
    void clear();

private:
    ZelTrack() = default;

    QMutex m_mutex;
    std::deque<Event> m_events;
    QStringList m_drawingMenuParams;
    QString m_forwardPage;
};
