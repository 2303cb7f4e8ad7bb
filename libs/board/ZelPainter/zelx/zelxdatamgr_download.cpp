// Documents from an address. The board stays as it is until one has come.

#include "zelx/zelxdatamgr.h"

#include "ZelUtils/filedownloader.h"
#include "ZelWidgets/zelmessagebox.h"
#include "zel_guard/networkaccess.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"

#include <QDebug>
#include <QNetworkReply>

#include <utility>

// Fetches a document from an address and shows it when the downloader has finished. m_downloader
// doubles as the mark that a download is under way: it is set before the user is asked anything
// and cleared by endDownload, on cancel, on failure or after showing. Both entry points end in
// startDownload, which notes the origin, the wish to clear and the change count. When the data
// arrive, openDownload weighs these against what happened on the board meanwhile.
void ZelXDataMgr::onOpenWbfUrl(QString fileKey, qulonglong ownerId, QString fileUrl, QString wbfName)
{
    if (!reserveDownload())
        return;
    const QPointer<ZelXDataMgr> self(this);
    // Noted before the question. A board that was empty is not marked for clearing even after a
    // Yes, so what is drawn on it during the download is kept.
    const bool isEmpty = m_view && m_view->isEmpty();
    const int answer = askClearBeforeOpen();
    if (!self)
        return;
    if (answer == ZelMessageBox::Cancel)
        endDownload();
    else
        startDownload({ZelGraphicsScene::SourceDownload, fileKey, fileUrl, wbfName, ownerId},
                      answer == ZelMessageBox::Yes && !isEmpty);
}

void ZelXDataMgr::onOpenWbfUrl(qulonglong ownerId, QString fileUrl, QString wbfName)
{
    // Nobody is asked here: the board is marked for clearing, and the empty key tells
    // askClearForDownload so.
    if (reserveDownload())
        startDownload({ZelGraphicsScene::SourceDownload, QString(), fileUrl, wbfName, ownerId}, true);
}

/** One document at a time. The user hears it when another one is on its way. */
bool ZelXDataMgr::reserveDownload()
{
    if (m_downloader) {
        refuseFile("ID_datamgr_BlackboardLoadingTryLater");
        return false;
    }
    m_downloader = new FileDownloader(this, {});
    m_downloader->setProperty("largestFile", NetworkAccess::LargestFile); // some take no more than a picture otherwise
    return true;
}

void ZelXDataMgr::endDownload()
{
    // The member is emptied first, so that a new download can be reserved at once. The object goes
    // later, because this may run inside one of its own signals.
    if (m_downloader)
        std::exchange(m_downloader, nullptr)->deleteLater();
}

void ZelXDataMgr::startDownload(const Origin &origin, bool clearsBoard)
{
    m_downloadOrigin = origin;
    m_downloadClearsBoard = clearsBoard;
    m_downloadChanges = m_scene ? m_scene->getChangeCount() : 0;
    const QUrl address(origin.location);
    qCInfo(logDocuments) << "download wbf file" << NetworkAccess::loggable(address);
    connect(m_downloader, &FileDownloader::finished, this, &ZelXDataMgr::onDownloadWbfFinished);
    connect(m_downloader, &FileDownloader::error, this, &ZelXDataMgr::onDownloadWbfError);
    m_downloader->setTargetUrl(address);
    m_downloader->download(QNetworkRequest::PreferNetwork);
}

void ZelXDataMgr::onDownloadWbfFinished()
{
    if (!m_downloader)
        return;
    const QByteArray content = m_downloader->downloadedData();
    qCInfo(logDocuments) << "finish download wbf fileName" << NetworkAccess::loggable(QUrl(m_downloadOrigin.location))
                         << "fileSize: " << content.size();
    inTurn([this, content] { openDownload(content); });
}

void ZelXDataMgr::openDownload(const QByteArray &content)
{
    // Code run by the signals, or while a question is open, may delete this manager, hence the
    // tests of self before members are touched again.
    const QPointer<ZelXDataMgr> self(this);
    emit beginLoadWbf();
    const OpenedDocument document = self ? acceptContent(content) : nullptr;
    const int answer = document && self && m_view ? askClearForDownload() : ZelMessageBox::Cancel;
    if (self && answer != ZelMessageBox::Cancel)
        showDocument(document, answer == ZelMessageBox::Yes, m_downloadOrigin);
    if (!self)
        return;
    emit endLoadWbf();
    if (!self)
        return;
    if (m_view)
        m_view->setFocus(Qt::MouseFocusReason);
    // Held until here, so that no other download can replace m_downloadOrigin while the document
    // is being shown.
    endDownload();
}

/** What was drawn on an empty board meanwhile stays. Who agreed to a clear and went on drawing is asked again. */
int ZelXDataMgr::askClearForDownload()
{
    const bool wasAsked = !m_downloadOrigin.key.isEmpty();
    // With 12 changes counted at the start and 15 now, the user is asked again; with 12 still, the
    // earlier Yes holds.
    if (m_downloadClearsBoard && wasAsked && m_scene && m_scene->getChangeCount() != m_downloadChanges)
        return askClearBeforeOpen();
    return m_downloadClearsBoard || m_view->isEmpty() ? ZelMessageBox::Yes : ZelMessageBox::No;
}

void ZelXDataMgr::onDownloadWbfError(int errorCode, QString errorString)
{
    qCWarning(logDocuments) << "fail to download wbf: " << errorCode << errorString;
    endDownload();
    if (errorCode == QNetworkReply::ContentNotFoundError)
        refuseFile("ID_FileNotFound");
    else
        warnOfProblem();
}
