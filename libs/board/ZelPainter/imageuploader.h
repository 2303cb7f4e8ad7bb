#pragma once

#include "LinkEngine/commanduploadphoto.h"
#include "zelpainterglobal.h"

#include <QObject>
#include <QPixmap>
#include <QPointer>

#include <memory>

class PointerWatch;

/**
 * Brings a photo from the user's phone: asks the web server for a page that takes photos, shows its address as a code,
 * waits for the photo and lets the user turn and accept it. It puts nothing on a board itself: the host hears of the
 * accepted photo and inserts it.
 *
 * One for the process, which lives as long as the application. GUI thread only. Windows open above the container, which
 * the host sets first.
 */
class ZELPAINTER_EXPORT ImageUploader : public QObject
{
    Q_OBJECT

public:
    static ImageUploader *instance();

    /** Keeps the one that is set, until cleanContainer(). */
    void initContainer(QWidget *container);
    /** Asks for a photo for the board of this name. */
    void uploadByQRCode(const QString &whiteboardName);
    void cancelUploadByQRCode();
    /** Closes all windows, without a signal to the host. */
    void closeMemberWidget();

    /** The board for which the last photo was wanted. */
    QString whiteboardName() const { return m_whiteboardName; }
    /** The last accepted photo. */
    QPixmap *pixmap() { return &m_photo; }

signals:
    void loadQrCodeSignal(QPixmap pix);
    void acceptUploadImage();
    void rejectUploadImage();
    /** Another board wants a photo while one was being waited for. */
    void whiteboardChanged(QString oldWhiteboardName, QString newWhiteboardName);
    void closeQcodeWidget();
    void closeUploadDialog();
    /** By the user. A photo may still come. */
    void codeClosed();

public slots:
    void cleanContainer();

private slots:
    void onGetPicQcodeFinished(QString url, QString imageIndex, int networkError, int errorNo, QString errorString);
    void onUploadPhoto();

private:
    enum Status : int { Idle = 0, Requested = 1, CodeShown = 2, PhotoShown = 3, Failed = 4 };

    ImageUploader();
    ~ImageUploader() override;

    void requestPicQcode();
    void openCodeWindow();
    bool isForThisRequest() const;
    /** The first photo of the list, as its bytes. */
    static QByteArray parsePixmapArray(const QByteArray &json);
    /** Null for bytes that are no picture. */
    void onPhotoRead(const QImage &photo);
    void confirm(const QPixmap &photo);
    void offerRetry(QWidget *parent, const QString &message);
    void setStatus(Status status);

    CommandUploadPhoto m_command;
    QString m_whiteboardName;
    /** Tells the request from earlier ones. */
    QString m_imageIndex;
    QPixmap m_photo;
    Status m_status = Idle;
    QPointer<QWidget> m_container;
    QPointer<QWidget> m_codeWindow;
    QPointer<QObject> m_request;
    /** There as long as a photo may come. */
    std::unique_ptr<PointerWatch> m_pointer;
    /** There while a photo is being read. Who ends that deletes it. */
    std::unique_ptr<QObject> m_reading;
};
