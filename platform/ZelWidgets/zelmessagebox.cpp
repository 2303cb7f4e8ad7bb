#include "ZelWidgets/zelmessagebox.h"

ZelMessageBox::ZelMessageBox(QWidget *parent, const QString &, const QString &, StandardButtons, StandardButton,
                             std::shared_ptr<CustomMessageBoxPod>, Theme)
    : QDialog(parent)
{}

ZelMessageBox::~ZelMessageBox() = default;

QAbstractButton *ZelMessageBox::button(StandardButton which) const
{
    return m_buttons.value(which);
}

void ZelMessageBox::setCheckBox(QCheckBox *) {}
