#include "multioperate/zelscenecontrol.h"

ZelGraphicsContextMenu *ZelSceneControl::getContextMenu() const
{
    return nullptr;
}

void ZelSceneControl::initContextMenu() {}

void ZelSceneControl::openContextMenu(bool) {}

void ZelSceneControl::closeContextMenu(bool) {}

void ZelSceneControl::showMenu(bool, bool) {}

void ZelSceneControl::showContextMenu() {}

void ZelSceneControl::hideContextMenu() {}

void ZelSceneControl::updateContextMenu() {}

void ZelSceneControl::updateContextMenuPos() {}

void ZelSceneControl::updateButtonsAndMenu() {}

void ZelSceneControl::closePopupsBeside(QPointF) {}

bool ZelSceneControl::isShowMenu()
{
    return false;
}

bool ZelSceneControl::isDrawingMenu() const
{
    return false;
}

bool ZelSceneControl::menuContainsPt(QPointF) const
{
    return false;
}

bool ZelSceneControl::menuButtonContainsPt(QPointF) const
{
    return false;
}

void ZelSceneControl::clickMenuButton() {}

std::vector<int> ZelSceneControl::getVisibleMenuItems() const
{
    return {};
}

void ZelSceneControl::setMattingBtnEnabled(bool) {}

void ZelSceneControl::setIsHomework(bool) {}

void ZelSceneControl::currentPageChanged(double) {}

void ZelSceneControl::clickClose() {}

void ZelSceneControl::clickBorderColor(QColor) {}

void ZelSceneControl::clickBorderWidth(int) {}

void ZelSceneControl::clickLineStyle(LineStyle) {}

void ZelSceneControl::clickFillColor(QColor) {}

void ZelSceneControl::clickFontColor(QColor) {}

void ZelSceneControl::clickFontSize(int) {}

void ZelSceneControl::clickLockAll(bool) {}

void ZelSceneControl::clickLockSize(bool) {}

void ZelSceneControl::clickCopy() {}

void ZelSceneControl::onClickMatting() {}

void ZelSceneControl::updateSingleSelectionContextMenu(ZelXShape *) {}

void ZelSceneControl::updateContextMenuTeacher(ZelXShape *) {}

void ZelSceneControl::updateContextMenuStudent(ZelXShape *) {}

void ZelSceneControl::updateContextMenuMultiItems() {}

void ZelSceneControl::showMattingButton(ZelXShape *) {}
