/*
 * Builds a window around one QMediaPlayer with its picture, title and controls. play() sets the
 * title and the layout, then gives the player a local file. From there the player's signals drive
 * showTime() and showState(), so the slider, the text and the button follow the player and not the
 * clicks, while the controls act on the player directly. The end of the media calls close(), and
 * closeEvent() stops the player, so both endings take the same way.
 */
#include "mediawindow.h"

#include <QCloseEvent>
#include <QHBoxLayout>
#include <QLabel>
#include <QMediaPlayer>
#include <QSlider>
#include <QStyle>
#include <QTime>
#include <QToolButton>
#include <QUrl>
#include <QVideoWidget>

namespace {

constexpr QSize FilmSize(480, 270);
constexpr int ControlsWidth = 360;

// Adds the milliseconds to midnight and prints the result as a time of day: 65000 gives 1:05, and
// from 3600000 on the hours appear, as in 1:00:00.
QString timeText(qint64 msec)
{
    const QTime time = QTime(0, 0).addMSecs(int(msec));
    return time.toString(msec < 3600000 ? "m:ss" : "h:mm:ss");
}

} // namespace

MediaWindow::MediaWindow(QWidget *owner)
    : QWidget(owner, Qt::Window)
    , m_picture(new QVideoWidget)
    , m_player(new QMediaPlayer(this))
    , m_name(new QLabel)
    , m_pause(new QToolButton)
    , m_place(new QSlider(Qt::Horizontal))
    , m_time(new QLabel)
    , m_volume(new QSlider(Qt::Horizontal))
{
    m_picture->setMinimumSize(FilmSize);
    m_name->setMargin(6);
    m_pause->setObjectName("pause");
    m_place->setObjectName("place");
    m_place->setToolTip(tr("Position"));
    m_volume->setObjectName("volume");
    m_volume->setToolTip(tr("Volume"));
    m_volume->setFixedWidth(80);
    // The range has to come before the value: a slider's default maximum is 99 and would cut a
    // volume of 100.
    m_volume->setRange(0, 100);
    m_volume->setValue(m_player->volume());

    auto *rows = new QVBoxLayout(this);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addWidget(m_picture, 1);
    rows->addWidget(m_name);
    auto *controls = new QHBoxLayout;
    controls->setContentsMargins(6, 0, 6, 6);
    controls->addWidget(m_pause);
    controls->addWidget(m_place, 1);
    controls->addWidget(m_time);
    controls->addWidget(m_volume);
    rows->addLayout(controls);
    setMinimumWidth(ControlsWidth);

    m_player->setVideoOutput(m_picture);
    connect(m_player, &QMediaPlayer::positionChanged, this, &MediaWindow::showTime);
    connect(m_player, &QMediaPlayer::durationChanged, this, &MediaWindow::showTime);
    connect(m_player, &QMediaPlayer::stateChanged, this, &MediaWindow::showState);
    connect(m_player, &QMediaPlayer::mediaStatusChanged, this, [this](QMediaPlayer::MediaStatus status) {
        if (status == QMediaPlayer::EndOfMedia)
            close();
    });
    connect(m_pause, &QToolButton::clicked, this, [this] {
        if (m_player->state() == QMediaPlayer::PlayingState)
            m_player->pause();
        else
            m_player->play();
    });
    // Only what the user moves: the slider follows the player, too.
    connect(m_place, &QSlider::sliderMoved, m_player, [this](int value) { m_player->setPosition(value); });
    // Keys and clicks beside the handle don't emit sliderMoved. At this signal sliderPosition() is
    // already the new place, while value() is still the old one.
    connect(m_place, &QSlider::actionTriggered, m_player, [this] { m_player->setPosition(m_place->sliderPosition()); });
    connect(m_volume, &QSlider::valueChanged, m_player, &QMediaPlayer::setVolume);
    // stateChanged comes only with a change, so the button gets its first picture here.
    showState();
}

// The player is a child and would otherwise go only in the base class's destructor. Deleting it
// here also takes it off the list of children, so it isn't deleted twice.
MediaWindow::~MediaWindow()
{
    // It shows its last picture in this window.
    delete m_player;
}

void MediaWindow::play(const QString &path, const QString &title, bool isSound)
{
    setWindowTitle(title);
    m_name->setText(title);
    // Has to come before adjustSize(): a hidden widget takes no room in the layout, so for a sound
    // the window shrinks to the title and the controls.
    m_picture->setVisible(!isSound);
    adjustSize();
    show();
    raise();
    m_player->setMedia(QUrl::fromLocalFile(path));
    m_player->play();
}

void MediaWindow::showTime()
{
    // The maximum is set before the value, because a slider cuts its value to the range.
    m_place->setMaximum(int(m_player->duration()));
    // While the user holds the handle, the player must not pull it away. setValue() emits neither
    // sliderMoved nor actionTriggered, so following the player doesn't seek in it.
    if (!m_place->isSliderDown())
        m_place->setValue(int(m_player->position()));
    m_time->setText(timeText(m_player->position()) + " / " + timeText(m_player->duration()));
}

void MediaWindow::showState()
{
    const bool isPlaying = m_player->state() == QMediaPlayer::PlayingState;
    // Paused and stopped look the same, as the click calls play() in both states.
    m_pause->setIcon(style()->standardIcon(isPlaying ? QStyle::SP_MediaPause : QStyle::SP_MediaPlay));
    m_pause->setToolTip(isPlaying ? tr("Pause") : tr("Play"));
}

void MediaWindow::closeEvent(QCloseEvent *event)
{
    // By default closing only hides a widget, so without this the sound would go on.
    m_player->stop();
    QWidget::closeEvent(event);
}
