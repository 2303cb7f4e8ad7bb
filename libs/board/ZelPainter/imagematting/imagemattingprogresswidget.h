#pragma once

#include <QBasicTimer>
#include <QWidget>

class ImageMattingPrivate;
class QLabel;
class QProgressBar;

/**
 * The dark veil over a picture whose background is being removed, with a percentage. That is made up, because the
 * server says nothing until it is done: it reaches 90 % after three seconds, waits there for the result, and creeps on.
 * The manager makes one for each removal.
 */
class ImageMattingProgressWidget : public QWidget
{
    Q_OBJECT

public:
    /** What a picture has room for. */
    enum DisplayMode : int { PercentageOnly = 3, Full = 18 };
    enum Stage : int { Stepping = 0, Creeping = 1 };

    ImageMattingProgressWidget(QWidget *parent, ImageMattingPrivate *d);

    void startProgress(int stage);
    void onResultArrived();
    void setDisplayMode(int mode);
    void setProgressBarWidth(int width);
    /** The room that any percentage needs. */
    int minimumTextWidth() const;

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    void showProgress(int percent);

    ImageMattingPrivate *d;
    QLabel *m_label;
    QLabel *m_percentage;
    QProgressBar *m_progressBar;
    QBasicTimer m_timer;
    int m_stage = Stepping;
};
