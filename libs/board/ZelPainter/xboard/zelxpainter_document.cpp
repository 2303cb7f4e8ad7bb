// Documents of the class, and where the board saves itself.

#include "LinkEngine/model.h"
#include "ZelUtils/bizutils.h"
#include "ZelUtils/zelsettings.h"
#include "zel_guard/privatefiles.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxshape.h"
#include "zelxpainter.h"

#include <QDateTime>
#include <QDebug>
#include <QDir>
#include <QFileInfo>
#include <QHash>
#include <QTimerEvent>

#include <chrono>

using namespace std::chrono_literals;

namespace {

constexpr auto EndCheckInterval = 60s;

/** What a lesson's file holds, known by its board and one of its items. */
struct SavedDrawing
{
    QString board;
    ZelXUuid item;
};
/** By file. The class may bring a drawing back on a new board. */
QHash<QString, SavedDrawing> savedDrawings;

/** Each save gets a file of its own. */
QByteArray withTimeStamp(const QByteArray &fileName)
{
    const QString stamp = QDateTime::currentDateTime().toString(QStringLiteral("_yyyyMMddHHmmss"));
    const int dot = fileName.indexOf('.');
    QByteArray stamped = fileName;
    return stamped.insert(dot < 0 ? fileName.size() : dot, stamp.toUtf8());
}

} // namespace

void ZelXPainter::setFileInfo(const ZelPainterBase::MoleFileInfo &info, bool send)
{
    if (!send) {
        ZelGraphicsViewBase::setFileInfo(info, false);
        return;
    }
    ZelPainterBase::MoleFileInfo stamped = info;
    const QPointer<Model> model = Model::getInstance();
    if (const CommandClassroomState *state = model ? model->getCommandClassroomState() : nullptr) {
        stamped.hasSpace = !BizUtils::isStorageInfoLimited(state->getSchoolInfoBrief());
        stamped.createFile = stamped.createFile && state->isEnableSavePdf();
    }
    stamped.name = withTimeStamp(stamped.name);
    qCInfo(logDocuments) << "save file conditon :"
                         << "create file :" << stamped.createFile << "space :" << stamped.hasSpace;
    ZelGraphicsViewBase::setFileInfo(stamped, true);
}

/** Others hear which lesson it is, not which file, and only from boards whose host wants it. */
void ZelXPainter::announceFile(const ZelPainterBase::MoleFileInfo &info)
{
    if (!hasFileInfo()) {
        setFileInfo(info, false);
        return;
    }
    const QPointer<Model> model = Model::getInstance();
    ZelPainterBase::MoleFileInfo lesson = info;
    lesson.name = model ? model->getName().toUtf8() : QByteArray();
    lesson.createFile = info.createFile && info.ownerUid == getUid();
    setFileInfo(lesson, true);
}

void ZelXPainter::getBlackBoardWbfData(QByteArray &out, unsigned int mode)
{
    const bool takesMode =
        ZelSettings::instance()->getBackgroundConfig(QStringLiteral("EnableSmallTabBlackboardCOS"), false).toBool();
    write(out, takesMode ? mode : 0);
}

QString ZelXPainter::getRecentPath()
{
    return ZelSettings::instance()->getUploadFilesPath();
}

void ZelXPainter::openFile(QString path, bool askReplace)
{
    resetShowDilogGlag();
    ZelGraphicsViewBase::openFile(path, askReplace);
}

/** Then the board is there to be written on. */
void ZelXPainter::clearForAll()
{
    const QPointer<ZelXPainter> self(this);
    if (isForHomework())
        ZelGraphicsViewBase::clearForAll(); // the teacher's marks stay
    else
        deleteAllPermanently(true);
    if (self)
        setCurrentDrawMode();
}

bool ZelXPainter::isShowClearAllMsgbox() const
{
    const ZelXDataMgr *documents = documentManager();
    return documents && documents->isAskingToClear();
}

// Where the board saves itself

/** A board that is not shared, or not yet, has a file from now on, a shared one when its lesson ends. */
void ZelXPainter::setAutosaveFile()
{
    leaveOldLessonFile();
    const QPointer<Model> model = Model::getInstance();
    if (!m_offline) {
        if (model && model->isTeacherLike(0) && m_endCheckTimerId == 0)
            m_endCheckTimerId = startTimer(EndCheckInterval, Qt::CoarseTimer);
        return;
    }
    if (!model)
        setAutoSavePath(PrivateFiles::dataFolder(), QStringLiteral("patherror.wbf"), true);
    else
        saveToLessonFile();
}

