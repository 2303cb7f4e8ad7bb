/*
 * Builds a modal message from a text, a row of standard buttons and one of two style sheets.
 * Clicks, Escape and closing the frame all run through done(), which settles the answer, closes
 * the dialog and then emits the signal. The enum shares its numbers with Qt's standard buttons, so
 * plain casts lead from one to the other.
 */
#include "ZelWidgets/zelmessagebox.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

namespace {
const char *const DarkStyle = "ZelMessageBox { background: #2E3037; } QLabel { color: #FFFFFF; }"
                              "QPushButton { color: #FFFFFF; background: #454852; border: 1px solid #5A5E6A;"
                              " border-radius: 4px; padding: 6px 18px; }"
                              "QPushButton:default { background: #0097F0; border-color: #0097F0; }"
                              "QPushButton:disabled { color: #8A8D96; }";
const char *const LightStyle = "ZelMessageBox { background: #FFFFFF; } QLabel { color: #2E3037; }"
                               "QPushButton { color: #2E3037; background: #F2F3F5; border: 1px solid #CDD1D3;"
                               " border-radius: 4px; padding: 6px 18px; }"
                               "QPushButton:default { color: #FFFFFF; background: #0097F0; border-color: #0097F0; }"
                               "QPushButton:disabled { color: #A0A4AB; }";
} // namespace

ZelMessageBox::ZelMessageBox(QWidget *parent, const QString &title, const QString &text, StandardButtons buttons,
                             StandardButton defaultButton, std::shared_ptr<CustomMessageBoxPod>, Theme theme)
    : QDialog(parent)
    , m_layout(new QVBoxLayout(this))
    , m_buttons(new QDialogButtonBox(QDialogButtonBox::StandardButtons(int(buttons)), this))
    , m_theme(theme)
{
    setWindowTitle(title);
    setWindowFlag(Qt::WindowContextHelpButtonHint, false);
    setStyleSheet(theme == Theme0 ? DarkStyle : LightStyle);
    const QList<QAbstractButton *> pushButtons = m_buttons->buttons();
    for (QAbstractButton *button : pushButtons) {
        // Some platform styles put icons on standard buttons; an empty one removes them.
        button->setIcon(QIcon());
        // Under a parent with a style sheet the row has fixed their style, and ours would not show.
        button->setStyle(nullptr);
    }

    auto *message = new QLabel(text, this);
    message->setWordWrap(true);
    message->setMinimumWidth(280);
    m_layout->setContentsMargins(24, 20, 24, 16);
    m_layout->setSpacing(16);
    m_layout->addWidget(message);
    m_layout->addWidget(m_buttons);
    // The dialog stays at the size its layout asks for. It therefore grows when setCheckBox() adds
    // a row, and the user can't resize it.
    m_layout->setSizeConstraint(QLayout::SetFixedSize);

    // Null when the default is NoButton or isn't among the buttons; then none is preferred here.
    if (QPushButton *preferred = m_buttons->button(QDialogButtonBox::StandardButton(defaultButton))) {
        preferred->setDefault(true);
        preferred->setFocus();
    }
    // The number of the button itself is the result, not Accepted or Rejected, so callers can tell
    // Yes from Retry.
    connect(m_buttons, &QDialogButtonBox::clicked, this,
            [this](QAbstractButton *button) { done(m_buttons->standardButton(button)); });
}

ZelMessageBox::~ZelMessageBox() = default;

QAbstractButton *ZelMessageBox::button(StandardButton which) const
{
    return m_buttons->button(QDialogButtonBox::StandardButton(which));
}

void ZelMessageBox::setCheckBox(QCheckBox *box)
{
    // Colours of a style sheet would change the tick, but not the ground on which it stands.
    const bool isDark = m_theme == Theme0;
    // Starts from the box's own palette, so that roles not named here keep their colours.
    QPalette palette = box->palette();
    palette.setColor(QPalette::Base, isDark ? "#454852" : "#FFFFFF");
    for (const QPalette::ColorRole role : {QPalette::WindowText, QPalette::Text})
        palette.setColor(role, isDark ? "#FFFFFF" : "#2E3037");
    box->setPalette(palette);
    // Index 1 lies between the message at 0 and the row of buttons. The layout makes the dialog
    // the parent of the box.
    m_layout->insertWidget(1, box);
}

int ZelMessageBox::exec()
{
    // QDialog::exec() returns Rejected if the dialog was deleted while it ran, which becomes
    // Cancel below. No member may be read after this call.
    const int result = QDialog::exec(); // the box may be gone now
    return result == Rejected ? int(Cancel) : result;
}

void ZelMessageBox::done(int result)
{
    // Rejected is 0, the same number as NoButton, so a box closed without a choice must be turned
    // into Cancel before anyone sees the result. The signal comes last, when the dialog is already
    // hidden.
    const int answer = result == Rejected ? int(Cancel) : result;
    QDialog::done(answer);
    emit buttonClicked(StandardButton(answer));
}
