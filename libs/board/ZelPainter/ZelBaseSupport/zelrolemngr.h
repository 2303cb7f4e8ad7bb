#pragma once

#include <QByteArray>
#include <QObject>
#include <QString>

/**
 * Who is who on a board. These answers are for a board without a class: everybody is there and may teach. The view
 * owns the service.
 */
class ZelRoleMngr : public QObject
{
    Q_OBJECT

public:
    ZelRoleMngr();
    ~ZelRoleMngr() override;

    virtual QString getUserName(qulonglong uid);
    virtual bool isOnline(qulonglong uid);
    virtual bool isTeacher(qulonglong uid);
    /** A class with two teachers, in which some things are not allowed. */
    virtual bool isDoubleTeacher();
    /** Inserted pictures keep the size they have on the screen. */
    virtual bool keepPixmapScreenSize();

signals:
    void onlineStateChanged(qulonglong uid);
    void wbfOwnerInform(QByteArray ba);
    void authorizeStateChanged(qulonglong userId, bool localUpdate);
    void userInfoChanged(qulonglong userId);
};
