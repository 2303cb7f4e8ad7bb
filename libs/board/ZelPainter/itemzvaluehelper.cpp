/*
 * Only passes the parent on; a parent, if given, owns the helper.
 */
#include "itemzvaluehelper.h"

ItemZValueHelper::ItemZValueHelper(QObject *parent)
    : QObject(parent)
{}
