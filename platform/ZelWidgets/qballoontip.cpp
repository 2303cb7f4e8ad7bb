/*
 * Shows a label near the top of the parent widget and hides it again when a single-shot timer runs
 * out. Text, duration and size class can be set beforehand; showBalloon() then measures, places
 * and shows the balloon and starts the timer.
 */
#include "ZelWidgets/qballoontip.h"

#include <QHBoxLayout>
#include <QLabel>

#include <algorithm>

QBalloonTip::QBalloonTip(QWidget *parent, bool, bool, const QString &text)
    : QWidget(parent)
    , m_label(new QLabel(text, this))
{
    // Without this a subclass of QWidget wouldn't paint the background from its style sheet.
    setAttribute(Qt::WA_StyledBackground);
    setFocusPolicy(Qt::NoFocus);
    setIsTabletClass(false);
    m_label->setAlignment(Qt::AlignCenter);
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(16, 8, 16, 8);
    layout->addWidget(m_label);
    m_hide.setSingleShot(true);
    m_hide.setInterval(3000);
    connect(&m_hide, &QTimer::timeout, this, &QWidget::hide);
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

void QBalloonTip::setIsTabletClass(bool on)
{
    // Tablets are read from closer by, but are small: the text grows there.
    setStyleSheet(QStringLiteral("QBalloonTip { background: rgba(31, 33, 38, 220); border-radius: 6px; }"
                                 "QLabel { color: white; font-size: %1px; }")
                      .arg(on ? 20 : 14));
}

void QBalloonTip::showBalloon()
{
    const QWidget *board = parentWidget();
    if (!board || m_label->text().isEmpty())
        return;
    // Wrapping is turned off first, so that the text is measured on one line even if an earlier
    // one was wrapped. In a parent 1000 wide, a balloon wider than 900 is set to 900 and takes the
    // height that the wrapped text needs.
    m_label->setWordWrap(false);
    adjustSize();
    const int widest = board->width() * 9 / 10;
    if (width() > widest) {
        m_label->setWordWrap(true);
        resize(widest, layout()->heightForWidth(widest));
    }
    move(std::max(0, (board->width() - width()) / 2), 12);
    show();
    raise();
    // Starting a running timer begins its time anew, so a second call prolongs the display.
    m_hide.start();
}
