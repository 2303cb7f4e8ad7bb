#pragma once

#include "makeboard.h"

#include <QObject>

class ButtonBar;

/** Puts photos from the user's phone onto the board of one window, which owns this object. */
class PhonePhoto : public QObject
{
    Q_OBJECT

public:
    /** Adds the button. The classroom's cloud must be there. */
    PhonePhoto(ButtonBar *bar, ZelPainterBase::ZelPainter *board, const BoardPlace &place, QWidget *window);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool isWantedHere() const;
    void ask();

    QWidget *const m_window;
    const QString m_boardName;
    /** 0 for whoever is signed in. */
    const quint64 m_userId;
};
