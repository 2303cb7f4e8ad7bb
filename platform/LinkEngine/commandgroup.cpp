/*
 * Constructs the group object; a parent, if given, owns and deletes it.
 */
#include "LinkEngine/commandgroup.h"

CommandGroup::CommandGroup(QObject *parent)
    : QObject(parent)
{}
