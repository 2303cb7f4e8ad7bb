/*
 * Brings a photo from a phone to a whiteboard in one pass of states: a code is requested and
 * shown, the photo arrives through the command's response, a worker thread decodes it, and a
 * dialog asks the user to accept it. m_status decides whether an answer still counts, so late and
 * repeated ones are dropped. What belongs to one pass hangs on m_request, m_reading and m_pointer,
 * which closeMemberWidget gives up together. An accepted photo is stored in m_photo before
 * acceptUploadImage tells the host.
 */
#include "imageuploader.h"

#include "LinkEngine/model.h"
#include "PortalEngine/webproxyerror.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelUtils/zelhttpmanager.h"
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zelutils.h"
#include "boardname.h"
#include "input/pointerwatch.h"
#include "popups/thememessagebox.h"
#include "qrcodewidget.h"
#include "uploadphotodialog.h"
#include "zelpainterlog.h"
#include "zelx/picturedecoder.h"

#include <QAbstractButton>
#include <QCoreApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QThreadPool>
#include <QTimer>
#include <QUrl>

#include <chrono>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr quint32 PhotoTag = 1;
constexpr int ServiceAgrees = 1;
/** Phones send less, and the board shows still less. */
constexpr QSize LargestPhoto(4100, 4100);

ImageUploader *theUploader = nullptr;

/** The server's name for the language. */
QString serverLanguage()
{
    // Two codes are translated, zh to zh-CN and zh-tw to zh-TW; another one, such as en, goes out
    // unchanged.
    const QString language = ZelSettings::instance()->getUiLang();
    if (language == QLatin1String("zh"))
        return QStringLiteral("zh-CN");
    if (language == QLatin1String("zh-tw"))
        return QStringLiteral("zh-TW");
    return language;
}

} // namespace

ImageUploader::ImageUploader()
{
    connect(&m_command, &CommandUploadPhoto::response, this, &ImageUploader::onUploadPhoto);
}

ImageUploader::~ImageUploader() = default;

ImageUploader *ImageUploader::instance()
{
    if (!theUploader) {
        theUploader = new ImageUploader;
        qAddPostRoutine([] { delete std::exchange(theUploader, nullptr); }); // no pixmap may outlive the application
    }
    return theUploader;
}

void ImageUploader::initContainer(QWidget *container)
{
    // The first container stays until cleanContainer is called; a second one is ignored.
    if (m_container || !container)
        return;
    m_container = container;
    connect(container, &QObject::destroyed, this, &ImageUploader::closeMemberWidget);
}

void ImageUploader::cleanContainer()
{
    closeMemberWidget();
    // Otherwise the later destruction of this container would end a pass that runs in the next
    // one.
    if (m_container)
        m_container->disconnect(this);
    m_container = nullptr;
}

void ImageUploader::setStatus(Status status)
{
    m_status = status;
    qCInfo(logBoard) << "status changed: " << int(status);
}

void ImageUploader::uploadByQRCode(const QString &whiteboardName)
{
    // Moving to another board in the middle of a pass is announced with both names, and for a
    // class board the pass is rejected first. The first call has no earlier name and announces
    // nothing.
    if (!m_whiteboardName.isEmpty() && m_whiteboardName != whiteboardName && m_status != Idle) {
        if (BoardName::isClassBoard(m_whiteboardName))
            emit rejectUploadImage();
        emit whiteboardChanged(m_whiteboardName, whiteboardName);
    }
    m_whiteboardName = whiteboardName;
    // Without a container just the name is remembered, and no code is requested.
    if (m_container)
        requestPicQcode();
}

void ImageUploader::cancelUploadByQRCode()
{
    closeMemberWidget();
}

void ImageUploader::closeMemberWidget()
{
    // Makes the call repeatable: the signals below may lead back here, and by then the status is
    // Idle.
    if (m_status == Idle)
        return;
    // Cancels a photo that is being decoded or is waiting for the pointer to be lifted, since both
    // depend on this object.
    m_reading.reset();
    m_pointer.reset();
    delete m_request; // a late failure would end the next one
    // The dialog's call returns after this, and looks at the status.
    setStatus(Idle);
    emit closeQcodeWidget();
    emit closeUploadDialog();
}

// The code

