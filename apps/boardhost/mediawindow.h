#pragma once

#include <QWidget>

class QLabel;
class QMediaPlayer;
class QSlider;
class QToolButton;
class QVideoWidget;

/** Plays a film or a sound beside the board. It closes at the end, and closing it ends what it plays. */
class MediaWindow : public QWidget
{
    Q_OBJECT

public:
    explicit MediaWindow(QWidget *owner);
    ~MediaWindow() override;

    void play(const QString &path, const QString &title, bool isSound);

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    void showTime();
    void showState();

    QVideoWidget *m_picture;
    QMediaPlayer *m_player;
    QLabel *m_name;
    QToolButton *m_pause;
    QSlider *m_place;
    QLabel *m_time;
    QSlider *m_volume;
};
