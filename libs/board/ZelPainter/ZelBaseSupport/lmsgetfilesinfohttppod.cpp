#include "ZelBaseSupport/lmsgetfilesinfohttppod.h"

#include "ZelUtils/zelhttpmanager.h"
#include "ZelUtils/zelutils.h"
#include "zelpainterlog.h"

#include <QJsonDocument>

LMSGetFilesInfoHttpPod::LMSGetFilesInfoHttpPod(const QStringList &fileIds, quint64 sid,
                                               const QPointer<QObject> &context)
{
    const QByteArray ids = QJsonDocument(QJsonArray::fromStringList(fileIds)).toJson(QJsonDocument::Compact);
    const QMap<QString, QVariant> form{{"fileIds", QString::fromUtf8(ids)}, {"SID", sid}};
    const QString address = ZelUtils::urlSplicing({ZelHttpManager::getDynamicCdn(), "lms/app/file/getFilesInfo"});
    const auto fulfil = [promise = m_promise](const std::shared_ptr<ZelNetworkResult> &result) {
        promise.setValue(Answer(FileInfo{result->getDataJsonObject()}, result));
    };
    ZelNetworkUtil::instance()->getPostByUrlEncodeTask(address, form)->run().then(context, fulfil);
}

QString LMSGetFilesInfoHttpPod::pathOf(const QString &fileId, const Answer &answer)
{
    const ZelNetworkResult &result = *answer.second;
    const QString path = result.getDataJsonArray().first().toObject().value("file_save_path").toString();
    if (result.qtNetworkError() == 0 && result.getErrorNo() == 1 && !path.isEmpty())
        return path;
    qCInfo(logBoard) << "no address for the file" << fileId << result.qtNetworkError() << result.getErrorNo();
    return QString();
}