void ImageUploader::requestPicQcode()
{
    if (m_status == Requested) {
        qCInfo(logBoard) << "request QRCode is too quickly";
        return;
    }
    // A pass in any other state, such as a failed one that is being retried, is cleared away
    // before the new one.
    closeMemberWidget();
    m_pointer = std::make_unique<PointerWatch>();
    const auto *engine = ZelEngine::CoreEngine::instance();
    // The server's time names this pass. The answer with the code is compared with it, and so is
    // the TimeStamp that comes with the photo.
    m_imageIndex = QString::number(engine->serverTimeSeconds());
    // Has to be set before the request leaves, because onGetPicQcodeFinished drops answers in any
    // other status.
    setStatus(Requested);
    openCodeWindow();

    QMap<QString, QVariant> form{{"UID", QString::number(engine->userId())},
                                 {"imageIndex", m_imageIndex},
                                 {"tag", QString::number(PhotoTag)},
                                 {"lang", serverLanguage()}};
    if (const QPointer<Model> classroom = Model::getInstance()) {
        form["SID"] = QString::number(classroom->getSchoolId());
        form["clientClassId"] = QString::number(classroom->getClassroomId());
        form["clientCourseId"] = QString::number(classroom->getCourseId());
        if (const CommandClassroomState *state = classroom->getCommandClassroomState())
            form["roomType"] = QString::number(state->getType());
    }
    const auto read = [this](const std::shared_ptr<ResponsePod> &reply) {
        if (reply->networkError != 0) {
            // Passes ServiceAgrees as the service's code, so that the network error alone marks
            // the failure.
            onGetPicQcodeFinished(QString(), QString(), reply->networkError, ServiceAgrees, reply->errorText);
            return;
        }
        const QJsonObject answer = QJsonDocument::fromJson(reply->body).object();
        const QJsonObject error = answer.value("error_info").toObject();
        // A body that is not JSON gives 0 here, which differs from ServiceAgrees and so counts as
        // a refusal.
        const int errorNo = error.value("errno").toInt();
        // A refusal counts, whichever request it names.
        const QJsonObject data = errorNo == ServiceAgrees ? answer.value("data").toObject() : QJsonObject();
        onGetPicQcodeFinished(data.value("pageUrl").toString(), data.value("imageIndex").toString(), 0, errorNo,
                              error.value("error").toString());
    };
    m_request = ZelHttpManager::noSetHeaderCommonPost(form, read, "/api/halvion.api.php?action=getPicQcode",
                                                      std::make_shared<CommonPostParamPod>(0, this, false, false), {});
}

void ImageUploader::openCodeWindow()
{
    auto *window = new QrcodeWidget(m_container);
    m_codeWindow = window;
    connect(this, &ImageUploader::closeQcodeWidget, window, &QWidget::close);
    connect(this, &ImageUploader::loadQrCodeSignal, window, &QrcodeWidget::loadQrcodeFinish);
    connect(window, &QObject::destroyed, this, [this](const QObject *closed) {
        // An older window that goes away after a new one has opened must not touch the new pass.
        if (m_codeWindow != closed)
            return;
        // Whoever closes it before there is a code may ask again at once.
        if (m_status == Requested)
            closeMemberWidget();
        else if (m_status == CodeShown)
            emit codeClosed();
    });
    window->showLoading();
}

void ImageUploader::onGetPicQcodeFinished(QString url, QString imageIndex, int networkError, int errorNo,
                                          QString errorString)
{
    // An empty index is let through, because failures come without one. One that differs belongs
    // to an earlier request.
    if (!imageIndex.isEmpty() && imageIndex != m_imageIndex) {
        qCInfo(logBoard) << "request qrcode again, ignore imageIndex: " << imageIndex;
        return;
    }
    if (m_status != Requested) {
        qCInfo(logBoard) << "operator is canceled, imageIndex: " << imageIndex;
        return;
    }
    const bool isRefused = networkError != 0 || errorNo != ServiceAgrees;
    QPixmap code;
    if (!isRefused && !url.isEmpty()) {
        const QUrl page(ZelUtils::urlSplicing({ZelEngine::CoreEngine::instance()->webServerBase(), url}));
        code.loadFromData(ZelUtils::genQrCode(page.toString(), 1, Qt::black, "#FFFFFF"));
    }
    // Stays null after a refusal, for an empty page address and when the image cannot be loaded,
    // so all three end in the retry below. Only a refusal adds its reason to the message.
    if (!code.isNull()) {
        setStatus(CodeShown);
        emit loadQrCodeSignal(code);
        return;
    }
    qCWarning(logBoard).noquote() << QStringLiteral("networkError=%1, errorNo=%2, errorString=%3")
                                         .arg(QString::number(networkError), QString::number(errorNo), errorString);
    setStatus(Failed);
    QString message = qtTrId("ID_imageuploader_FailedGetQRC");
    if (isRefused)
        message += WebProxyError::convertGetPicQcodeError(networkError, errorNo);
    offerRetry(m_codeWindow, message);
}

void ImageUploader::offerRetry(QWidget *parent, const QString &message)
{
    auto *box = ThemeMessageBox<0>::createBox(parent, ZelUtils::getMessageBoxTitle(QMessageBox::Critical), message,
                                              ZelMessageBox::Ok | ZelMessageBox::Cancel, ZelMessageBox::Ok, nullptr);
    box->button(ZelMessageBox::Ok)->setText(qtTrId("ID_Retry"));
    box->button(ZelMessageBox::Cancel)->setText(qtTrId("ID_Cancel"));
    // Retry ends the failed pass inside requestPicQcode and begins another. Cancel ends it and
    // tells the host. Both emit closeQcodeWidget, which puts this box away.
    connect(box, &ZelMessageBox::buttonClicked, this, [this](ZelMessageBox::StandardButton button) {
        if (button == ZelMessageBox::Ok) {
            requestPicQcode();
            return;
        }
        closeMemberWidget();
        emit rejectUploadImage();
    });
    // It may be in the middle of its own signal.
    connect(this, &ImageUploader::closeQcodeWidget, box, &QWidget::hide);
    connect(this, &ImageUploader::closeQcodeWidget, box, &QObject::deleteLater);
    box->open();
}