ZelXPainter::Lesson ZelXPainter::presentLesson() const
{
    const QPointer<Model> model = Model::getInstance();
    return {model ? model->getClassroomId() : 0, getUid()};
}

/** In the user's own lesson the board is kept for the next start, elsewhere it is a file of the class. */
void ZelXPainter::saveToLessonFile()
{
    const QPointer<Model> model = Model::getInstance();
    const bool isOwnLesson = ZelXDataMgr::lessonType() == ZelXDataMgr::OwnLesson;
    const QFileInfo file(
        isOwnLesson
            ? documentManager()->autosaveFileName(false, ZelXDataMgr::boardEditorName(), getUid())
            : ZelXDataMgr::lessonFileName(model->getCommandClassroomState()->getName(false), model->getClassroomId()));
    const QString formerFile = autosavePath();
    setAutoSavePath(QDir::cleanPath(file.path()), file.fileName(), isOwnLesson);
    m_savedLesson = presentLesson();
    if (isEmpty() && autosavePath() != formerFile)
        notePutAway(); // before a restart, or when the board left this lesson
}

/** What is drawn next is no longer what the file holds. The board kept for the next start is to be empty there, too. */
void ZelXPainter::notePutAway()
{
    if (m_savedLesson && ZelXDataMgr::lessonType() != ZelXDataMgr::OwnLesson && QFileInfo::exists(autosavePath()))
        m_putAwayFile = autosavePath();
}

/** A host may have cleared the board already for what comes next. */
void ZelXPainter::saveEndOfLesson()
{
    if (m_savedLesson && !isEmpty())
        saveDrawing(false);
}

/** What was put away is kept beside what is drawn later. Other boards, as slides, take turns in one file. */
void ZelXPainter::saveDrawing(bool async)
{
    if (!isAutosaveDue())
        return;
    const QString file = autosavePath();
    const ZelXUuid item = isEmpty() ? ZelXUuid() : getScene()->getAllShapes().first()->getItemId();
    if (file == m_putAwayFile) {
        // A document that is only looked at has a file.
        const bool isUnchanged = documentManager()->hasJustRead() || !getScene()->isDataModified();
        if (isEmpty() || (isUnchanged && getScene()->isOriginal(item)))
            return;
        const SavedDrawing saved = savedDrawings.value(file, {getMoleName(), {}}); // after a restart nobody knows it
        // Nothing new has begun when the class only brings it back.
        if (saved.board == getMoleName() && !getScene()->findShape(saved.item)) {
            QString kept;
            for (int number = 2; kept.isEmpty() || QFileInfo::exists(kept); ++number)
                kept = QStringLiteral("%1 (%2).wbf").arg(file.chopped(4)).arg(number);
            if (QFileInfo::exists(file) && !QFile::rename(file, kept))
                return; // once more in a minute
        }
        m_putAwayFile.clear();
    }
    savedDrawings.insert(file, {isEmpty() ? QString() : getMoleName(), item}); // nobody misses an empty board
    ZelGraphicsViewBase::autosaveWbf(async);
}

/** One board may serve a lesson after the other, and each has a file of its own. */
void ZelXPainter::leaveOldLessonFile()
{
    if (!m_savedLesson || !Model::getInstance() || m_savedLesson == presentLesson())
        return;
    saveEndOfLesson();
    m_savedLesson.reset();
    setAutoSavePath(QString(), QString(), false);
    setAutosaveFile();
    notePutAway(); // the board may still show the last lesson's drawing
}

/** Hosts do so before the next lesson, or after it has begun. */
void ZelXPainter::clearLocalContent()
{
    leaveOldLessonFile();
    if (m_savedLesson && !isEmpty())
        autosaveWbf(false);
    ZelGraphicsViewBase::clearLocalContent();
    notePutAway();
}

void ZelXPainter::clearAll(bool send)
{
    leaveOldLessonFile();
    ZelGraphicsViewBase::clearAll(send);
}

void ZelXPainter::autosaveWbf(bool async)
{
    leaveOldLessonFile();
    saveDrawing(async);
}

void ZelXPainter::timerEvent(QTimerEvent *event)
{
    ZelGraphicsViewBase::timerEvent(event);
    if (event->timerId() != m_endCheckTimerId)
        return;
    leaveOldLessonFile();
    if (m_savedLesson || !Model::getInstance() || ZelXDataMgr::lessonType() == ZelXDataMgr::OwnLesson ||
        !ZelXDataMgr::isLessonEnding(getCurTime()))
        return;
    saveToLessonFile();
    autosaveWbf(true); // the next time is a minute away
}
