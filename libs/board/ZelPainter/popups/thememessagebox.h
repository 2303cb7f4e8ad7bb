#pragma once

#include "ZelWidgets/zelmessagebox.h"
#include "zelpainterlog.h"

#include <QDebug>
#include <QPointer>

/**
 * The classroom's message box with its look chosen by the type: 0 for the classroom, 1 outside. information and
 * question run it modally and answer with the button; a box that is closed without a choice, or whose parent goes
 * away meanwhile, answers Cancel. Callers hold themselves in a QPointer over the call, because the event loop runs.
 */
template <int theme>
class ThemeMessageBox : public ZelMessageBox
{
public:
    ThemeMessageBox(QWidget *parent, const QString &title, const QString &text, StandardButtons buttons,
                    StandardButton defaultButton, std::shared_ptr<CustomMessageBoxPod> pod)
        : ZelMessageBox(parent, title, text, buttons, defaultButton, pod, Theme(theme))
    {
        qCInfo(logBoard) << "message box" << title << text;
    }

    /** A box that deletes itself when it is closed, not yet shown. */
    static ThemeMessageBox *createBox(QWidget *parent, const QString &title, const QString &text,
                                      StandardButtons buttons, StandardButton defaultButton,
                                      std::shared_ptr<CustomMessageBoxPod> pod)
    {
        auto *box = new ThemeMessageBox(parent, title, text, buttons, defaultButton, pod);
        box->setAttribute(Qt::WA_DeleteOnClose);
        return box;
    }

    static StandardButton information(QWidget *parent, const QString &title, const QString &text,
                                      StandardButtons buttons, StandardButton defaultButton)
    {
        return run("information", parent, title, text, buttons, defaultButton);
    }

    static StandardButton question(QWidget *parent, const QString &title, const QString &text, StandardButtons buttons,
                                   StandardButton defaultButton)
    {
        return run("question", parent, title, text, buttons, defaultButton);
    }

private:
    static StandardButton run(const char *kind, QWidget *parent, const QString &title, const QString &text,
                              StandardButtons buttons, StandardButton defaultButton)
    {
        ThemeMessageBox *box = createBox(parent, title, text, buttons, defaultButton, nullptr);
        qCInfo(logBoard) << kind << "opens" << title << text;
        const int answer = box->exec();
        qCInfo(logBoard) << kind << "closed" << title << text;
        return answer == 0 ? Cancel : StandardButton(answer);
    }
};
