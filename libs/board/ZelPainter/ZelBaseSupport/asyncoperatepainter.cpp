#include "ZelBaseSupport/asyncoperatepainter.h"

#include "PortalEngine/fileuploadmanager.h"
#include "PortalEngine/webproxyhelper.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/filetransfermanager.h"
#include "view/boardpictures.h"
#include "zelgraphicsscene.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"

#include <QCoreApplication>
#include <QDebug>
#include <QFile>
#include <QFileInfo>

#include <chrono>

using namespace std::chrono_literals;

namespace {

constexpr auto Tick = 500ms;
/** The credentials for the cloud folder. */
constexpr int CloudDiskToken = 6;

const QString cloudDisk = QStringLiteral("云盘");

/** An upload to the user's cloud folder, as it was asked for. */
struct CloudUpload
{
    QString url;
    quint64 userId;
    qint64 time;
    quint64 folderId;
    QString localPath;
};

QUrlQuery signedQuery(const QMap<QString, QString> &params)
{
    QUrlQuery query;
    query.addQueryItem("source", ZelEngine::WebProxyHelper::getSource());
    query.addQueryItem("version", QCoreApplication::applicationVersion());
    query.addQueryItem("ignoreSign", "source,version,fileData");
    for (auto param = params.cbegin(); param != params.cend(); ++param)
        query.addQueryItem(param.key(), QUrl::toPercentEncoding(*param));
    query.addQueryItem("sign", ZelEngine::WebProxyHelper::getSignKey(params));
    return query;
}

/** Tells the cloud folder of the stored file, or sends it the file itself. Waits for the answer. */
void onCloudFileUploaded(const CloudUpload &upload, int status, const QString &storedPath, int size)
{
    QMap<QString, QString> params{{"UID", QString::number(upload.userId)},
                                  {"timeStamp", QString::number(upload.time)},
                                  {"folderId", QString::number(upload.folderId)}};
    QString result;
    int error = 0;
    if (!storedPath.isEmpty()) {
        params.insert("fileType", "1");
        params.insert("fileName", QFileInfo(upload.localPath).fileName());
        params.insert("fileSize", QString::number(size));
        params.insert("filePath", storedPath);
        error = FileTransferManager::uploadFilePath(upload.url, signedQuery(params), result,
                                                    {{}, {}, 0, {}, 0, 0, {}, false, {}});
    } else if (status != FileUploadManager::UploadUnreadable) {
        error = FileTransferManager::upload(upload.url, signedQuery(params), upload.localPath, result,
                                            {upload.localPath, {}, size, cloudDisk, 0, 0, {}, false, {}},
                                            QStringLiteral("fileData"));
    }
    if (error != 0)
        qCWarning(logDocuments) << "not in the cloud folder:" << upload.localPath << "error" << error;
}

} // namespace

qint64 AsyncOperatePainter::longestWaitMsec = 120000;
qint64 AsyncOperatePainter::leastWaitMsec = 30000;

AsyncOperatePainter::AsyncOperatePainter(OffscreenBoard *board)
    : m_board(board)
{
    // At once, in the thread that asks.
    connect(this, &AsyncOperatePainter::addData, [this] { ++m_filesLeft; });
    connect(this, &AsyncOperatePainter::addCloudData, [this] { ++m_filesLeft; });
    connect(this, &AsyncOperatePainter::addData, this, &AsyncOperatePainter::savePngFromSmallBlackboard);
    connect(this, &AsyncOperatePainter::changeSize, this, &AsyncOperatePainter::changeTotalPageCount);
    connect(this, &AsyncOperatePainter::addCloudData, this, &AsyncOperatePainter::uploadContentFromSmallBlackboard);
}

void AsyncOperatePainter::init()
{
    connect(m_board, &OffscreenBoard::painted, this, &AsyncOperatePainter::onPainted);
    connect(&m_timer, &QTimer::timeout, this, &AsyncOperatePainter::onTimerEvent);
}

// Requests

