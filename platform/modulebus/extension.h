#pragma once

#include <QList>
#include <QObject>
#include <QReadWriteLock>

/** The pool in which parts of the program find each other's objects. Thread-safe. */
class Extension : public QObject
{
    Q_OBJECT

public:
    static Extension *instance();

    /** Whoever looks through the list holds the lock for reading. */
    QList<QObject *> allObjects() const { return m_objects; }
    QReadWriteLock *listLock() { return &m_lock; }

    /** An object leaves the pool when it is destroyed. */
    void addObject(QObject *object);

private:
    QReadWriteLock m_lock;
    QList<QObject *> m_objects;
};
