// The picture behind every item of the board.

#include "ZelBaseSupport/lmsgetfilesinfohttppod.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBaseInterface/zelwebproxy.h"
#include "zel_guard/picturefile.h"
#include "zelgraphicsscene.h"
#include "zelx/picturedecoder.h"
#include "zelx/zelxpixmap.h"

#include <QDataStream>
#include <QJsonDocument>

namespace {

const quint8 skinTag = 10;

// An angle of 0 gives back the same shared picture. Otherwise the result is as large as the turned
// bounds: 800 x 600 at 90 degrees becomes 600 x 800.
QPixmap turned(const QPixmap &picture, double degrees)
{
    return degrees == 0 ? picture : picture.transformed(QTransform().rotate(degrees));
}

/** With a host, the address is complete. */
QString addressIn(const QJsonObject &info)
{
    const QString url = info.value(QStringLiteral("url")).toString();
    const QString host = info.value(QStringLiteral("host")).toString();
    // A host without a scheme is left out. The bare path that remains is completed by
    // fullAddress() before the download.
    if (!host.contains(QLatin1String("http")))
        return url;
    return host + (host.endsWith(QLatin1Char('/')) ? "" : "/") + url;
}

} // namespace

void ZelXPixmap::becomeSkin()
{
    m_isSkin = true;
    m_kind = KindPicture;
    m_drawFinished = true;
    onViewModeAndTypeChanged();
}

/** What the host says of a background. It covers the whole board. */
void ZelXPixmap::takeSkinInfo(const QJsonObject &info)
{
    becomeSkin();
    m_angle = quint16(info.value(QStringLiteral("angle")).toInt());
    const QString fileId = info.value(QStringLiteral("fileId")).toString();
    QString url = addressIn(info);
    // An empty address for the known file must not count as a change, or a mere turn would drop
    // m_skinOrigin and load the file again.
    if (url.isEmpty() && !fileId.isEmpty() && fileId == m_fileId)
        url = m_skinUrl; // the same file, perhaps turned
    if (fileId != m_fileId || url != m_skinUrl)
        setSkinFile(fileId, url);
    setBox(QRectF(0, 0, m_scene->recoveryX(1.0), m_scene->recoveryY(1.0)));
}

/** Nothing of the background before it may come any more. */
void ZelXPixmap::setSkinFile(const QString &fileId, const QString &url)
{
    m_fileId = fileId;
    m_skinUrl = url;
    m_skinUrlRetried = false;
    m_skinOrigin = QPixmap();
    // Clears the request number, so late answers and running decodings no longer match.
    // endDownload() below then closes the wait that fetch() opened on the scene.
    stopFetching();
    showPicture(QPixmap());
    endDownload(false);
}

void ZelXPixmap::setSkinInfo(const QJsonObject &info)
{
    if (!getView())
        return;
    // Read before takeSkinInfo() overwrites it: turnSkin() needs the old angle to undo the old
    // turn.
    const quint16 shownAngle = m_angle;
    takeSkinInfo(info);
    // An unturned original is still here only if file and address stayed the same, because
    // setSkinFile() drops it. Then turning is enough and nothing is loaded.
    if (!m_skinOrigin.isNull())
        showSkin(m_skinOrigin);
    else if (m_fileId.isEmpty() && m_skinUrl.isEmpty() && !m_size.isEmpty())
        turnSkin(shownAngle); // it came as pixels
    else if (m_skinUrl.isEmpty())
        requestSkinUrl();
    else
        fetchSkin();
}

// For a background without a file there is no unturned original. The shown picture is turned back
// by the old angle, and showSkin() applies the new one: from 90 to 180 means -90, then 180.
void ZelXPixmap::turnSkin(quint16 shownAngle)
{
    if (m_angle == shownAngle)
        return;
    const QPixmap shown = pixmap();
    if (!shown.isNull()) {
        showSkin(turned(shown, -double(shownAngle)));
        return;
    }
    // The pixels are not decoded now, so they come from the encoded bytes. File and size are
    // captured as values, and the work done aside does not touch the item.
    PictureDecoder::decodeAside(
        this,
        [file = m_encoding.bytes, size = moderateSize()]() -> PictureDecoder::Result {
            return {PictureFile::imageFromData(file, size, false), {}};
        },
        [this, file = m_encoding.bytes, shownAngle](const PictureDecoder::Result &result) {
            // Meanwhile other bytes may have taken their place; then this result is dropped.
            if (m_encoding.bytes == file && !result.image.isNull())
                showSkin(turned(QPixmap::fromImage(result.image), -double(shownAngle)));
        });
}

void ZelXPixmap::setSkinInfoWithPixmap(const QJsonObject &info, const QPixmap &pixmap)
{
    takeSkinInfo(info);
    // The picture is expected unturned. takeSkinInfo() has to come first, as it sets the angle
    // used here.
    showSkin(pixmap);
    if (m_skinUrl.isEmpty())
        requestSkinUrl();
}

void ZelXPixmap::showSkin(const QPixmap &picture)
{
    showPicture(turned(picture, m_angle));
}

void ZelXPixmap::fetchSkin()
{
    fetch(fullAddress(m_skinUrl));
}

