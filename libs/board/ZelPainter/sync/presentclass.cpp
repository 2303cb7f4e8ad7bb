#include "sync/presentclass.h"

#include "LinkEngine/model.h"

bool PresentClass::exists()
{
    const QPointer<Model> model = Model::getInstance();
    return model && !model->isLocalClassroom();
}

quint8 PresentClass::group()
{
    const QPointer<Model> model = Model::getInstance();
    return model ? model->getGroupId() : 0;
}