// The photo

void ImageUploader::onUploadPhoto()
{
    // Failed is allowed too, so a wrong photo does not shut out a good one after it. While
    // m_reading is set, a further photo is turned away.
    if ((m_status != CodeShown && m_status != Failed) || m_reading) {
        qCInfo(logBoard) << "operator is canceled";
        return;
    }
    // Takes away the code window and also a retry box that is still open.
    emit closeQcodeWidget();
    if (m_command.getTag() != PhotoTag) {
        qCWarning(logBoard) << "tag error, UploadPhotoInfo will be ignore";
        setStatus(Failed);
        return;
    }
    if (!isForThisRequest()) {
        qCWarning(logBoard) << "imageIndex or is error, UploadPhotoInfo will be ignore";
        setStatus(Failed);
        return;
    }
    // Whoever has seen the code may send what takes long to read.
    m_reading = std::make_unique<QObject>();
    // The worker just carries this pointer along; it is tested back in the GUI thread. If the pass
    // has ended meanwhile it is null, and the photo is dropped.
    const QPointer<QObject> reading = m_reading.get();
    QThreadPool::globalInstance()->start([this, reading, photos = m_command.getPhotoData()] {
        const QImage photo = PictureDecoder::decode(parsePixmapArray(photos), LargestPhoto, true);
        const auto deliver = [this, reading, photo] {
            if (reading)
                onPhotoRead(photo);
        };
        QMetaObject::invokeMethod(qApp, deliver, Qt::QueuedConnection); // the application waits for its threads
    });
}

void ImageUploader::onPhotoRead(const QImage &photo)
{
    // The dialog takes the pointer away from all boards.
    if (m_pointer->isDown()) {
        // Looks again every 50 ms until the pointer is up. With m_reading as context, the end of
        // the pass also ends the waiting.
        QTimer::singleShot(50ms, m_reading.get(), [this, photo] { onPhotoRead(photo); });
        return;
    }
    m_reading.reset();
    if (photo.isNull()) {
        qCWarning(logBoard) << "image count is 0, UploadPhotoInfo will be ignore";
        setStatus(Failed);
        // The code window was closed when the photo came, so the box belongs to the container.
        offerRetry(m_container, qtTrId("ID_TheFileEncounteredProblem"));
        return;
    }
    confirm(QPixmap::fromImage(photo));
}

bool ImageUploader::isForThisRequest() const
{
    const QJsonObject appendix = QJsonDocument::fromJson(m_command.getAppendix()).object();
    // The ids arrive as strings of digits; a missing or unreadable one becomes 0.
    const auto id = [&appendix](const char *name) { return appendix.value(name).toString().toULongLong(); };
    const QPointer<Model> classroom = Model::getInstance();
    return classroom && id("SID") == classroom->getSchoolId() && id("CourseID") == classroom->getCourseId() &&
           id("CID") == classroom->getClassroomId() && appendix.value("TimeStamp").toString() == m_imageIndex;
}

QByteArray ImageUploader::parsePixmapArray(const QByteArray &json)
{
    constexpr int LongestStart = 50;
    const QString marker = QStringLiteral("base64,");
    const QJsonArray photos = QJsonDocument::fromJson(json).array();
    for (const QJsonValue &each : photos) {
        const QString text = each.toString();
        // In "data:image/png;base64,AAAA" the marker is found at 15 and is 7 long, so the data
        // begins at 22. Looking at the first 50 characters spares a search through a whole photo.
        // The first entry that fits is returned, and the others are ignored.
        const int start = text.leftRef(LongestStart).indexOf(marker);
        if (start >= 0 && text.startsWith(QLatin1String("data:image/")))
            return QByteArray::fromBase64(text.midRef(start + marker.size()).toUtf8());
    }
    return QByteArray();
}

void ImageUploader::confirm(const QPixmap &photo)
{
    setStatus(PhotoShown);
    const QPointer<UploadPhotoDialog> dialog = new UploadPhotoDialog(m_container);
    connect(this, &ImageUploader::closeUploadDialog, dialog, &QWidget::close);
    dialog->setPixmap(photo);
    // Runs an event loop of its own, in which the pass can be ended or the container can take the
    // dialog with it. Hence the weak pointer and the second look at the status.
    const bool isAccepted = dialog->exec() == QDialog::Accepted;
    if (dialog)
        dialog->deleteLater();
    // Otherwise the flow was ended or begun anew meanwhile.
    if (m_status != PhotoShown || !dialog)
        return;
    // The host may ask for the next photo at once.
    setStatus(Idle);
    if (!isAccepted) {
        emit rejectUploadImage();
        return;
    }
    // The dialog is still alive here, as deleteLater waits for the event loop.
    m_photo = dialog->pixmap();
    qCInfo(logBoard) << "upload image to whiteboard succeed, whiteboard name: " << m_whiteboardName;
    emit acceptUploadImage();
}
