/*
 * Constructs the announcer; a parent, if given, owns and deletes it.
 */
#include "LinkEngine/commandusersettings.h"

CommandUserSettings::CommandUserSettings(QObject *parent)
    : QObject(parent)
{}
