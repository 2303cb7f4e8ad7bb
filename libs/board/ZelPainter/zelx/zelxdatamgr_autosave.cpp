/*
 * Keeps copies of the board on disk during a lesson and brings one back at the next start.
 * autosaveWbf decides whether and where to save; saveAsync writes the items into bytes on the GUI
 * thread, and runSaveJob packs and stores them on the saving thread. Both threads write files
 * under m_writeLock, and success or a disk failure returns to the GUI thread as a queued call. The
 * scene's change count tells which state of the board a file holds. restore reads a file back and
 * keeps what could not be read whole.
 */
#include "zelx/zelxdatamgr.h"

#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zelutils.h"
#include "boardname.h"
#include "interface/zelmix.h"
#include "zel_guard/privatefiles.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"

#include <QDateTime>
#include <QDebug>
#include <QDir>
#include <QFileInfo>
#include <QMutexLocker>
#include <QStorageInfo>

#include <chrono>
#include <cstdio>

namespace {

const qint64 daysToKeep = 7;
const qint64 leastFreeBytes = 100 * 1024 * 1024;

/** The folder for the boards of classes, below the one that the host chose. */
QString classFolder(const QString &saveFolder)
{
    return saveFolder + QStringLiteral("/HalvionWbf");
}

QString numbered(const QString &name, quint64 number)
{
    return ZelUtils::toPathEscaped(name) + QLatin1Char('_') + QString::number(number);
}

} // namespace

int ZelXDataMgr::lessonType()
{
    const QPointer<Model> model = Model::getInstance();
    const CommandClassroomState *state = model ? model->getCommandClassroomState() : nullptr;
    return state ? state->getType() : 0;
}

bool ZelXDataMgr::isLessonEnding(qint64 now)
{
    const quint32 lastSeconds = 120;
    const QPointer<Model> model = Model::getInstance();
    // Unsigned: a lesson without an end never comes near it.
    const quint32 start = (model ? model->getEndTime() : 0) - lastSeconds;
    // With an end at 10000 this holds from 9880 on, and still after the end. An end of 0 wraps to
    // 4294967176.
    return now >= qint64(start);
}

QString ZelXDataMgr::boardEditorName()
{
    return QStringLiteral("BoardEditor");
}