void ZelXPixmap::requestSkinUrl()
{
    const QString fileId = m_fileId;
    if (fileId.isEmpty())
        return;
    if (ZelPainterBase::ZelWebProxy *proxy = webProxy()) {
        // Set before asking, since the answer comes by a signal that onSkinUrl() accepts only
        // while this is set.
        m_isSkinUrlWanted = true;
        proxy->requestGetClouddiskFilesInfoByHomeworkFileId(fileId);
        return;
    }
    LMSGetFilesInfoHttpPod request({fileId}, ZelEngine::CoreEngine::instance()->userId(), this);
    request.getFuture().then(this, [this, fileId](const LMSGetFilesInfoHttpPod::Answer &answer) {
        m_isSkinUrlWanted = true;
        onSkinUrl(fileId, LMSGetFilesInfoHttpPod::pathOf(fileId, answer));
    });
}

// The flag is cleared as the last part of the test. An answer for another file, or one without a
// path, therefore leaves the wait open, and a second good answer is ignored.
void ZelXPixmap::onSkinUrl(const QString &fileId, const QString &path)
{
    // Meanwhile the board may have got another background.
    if (fileId != m_fileId || path.isEmpty() || !std::exchange(m_isSkinUrlWanted, false))
        return;
    m_skinUrl = path;
    fetchSkin();
}

/** The file may have moved. */
void ZelXPixmap::retrySkin()
{
    // One retry for each file: the flag stays set after the first failure until setSkinFile()
    // clears it.
    if (!std::exchange(m_skinUrlRetried, true))
        requestSkinUrl();
}

QJsonObject ZelXPixmap::getSkinInfo() const
{
    return {{"fileId", m_fileId}, {"url", m_skinUrl}, {"angle", m_angle}};
}

QPixmap ZelXPixmap::getSkinOriginImage() const
{
    return turned(pixmap(), -double(m_angle));
}

void ZelXPixmap::encodeSkin(QDataStream &stream)
{
    // The record is collected apart because its length has to stand before it in the stream.
    QByteArray record;
    QDataStream fields(&record, QIODevice::WriteOnly); // at double precision, whatever the document has
    fields << skinTag;
    writeBox(fields, sceneBox());
    fields << quint8(0);
    if (m_kind != KindPicture) {
        // The 2 is the length in bytes of the code that follows; decodeSkin() reads both.
        fields << quint8(DataFigure) << m_angle << quint32(2) << qint16(m_kind);
    } else if (m_fileId.isEmpty() && m_skinUrl.isEmpty()) {
        const QByteArray bytes = m_size.isEmpty() ? QByteArray() : getPixmapData(Board::SaveFullSize);
        fields << quint8(DataImage) << m_angle;
        // Writes length and bytes as >> expects them for a QByteArray. A null array gets the
        // length 0 here, where << would write 0xffffffff.
        fields.writeBytes(bytes.constData(), uint(bytes.size()));
    } else {
        const QJsonObject file{{"fileID", m_fileId}, {"url", m_skinUrl}};
        fields << quint8(DataFile) << m_angle
               << QJsonDocument(QJsonObject{{"homework", file}}).toJson(QJsonDocument::Compact);
    }
    stream.writeBytes(record.constData(), uint(record.size()));
}

void ZelXPixmap::decodeSkin(QDataStream &stream, bool apply)
{
    // Has to come before the mode is looked at, as it resets the kind that a figure sets below.
    becomeSkin();
    quint8 tag = 0, reserved = 0, mode = 0;
    stream >> tag;
    QRectF box = readBox(stream, TransMatrix());
    stream >> reserved >> mode >> m_angle;
    // The box just read is not used for a file: when applied, takeSkinInfo() sets that of the
    // whole board.
    if (mode == DataFile) {
        decodeSkinFile(stream, apply);
        return;
    }
    // Pixels or a figure replace the file. If its id or address stayed, encodeSkin() would write
    // an image as a file.
    if (!m_fileId.isEmpty() || !m_skinUrl.isEmpty())
        setSkinFile(QString(), QString());

    if (mode == DataImage) {
        QByteArray bytes;
        stream >> bytes;
        if (apply)
            showBytes(bytes);
    } else if (mode == DataFigure) {
        qint32 length = 0;
        qint16 code = 0;
        stream >> length >> code;
        m_kind = quint32(code);
        // A figure takes only its position from the record and keeps its present size.
        box.setSize(QSizeF(m_width, m_height));
    }
    if (isUsableBox(box))
        setBox(box);
}

void ZelXPixmap::decodeSkinFile(QDataStream &stream, bool apply)
{
    QByteArray json;
    stream >> json;
    const QJsonObject reference = QJsonDocument::fromJson(json).object();
    const QJsonObject file = reference.value(QStringLiteral("homework")).toObject();
    QJsonObject info{{"fileId", file.value("fileID")}, {"url", file.value("url")}, {"angle", m_angle}};
    const QJsonObject cosFile = reference.value(QStringLiteral("cosFile")).toObject();
    // A complete host here outweighs the "homework" entry. The file id is then empty, and the
    // address alone names the picture.
    if (cosFile.value(QStringLiteral("host")).toString().contains(QLatin1String("http")))
        info = {{"url", cosFile.value("url")}, {"host", cosFile.value("host")}};
    if (apply) {
        setSkinInfo(info);
        return;
    }
    // Without apply the reference is only noted: no picture is cleared and no download begins.
    m_fileId = info.value(QStringLiteral("fileId")).toString();
    m_skinUrl = addressIn(info);
}
