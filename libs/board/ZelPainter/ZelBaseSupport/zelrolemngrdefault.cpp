/*
 * Asks the current Model about users and takes the answer of ZelRoleMngr when there is no model.
 * The model is looked up anew for each question, so none of the answers hangs on a pointer kept
 * from earlier.
 */
#include "ZelBaseSupport/zelrolemngrdefault.h"

#include "LinkEngine/commandusersettings.h"
#include "LinkEngine/model.h"

ZelRoleMngrDefault::ZelRoleMngrDefault()
{
    const QPointer<Model> model = Model::getInstance();
    // The signals are connected only here, so the model has to exist by now for them to be passed
    // on. The queries below look it up themselves.
    if (!model)
        return;
    connect(model, &Model::onlineStateChanged, this, &ZelRoleMngr::onlineStateChanged);
    connect(model, &Model::wbfOwnerInform, this, &ZelRoleMngr::wbfOwnerInform);
    connect(model, &Model::userInfoChanged, this, &ZelRoleMngr::userInfoChanged);
    if (CommandUserSettings *settings = model->getCommandUserSettings())
        connect(settings, &CommandUserSettings::authorizeStateChanged, this, &ZelRoleMngr::authorizeStateChanged);
}

QString ZelRoleMngrDefault::getUserName(qulonglong uid)
{
    const QPointer<Model> model = Model::getInstance();
    return model ? model->getUserName(uid) : ZelRoleMngr::getUserName(uid);
}

bool ZelRoleMngrDefault::isOnline(qulonglong uid)
{
    const QPointer<Model> model = Model::getInstance();
    return model ? model->isOnline(uid) : ZelRoleMngr::isOnline(uid);
}

bool ZelRoleMngrDefault::isTeacher(qulonglong uid)
{
    const QPointer<Model> model = Model::getInstance();
    return model ? model->isTeacher(uid) : ZelRoleMngr::isTeacher(uid);
}
