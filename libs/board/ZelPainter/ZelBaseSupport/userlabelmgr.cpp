/*
 * Accepts the calls about user labels with empty bodies; the view is ignored and no state is kept.
 */
#include "ZelBaseSupport/userlabelmgr.h"

#include "zelx/zelxtypes.h"

UserLabelMgr::UserLabelMgr(ZelGraphicsView *, QObject *parent)
    : QObject(parent)
{}

void UserLabelMgr::showUserLabel(quint64, ZelXUuid, double, double) {}
void UserLabelMgr::hideItemLabel(ZelXUuid) {}
void UserLabelMgr::hideVisibleLabels() {}
void UserLabelMgr::clearUserLabels() {}
void UserLabelMgr::stopTimer() {}
void UserLabelMgr::stopReceiving() {}
