/*
 * Holds the records of pages in two separate stores, a map in memory and files, and plays them
 * back in the order they came. Records enter the map through append with a mark for received or
 * made alone; the mark decides what forgetReceived drops and takeMadeAlone hands out. Both ways of
 * loading emit loadPptMoleData for each record and end in finishLoading, which waits for the
 * scene's player. A page is written to its file only after initPath was given its name, into the
 * folder of the id last set.
 */
#include "MoleDataManager/moledatamanager.h"

#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zelutils.h"
#include "commands/newcommands/commandheader.h"
#include "sync/boardplayer.h"
#include "zel_guard/privatefiles.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"

#include <QDataStream>
#include <QDebug>
#include <QDir>
#include <QElapsedTimer>
#include <QFile>

#include <algorithm>
#include <utility>

/** Slower writes are worth a line in the log. */
static const int slowWriteMsec = 2000;

// Shared by folder() and clearAllPptMoleCacheDir(), so that pages are removed from where they are
// written.
static QString userFolder(const QString &savePath, quint64 uid)
{
    return savePath + QStringLiteral("/pptMole/") + QString::number(uid);
}

/** Cuts half an entry, which a program that was killed has left: nothing could be read behind it. */
static void prepareForMore(const QString &path)
{
    // Opening for reading and writing creates a missing file, so that a new page is protected
    // before its first record is in it.
    QFile file(path);
    if (!file.open(QIODevice::ReadWrite))
        return;
    PrivateFiles::protect(path);
    QDataStream stream(&file);
    qint64 end = 0;
    // At the end of the loop, end is where the first unreadable entry begins. An entry with a
    // record of 10 bytes takes 8 + 4 + 10 = 22, so in a file of 50 bytes the read at 44 fails and
    // 6 bytes are cut. In a whole file the failing read starts at its very end, and nothing is
    // cut.
    while (stream.status() == QDataStream::Ok) {
        end = file.pos();
        quint64 uid = 0;
        QByteArray record;
        stream >> uid >> record;
    }
    if (end < file.size() && !file.resize(end))
        qCWarning(logDocuments) << "half an entry stays in" << path;
}

// User and folder are taken once, so a later change of user does not move the pages of this board.
MoleDataManager::MoleDataManager(ZelGraphicsView *view)
    : QObject(view)
    , m_view(view)
    , m_uid(ZelEngine::CoreEngine::instance()->userId())
    , m_savePath(ZelSettings::instance()->getDefaultSaveFilesPath())
{}

// In memory

void MoleDataManager::onCachePptMoleData(qulonglong uid, QString path, QByteArrayList list, bool)
{
    append(path, uid, list, true);
}

void MoleDataManager::savePptMoleData(quint64 uid, const QString &name, const QByteArrayList &records)
{
    append(name, uid, records, false);
}

// While the courseware switch is off the records are dropped, and the page gets no entry.
void MoleDataManager::append(const QString &name, quint64 uid, const QByteArrayList &records, bool isReceived)
{
    if (!m_view || !m_view->isCoursewareCached())
        return;
    QVector<Footprint> &page = m_cache[name];
    for (const QByteArray &record : records)
        page.append({uid, record, isReceived});
}

void MoleDataManager::loadPptCacheMoleData(const QString &name)
{
    // With the switch off nothing is emitted, not even the end of loading.
    if (!m_view || !m_view->isCoursewareCached())
        return;
    // Plays from a copy, because a slot may change m_cache while the loop runs.
    const QVector<Footprint> page = m_cache.value(name);
    for (const Footprint &footprint : page)
        emit loadPptMoleData(name, footprint.sourceUid, footprint.record, false);
    finishLoading();
}

/** The board plays long pages little by little. */
void MoleDataManager::finishLoading()
{
    const ZelGraphicsScene *scene = m_view ? m_view->getScene() : nullptr;
    BoardPlayer *player = scene ? scene->getBoardPlayer() : nullptr;
    // Without a player nothing can still be waiting, so the end is announced at once.
    if (!player) {
        emit loadCachePptMoleDataFinish(true);
        return;
    }
    if (player->isPlayingHistory())
        player->onCopyFinished();
    // The signal may come after the load function has returned, so callers must wait for it.
    player->afterHistory([this] { emit loadCachePptMoleDataFinish(true); });
}

void MoleDataManager::forgetPage(const QString &name)
{
    QVector<Footprint> &page = m_cache[name];
    const auto isCleared = [](const Footprint &footprint) {
        // The first byte of a record is its type. Empty records have none, and are dropped before
        // at(0) could read past the end.
        return footprint.record.isEmpty() || quint8(footprint.record.at(0)) != Board::TypeSkinImage;
    };
    page.erase(std::remove_if(page.begin(), page.end(), isCleared), page.end());
}

void MoleDataManager::forgetReceived(const QString &name)
{
    QVector<Footprint> &page = m_cache[name];
    const auto isReceived = [](const Footprint &footprint) { return footprint.isReceived; };
    // remove_if keeps the rest in order, which playing the page depends on.
    page.erase(std::remove_if(page.begin(), page.end(), isReceived), page.end());
}

// Leaves the marks as they are, so asking again gives the same records, unlike takeMadeAlone().
QByteArrayList MoleDataManager::madeAlone(const QString &name) const
{
    QByteArrayList records;
    for (const Footprint &footprint : m_cache.value(name)) {
        if (!footprint.isReceived)
            records.append(footprint.record);
    }
    return records;
}

