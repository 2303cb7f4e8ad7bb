#include "hostservices.h"

#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelsettings.h"

#include <QCoreApplication>
#include <QRandomGenerator>

namespace {
const QString KeySetting = QStringLiteral("Blackboard/DocumentKey");
constexpr int KeyLength = 29;
constexpr quint64 TeacherId = 1;
} // namespace

void HostServices::prepareDocumentKey()
{
    ZelSettings *settings = ZelSettings::instance();
    if (!settings->getSetting(KeySetting).toString().isEmpty())
        return;
    QString key;
    for (int i = 0; i < KeyLength; ++i)
        key += QChar(QRandomGenerator::system()->bounded('!', '~' + 1));
    settings->setSetting(KeySetting, key);
}

std::unique_ptr<Model> HostServices::openClassroom(bool shared)
{
    ZelEngine::CoreEngine::instance()->setUserId(TeacherId);
    auto classroom = std::make_unique<Model>();
    User teacher;
    teacher.name = QCoreApplication::translate("HostServices", "Teacher");
    teacher.roles = User::Teacher;
    classroom->setUser(TeacherId, teacher);
    classroom->setName(QCoreApplication::translate("HostServices", "Board"));
    classroom->setClassroomId(1);
    classroom->setLocalClassroom(!shared);
    CommandClassroomState *state = classroom->getCommandClassroomState();
    state->setName(classroom->getName());
    state->setType(2); // the only kind of lesson whose boards are found again after a restart
    state->setRegionAVisible(true);
    return classroom;
}
