#include "ZelBaseSupport/zelmsgbox.h"

#include <QMessageBox>

ZelMsgBox::ZelMsgBox() = default;
ZelMsgBox::~ZelMsgBox() = default;

void ZelMsgBox::showExceedCopyCount(QWidget *) {}
void ZelMsgBox::showExceedPixmapCount(QWidget *) {}
void ZelMsgBox::showExceedItemCount(QWidget *) {}
void ZelMsgBox::showNotSupportDoubleTeacher(QWidget *) {}
void ZelMsgBox::showNotExistFile(QWidget *) {}
void ZelMsgBox::showFileEncounteredProblem(QWidget *) {}

void ZelMsgBoxInClassRoom::showExceedCopyCount(QWidget *) {}
void ZelMsgBoxInClassRoom::showExceedPixmapCount(QWidget *) {}
void ZelMsgBoxInClassRoom::showExceedItemCount(QWidget *) {}
void ZelMsgBoxInClassRoom::showNotSupportDoubleTeacher(QWidget *) {}
void ZelMsgBoxInClassRoom::showNotExistFile(QWidget *) {}
void ZelMsgBoxInClassRoom::showFileEncounteredProblem(QWidget *) {}

void ZelMsgBoxOutClassRoom::showExceedCopyCount(QWidget *) {}
void ZelMsgBoxOutClassRoom::showExceedPixmapCount(QWidget *) {}
void ZelMsgBoxOutClassRoom::showExceedItemCount(QWidget *) {}
void ZelMsgBoxOutClassRoom::showNotSupportDoubleTeacher(QWidget *) {}
void ZelMsgBoxOutClassRoom::showNotExistFile(QWidget *) {}
void ZelMsgBoxOutClassRoom::showFileEncounteredProblem(QWidget *) {}

void ZelMsgBox::showInformation(QWidget *parent, QString text)
{
    QMessageBox::information(parent, tr("Information"), text, QMessageBox::Ok, QMessageBox::NoButton);
}