void ZelXDataMgr::autosaveWbf(bool async)
{
    if (m_reading || !m_scene)
        return;
    // A disk that is slower than the timer gets no queue of boards. The changes are still there next time.
    if (async && m_latestAutosave.valid() &&
        m_latestAutosave.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return;
    // All boards of a user save to the same files. A document on a small board must not take the blackboard's place.
    if (m_hasJustRead && !m_scene->isBlackBoardInClassroom())
        return;
    const QList<ZelXShape *> shapes = m_scene->getAllShapes();
    const auto saveToFile = [&](const QString &boardName, quint64 number) {
        saveAsync(shapes, autosaveFileName(true, boardName, number), autosaveFileName(false, boardName, number), 0,
                  async, true);
    };

    const QPointer<Model> model = Model::getInstance();
    // Without a model there is no lesson to ask about, so the board goes to the file for an empty
    // name, even if it is unchanged since the last time.
    if (!model) {
        saveToFile(QString(), 0);
        return;
    }
    if (!model->isTeacherLike(0) || !m_scene->getFirstView())
        return;
    const int type = lessonType();
    // This method only ever switches the flag on: at once for SavedFromTheStart, otherwise in the
    // last two minutes of the lesson. Later calls find it set.
    if (!m_autosaveEnabled)
        m_autosaveEnabled = type == SavedFromTheStart || isLessonEnding(m_scene->getFirstView()->getCurTime());
    if (!m_autosaveEnabled || !isAutosaveDue() || !m_scene->isWbfOwner())
        return;

    qCInfo(logDocuments) << "auto save begin";
    // loadAutosavedWbf looks for this very name, so both places must build it from the same board
    // name and user id.
    if (type == OwnLesson) {
        saveToFile(boardEditorName(), ZelEngine::CoreEngine::instance()->userId());
    } else {
        const CommandClassroomState *state = model->getCommandClassroomState();
        const QString file = lessonFileName(state ? state->getName(false) : QString(), model->getClassroomId());
        QDir().mkpath(QFileInfo(file).path());
        // An empty final path means no renaming: the lesson's file is written directly, and not
        // enciphered.
        saveAsync(shapes, file, QString(), 0, async, false);
    }
    qCInfo(logDocuments) << "auto save end";
}

bool ZelXDataMgr::isAutosaveDue() const
{
    return m_scene && m_scene->getChangeCount() != m_autosavedChanges;
}

/**
 * The items are written into the document's inner block here and now, because they change while a thread would read
 * them. The thread packs, enciphers and stores it.
 */
bool ZelXDataMgr::saveAsync(QList<ZelXShape *> shapes, QString tempPath, QString finalPath, unsigned int flags,
                            bool async, bool crypt)
{
    ZelMix *mix = mixService();
    if (crypt && mix && !mix->hasDocumentKey()) {
        qCWarning(logDocuments) << "without a document key the board is not saved to" << tempPath;
        return false;
    }
    if (!async) {
        // Read before the saving, so that a change in between leaves the board due for the next
        // autosave.
        const quint64 changes = m_scene->getChangeCount();
        if (!save(tempPath, flags, crypt))
            return false;
        if (finalPath.isEmpty() || moveFile(tempPath, finalPath)) {
            m_autosavedChanges = changes;
            return true;
        }
        // save has cleared the modified flag, but the final file does not hold this board.
        m_scene->setIsDataModified(true);
        return false;
    }
    if (!m_scene || !m_scene->getFirstView())
        return false;
    sortByLayer(shapes);
    SaveJob job;
    job.innerBlock = writeInnerBlock(shapes, m_scene->getFirstView()->getPageNum(), flags, false);
    if (job.innerBlock.isEmpty())
        return false;
    job.tempPath = tempPath;
    job.finalPath = finalPath;
    job.mix = mix;
    job.crypt = crypt;
    job.changeCount = m_scene->getChangeCount();
    // The number as of now. If a save on the GUI thread comes before the job runs, so that 2 has
    // become 3, the job gives way.
    job.synchronousSaves = m_synchronousSaves;
    // The job is copied into the closure, so the thread gets bytes and no items. True means only
    // that the save is queued; the outcome arrives later.
    m_latestAutosave = m_pool.commit([this, job] { return runSaveJob(job); });
    return true;
}

/** Runs on the saving thread. The view stops the pool before the mix service goes. */
bool ZelXDataMgr::runSaveJob(const SaveJob &job)
{
    // Packing and enciphering happen before the lock, so a save on the GUI thread waits for the
    // disk alone.
    QByteArray document = wrapInnerBlock(job.innerBlock, job.mix);
    if (job.crypt && !encipher(job.mix, document))
        return false;
    {
        QMutexLocker lock(&m_writeLock);
        // Compared under the lock: a save on the GUI thread is either counted already or has to
        // wait until this file is in place.
        if (m_synchronousSaves != job.synchronousSaves)
            return false;
        if (!replaceFile(job.tempPath, document) ||
            (!job.finalPath.isEmpty() && !moveFile(job.tempPath, job.finalPath))) {
            QMetaObject::invokeMethod(this, &ZelXDataMgr::autosaveFailed, Qt::QueuedConnection);
            return false;
        }
    }
    const quint64 changeCount = job.changeCount;
    QMetaObject::invokeMethod(
        this,
        [this, changeCount] {
            // The count of the saved state, not the present one. If the job holds 7 and the scene
            // is at 9 by now, the modified flag is left alone and the board stays due.
            m_autosavedChanges = changeCount;
            if (m_scene && m_scene->getChangeCount() == changeCount)
                m_scene->setIsDataModified(false);
        },
        Qt::QueuedConnection);
    return true;
}

/** In one step, unlike QFile::rename, which wants the old file removed first. The file is its owner's only. */
bool ZelXDataMgr::moveFile(const QString &from, const QString &to)
{
    PrivateFiles::protect(from);
    // Both names must lie on one file system, as they do for autosaveWbf and restore, which stay
    // in one folder.
    if (std::rename(QFile::encodeName(from).constData(), QFile::encodeName(to).constData()) == 0)
        return true;
    qCInfo(logDocuments) << "fail to rename file: " << from << to;
    return false;
}

void ZelXDataMgr::loadAutosavedWbf()
{
    const int type = lessonType();
    if ((type != OwnLesson && type != SavedFromTheStart) || !m_view || m_view->isOnline())
        return;
    QString unreadable;
    for (const QString &name : {autosaveFileName(false, boardEditorName(), ZelEngine::CoreEngine::instance()->userId()),
                                autosaveFileName(false, QString(), 0)}) {
        if (!QFileInfo::exists(name))
            continue;
        const QPointer<ZelXDataMgr> self(this);
        unreadable = restore(name);
        if (!self)
            return;
        // Only the first file found counts: the user's own comes before the one for an empty name,
        // even if it turns out unreadable.
        break;
    }
    emit autosavedWbfLoaded(unreadable);
}

/** The next autosave takes the file's place. So what was not read whole gets another name, which is returned. */
QString ZelXDataMgr::restore(const QString &fileName)
{
    QByteArray stored;
    readFile(fileName, stored);
    // The cipher works on this copy; stored keeps the bytes of the file, which a kept copy must
    // repeat.
    QByteArray document = stored;
    const QPointer<ZelXDataMgr> self(this);
    const bool isLoaded = encipher(mixService(), document) && load(document);
    if (!self || (isLoaded && !m_hasLeftOutItems))
        return QString();
    qCWarning(logDocuments) << "fail to load autosaved wbf" << fileName;
    // Names from autosaveFileName can contain a double slash, which cleanPath removes before the
    // parts are put together.
    const QFileInfo file(QDir::cleanPath(fileName));
    const QString time = ZelUtils::toString(QDateTime::currentDateTime(), QStringLiteral("yyyyMMdd_hhmmss"));
    // A file a_1.crypt becomes a_1_unreadable_, the time and .crypt, in the same folder.
    const QString kept = file.path() + '/' + file.completeBaseName() + "_unreadable_" + time + '.' + file.suffix();
    // Right after the reading the board was saved under the old name.
    const bool isKept = isLoaded ? replaceFile(kept, stored) && PrivateFiles::protect(kept) : moveFile(fileName, kept);
    // If neither the copy nor the renaming succeeds, the old name is returned, so the caller still
    // learns of the problem.
    return isKept ? kept : fileName;
}

void ZelXDataMgr::deleteAutoSavedWbf()
{
    const QDir folder(classFolder(ZelSettings::instance()->getSaveAsFilesPath()));
    const QDateTime now = QDateTime::currentDateTime();
    for (const QFileInfo &file : folder.entryInfoList({QStringLiteral("*.wbf")}, QDir::Files, QDir::Time)) {
        // daysTo counts midnights, not full days: after 7 the file stays, after 8 it goes.
        if (file.lastModified().daysTo(now) <= daysToKeep)
            continue;
        QFile::remove(file.filePath());
        qCInfo(logDocuments) << "remove file: " << file.filePath();
    }
}

QString ZelXDataMgr::autosaveFileName(bool temp, QString boardName, quint64 number)
{
    const QString dataFolder = PrivateFiles::dataFolder();
    const QString suffix = temp ? QStringLiteral("_temp") : QString();

    QString file;
    if (boardName.isEmpty())
        file = dataFolder + QStringLiteral("/HalvionAutosaved%1.wbf").arg(suffix);
    else if (BoardName::isDesktopDocument(boardName))
        file = dataFolder + QStringLiteral("/HalvionOSAutosaved%1.wbf").arg(suffix);
    else if (boardName.compare(boardEditorName(), Qt::CaseInsensitive) == 0)
        file = dataFolder + QStringLiteral("/Account/wbf//") + numbered(boardName, number) + suffix +
               QStringLiteral(".crypt");
    else
        file = lessonFileName(boardName, number);
    QDir().mkpath(QFileInfo(file).path());
    return file;
}

QString ZelXDataMgr::lessonFileName(const QString &lesson, quint64 classroomId)
{
    return classFolder(ZelSettings::instance()->getDefaultSaveFilesPath()) + QLatin1Char('/') +
           numbered(lesson, classroomId) + QStringLiteral(".wbf");
}

QString ZelXDataMgr::defaultSaveFilePath()
{
    const QPointer<Model> model = Model::getInstance();
    const QString name = ZelUtils::toPathEscaped(model ? model->getName() : QString()) + QLatin1Char('_') +
                         ZelUtils::toString(QDateTime::currentDateTime(), QStringLiteral("yyyyMMdd_hhmmss")) +
                         QStringLiteral(".wbf");
    const QString folder = m_scene ? m_scene->getRecentPath() : QString();
    // A slash is added only where it is missing: boards and boards/ both give boards/name.
    return folder.endsWith(QLatin1Char('/')) ? folder + name : folder + QLatin1Char('/') + name;
}

bool ZelXDataMgr::isDiskSpaceLow(QString path)
{
    const QStorageInfo volume(QDir(path).absolutePath());
    // A path without a valid volume yields false, so unknown free space is not reported as low.
    return volume.isValid() && volume.bytesFree() < leastFreeBytes;
}
