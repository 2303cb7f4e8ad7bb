#pragma once

#include <QVideoWidget>

class QMediaPlayer;

/** Plays a film or a sound beside the board. Closing it ends it. */
class MediaWindow : public QVideoWidget
{
    Q_OBJECT

public:
    explicit MediaWindow(QWidget *owner);
    ~MediaWindow() override;

    void play(const QString &path, const QString &title);

    QSize sizeHint() const override { return {480, 270}; }

protected:
    void closeEvent(QCloseEvent *event) override;

private:
    QMediaPlayer *m_player;
};
