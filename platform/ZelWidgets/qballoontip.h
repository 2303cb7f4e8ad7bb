#pragma once

#include <QTimer>
#include <QWidget>

class QLabel;

/** A short message at the top of its parent that goes by itself and never takes the focus. */
class QBalloonTip : public QWidget
{
    Q_OBJECT

public:
    QBalloonTip(QWidget *parent, bool, bool, const QString &text);
    ~QBalloonTip() override;

    void setDisplayDuration(int msec);
    void setBalloonMessage(const QString &text, int = 0);
    void setIsTabletClass(bool on);
    void showBalloon();

private:
    QLabel *m_label;
    QTimer m_hide;
};
