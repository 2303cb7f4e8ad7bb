/*
 * Registers the manager in the Extension pool as soon as it is constructed.
 */
#include "classroommanager.h"

#include "modulebus/extension.h"

ClassroomManager::ClassroomManager(QObject *classroom)
    : m_classroom(classroom)
{
    Extension::instance()->addObject(this);
}

ClassroomManager::~ClassroomManager() = default;