QMap<QString, QByteArrayList> MoleDataManager::takeMadeAlone()
{
    QMap<QString, QByteArrayList> pages;
    for (auto page = m_cache.begin(); page != m_cache.end(); ++page) {
        for (Footprint &footprint : *page) {
            // The record is marked as received while it is read, so a second call does not give it
            // again, and forgetReceived() drops it when the class tells the page anew. Pages with
            // nothing to give get no key.
            if (!std::exchange(footprint.isReceived, true))
                pages[page.key()].append(footprint.record);
        }
    }
    return pages;
}

void MoleDataManager::clearMoleData()
{
    m_cache.clear();
}

// In files

void MoleDataManager::setFileId(const QString &fileId)
{
    m_fileId = fileId;
}

/** Ids and names come from outside and must not lead to other folders. */
QString MoleDataManager::folder() const
{
    return userFolder(m_savePath, m_uid) + '/' + ZelUtils::toPathEscaped(m_fileId);
}

// A folder that cannot be made is only logged; the path is returned all the same.
QString MoleDataManager::createPptMoleDataDir(const QString &fileId)
{
    setFileId(fileId);
    const QString path = folder();
    if (!QDir().mkpath(path))
        qCInfo(logDocuments).noquote() << QStringLiteral("创建目录失败[%1]").arg(path);
    return path;
}

QString MoleDataManager::createPptMoleDataFilePath(const QString &name) const
{
    // Both parts go in with one call of arg, so a "%2" in the folder is not taken for the place of
    // the name.
    return QStringLiteral("%1/%2.mole").arg(folder(), ZelUtils::toPathEscaped(name));
}

void MoleDataManager::initPath(const QString &name)
{
    m_paths.append(name);
}

void MoleDataManager::clearPaths()
{
    m_paths.clear();
}

void MoleDataManager::writePptMoleCacheFile(quint64 uid, const QString &name, const QByteArrayList &records)
{
    if (!m_paths.contains(name))
        return;
    QElapsedTimer timer;
    timer.start();
    createPptMoleDataDir(m_fileId);
    QFile file(createPptMoleDataFilePath(name));
    // The check reads the whole file, so it is made before the first write only.
    if (!m_written.contains(file.fileName())) {
        prepareForMore(file.fileName());
        m_written.insert(file.fileName());
    }
    // Without a buffer, write() reports what the system took, which the test for half an entry
    // needs.
    if (!file.open(QIODevice::Append | QIODevice::Unbuffered)) {
        qCInfo(logDocuments).noquote() << QStringLiteral("打开文件失败,fileName[%1]").arg(file.fileName());
        return;
    }
    const qint64 openMsec = timer.elapsed();

    // All entries are gathered first, so that one write either succeeds or is taken back as a
    // whole.
    QByteArray entries;
    QDataStream stream(&entries, QIODevice::WriteOnly);
    for (const QByteArray &record : records)
        stream << uid << record;

    timer.start();
    const qint64 sizeBefore = file.size();
    const bool isWritten = file.write(entries) == entries.size();
    // Behind half an entry nothing could be read any more.
    if (!isWritten && !file.resize(sizeBefore))
        qCWarning(logDocuments) << "half an entry stays in" << file.fileName();
    const qint64 writeMsec = timer.restart();
    file.close();
    const qint64 closeMsec = timer.elapsed();
    if (!isWritten)
        qCWarning(logDocuments) << "page not kept:" << file.fileName() << file.errorString();
    if (openMsec + writeMsec + closeMsec > slowWriteMsec) {
        qCInfo(logDocuments).noquote() << QStringLiteral(
                                              "打开文件耗时%1毫秒,写文件耗时%2毫秒,关闭文件耗时%3毫秒，数组大小[%4]")
                                              .arg(openMsec)
                                              .arg(writeMsec)
                                              .arg(closeMsec)
                                              .arg(records.size());
    }
}

void MoleDataManager::readPptMoleCacheFile(const QString &name)
{
    QElapsedTimer timer;
    timer.start();
    QFile file(createPptMoleDataFilePath(name));
    if (!file.open(QIODevice::ReadOnly)) {
        qCInfo(logDocuments).noquote() << QStringLiteral("打开文件失败[%1]").arg(file.fileName());
        // Also the answer for a page that has no file yet.
        emit loadCachePptMoleDataFinish(false);
        return;
    }
    // The file is read whole and closed before the first signal, so it is not open while slots
    // run.
    QDataStream stream(file.readAll());
    file.close();
    while (!stream.atEnd()) {
        quint64 sourceUid = 0;
        QByteArray record;
        stream >> sourceUid >> record;
        // Records before the broken one have been emitted already, and the end is still announced
        // with true.
        if (stream.status() != QDataStream::Ok) {
            qCWarning(logDocuments) << "page ends early:" << file.fileName();
            break;
        }
        emit loadPptMoleData(name, sourceUid, record, false);
    }
    finishLoading();
    qCInfo(logDocuments).noquote() << QStringLiteral("读取mole数据耗时[%1]").arg(timer.elapsed());
}

// Goes by the user signed in now, not by the one a manager was made for. Pages in memory stay.
void MoleDataManager::clearAllPptMoleCacheDir()
{
    QElapsedTimer timer;
    timer.start();
    const quint64 uid = ZelEngine::CoreEngine::instance()->userId();
    QDir(userFolder(ZelSettings::instance()->getDefaultSaveFilesPath(), uid)).removeRecursively();
    qCInfo(logDocuments).noquote() << QStringLiteral("删除目录耗时,time.elapsed[%1]").arg(timer.elapsed());
}
