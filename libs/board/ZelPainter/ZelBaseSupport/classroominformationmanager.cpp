#include "ZelBaseSupport/classroominformationmanager.h"

ClassroomInformationManager::ClassroomInformationManager(QObject *parent)
    : QObject(parent)
{}

void ClassroomInformationManager::setClassroomInfo(const QString &key, const QMap<QString, QVariant> &info)
{
    if (key == QLatin1String("eventType") || key == QLatin1String("eventType2") || key == QLatin1String("eventType3"))
        m_info = info;
}

void ClassroomInformationManager::setClassroomInfo(const QMap<QString, QVariant> &info)
{
    for (auto it = info.cbegin(); it != info.cend(); ++it)
        m_info.insert(it.key(), it.value());
}

QString ClassroomInformationManager::getFileId() const
{
    return m_info.value(QStringLiteral("file_id")).toString();
}

QString ClassroomInformationManager::getBbScene() const
{
    return m_info.value(QStringLiteral("bb_scene")).toString();
}
