/*
 * Draws the veil and drives its percentage with one timer in two stages. Stepping climbs to 90 and
 * stops the timer; Creeping goes on to 99 once an answer is there. The answer may come before or
 * after 90 is reached, so onResultArrived and timerEvent each check for the other: the first
 * through m_stage, the second through the flag in the shared ImageMattingPrivate.
 */
#include "imagematting/imagemattingprogresswidget.h"

#include "imagematting/imagemattingprivate.h"

#include <QLabel>
#include <QProgressBar>
#include <QVBoxLayout>

namespace {

const int stepMsec = 1000;
const int stepPercent = 30;
const int lastStep = 90;
const int creepMsec = 50;
const int lastPercent = 99;
const int barHeight = 6;
const int gap = 5;

} // namespace

ImageMattingProgressWidget::ImageMattingProgressWidget(QWidget *parent, ImageMattingPrivate *d)
    : QWidget(parent, Qt::FramelessWindowHint)
    , d(d)
    , m_label(new QLabel(qtTrId("ID_imagemattingprogress_MattingImage")))
    , m_percentage(new QLabel(qtTrId("ID_imagemattingprogresswidget_Percentage")))
    , m_progressBar(new QProgressBar)
{
    setAttribute(Qt::WA_TranslucentBackground);
    auto *background = new QWidget(this);
    background->setObjectName(QStringLiteral("backgroundWidget"));
    background->setStyleSheet(QStringLiteral("#backgroundWidget{background: rgba(0, 0, 0, 0.6);}"));
    for (QLabel *text : {m_label, m_percentage})
        text->setStyleSheet(QStringLiteral("color: #E2E2E2; font: 12px;"));
    m_progressBar->setStyleSheet(
        QStringLiteral("QProgressBar{border-radius:3px;text-align:center;background:rgba(255, 255, 255, 0.24)}"
                       "QProgressBar::chunk{border-radius:3px;background: #009265}"));
    m_progressBar->setFixedHeight(barHeight);
    m_progressBar->setTextVisible(false);

    auto *whole = new QVBoxLayout(this);
    whole->setContentsMargins(0, 0, 0, 0);
    whole->addWidget(background);
    auto *texts = new QHBoxLayout;
    texts->setSpacing(gap);
    texts->addStretch();
    texts->addWidget(m_label);
    texts->addWidget(m_percentage);
    texts->addStretch();
    auto *lines = new QVBoxLayout(background);
    lines->setContentsMargins(0, 0, 0, 0);
    lines->setSpacing(gap);
    lines->addStretch();
    lines->addLayout(texts);
    lines->addWidget(m_progressBar, 0, Qt::AlignHCenter);
    lines->addStretch();
}

void ImageMattingProgressWidget::showProgress(int percent)
{
    // The bar's value is also the counter that timerEvent reads back, so it is kept up even while
    // the bar is hidden.
    m_progressBar->setValue(percent);
    m_percentage->setText(QStringLiteral("%1%").arg(percent));
}

void ImageMattingProgressWidget::startProgress(int stage)
{
    m_stage = stage;
    if (stage == Stepping) {
        // The flag lives longer than this widget and may still be set from an earlier removal.
        d->setResultArrived(false);
        showProgress(0);
        m_timer.start(stepMsec, Qt::VeryCoarseTimer, this);
    } else {
        // A very coarse one counts in whole seconds.
        m_timer.start(creepMsec, Qt::CoarseTimer, this);
    }
}

void ImageMattingProgressWidget::timerEvent(QTimerEvent *)
{
    if (m_stage == Creeping) {
        showProgress(m_progressBar->value() + 1);
        // From 90 it takes nine ticks, about 450 ms, to reach 99. It stays there, and 100 is not
        // shown.
        if (m_progressBar->value() >= lastPercent)
            m_timer.stop();
        return;
    }
    showProgress(m_progressBar->value() + stepPercent);
    if (m_progressBar->value() < lastStep)
        return;
    m_timer.stop();
    // Creeping with a stopped timer means waiting at 90. An answer that comes now starts the timer
    // at once.
    m_stage = Creeping;
    if (d->isResultArrived())
        startProgress(Creeping);
}

void ImageMattingProgressWidget::onResultArrived()
{
    if (m_stage == Creeping)
        startProgress(Creeping);
    else
        d->setResultArrived(true);
}

void ImageMattingProgressWidget::setDisplayMode(int mode)
{
    m_label->setVisible(mode == Full);
    m_progressBar->setVisible(mode == Full);
}

void ImageMattingProgressWidget::setProgressBarWidth(int width)
{
    m_progressBar->setFixedWidth(width);
}

int ImageMattingProgressWidget::minimumTextWidth() const
{
    // Applies the style sheet first, so that the 12px font is the one measured.
    m_percentage->ensurePolished();
    return m_percentage->fontMetrics().horizontalAdvance(QStringLiteral("999%"));
}
