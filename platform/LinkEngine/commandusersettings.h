#pragma once

#include <QObject>

/** Announces who may write on the board. */
class CommandUserSettings : public QObject
{
    Q_OBJECT

public:
    explicit CommandUserSettings(QObject *parent = nullptr);

signals:
    void authorizeStateChanged(qulonglong userId, bool localUpdate);
};
