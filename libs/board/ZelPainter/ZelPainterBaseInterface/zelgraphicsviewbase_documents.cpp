#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"

#include "zelgraphicsscene.h"
#include "zelx/zelxdatamgr.h"

namespace ZelPainterBase {

void ZelGraphicsViewBase::clearAll(bool send)
{
    clearOperation();
    getScene()->deleteAllPermanently(send);
}

void ZelGraphicsViewBase::setContextChanged(bool on)
{
    setIsDataChanged(on);
}

bool ZelGraphicsViewBase::read(QByteArray &document, bool showProgress, bool replace, bool announce)
{
    ZelXDataMgr *documents = documentManager();
    if (!documents || !documents->openDocument(document))
        return false;
    const QPointer<ZelGraphicsViewBase> self(this);
    m_isSilent = !announce;
    if (replace)
        clearAll(announce);
    const bool isRead = documents->read(document, showProgress);
    if (self)
        m_isSilent = false;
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
    read(document, false, true, false);
}

void ZelGraphicsViewBase::setAutoSavePath(const QString &, const QString &, bool) {}

void ZelGraphicsViewBase::autosaveWbf(bool) {}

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
