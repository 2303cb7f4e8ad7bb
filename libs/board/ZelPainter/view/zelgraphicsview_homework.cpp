// Homework marks and pictures, audio and video cards.

#include "zelgraphicsview.h"

#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/zelutils.h"
#include "imagehandler.h"
#include "multioperate/zelscenecontrol.h"
#include "popups/thememessagebox.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxavmgr.h"
#include "zelx/zelxcard.h"
#include "zelx/zelxpixmap.h"

#include <algorithm>

namespace {

// Marks come in two forms, as a sticker shape or as a pixmap that says so itself. The shape must
// not be null.
bool isMark(const ZelXShape *shape)
{
    const auto *picture = dynamic_cast<const ZelXPixmap *>(shape);
    return shape->getType() == ShapeGradeSticker || (picture && picture->isMark());
}

// The values are matched by position, so their order must follow the fields of
// AudioAndVideoCloudInfo. A missing key gives an empty string or 0, and so does a value of the
// wrong kind; toInt() also gives 0 for a fraction such as 12.5.
AudioAndVideoCloudInfo cloudInfo(const QJsonObject &card)
{
    return {card.value("fileId").toString(), card.value("fileName").toString(), card.value("url").toString(),
            card.value("thumb").toString(),  card.value("duration").toInt(),    card.value("type").toInt()};
}

} // namespace

// Cards. All that they do is up to their manager.

void ZelGraphicsView::addAVShape(ZelXShape *shape)
{
    // The manager may be absent. The calls in this section then do nothing, and the getters return
    // 0 or an empty array.
    if (m_avMngr)
        m_avMngr->addAVShape(shape);
}

void ZelGraphicsView::removeAVShape(ZelXShape *shape)
{
    if (m_avMngr)
        m_avMngr->removeAVShape(shape);
}

void ZelGraphicsView::clearAllAVItems()
{
    if (m_avMngr)
        m_avMngr->clearAllAVItems();
}

void ZelGraphicsView::playAV(const QPointF &scenePoint)
{
    const ZelGraphicsScene *scene = getScene();
    if (!m_avMngr || !scene)
        return;
    // Shapes at the point that are no cards are passed over, so a stroke listed before a card does
    // not keep it from playing. Only the first card found is started.
    for (ZelXShape *shape : itemsAtScenePoint(scene, scenePoint)) {
        if (auto *card = dynamic_cast<ZelXCard *>(shape)) {
            m_avMngr->play(card);
            return;
        }
    }
}

void ZelGraphicsView::pausePlayingAudio()
{
    if (m_avMngr)
        m_avMngr->pausePlayingAudio();
}

int ZelGraphicsView::getAudioCount() const
{
    // With 0 for a missing manager, checkExceedTaskCount() weighs the new cards alone against the
    // limit.
    return m_avMngr ? m_avMngr->getAudioCount() : 0;
}

int ZelGraphicsView::getVideoCount() const
{
    return m_avMngr ? m_avMngr->getVideoCount() : 0;
}

QJsonArray ZelGraphicsView::getAudioData()
{
    return m_avMngr ? m_avMngr->getAudioData() : QJsonArray();
}

QJsonArray ZelGraphicsView::getVedioData()
{
    return m_avMngr ? m_avMngr->getVedioData() : QJsonArray();
}

void ZelGraphicsView::insertAudio(const QString &fileId, const QString &url, const QString &fileName,
                                  quint32 durationMs)
{
    if (m_avMngr)
        m_avMngr->insertAudio(fileId, url, fileName, durationMs);
}

void ZelGraphicsView::insertAudioAndVideo(QList<AudioAndVideoCloudInfo> cards)
{
    if (m_avMngr)
        m_avMngr->insertAudioAndVideo(cards);
}

void ZelGraphicsView::aVRequested(QJsonObject jsonDataObj)
{
    // Wraps the one card in a list, so that single and multiple requests take the same way to the
    // manager.
    insertAudioAndVideo({cloudInfo(jsonDataObj)});
}

void ZelGraphicsView::aVRequested(QJsonArray jsonArray)
{
    QList<AudioAndVideoCloudInfo> cards;
    // An entry that is no object becomes an empty one and still yields a card, with empty strings
    // and zeros.
    for (const QJsonValue &card : qAsConst(jsonArray))
        cards.append(cloudInfo(card.toObject()));
    // An empty request ends here and does not reach the manager.
    if (!cards.isEmpty())
        insertAudioAndVideo(cards);
}

void ZelGraphicsView::answerHomeworkFile(const QString &fileId, const QString &url)
{
    if (m_avMngr)
        m_avMngr->answerHomeworkFile(fileId, url);
}

void ZelGraphicsView::answerHomeworkFileInfo(QJsonObject info, bool play)
{
    if (m_avMngr)
        m_avMngr->answerHomeworkFileInfo(info, play);
}

void ZelGraphicsView::warningAudio()
{
    if (m_avMngr)
        m_avMngr->warningAudio();
}

void ZelGraphicsView::warningVedio()
{
    if (m_avMngr)
        m_avMngr->warningVideo();
}

// Limits and marks

