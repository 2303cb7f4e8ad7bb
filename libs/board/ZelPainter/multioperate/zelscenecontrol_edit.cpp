#include "multioperate/zelscenecontrol.h"

void ZelSceneControl::updateButtons(bool) {}

void ZelSceneControl::updateButtonsPos() {}

bool ZelSceneControl::overrideKeyPressEvent(QKeyEvent *)
{
    return true;
}

bool ZelSceneControl::overrideKeyReleaseEvent(QKeyEvent *)
{
    return true;
}

void ZelSceneControl::startMove() {}

void ZelSceneControl::move(double, double) {}

void ZelSceneControl::stopMove() {}

void ZelSceneControl::finishAll() {}

void ZelSceneControl::updateSize() {}

void ZelSceneControl::gestureScaleStart() {}

void ZelSceneControl::gestureScaling(double) {}

void ZelSceneControl::gestureScaleFinish() {}

void ZelSceneControl::clickLockAll(bool) {}

void ZelSceneControl::clickLockSize(bool) {}

void ZelSceneControl::clickCopy() {}

void ZelSceneControl::clickDelete() {}

void ZelSceneControl::clickLayerUp() {}

void ZelSceneControl::clickLayerDown() {}

void ZelSceneControl::clickLayerTop() {}

void ZelSceneControl::clickLayerBottom() {}

void ZelSceneControl::slotUp(bool) {}

void ZelSceneControl::slotDown(bool) {}

void ZelSceneControl::slotLeft(bool) {}

void ZelSceneControl::slotRight(bool) {}

void ZelSceneControl::updateButtonsUI() {}

void ZelSceneControl::updateSingleSelectedButtons(const QList<ZelXShape *> &) {}

void ZelSceneControl::updateTeacherButtons(ZelXShape *) {}

void ZelSceneControl::updateStudentButtons(ZelXShape *) {}

void ZelSceneControl::updateMultipleSelectedButtons() {}

void ZelSceneControl::moveSelectedItems(double, double, bool) {}

void ZelSceneControl::secondaryEditorBuriedPoint(int) {}
