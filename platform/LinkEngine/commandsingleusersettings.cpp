/*
 * Reads and changes one user's right to write through the current Model. The id 0 is resolved
 * once, at construction, while the model is looked up in each call: without one nobody is
 * authorized and changes are dropped.
 */
#include "LinkEngine/commandsingleusersettings.h"

#include "LinkEngine/commandusersettings.h"
#include "LinkEngine/model.h"

CommandSingleUserSettings::CommandSingleUserSettings(quint64 uid)
    : m_uid(uid != 0 ? uid : Model::getLocalUserId())
{}

bool CommandSingleUserSettings::isAuthorized() const
{
    const QPointer<Model> model = Model::getInstance();
    return model && model->isAuthorized(m_uid);
}

void CommandSingleUserSettings::setAuthorized(bool authorized)
{
    if (const QPointer<Model> model = Model::getInstance())
        model->setAuthorized(m_uid, authorized);
}
