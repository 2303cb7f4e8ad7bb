#include "multioperate/zelscenecontrol.h"

void ZelSceneControl::initText() {}

void ZelSceneControl::insertText(ZelXShape *) {}

void ZelSceneControl::initTextContextMenu() {}

void ZelSceneControl::updateText(ZelXShape *) {}

void ZelSceneControl::clearText() {}

void ZelSceneControl::restoreMenuAfterText() {}
