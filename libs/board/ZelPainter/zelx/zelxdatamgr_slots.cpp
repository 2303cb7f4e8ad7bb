#include "zelx/zelxdatamgr.h"

#include "ZelBaseSupport/thememessagebox.h"
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zelutils.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"

#include <QFileInfo>

namespace {
const char notSupported[] = "ID_datamgr_BlackBoardDocumentNotSupport";
}

void ZelXDataMgr::slotCopy() {}
void ZelXDataMgr::slotPaste() {}
void ZelXDataMgr::slotSelectAll() {}
void ZelXDataMgr::slotClear() {}
void ZelXDataMgr::slotDelete() {}
void ZelXDataMgr::slotOpen() {}
void ZelXDataMgr::onOpenWbfUrl(QString, qulonglong, QString, QString) {}
void ZelXDataMgr::onOpenWbfUrl(qulonglong, QString, QString) {}
void ZelXDataMgr::onDownloadWbfFinished() {}
void ZelXDataMgr::onDownloadWbfError(int, QString) {}
void ZelXDataMgr::clearWidget() {}

void ZelXDataMgr::setAutoSave(bool isAutoSave)
{
    m_autosaveEnabled = isAutoSave;
}

bool ZelXDataMgr::prepareFile(const QString &fileName)
{
    PreparedFile file;
    file.name = fileName;
    if (!readFile(fileName, file.content) || !isReadable(file.content)) {
        refuseFile(notSupported);
        return false;
    }
    m_preparedFile = file;
    return true;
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
    if (fileName.isEmpty())
        return;
    if (m_reading) {
        whenReadEnds([this, fileName, updateRecentPath] { onOpenWbfFile(fileName, updateRecentPath); });
        return;
    }
    const int folderLength = fileName.lastIndexOf(QLatin1Char('/')) + 1;
    if (updateRecentPath && folderLength > 0)
        ZelSettings::instance()->setUploadFilesPath(fileName.left(folderLength));

    const QFileInfo info(fileName);
    if (info.suffix().compare(QLatin1String("wbf"), Qt::CaseInsensitive) != 0) {
        refuseFile("ID_datamgr_FileFormatNotSupport");
        return;
    }
    PreparedFile prepared;
    std::swap(prepared, m_preparedFile);
    if (prepared.clearsBoard && prepared.name == fileName && m_scene)
        m_scene->deleteAllPermanently(true);
    const QPointer<ZelXDataMgr> self(this);
    const bool isLoaded = prepared.name == fileName ? load(prepared.content) : load(fileName, false);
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
