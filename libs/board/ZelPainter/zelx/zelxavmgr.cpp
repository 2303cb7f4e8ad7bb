/*
 * Places sound and film cards in a grid over the visible part of the board, lists them, and links
 * clicks on them with the host. Inserting finds a free place, fills the card there and moves the
 * position on for the next one. A click is queued, checked again when its turn comes, and then
 * toggles the sound or asks the host for the file. Host answers are matched to cards by file id.
 * The lists hold plain pointers, so a card must be taken out before it is destroyed.
 */
#include "zelx/zelxavmgr.h"

#include "ZelPainterBase/painttypes.h"
#include "imagehandler.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxaudio.h"
#include "zelx/zelxvideo.h"

#include <QJsonObject>

#include <algorithm>

namespace {

/** The cards stand in three columns. */
const int columns = 3;
// Also the margin kept at the top and bottom, and the side of the square in which isOccupied()
// looks for a card.
const int rowHeight = 100;

} // namespace

// Both pointers are used later without a test, so neither may be null.
ZelXAVMgr::ZelXAVMgr(ZelGraphicsScene *scene, ZelGraphicsView *view)
    : QObject(scene)
    , m_scene(scene)
    , m_view(view)
{}

// New cards

QPoint ZelXAVMgr::nextInsertPos(QPoint current, const QRectF &visible)
{
    const QPoint below = current + QPoint(0, rowHeight);
    if (below.y() <= visible.bottom() - rowHeight)
        return below;
    const int top = int(visible.top() + rowHeight);
    const int nextColumn = current.x() + int(visible.width() / columns);
    if (nextColumn <= visible.right())
        return QPoint(nextColumn, top);
    return QPoint(int(visible.width() / columns / 2 + visible.left()), top);
}

bool ZelXAVMgr::isOccupied(QPoint place) const
{
    // Positions are card centres, so centre is compared with centre. The square reaches 50 to each
    // side, and a card one row further on doesn't count.
    const QRectF around(place - QPoint(rowHeight / 2, rowHeight / 2), QSize(rowHeight, rowHeight));
    const auto liesThere = [&around](ZelXShape *card) { return around.contains(card->getSceneRect().center()); };
    return std::any_of(m_audios.begin(), m_audios.end(), liesThere) ||
           std::any_of(m_videos.begin(), m_videos.end(), liesThere);
}

/** Where a card lies already another one would hide it. When all places are taken, cards lie on top of each other. */
void ZelXAVMgr::passOccupiedPlaces(const QRectF &visible)
{
    // Bounds the search, which would otherwise never end on a full board. A height of 600 allows 3
    // * 7 = 21 steps, more than the grid has places.
    const int places = columns * (int(visible.height()) / rowHeight + 1);
    for (int i = 0; i < places && isOccupied(m_insertPos); ++i)
        m_insertPos = nextInsertPos(m_insertPos, visible);
}

template <typename Card, typename Fill>
Card *ZelXAVMgr::insertCard(int type, const Fill &fill)
{
    // The cast is unchecked: type must be the one that belongs to Card.
    auto *card = static_cast<Card *>(ZelXShape::createShape(type, m_scene));
    if (!card)
        return nullptr;
    const QRectF visible = m_view->getVisibleSceneRect();
    passOccupiedPlaces(visible);
    // fill reads m_insertPos, so the free place must be found before it runs and the position
    // moved on only afterwards.
    fill(card);
    card->bringToTop();
    card->sendShape(false);
    m_insertPos = nextInsertPos(m_insertPos, visible);
    return card;
}

ZelXAudio *ZelXAVMgr::insertAudio(const QString &fileId, const QString &url, const QString &fileName,
                                  quint32 durationMs)
{
    return insertCard<ZelXAudio>(
        ShapeAudio, [&](ZelXAudio *card) { card->setAudioInfo(m_insertPos, fileId, url, fileName, durationMs); });
}

ZelXVideo *ZelXAVMgr::insertVideo(const QString &fileId, const QString &url, const QString &thumbnail,
                                  const QString &fileName, quint32 durationMs)
{
    return insertCard<ZelXVideo>(ShapeVideo, [&](ZelXVideo *card) {
        card->setVideoInfo(m_insertPos, fileId, url, thumbnail, fileName, durationMs);
    });
}

