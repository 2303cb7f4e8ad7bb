#pragma once

#include <QDialog>
#include <QMessageBox>

#include <memory>

class CustomMessageBoxPod;
class QAbstractButton;
class QCheckBox;
class QDialogButtonBox;
class QVBoxLayout;

/**
 * A message with its buttons in the classroom's dark or light dress. exec() answers the number of the chosen button,
 * Cancel when the box is closed without a choice.
 */
class ZelMessageBox : public QDialog
{
    Q_OBJECT

public:
    enum StandardButton : int {
        NoButton = QMessageBox::NoButton,
        Ok = QMessageBox::Ok,
        Yes = QMessageBox::Yes,
        No = QMessageBox::No,
        Retry = QMessageBox::Retry,
        Cancel = QMessageBox::Cancel
    };
    Q_ENUM(StandardButton)
    Q_DECLARE_FLAGS(StandardButtons, StandardButton)
    enum Theme : int { Theme0 = 0, Theme1 = 1 }; // dark for the classroom, light outside

    ZelMessageBox(QWidget *parent, const QString &title, const QString &text, StandardButtons buttons,
                  StandardButton defaultButton, std::shared_ptr<CustomMessageBoxPod> pod, Theme theme);
    ~ZelMessageBox() override;

    /** Null for a button that the box doesn't have. */
    QAbstractButton *button(StandardButton which) const;
    /** Shown between text and buttons. The box owns it, but callers may delete it sooner. */
    void setCheckBox(QCheckBox *box);
    void setShowPositionType(int type) { m_positionType = type; }

    int exec() override;
    void done(int result) override;

signals:
    /** The answer, when the box is gone from the screen. Cancel also stands for a box closed by its frame or Escape. */
    void buttonClicked(ZelMessageBox::StandardButton button);

private:
    QVBoxLayout *m_layout;
    QDialogButtonBox *m_buttons;
    const Theme m_theme;
    int m_positionType = 0;
};

Q_DECLARE_OPERATORS_FOR_FLAGS(ZelMessageBox::StandardButtons)
