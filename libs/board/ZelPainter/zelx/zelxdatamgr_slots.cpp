#include "zelx/zelxdatamgr.h"

#include "ZelBaseSupport/thememessagebox.h"
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zelutils.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"

#include <QFileInfo>

#include <algorithm>

namespace {
const char notSupported[] = "ID_datamgr_BlackBoardDocumentNotSupport";
}

// The question before a clear, the board's own open dialog and downloads are not written yet. Keys and
// the view already call them.
void ZelXDataMgr::slotClear() {}
void ZelXDataMgr::slotOpen() {}
void ZelXDataMgr::onOpenWbfUrl(QString, qulonglong, QString, QString) {}
void ZelXDataMgr::onOpenWbfUrl(qulonglong, QString, QString) {}
void ZelXDataMgr::onDownloadWbfFinished() {}
void ZelXDataMgr::onDownloadWbfError(int, QString) {}
void ZelXDataMgr::clearWidget() {}

void ZelXDataMgr::slotCopy()
{
    if (m_scene && m_scene->getHasAuthority())
        copyToClipboard();
}

void ZelXDataMgr::slotPaste()
{
    if (m_scene && m_scene->getHasAuthority())
        pasteFromClipboard();
}

void ZelXDataMgr::slotSelectAll()
{
    if (!m_scene || m_scene->mouseGrabberItem() || !m_scene->getHasAuthority())
        return;
    m_scene->selectAllShapesZelx();
    if (ZelSceneControl *control = m_view ? m_view->getSceneCtl() : nullptr)
        control->interruptTool();
}

void ZelXDataMgr::slotDelete()
{
    if (m_scene && m_scene->getHasAuthority())
        m_scene->removeSelectedZelx();
}

void ZelXDataMgr::setAutoSave(bool isAutoSave)
{
    m_autosaveEnabled = isAutoSave;
}

ZelXDataMgr::OpenedDocument ZelXDataMgr::readAcceptedFile(const QString &fileName)
{
    QByteArray content;
    const OpenedDocument document = readFile(fileName, content) ? openDocument(content) : nullptr;
    if (!document)
        refuseFile(notSupported);
    return document;
}

void ZelXDataMgr::prepareToOpen(const QString &fileName, const OpenedDocument &document, bool clearsBoard)
{
    m_preparedFiles.append({fileName, document, clearsBoard});
}

/** Without a document when the file was not prepared. */
ZelXDataMgr::PreparedFile ZelXDataMgr::takePreparedFile(const QString &fileName)
{
    const auto file = std::find_if(m_preparedFiles.begin(), m_preparedFiles.end(),
                                   [&fileName](const PreparedFile &file) { return file.name == fileName; });
    return file == m_preparedFiles.end() ? PreparedFile() : m_preparedFiles.takeAt(file - m_preparedFiles.begin());
}

void ZelXDataMgr::onOpenWbfAccept(QString fileName)
{
    QMetaObject::invokeMethod(
        this, [this, fileName] { onOpenWbfFile(fileName, true); }, Qt::QueuedConnection);
}

void ZelXDataMgr::onOpenWbfFile(QString fileName)
{
    onOpenWbfFile(fileName, true);
}

void ZelXDataMgr::onOpenWbfFile(QString fileName, bool updateRecentPath)
{
    if (!fileName.isEmpty())
        inTurn([this, fileName, updateRecentPath] { openWbfFile(fileName, updateRecentPath); });
}

void ZelXDataMgr::openWbfFile(const QString &fileName, bool updateRecentPath)
{
    const int folderLength = fileName.lastIndexOf(QLatin1Char('/')) + 1;
    if (updateRecentPath && folderLength > 0)
        ZelSettings::instance()->setUploadFilesPath(fileName.left(folderLength));

    const QFileInfo info(fileName);
    if (info.suffix().compare(QLatin1String("wbf"), Qt::CaseInsensitive) != 0) {
        refuseFile("ID_datamgr_FileFormatNotSupport");
        return;
    }
    const PreparedFile prepared = takePreparedFile(fileName);
    if (prepared.clearsBoard && m_scene)
        m_scene->deleteAllPermanently(true);
    const QPointer<ZelXDataMgr> self(this);
    const bool isLoaded = prepared.document ? load(prepared.document) : load(fileName, false);
    if (!self || !m_scene || !m_view)
        return;
    if (!isLoaded) {
        refuseFile(notSupported);
        return;
    }
    m_scene->addWbfOwner(0, m_view->getUid(), info.fileName());
    m_scene->sendWbfInfo(ZelGraphicsScene::SourceLocalFile, QStringLiteral("0"), fileName, info.fileName());
}

void ZelXDataMgr::refuseFile(const char *textId)
{
    const QPointer<ZelGraphicsView> view = m_view;
    ThemeMessageBox<0>::information(m_scene ? m_scene->getParentWidget() : nullptr,
                                    ZelUtils::getMessageBoxTitle(QMessageBox::Information), qtTrId(textId),
                                    ZelMessageBox::Ok, ZelMessageBox::NoButton);
    if (view)
        view->activateWindow();
}