void ZelXAVMgr::insertAudioAndVideo(const QList<AudioAndVideoCloudInfo> &files)
{
    const QRectF visible = m_view->getVisibleSceneRect();
    // Each list starts again at the top of the first column, in the middle of its width; occupied
    // places are passed one by one on insertion.
    m_insertPos = QPoint(int(visible.width() / columns / 2 + visible.left()), int(rowHeight / 2 + visible.top()));
    QList<ZelXShape *> inserted;
    for (const AudioAndVideoCloudInfo &file : files) {
        // A negative length would turn into a huge unsigned one; it becomes 0, which a sound card
        // treats as unknown.
        const quint32 duration = quint32(std::max(0, file.duration));
        // A full kind ends the whole list, not just its own files. With ten sounds and no film on
        // the board, the list film, sound, film inserts the first film, warns at the sound and
        // never reaches the last film.
        if (file.type == 0 && getAudioCount() >= AudioLimit)
            return warningAudio();
        if (file.type != 0 && getVideoCount() >= VideoLimit)
            return warningVideo();
        ZelXShape *card = nullptr;
        if (file.type == 0)
            card = insertAudio(file.fileId, file.url, file.fileName, duration);
        else
            card = insertVideo(file.fileId, file.url, file.thumbnail, file.fileName, duration);
        if (card)
            inserted.append(card);
    }
    if (ImageHandler *handler = m_scene->getImageHandler())
        handler->selectInserted(inserted);
}

void ZelXAVMgr::addAVShape(ZelXShape *shape)
{
    if (shape->getType() == ShapeAudio) {
        auto *audio = static_cast<ZelXAudio *>(shape);
        // A card listed twice would count twice against the limit, and removeOne() would leave one
        // entry behind.
        if (!m_audios.contains(audio))
            m_audios.append(audio);
    } else if (shape->getType() == ShapeVideo) {
        auto *video = static_cast<ZelXVideo *>(shape);
        if (!m_videos.contains(video))
            m_videos.append(video);
    }
}

void ZelXAVMgr::removeAVShape(ZelXShape *shape)
{
    if (auto *audio = dynamic_cast<ZelXAudio *>(shape)) {
        // Silences the card before it leaves the list. m_playingAudio may go on pointing to it,
        // which is why answerHomeworkFileInfo() looks it up in the list.
        audio->stopPlay();
        m_audios.removeOne(audio);
    } else if (auto *video = dynamic_cast<ZelXVideo *>(shape)) {
        m_videos.removeOne(video);
    }
}

void ZelXAVMgr::clearAllAVItems()
{
    // Comes first, while the card is still there to be paused. Clearing the lists doesn't delete
    // the cards.
    pausePlayingAudio();
    m_audios.clear();
    m_videos.clear();
}

// Playing

void ZelXAVMgr::play(ZelXCard *card)
{
    card->setCursor(Qt::PointingHandCursor);
    if (auto *audio = dynamic_cast<ZelXAudio *>(card))
        playLater(audio, m_audios, &ZelXAVMgr::playAudio);
    else if (auto *video = dynamic_cast<ZelXVideo *>(card))
        playLater(video, m_videos, &ZelXAVMgr::playVideo);
}

template <typename Card>
void ZelXAVMgr::playLater(Card *card, const QList<Card *> &cards, void (ZelXAVMgr::*play)(Card *))
{
    // Between click and call the card may be destroyed, which empties the QPointer, or taken off
    // the board, which the list tells. The list is captured by reference; it belongs to this
    // object, and Qt drops the queued call when this object is destroyed.
    const auto playIfStillThere = [this, clicked = QPointer<Card>(card), &cards, play] {
        if (clicked && cards.contains(clicked))
            (this->*play)(clicked);
    };
    QMetaObject::invokeMethod(this, playIfStillThere, Qt::QueuedConnection);
}

