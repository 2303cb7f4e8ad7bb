/*
 * Turns a picture, sticker or mark into binary records and back, for item records, draw records
 * and finished drawings. A mode byte tells what follows it: encoded image bytes, a figure code, or
 * JSON with an address. Bytes that were read go to showBytes, and addresses are set before
 * fetchPicture runs. The fields carry no names, so each reader must take them in the order and
 * width in which its writer put them down.
 */
#include "transwbf/wbfobject.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxpixmap.h"

#include <QDataStream>
#include <QJsonDocument>
#include <QtEndian>

#include <cmath>

namespace {

const QString jsonKey = QStringLiteral("bbImage");
const QString urlKey = QStringLiteral("url");
const QString isFullUrlKey = QStringLiteral("isFullUrl");
// Four bytes wide on purpose: in front of a qint16 it looks like the length of a byte array, so
// decodeDrawFields can read a figure with readBytes. With the default byte order, code 102 is
// written as 00 00 00 02 00 66.
const qint32 codeLength = 2;
const int firstEmoji = 101;
const int lastEmoji = 199;

/** Unlike the operator, which marks null arrays with a length of their own. */
void writeBytes(QDataStream &stream, const QByteArray &bytes)
{
    stream.writeBytes(bytes.constData(), uint(bytes.size()));
}

// A stream that ends too early gives an empty array and a bad stream status, so callers test for
// empty data.
QByteArray readBytes(QDataStream &stream)
{
    QByteArray bytes;
    stream >> bytes;
    return bytes;
}

} // namespace

/** The kind of a mark, or the code of a sticker. */
qint16 ZelXPixmap::figureCode() const
{
    return qint16(m_kind == KindEmoji ? m_emojiCode : m_kind);
}

// Codes from 101 to 199 are stickers, the rest are kinds: 150 gives KindEmoji with emoji code 150,
// while 201 gives KindWrongMark with emoji code 0.
void ZelXPixmap::setFigure(qint16 code)
{
    const bool isEmoji = code >= firstEmoji && code <= lastEmoji;
    m_kind = isEmoji ? quint32(KindEmoji) : quint32(code);
    m_emojiCode = isEmoji ? quint16(code) : 0;
}

QByteArray ZelXPixmap::urlJson() const
{
    const QJsonObject address{{isFullUrlKey, m_isFullUrl ? "1" : "0"}, {urlKey, m_url}};
    return QJsonDocument(QJsonObject{{jsonKey, address}}).toJson(QJsonDocument::Compact);
}

// A missing flag counts as not full, just like "0". JSON that can't be parsed ends as an empty
// address.
void ZelXPixmap::setUrlJson(const QByteArray &json)
{
    const QJsonObject address = QJsonDocument::fromJson(json).object().value(jsonKey).toObject();
    const QString isFullUrl = address.value(isFullUrlKey).toVariant().toString();
    setUrl(address.value(urlKey).toString(), !isFullUrl.isEmpty() && isFullUrl != QLatin1String("0"));
}

QRectF ZelXPixmap::readBox(QDataStream &stream, const TransMatrix &m) const
{
    const QPointF corner = readPoint(stream, m);
    // A size is no place: it is scaled with the matrix but not shifted.
    const QPointF size = readPoint(stream, {0, 0, m.xScale, m.yScale});
    return QRectF(corner, QSizeF(size.x(), size.y()));
}

void ZelXPixmap::writeBox(QDataStream &stream, const QRectF &box) const
{
    writePoint(stream, box.topLeft());
    writePoint(stream, QPointF(box.width(), box.height()));
}

// Item records

void ZelXPixmap::writePayload(QDataStream &stream, const RecordForm &form)
{
    writeBox(stream, sceneBox());
    stream << quint8(form.compact ? 0 : m_carriedByte);
    if (m_kind != KindPicture) {
        stream << quint8(DataFigure) << codeLength << figureCode();
        return;
    }
    // What is still on its way must arrive for whoever opens the document.
    const bool needsUrl = form.compact && !hasFullPicture();
    // With an address, the bytes at hand still follow the JSON, to be shown until the full picture
    // arrives. Only compact records get this mode.
    stream << quint8(needsUrl ? DataUrl : DataImage);
    if (needsUrl)
        writeBytes(stream, urlJson());
    writeBytes(stream, getPixmapData(uint(form.saveMode)));
    // Figures have returned already, so their records end without an address. readPayload tests
    // m_kind for the same reason.
    if (form.compact && form.withUrl) {
        stream << m_isFullUrl;
        writeBytes(stream, m_url.toUtf8());
    }
}

