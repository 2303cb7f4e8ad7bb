#pragma once

#include <QHash>
#include <QObject>
#include <QPointer>

/**
 * One participant's end of the channel that carries the records of measuring tools. It only hands them on: everybody
 * else's end hears what it sends, from the event loop and in the order of sending. An empty record means that the tool
 * was closed. GUI thread only.
 */
class RulerGaugeToolMoleData : public QObject
{
    Q_OBJECT

public:
    /**
     * The end of whoever is signed in now. It first hears the last record of each open tool. Boards with a path of
     * their own have tools of their own.
     */
    explicit RulerGaugeToolMoleData(QObject *parent = nullptr, const QString &path = QString());
    ~RulerGaugeToolMoleData() override;

    /** The end made last. */
    static QPointer<RulerGaugeToolMoleData> getInstance();

    void sendRulerGaugeToolData(QString id, const QByteArray &record);

    /**
     * Off the channel it hears nothing. When it comes back, tools that it opened or closed meanwhile are opened or
     * closed for all, and it hears how the others stand.
     */
    void setOnline(bool online);

signals:
    void signalRulerGaugeToolData(qulonglong sourceUid, QString id, QByteArray record);

private:
    /** The last record of a tool. */
    void hear(const QString &id);
    void catchUp();

    const quint64 m_userId;
    const QString m_path;
    bool m_isOnline = true;
    QHash<QString, QByteArray> m_unsent;
};
