#include "mediawindow.h"

#include <QCloseEvent>
#include <QMediaPlayer>
#include <QUrl>

MediaWindow::MediaWindow(QWidget *owner)
    : QVideoWidget(owner)
    , m_player(new QMediaPlayer(this))
{
    setWindowFlag(Qt::Window);
    m_player->setVideoOutput(this);
}

MediaWindow::~MediaWindow()
{
    // It shows its last picture in this window.
    delete m_player;
}

void MediaWindow::play(const QString &path, const QString &title)
{
    setWindowTitle(title);
    show();
    raise();
    m_player->setMedia(QUrl::fromLocalFile(path));
    m_player->play();
}

void MediaWindow::closeEvent(QCloseEvent *event)
{
    m_player->stop();
    QVideoWidget::closeEvent(event);
}
