/*
 * Answers a board's questions about settings in two ways. ZelXSettings stores the menu switch in
 * an ini file, drops other values and answers with the caller's default, false or an empty string.
 * ZelXSettingsDefault overrides all of that with calls to the one ZelSettings instance and repeats
 * its signal for the pressure line.
 */
#include "ZelBaseSupport/zelxsettings.h"

#include "ZelUtils/zelsettings.h"

#include <QCoreApplication>

namespace {

// Without a group the key lands in the General section of the ini file.
const QString showMenuKey = QStringLiteral("showMenu");

}

// The path follows the program's folder, not the working directory. applicationDirPath needs the
// application object, so that has to exist first.
ZelXSettings::ZelXSettings()
    : m_file(QCoreApplication::applicationDirPath() + QStringLiteral("/config/zelPainter.ini"), QSettings::IniFormat)
{}

ZelXSettings::~ZelXSettings() = default;

void ZelXSettings::setSetting(const QString &, const QVariant &) {}

QVariant ZelXSettings::getSetting(const QString &, const QVariant &def)
{
    return def;
}

void ZelXSettings::setUploadFilesPath(QString) {}

void ZelXSettings::setShowMenu(bool show)
{
    // QSettings writes the file some time later, from the event loop or when it is destroyed.
    m_file.setValue(showMenuKey, show);
}

bool ZelXSettings::isShowMenu()
{
    // An ini file holds text; toBool turns "true" and "false" back into the switch.
    return m_file.value(showMenuKey, false).toBool();
}

bool ZelXSettings::getPressureLineFlag()
{
    return false;
}

QString ZelXSettings::getUploadFilesPath()
{
    return QString();
}

ZelXSettingsDefault::ZelXSettingsDefault()
{
    connect(ZelSettings::instance(), &ZelSettings::pressureLineFlagSignal, this, &ZelXSettings::pressureLineFlagSignal);
}

void ZelXSettingsDefault::setSetting(const QString &key, const QVariant &value)
{
    ZelSettings::instance()->setSetting(key, value);
}

QVariant ZelXSettingsDefault::getSetting(const QString &key, const QVariant &def)
{
    return ZelSettings::instance()->getSetting(key, def);
}

void ZelXSettingsDefault::setUploadFilesPath(QString path)
{
    ZelSettings::instance()->setUploadFilesPath(path);
}

void ZelXSettingsDefault::setShowMenu(bool show)
{
    ZelSettings::instance()->setShowMenu(show);
}

bool ZelXSettingsDefault::isShowMenu()
{
    return ZelSettings::instance()->getIsShowMenu();
}

bool ZelXSettingsDefault::getPressureLineFlag()
{
    return ZelSettings::instance()->getPressureLineFlag();
}

QString ZelXSettingsDefault::getUploadFilesPath()
{
    return ZelSettings::instance()->getUploadFilesPath();
}
