#pragma once

#include <QByteArray>
#include <QObject>
#include <QString>

class QSocketNotifier;

/** The panel's end of a serial line. The other end is a device that programs can open like that of a real panel. */
class PanelCable : public QObject
{
    Q_OBJECT

public:
    explicit PanelCable(QObject *parent = nullptr);
    ~PanelCable() override;

    /** Empty when the system has no room for another line. */
    QString device() const { return m_device; }
    bool isPlugged() const { return m_end >= 0; }
    void unplug();
    void send(const QByteArray &bytes);
    /** A panel that doesn't read lets the line fill up. */
    void setReading(bool on);

signals:
    void received(const QByteArray &bytes);

private:
    void read();

    int m_end = -1;
    /** Kept open, or the line would break whenever no program uses the device. */
    int m_deviceEnd = -1;
    QString m_device;
    QSocketNotifier *m_notifier = nullptr;
};
