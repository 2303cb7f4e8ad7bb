#include "ZelBaseSupport/zelmsgbox.h"

#include "ZelBaseSupport/thememessagebox.h"
#include "ZelUtils/zelutils.h"

#include <QMessageBox>

namespace {

template <int theme>
void warn(QWidget *parent, const char *textId)
{
    ThemeMessageBox<theme>::information(parent, ZelUtils::getMessageBoxTitle(QMessageBox::Information), qtTrId(textId),
                                        ZelMessageBox::Ok, ZelMessageBox::NoButton);
}

} // namespace

ZelMsgBox::ZelMsgBox() = default;
ZelMsgBox::~ZelMsgBox() = default;

void ZelMsgBox::showExceedCopyCount(QWidget *) {}
void ZelMsgBox::showExceedPixmapCount(QWidget *) {}
void ZelMsgBox::showExceedItemCount(QWidget *) {}
void ZelMsgBox::showNotSupportDoubleTeacher(QWidget *) {}
void ZelMsgBox::showNotExistFile(QWidget *) {}
void ZelMsgBox::showFileEncounteredProblem(QWidget *) {}

void ZelMsgBox::showInformation(QWidget *parent, QString text)
{
    QMessageBox::information(parent, tr("Information"), text, QMessageBox::Ok, QMessageBox::NoButton);
}

void ZelMsgBoxInClassRoom::showExceedCopyCount(QWidget *parent)
{
    warn<0>(parent, "ID_ZelPainter_ExceedCopyCount");
}

void ZelMsgBoxInClassRoom::showExceedPixmapCount(QWidget *parent)
{
    warn<0>(parent, "ID_ZelPainter_ExceedPixmapCount");
}

void ZelMsgBoxInClassRoom::showExceedItemCount(QWidget *parent)
{
    warn<1>(parent, "ID_ZelPainter_ExceedItemCount");
}

void ZelMsgBoxInClassRoom::showNotSupportDoubleTeacher(QWidget *parent)
{
    warn<0>(parent, "ID_ZelPainter_NotSupportDoubleTeacher");
}

void ZelMsgBoxInClassRoom::showNotExistFile(QWidget *parent)
{
    warn<0>(parent, "ID_ZelPainter_NotExistFile");
}

void ZelMsgBoxInClassRoom::showFileEncounteredProblem(QWidget *parent)
{
    warn<0>(parent, "ID_TheFileEncounteredProblem");
}

void ZelMsgBoxOutClassRoom::showExceedCopyCount(QWidget *parent)
{
    warn<1>(parent, "ID_ZelPainter_ExceedCopyCount");
}

void ZelMsgBoxOutClassRoom::showExceedPixmapCount(QWidget *parent)
{
    warn<1>(parent, "ID_ZelPainter_ExceedPixmapCount");
}

void ZelMsgBoxOutClassRoom::showExceedItemCount(QWidget *parent)
{
    warn<1>(parent, "ID_ZelPainter_ExceedItemCount");
}

void ZelMsgBoxOutClassRoom::showNotSupportDoubleTeacher(QWidget *parent)
{
    warn<1>(parent, "ID_ZelPainter_NotSupportDoubleTeacher");
}

void ZelMsgBoxOutClassRoom::showNotExistFile(QWidget *parent)
{
    warn<0>(parent, "ID_ZelPainter_NotExistFile");
}

void ZelMsgBoxOutClassRoom::showFileEncounteredProblem(QWidget *parent)
{
    warn<0>(parent, "ID_TheFileEncounteredProblem");
}
