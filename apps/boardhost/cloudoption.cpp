/*
 * Starts a CloudModel on one of this computer's addresses and then points the engine's web,
 * storage and download addresses at it. The engine is changed only after the model listens and has
 * been opened for phones, so a failure leaves its addresses as they were.
 */
#include "cloudoption.h"

#include "cloudmodel.h"

#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelhttpmanager.h"
#include "imageuploader.h"

#include <QNetworkInterface>
#include <QStandardPaths>
#include <QTextStream>
#include <QUrl>

namespace {
constexpr quint16 Port = 8091; // always the same, because the boards that are kept name their pictures by it
constexpr int CutOutMsec = 4000;
} // namespace

CloudOption::CloudOption() = default;
CloudOption::~CloudOption() = default;

QString CloudOption::use(const QString &text)
{
    const QHostAddress address(text);
    // Text that can't be read as an address becomes a null address, which isn't in the list
    // either.
    if (!QNetworkInterface::allAddresses().contains(address))
        return tr("%1 is no address of this computer.").arg(text);
    const QString data = QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
    m_model = std::make_unique<CloudModel>(data + "/cloud", Port);
    // A model that doesn't listen is not opened for phones. Its own error is told instead.
    const QString problem = m_model->isListening() ? m_model->openForPhones(address) : m_model->errorString();
    if (!problem.isEmpty())
        return tr("There can't be a cloud at %1, port %2: %3").arg(text).arg(Port).arg(problem);
    m_model->cutOutMsec = CutOutMsec;
    QObject::connect(m_model.get(), &CloudModel::photoPageMade, [](const QString &page) {
        QTextStream(stdout) << tr("Photos for the board: %1").arg(page) << '\n';
    });

    const ImageUploader *uploader = ImageUploader::instance();
    QObject::connect(uploader, &ImageUploader::closeQcodeWidget, m_model.get(), &CloudModel::forgetPhotoPages);
    QObject::connect(uploader, &ImageUploader::codeClosed, m_model.get(), &CloudModel::forgetUnopenedPages);

    auto *engine = ZelEngine::CoreEngine::instance();
    // Has to be read before setStorageHost() below replaces it, or the folder used until now would
    // be lost.
    m_model->furtherFolder = QUrl(engine->storageHost()).toLocalFile();
    engine->setWebServerBase(m_model->photoAddress());
    engine->setWebApiBase(m_model->address());
    engine->setStorageHost(m_model->address());
    ZelHttpManager::setDynamicCdn(m_model->address());
    engine->setAccountName(Model::getInstance()->getUserName(0));
    return QString();
}