void ZelXPixmap::readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form)
{
    const QRectF box = readBox(stream, m);
    quint8 mode = 0;
    stream >> m_carriedByte >> mode;
    switch (mode) {
    case DataImage:
        m_kind = KindPicture;
        // Some boards leave the first one empty.
        if (!showBytes(readBytes(stream)) && form.compact)
            showBytes(readBytes(stream));
        break;
    case DataFigure: {
        qint32 length = 0;
        qint16 code = 0;
        stream >> length >> code;
        setFigure(code);
        break;
    }
    case DataUrl:
        if (!form.compact)
            break;
        m_kind = KindPicture;
        setUrlJson(readBytes(stream));
        showBytes(readBytes(stream));
        break;
    default:
        break;
    }
    if (form.compact && form.withUrl && m_kind == KindPicture) {
        bool isFullUrl = false;
        stream >> isFullUrl;
        setUrl(QString::fromUtf8(readBytes(stream)), isFullUrl);
        if (mode == DataImage)
            m_shownUrl = getPixmapUrl();
    }
    // An unusable box leaves the item's old one, but the rest of the record has been read all the
    // same.
    if (isUsableBox(box))
        setBox(box);
    m_drawFinished = true;
    // Comes last, when both the address and what is already shown are known.
    fetchPicture();
}

void ZelXPixmap::deserialize(QDataStream &stream)
{
    WbfObject::_tagPixmap record;
    stream >> record;
    m_kind = KindPicture;
    showBytes(record.picture.bytes);
    // Some old boards stored no scale.
    const auto usable = [](double scale) { return scale != 0 && std::isfinite(scale) ? scale : 1.0; };
    // The stored size includes the scale, so it is divided out: a recovered width of 300 with an
    // xScale of 1.5 gives 200. A scale of zero, infinity or NaN counts as 1.
    const QRectF box(m_scene->recoveryX(record.x), m_scene->recoveryY(record.y),
                     m_scene->recoveryX(record.width) / usable(record.xScale),
                     m_scene->recoveryY(record.height) / usable(record.yScale));
    if (isUsableBox(box))
        setBox(box);
    m_drawFinished = true;
}

// Draw records

void ZelXPixmap::encodeDrawFields(QDataStream &stream)
{
    // The corner is left out, because decodeDrawFields takes it from the first point of the
    // drawing.
    writePoint(stream, QPointF(m_width, m_height));
    stream << m_carriedByte;
    if (m_kind != KindPicture) {
        stream << quint8(DataFigure) << codeLength << figureCode();
        return;
    }
    const QByteArray whole = getPixmapData(Board::SaveFullSize);
    const bool isTooLarge = m_url.isEmpty() && needsUpload(whole);
    stream << quint8(DataImage);
    // Without an address, 400 x 300 pixels travel whole, being under the limit of 188800. A
    // picture of 600 x 400 is over it: with a file of 81920 bytes it is sent 280 pixels wide, 600
    // * sqrt(20480 / 81920) - 20.
    writeBytes(stream, isTooLarge || !m_url.isEmpty() ? getZippedPixmapData(whole) : whole);
    // The reader expects two arrays after the mode, even when the second has nothing to say.
    writeBytes(stream, QByteArray());
    if (isTooLarge)
        uploadEncodedImage(whole, true);
}

void ZelXPixmap::decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first)
{
    const QPointF size = readPoint(stream, TransMatrix());
    quint8 mode = 0;
    stream >> m_carriedByte >> mode;
    const QByteArray data = readBytes(stream);
    const QByteArray appendix = readBytes(stream);
    const QRectF box(first.pos(), QSizeF(size.x(), size.y()));
    // Checked before size, kind or picture change. The status tells the caller that the record is
    // of no use.
    if (!isUsableBox(box)) {
        stream.setStatus(QDataStream::ReadCorruptData);
        return;
    }
    m_width = box.width();
    m_height = box.height();
    if (mode == DataFigure) {
        if (data.size() >= codeLength)
            setFigure(qFromBigEndian<qint16>(data.constData()));
    } else if (mode == DataUrl) {
        // In this mode the first array is the JSON and the second the picture to show meanwhile.
        showBytes(appendix);
        setUrlJson(data);
        fetchPicture();
    } else if (mode == DataImage) {
        showBytes(data.isEmpty() ? appendix : data);
    }
}

void ZelXPixmap::encodeDrawing(QDataStream &stream)
{
    stream << m_carriedByte;
    if (m_kind != KindPicture) {
        stream << quint8(DataFigure) << codeLength << figureCode();
        return;
    }
    stream << quint8(m_url.isEmpty() ? DataImage : DataUrl);
    // Unlike a draw record, this one starts no upload and makes no smaller picture: it holds
    // either the whole file or just the address.
    writeBytes(stream, m_url.isEmpty() ? getPixmapData(Board::SaveFullSize) : urlJson());
    writeBytes(stream, QByteArray());
}

void ZelXPixmap::decodeDrawing(QDataStream &stream)
{
    quint8 mode = 0;
    stream >> m_carriedByte >> mode;
    const QByteArray data = readBytes(stream);
    // Without data, the item keeps its kind and picture.
    if (data.isEmpty())
        return;
    if (mode == DataImage) {
        m_kind = KindPicture;
        showBytes(data);
    } else if (mode == DataUrl) {
        m_kind = KindPicture;
        setUrlJson(data);
        fetchPicture();
    }
}