void ZelXAVMgr::playAudio(ZelXAudio *audio)
{
    // In a classroom the click only passes the file id to the host; the card's own player stays
    // out of it.
    if (m_view->isInClassroom()) {
        emit m_view->requestHomeworkFile(audio->getFileId());
        return;
    }
    // Another sound is paused first. A click on the same card leaves the change between playing
    // and pausing to togglePlay().
    if (m_playingAudio != audio) {
        pausePlayingAudio();
        // Set before togglePlay(), during which the host may answer and answerHomeworkFileInfo()
        // look for the current sound.
        m_playingAudio = audio;
    }
    audio->togglePlay();
}

void ZelXAVMgr::playVideo(ZelXVideo *video)
{
    // The host may show the film in a dialog, and return when that is closed.
    pausePlayingAudio();
    emit m_view->requestHomeworkFile(video->getFileId());
}

void ZelXAVMgr::pausePlayingAudio()
{
    if (m_playingAudio)
        m_playingAudio->stopPlay();
}

// What the host answers

void ZelXAVMgr::answerHomeworkFile(const QString &fileId, const QString &url)
{
    // A copy has the id of its original.
    for (ZelXAudio *audio : qAsConst(m_audios)) {
        // Each card with the id stores the address, but setUrlAndPlay() starts only those whose
        // click is still waiting.
        if (audio->getFileId() == fileId)
            audio->setUrlAndPlay(url);
    }
}

void ZelXAVMgr::answerHomeworkFileInfo(const QJsonObject &info, bool play)
{
    const QString fileId = info.value("fileId").toString();
    const QString fileName = info.value("fileName").toString();
    const QString url = info.value("url").toString();
    const quint32 duration = quint32(std::max(0, info.value("duration").toInt()));
    const auto isMeant = [&fileId](const ZelXCard *card) { return card->getFileId() == fileId; };
    // A missing type reads as 0 and counts as a sound. Of films only the first with the id is
    // updated, of sounds every copy.
    if (info.value("type").toInt() != 0) {
        const auto video = std::find_if(m_videos.begin(), m_videos.end(), isMeant);
        if (video != m_videos.end())
            (*video)->setFileInfo(url, fileName, duration);
        return;
    }
    for (ZelXAudio *audio : qAsConst(m_audios)) {
        if (isMeant(audio))
            audio->setFileInfo(url, fileName, duration);
    }
    // Plays only if the answer concerns the sound clicked last and its card is still listed.
    if (!play || !m_playingAudio || !m_audios.contains(m_playingAudio) || !isMeant(m_playingAudio))
        return;
    // Clears the request, so that togglePlay() starts the sound. With a player already under way
    // it would pause it instead.
    m_playingAudio->stopPlay();
    // Without an address it would ask the host again, and the host may answer at once.
    if (!url.isEmpty())
        m_playingAudio->togglePlay();
}

// What the host is told

QJsonObject ZelXAVMgr::describe(const ZelXCard *card, const char *type) const
{
    // Cuts off rather than rounds: a share of 0.256 becomes the text "25%".
    const auto percent = [](double share) { return QStringLiteral("%1%").arg(int(100 * share)); };
    return {{"fileId", card->getFileId()},
            {"type", type},
            {"left", percent(m_scene->normalizeX(card->getX()))},
            {"top", percent(m_scene->normalizeY(card->getY()))},
            {"width", percent(m_scene->normalizeX(card->getWidth()))},
            {"height", percent(m_scene->normalizeY(card->getHeight()))}};
}

QJsonArray ZelXAVMgr::getAudioData() const
{
    QJsonArray cards;
    for (const ZelXAudio *audio : m_audios)
        cards.append(describe(audio, "audio"));
    return cards;
}

QJsonArray ZelXAVMgr::getVedioData() const
{
    QJsonArray cards;
    for (const ZelXVideo *video : m_videos)
        cards.append(describe(video, "video"));
    return cards;
}

void ZelXAVMgr::warningAudio()
{
    m_view->showHomeworkWarning(qtTrId("ID_HomeworkImagePreview_AudioInsertMaximumLimit").arg(AudioLimit));
}

void ZelXAVMgr::warningVideo()
{
    m_view->showHomeworkWarning(qtTrId("ID_zelxavmgr_VideoInsertMaximumLimit").arg(VideoLimit));
}
