#pragma once

#include <QObject>

/** Passes on when the connection to the class breaks and comes back. One object for the process, on the GUI thread. */
class NetworkStateManager : public QObject
{
    Q_OBJECT

public:
    static NetworkStateManager *instance();
    explicit NetworkStateManager(QObject *parent = nullptr);

signals:
    void networkBreakdown();
    void networkReconnected();

public slots:
    void onNetworkBreakdown();
    void onNetworkReconnected();
};
