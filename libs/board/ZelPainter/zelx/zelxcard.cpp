/*
 * Keeps the id, address, name and length of a media file together with a box on the board, and
 * carries them through records and draw commands. New cards come in by setFile, records by
 * readPayload, and draw commands by decodeDrawFields and setDrawdata. They place the card with
 * setBox and tell the subclass through onFileChanged, which a draw command without a usable place
 * doesn't reach. The storage kind has to be set before the appendix is read, since it decides
 * whether the id and address are taken from there.
 */
#include "zelx/zelxcard.h"

#include "ZelCoreEngine/coreengine.h"
#include "cloudstorage.h"
#include "commands/newcommands/taggedbinary.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/ubgeometryutils.h"

#include <QDir>
#include <QGraphicsSceneHoverEvent>
#include <QJsonDocument>
#include <QJsonObject>

#include <cmath>

namespace {

/** The file has an id and addresses in the appendix. */
const quint8 cloudStorage = 3;
const QString appendixKey = QStringLiteral("homework");

/** Keeps the value when the record ends before it. */
template <typename Value>
void take(QDataStream &stream, Value &value)
{
    // A failed read can still write a zero, so it goes into a local value first.
    Value read{};
    stream >> read;
    if (stream.status() == QDataStream::Ok)
        value = read;
}

bool isWeb(const QUrl &url)
{
    return url.scheme() == QLatin1String("http") || url.scheme() == QLatin1String("https");
}

} // namespace

ZelXCard::ZelXCard(ZelGraphicsScene *scene, QGraphicsItem *parent, int type, QSizeF size)
    : ZelXShape(scene)
    , QAbstractGraphicsShapeItem(parent)
    , m_designSize(size)
{
    m_type = type;
    m_originX = m_originY = 0;
    m_width = size.width();
    m_height = size.height();
    // The board selects and moves items itself.
    QGraphicsItem::setFlags(ItemSendsGeometryChanges | ItemUsesExtendedStyleOption | ItemIsFocusable);
    setAcceptHoverEvents(true);
}

ZelXCard::~ZelXCard() = default;

ZelXShape *ZelXCard::clone()
{
    auto *copy = static_cast<ZelXCard *>(ZelXShape::clone());
    if (!copy)
        return nullptr;
    copy->m_fileId = m_fileId;
    copy->m_fileName = m_fileName;
    copy->m_duration = m_duration;
    copy->m_auxFlag = m_auxFlag;
    copy->m_storageKind = m_storageKind;
    copy->m_url = m_url;
    copy->updateGeometry();
    return copy;
}

void ZelXCard::updateGeometry()
{
    // The area that the card leaves has to be repainted too, so the old rectangle is taken before
    // the item turns and moves.
    const QRectF before = sceneBoundingRect();
    // The item's own origin is its corner, so without this the card would turn about that corner.
    setTransformOriginPoint(boundingRect().center());
    setRotation(m_rotation);
    QGraphicsItem::setPos(m_originX, m_originY);
    if (scene())
        scene()->update(before | sceneBoundingRect());
}

QPainterPath ZelXCard::shape() const
{
    QPainterPath path;
    path.addRect(boundingRect());
    return path;
}

void ZelXCard::setFile(QPointF centre, const QString &fileId, const QString &url, const QString &fileName,
                       quint32 durationMs)
{
    m_duration = toSeconds(durationMs);
    m_url = url;
    m_fileName = fileName;
    m_fileId = fileId;
    updateBoundingRect(centre);
    // A centre of (200, 100) and a design size of 100 by 40 put the corner at (150, 80).
    setBox(centre - QPointF(m_designSize.width(), m_designSize.height()) / 2, m_designSize);
    onFileChanged();
}

bool ZelXCard::setBox(QPointF origin, QSizeF size)
{
    if (!UBGeometryUtils::isBoardPoint(origin)) {
        qCWarning(logBoard) << "card without a place on the board" << origin;
        return false;
    }
    // A side may be anything from 1 up to the full page. NaN fails the comparisons and so counts
    // as unusable.
    const auto isUsable = [](double length, double most) { return length >= 1 && length <= most; };
    announceGeometryChange();
    // One bad side replaces both, so that the proportions stay right: 300 by 0.5 turns into the
    // design size.
    if (!isUsable(size.width(), m_scene->recoveryX(1)) || !isUsable(size.height(), m_scene->recoveryY(1)))
        size = m_designSize;
    m_width = size.width();
    m_height = size.height();
    m_originX = origin.x();
    m_originY = origin.y();
    m_centreX = m_originX + m_width / 2;
    m_centreY = m_originY + m_height / 2;
    m_drawFinished = true;
    updateGeometry();
    return true;
}

quint32 ZelXCard::toSeconds(quint32 milliseconds)
{
    // 1999 ms give 1, and 400 ms are raised from 0 to 1, because durationText shows a length of 0
    // as unknown.
    return milliseconds == 0 ? 0 : std::max(1u, milliseconds / 1000);
}

QString ZelXCard::durationText(int seconds) const
{
    if (m_duration == 0)
        return QStringLiteral("--:--");
    const auto twoDigits = [](int number) { return QStringLiteral("%1").arg(number, 2, 10, QLatin1Char('0')); };
    // The length of the file picks the form, so the form doesn't change while the seconds run. A
    // file of 3600 seconds shows second 75 as 01:15, one of 7200 shows second 3725 as 1:02:05.
    if (m_duration <= 3600)
        return twoDigits(seconds / 60) + ':' + twoDigits(seconds % 60);
    return QString::number(seconds / 3600) + ':' + twoDigits(seconds % 3600 / 60) + ':' + twoDigits(seconds % 60);
}

