/*
 * Carries the board's work with whole documents: opening, saving, emptying, regular saving and the
 * clipboard slots. Nearly all of it is handed on to the ZelXDataMgr from documentManager(), and
 * without one the calls do nothing or return false. What arrives as initial content waits its turn
 * there and then goes through read(), which empties the board and fills it again without
 * announcing it.
 */
#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"

#include "sync/recordspreader.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxdatamgr.h"

#include <QDir>

#include <chrono>

using namespace std::chrono_literals;

namespace ZelPainterBase {

static constexpr auto AutosaveInterval = 60s;

void ZelGraphicsViewBase::clearAll(bool send)
{
    clearOperation();
    // What others have sent and is still to be drawn came before it.
    m_liveRecords->clear();
    if (ZelGraphicsScene *scene = getScene())
        scene->deleteAllPermanently(send);
}

void ZelGraphicsViewBase::setContextChanged(bool on)
{
    setIsDataChanged(on);
}

// The bytes are opened before anything is cleared, so a document that can't be opened, or a
// manager that can't load now, leaves the board as it was.
bool ZelGraphicsViewBase::read(QByteArray &document, bool showProgress, bool replace, bool announce)
{
    ZelXDataMgr *documents = documentManager();
    const ZelXDataMgr::OpenedDocument opened = documents ? documents->openDocument(document) : nullptr;
    if (!opened || !documents->canLoad())
        return false;
    // The board may be deleted while the document is read, so its members are touched afterwards
    // only if this pointer still holds.
    const QPointer<ZelGraphicsViewBase> self(this);
    // Set before the clearing and reset after the reading, so that it covers both.
    m_isSilent = !announce;
    if (replace)
        clearAll(announce);
    const bool isRead = documents->readDocument(*opened, showProgress);
    if (!self)
        return isRead;
    m_isSilent = false;
    // The others know nothing of what was read, and could not follow its undo.
    if (!announce)
        getScene()->clearHistory();
    return isRead;
}

bool ZelGraphicsViewBase::load(const QString &path, bool crypt, bool)
{
    ZelXDataMgr *documents = documentManager();
    return documents && documents->load(path, crypt);
}

void ZelGraphicsViewBase::write(QByteArray &out, unsigned int mode, bool)
{
    if (ZelXDataMgr *documents = documentManager())
        documents->writeToBytes(out, mode);
}

bool ZelGraphicsViewBase::saveFile(const QString &path, unsigned int mode, bool crypt)
{
    ZelXDataMgr *documents = documentManager();
    return documents && documents->save(path, mode, crypt);
}

void ZelGraphicsViewBase::initContent(QByteArray &document)
{
    // The work may run after the caller's array has gone, so it takes a copy along.
    const QByteArray content = document;
    if (ZelXDataMgr *documents = documentManager())
        documents->inTurn([this, content] {
            // The captured copy is const, and read() wants an array it may change.
            QByteArray bytes = content;
            read(bytes, false, true, false);
        });
}

void ZelGraphicsViewBase::setAutoSavePath(const QString &folder, const QString &name, bool crypt)
{
    // Without a name the path stays empty, and isAutosaveDue() then says no at each call, though
    // the timer is started all the same.
    m_autosavePath = name.isEmpty() ? QString() : QDir(folder).filePath(name);
    m_isAutosaveEnciphered = crypt;
    m_autosaveTimer.start(AutosaveInterval);
}

bool ZelGraphicsViewBase::isAutosaveDue()
{
    const ZelXDataMgr *documents = documentManager();
    return !m_autosavePath.isEmpty() && documents && documents->canLoad() && documents->isAutosaveDue() && isWbfOwner();
}

void ZelGraphicsViewBase::autosaveWbf(bool async)
{
    if (!isAutosaveDue())
        return;
    // The folder may not exist yet. mkpath() makes it with its parents.
    QDir().mkpath(QFileInfo(m_autosavePath).path());
    // Both names lie in one folder: "a/b" is passed with "a/b_temp".
    documentManager()->saveAsync(getScene()->getAllShapes(), m_autosavePath + QStringLiteral("_temp"), m_autosavePath,
                                 Board::SaveFullSize, async, m_isAutosaveEnciphered);
}

void ZelGraphicsViewBase::slotSelectAll()
{
    if (ZelXDataMgr *documents = documentManager())
        documents->slotSelectAll();
}

void ZelGraphicsViewBase::slotDeleteSelected()
{
    if (ZelXDataMgr *documents = documentManager())
        documents->slotDelete();
}

void ZelGraphicsViewBase::slotCopy()
{
    if (ZelXDataMgr *documents = documentManager())
        documents->slotCopy();
}

void ZelGraphicsViewBase::slotPaste()
{
    if (ZelXDataMgr *documents = documentManager())
        documents->slotPaste();
}

} // namespace ZelPainterBase
