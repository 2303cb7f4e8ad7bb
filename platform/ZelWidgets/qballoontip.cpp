#include "ZelWidgets/qballoontip.h"

#include <QLabel>

QBalloonTip::QBalloonTip(QWidget *parent, bool, bool, const QString &text)
    : QWidget(parent)
    , m_label(new QLabel(text, this))
{
    hide();
}

QBalloonTip::~QBalloonTip() = default;

void QBalloonTip::setDisplayDuration(int msec)
{
    m_hide.setInterval(msec);
}

void QBalloonTip::setBalloonMessage(const QString &text, int)
{
    m_label->setText(text);
}

QString QBalloonTip::balloonMessage() const
{
    return m_label->text();
}

void QBalloonTip::setIsTabletClass(bool) {}

void QBalloonTip::showBalloon() {}