void AsyncOperatePainter::savePngFromSmallBlackboard(QString pngPath, QByteArrayList moleData)
{
    add(pngPath, {moleData, m_pages});
}

void AsyncOperatePainter::uploadContentFromSmallBlackboard(qulonglong folderId, QString filePath,
                                                           QByteArrayList moleData)
{
    add(filePath, {moleData, m_pages, true, folderId});
}

void AsyncOperatePainter::changeTotalPageCount(int width, int height, int pageNum)
{
    m_pages = {{width, height}, pageNum};
}

void AsyncOperatePainter::add(const QString &path, const Job &job)
{
    if (m_jobs.contains(path))
        --m_filesLeft;
    m_jobs.insert(path, job);
    if (m_state == Idle)
        processNext();
}

// The running job

void AsyncOperatePainter::endJob()
{
    --m_filesLeft;
    processNext();
}

void AsyncOperatePainter::processNext()
{
    if (m_jobs.isEmpty()) {
        m_state = Idle;
        m_lostMsec = 0;
        m_timer.stop();
        return;
    }
    m_state = Loading;
    m_currentPath = m_jobs.firstKey();
    m_current = m_jobs.take(m_currentPath);
    m_board->show(m_current.records, m_current.pages);
    m_waiting.start();
    m_timer.start(Tick);
}

void AsyncOperatePainter::onTimerEvent()
{
    switch (m_state) {
    case Loading:
        if (!m_board->isBusy()) {
            writeFile();
        } else if (!isWorthWaiting(qMax(leastWaitMsec, longestWaitMsec - m_lostMsec))) {
            m_lostMsec += m_waiting.elapsed();
            m_board->noteSilent();
            writeFile();
        }
        break;
    case Uploading:
        if (!*m_isUploading || !isWorthWaiting(longestWaitMsec))
            endJob();
        break;
    default:
        break;
    }
}

bool AsyncOperatePainter::isWorthWaiting(qint64 longestMsec) const
{
    if (m_waiting.elapsed() < longestMsec)
        return true;
    qCInfo(logDocuments) << "download pixmap timeout" << m_currentPath;
    return false;
}

void AsyncOperatePainter::writeFile()
{
    qCInfo(logDocuments) << "save png file : " << m_currentPath;
    const QString suffix = QFileInfo(m_currentPath).suffix().toLower();
    if (QFile::exists(m_currentPath)) {
        finishFile();
    } else if (suffix == QLatin1String("png")) {
        m_state = Painting;
        m_board->paint();
    } else {
        const QByteArray recording =
            suffix == QLatin1String("wbs") ? ZelGraphicsScene::makeWbsFileData(m_current.records) : QByteArray();
        if (!recording.isEmpty())
            ZelXDataMgr::replaceFile(m_currentPath, recording);
        finishFile();
    }
}

void AsyncOperatePainter::onPainted(const QImage &picture)
{
    if (!picture.isNull())
        BoardPictures::write(m_currentPath, picture);
    finishFile();
}

void AsyncOperatePainter::finishFile()
{
    if (m_current.isUploaded)
        upload();
    else
        endJob();
}

void AsyncOperatePainter::upload()
{
    m_state = Uploading;
    m_waiting.start();
    m_isUploading = std::make_shared<std::atomic_bool>(true);
    ZelEngine::CoreEngine *engine = ZelEngine::CoreEngine::instance();
    const CloudUpload upload{QStringLiteral("%1/cloudspace/api/user/uploadFileMix").arg(engine->webServerBase()),
                             engine->userId(), engine->serverTimeSeconds(), m_current.folderId, m_currentPath};
    QString result;
    FileUploadManager::requestUploadCloudDiskFile(
        m_currentPath,
        [upload, isUploading = m_isUploading](const QString &, int status, const QString &storedPath, int size) {
            onCloudFileUploaded(upload, status, storedPath, size);
            *isUploading = false;
        },
        result, {QStringLiteral("00"), CloudDiskToken, false, {}, {}, {}});
}