bool ZelGraphicsView::checkExceedTaskCount(const QList<ZelXShape *> &shapes)
{
    // True means that the shapes do not fit and that a warning is on its way, so the caller need
    // not show one. The first limit exceeded ends the check: audio, video, pictures, then marks.
    // Without a scene nothing is held back.
    const ZelGraphicsScene *scene = getScene();
    if (!scene)
        return false;
    int audios = 0;
    int videos = 0;
    int pictures = 0;
    // Counted by kind, as each has its own room. A sticker counts as GradeGood; a pixmap that is
    // not a plain picture has its kind cast to HomeworkGrade, so the numbers of the two enums must
    // agree.
    QMap<HomeworkGrade, int> marks;
    for (ZelXShape *shape : shapes) {
        // Shapes that are locked or cannot be copied take up none of the limits.
        if (shape->isLockAll() || !shape->canCopy())
            continue;
        if (shape->getType() == ShapeAudio)
            ++audios;
        else if (shape->getType() == ShapeVideo)
            ++videos;
        else if (shape->getType() == ShapeGradeSticker)
            ++marks[GradeGood];
        else if (const auto *picture = dynamic_cast<const ZelXPixmap *>(shape))
            ++(picture->getPixmapKind() == ZelXPixmap::KindPicture ? pictures
                                                                   : marks[HomeworkGrade(picture->getPixmapKind())]);
    }
    // Reaching the limit is allowed: with a limit of 9 and 7 cards present, 2 more fit and 3 do
    // not. The test for new cards lets shapes without audio through even if the board is already
    // over the limit. Videos and pictures follow the same pattern.
    if (audios > 0 && audios + getAudioCount() > ZelXAVMgr::AudioLimit) {
        warningAudio();
        return true;
    }
    if (videos > 0 && videos + getVideoCount() > ZelXAVMgr::VideoLimit) {
        warningVedio();
        return true;
    }
    // The limit on pictures applies to homework boards alone; on others they are counted but not
    // held back.
    if (scene->isHomework() && pictures > 0 && pictures + getCountPixmapTask() > ImageHandler::MostHomeworkPictures) {
        warningPixmapTask();
        return true;
    }
    // Visits just the kinds that occur among the shapes, so a full kind does not block the others.
    for (auto mark = marks.cbegin(); mark != marks.cend(); ++mark) {
        if (!scene->hasRoomForMarks(mark.key(), mark.value())) {
            warningTaskGrade();
            return true;
        }
    }
    return false;
}

void ZelGraphicsView::setCanDeleteHomeworkGradeIcon(bool on)
{
    m_canDeleteHomeworkGradeIcon = on;
    // Allowing deletion needs no more than the flag. Forbidding it must also deal with marks that
    // are selected at this moment.
    if (on || !m_sceneCtl)
        return;
    const QList<ZelXShape *> selected = m_sceneCtl->getSelectedData();
    // One mark is enough to drop the whole selection, including shapes that are no marks.
    if (std::any_of(selected.begin(), selected.end(), isMark))
        m_sceneCtl->setSelectedData({}, true);
}

void ZelGraphicsView::getHomeworkGrade(int &good, int &bad, int &right, int &wrong)
{
    // Set first, so that the caller reads zeros and not leftovers when there is no scene.
    good = bad = right = wrong = 0;
    if (const ZelGraphicsScene *scene = getScene())
        scene->getHomeworkGrade(good, bad, right, wrong);
}

HomeworkGrade ZelGraphicsView::getCurrentTastType()
{
    // The result is GradeNone both without a tool and with a tool that is no homework stamp, for
    // which toBoardToolTask() gives null.
    const BoardToolBase *tool = getBoardToolNew();
    const BoardToolHomework *stamp = tool ? tool->toBoardToolTask() : nullptr;
    return stamp ? stamp->getTaskType() : GradeNone;
}

int ZelGraphicsView::getCountPixmapTask()
{
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->getCountPixmapTask() : 0;
}

/** Once the pointer's event has ended: while the message is open, the host may close the board. */
void ZelGraphicsView::showHomeworkWarning(const QString &text)
{
    // The scene is asked for when the message is shown and not when it is queued, as it may have
    // changed or gone in between.
    const auto showMessage = [this, text] {
        const ZelGraphicsScene *scene = getScene();
        // Picks one of two instantiations of the box. Both must keep the same signature, or the
        // conditional has no common type.
        const auto show = isInClassroom() ? &ThemeMessageBox<0>::information : &ThemeMessageBox<1>::information;
        show(scene ? scene->getParentWidget() : nullptr, ZelUtils::getMessageBoxTitle(QMessageBox::Information), text,
             ZelMessageBox::Ok, ZelMessageBox::NoButton);
    };
    // Returns at once, so checkExceedTaskCount() has its answer before the message is seen. If the
    // view is destroyed first, Qt discards the queued call.
    QMetaObject::invokeMethod(this, showMessage, Qt::QueuedConnection);
}

void ZelGraphicsView::warningPixmapTask()
{
    // The number in the text is the constant that checkExceedTaskCount() tests, so message and
    // limit change together.
    showHomeworkWarning(
        qtTrId("ID_HomeworkImagePreview_NumberCanNotExceedMaximum").arg(ImageHandler::MostHomeworkPictures));
}

void ZelGraphicsView::warningTaskGrade()
{
    showHomeworkWarning(qtTrId("ID_HomeworkImagePreview_InsertMaximumLimit"));
}