QUrl ZelXCard::fileAddress(const QString &url)
{
    const QUrl address = QUrl(CloudStorage::addressOf(url)).adjusted(QUrl::NormalizePathSegments);
    if (isWeb(address))
        return address;
    // The player also runs commands that are written as addresses, and anybody may have written the record.
    const QUrl folder(ZelEngine::CoreEngine::instance()->storageHost());
    if (!folder.isLocalFile() || !address.isLocalFile())
        return QUrl();
    // Steps such as .. are resolved before the paths are compared, so a path that climbs out of
    // the folder no longer begins with it.
    const QString path = QDir::cleanPath(address.toLocalFile());
    const QString root = QDir::cleanPath(folder.toLocalFile());
    // The slash belongs to the test: with the folder /data/store, /data/store/a.mp3 passes and
    // /data/store2/a.mp3 gives an empty address.
    return path.startsWith(root + '/') ? QUrl::fromLocalFile(path) : QUrl();
}

// Records

QByteArray ZelXCard::appendix() const
{
    if (m_storageKind != cloudStorage)
        return QByteArray();
    QJsonObject file{{"fileID", m_fileId}, {"url", m_url}};
    writeFile(file);
    return QJsonDocument(QJsonObject{{appendixKey, file}}).toJson(QJsonDocument::Compact);
}

void ZelXCard::setAppendix(const QByteArray &json)
{
    const QJsonObject appendix = QJsonDocument::fromJson(json).object();
    // Text that isn't a JSON object yields an empty one, so the id and address stay as they were.
    if (m_storageKind != cloudStorage || !appendix.contains(appendixKey))
        return;
    const QJsonObject file = appendix.value(appendixKey).toObject();
    m_fileId = file.value("fileID").toString();
    m_url = file.value("url").toString();
    readFile(file);
}

void ZelXCard::writeDescription(QDataStream &stream) const
{
    stream << Board::_tagBinary(m_fileName.toUtf8()) << m_auxFlag << m_storageKind << Board::_tagBinary(appendix());
}

void ZelXCard::writePayload(QDataStream &stream, const RecordForm &form)
{
    writePoint(stream, QPointF(m_originX, m_originY));
    writePoint(stream, QPointF(m_width, m_height));
    // The compact form has 16 bits for the seconds and the full form 32; readPayload has to make
    // the same choice.
    if (form.compact)
        stream << quint16(m_duration);
    else
        stream << m_duration;
    writeDescription(stream);
}

void ZelXCard::readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form)
{
    const QPointF origin = readPoint(stream, m);
    if (stream.status() != QDataStream::Ok)
        return;
    // A size is scaled like the origin but not shifted, hence the two zeros.
    const QPointF size = readPoint(stream, {0, 0, m.xScale, m.yScale});
    if (form.compact) {
        quint16 duration = 0;
        take(stream, duration);
        m_duration = duration;
    } else {
        take(stream, m_duration);
    }
    Board::_tagBinary name, appendix;
    take(stream, name);
    take(stream, m_auxFlag);
    take(stream, m_storageKind);
    take(stream, appendix);
    m_fileName = toQString(name);
    setAppendix(appendix.bytes);
    setBox(origin, QSizeF(size.x(), size.y()));
    onFileChanged();
}

void ZelXCard::encodeDrawFields(QDataStream &stream)
{
    writePoint(stream, QPointF(m_width, m_height));
    stream << m_duration;
    writeDescription(stream);
}

void ZelXCard::decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first)
{
    double width = 0, height = 0;
    quint32 duration = 0;
    Board::_tagBinary name, appendix;
    // Starting from the present values keeps them when the fields end early.
    quint8 auxFlag = m_auxFlag;
    quint8 storageKind = m_storageKind;
    take(stream, width);
    take(stream, height);
    take(stream, duration);
    take(stream, name);
    take(stream, auxFlag);
    take(stream, storageKind);
    take(stream, appendix);
    setDrawdata(first.pos(), width, height, duration, toQString(name), auxFlag, storageKind, toQString(appendix));
    // Nobody could see or reach such a card.
    if (!m_drawFinished)
        stream.setStatus(QDataStream::ReadCorruptData);
}

void ZelXCard::setDrawdata(QPointF origin, double normWidth, double normHeight, quint32 duration,
                           const QString &fileName, quint8 auxFlag, quint8 storageKind, const QString &appendix)
{
    m_duration = duration;
    m_fileName = fileName;
    m_auxFlag = auxFlag;
    m_storageKind = storageKind;
    setAppendix(appendix.toUtf8());
    // The sides arrive as shares of the page: on a page 1000 wide, a width of 0.2 becomes 200.
    if (!setBox(origin, QSizeF(m_scene->recoveryX(normWidth), m_scene->recoveryY(normHeight))))
        return;
    m_centreX = m_originX + m_width / m_scaleX / 2;
    m_centreY = m_originY + m_height / m_scaleY / 2;
    onFileChanged();
}

// Under the view tool a hand tells that a click plays the card.

void ZelXCard::showHoverCursor(QGraphicsSceneHoverEvent *event, Qt::CursorShape shape)
{
    // Under the other tools the card gives up its own cursor, so that the one set beneath it
    // shows.
    if (!m_view || m_view->inputMode() != ZelPainterBase::ModeView) {
        unsetCursor();
        return;
    }
    setCursor(shape);
    event->ignore();
}

void ZelXCard::hoverEnterEvent(QGraphicsSceneHoverEvent *event)
{
    showHoverCursor(event, Qt::PointingHandCursor);
}

void ZelXCard::hoverMoveEvent(QGraphicsSceneHoverEvent *event)
{
    showHoverCursor(event, Qt::PointingHandCursor);
}

void ZelXCard::hoverLeaveEvent(QGraphicsSceneHoverEvent *event)
{
    showHoverCursor(event, Qt::OpenHandCursor);
}
