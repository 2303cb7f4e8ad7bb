/*
 * Passes the parent on to QObject; instances hold no state.
 */
#include "multioperate/itemzvaluehelper.h"

ItemZValueHelper::ItemZValueHelper(QObject *parent)
    : QObject(parent)
{}
