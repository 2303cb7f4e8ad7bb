#pragma once

#include <QMap>
#include <QObject>
#include <QString>
#include <QVariant>

/** What the host tells a view about its class, for the usage events. A child of the view. */
class ClassroomInformationManager : public QObject
{
public:
    explicit ClassroomInformationManager(QObject *parent = nullptr);

    /** Replaces everything for the keys "eventType", "eventType2" and "eventType3"; other keys are ignored. */
    void setClassroomInfo(const QString &key, const QMap<QString, QVariant> &info);
    /** Adds to what is there. */
    void setClassroomInfo(const QMap<QString, QVariant> &info);

    QString getFileId() const;
    QString getBbScene() const;

private:
    QMap<QString, QVariant> m_info;
};
