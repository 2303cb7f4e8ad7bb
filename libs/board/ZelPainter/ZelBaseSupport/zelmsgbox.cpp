/*
 * Opens the boxes that explain a refusal. The base class does nothing for each warning, while the
 * themed template passes a text id and a theme to warn, which builds a ThemeMessageBox. The theme
 * is a template argument, so the choice between dark and light is made when the view picks its
 * class.
 */
#include "ZelBaseSupport/zelmsgbox.h"

#include "ZelUtils/zelutils.h"
#include "popups/thememessagebox.h"

#include <QMessageBox>

namespace {

// The id is looked up at run time by qtTrId, which gives back the id itself if no translation has
// it.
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

// Takes finished text and uses the plain Qt box, so it has no theme.
void ZelMsgBox::showInformation(QWidget *parent, QString text)
{
    QMessageBox::information(parent, tr("Information"), text, QMessageBox::Ok, QMessageBox::NoButton);
}

template <int theme>
void ZelThemedMsgBox<theme>::showExceedCopyCount(QWidget *parent)
{
    warn<theme>(parent, "ID_ZelPainter_ExceedCopyCount");
}

template <int theme>
void ZelThemedMsgBox<theme>::showExceedPixmapCount(QWidget *parent)
{
    warn<theme>(parent, "ID_ZelPainter_ExceedPixmapCount");
}

template <int theme>
void ZelThemedMsgBox<theme>::showExceedItemCount(QWidget *parent)
{
    // Fixed to the light box, whichever form is in use.
    warn<1>(parent, "ID_ZelPainter_ExceedItemCount");
}

template <int theme>
void ZelThemedMsgBox<theme>::showNotSupportDoubleTeacher(QWidget *parent)
{
    warn<theme>(parent, "ID_ZelPainter_NotSupportDoubleTeacher");
}

template <int theme>
void ZelThemedMsgBox<theme>::showNotExistFile(QWidget *parent)
{
    // Fixed to the dark box, as is the next but one.
    warn<0>(parent, "ID_ZelPainter_NotExistFile");
}

template <int theme>
void ZelThemedMsgBox<theme>::showFileEncounteredProblem(QWidget *parent)
{
    warn<0>(parent, "ID_TheFileEncounteredProblem");
}

// The template's bodies are visible in this source only, so both forms must be instantiated here
// for other sources to link. A further theme needs a line of its own.
template class ZelThemedMsgBox<0>;
template class ZelThemedMsgBox<1>;
