/*
 * Puts a picture, a sticker or a homework mark on the board, told apart by m_kind. The setters fix
 * the kind and then call setBox, which sets the geometry and places the item around its centre. A
 * homework mark instead gets its kind and size in takePress, and drawPt places it. When painting,
 * stickers and marks come from resource files named by figurePath, pictures from pixelsFor, with a
 * plain frame as long as there are no pixels.
 */
#include "zelx/zelxpixmap.h"

#include "ZelPainterBase/painttypes.h"
#include "imagematting/mattingmanager.h"
#include "multioperate/zelscenecontrol.h"
#include "view/windowpainting.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterhelper.h"
#include "zelx/picturedecoder.h"
#include "zelx/pixmapprivate.h"
#include "zelx/zelximagehandler.h"

#include <QPainter>
#include <QPixmapCache>
#include <QTimer>

namespace {

const double emojiSize = 60;
const double markSize = 25;
/** From the pointer up and left to the corner of a mark. */
const QPointF markOffset(12, 12);
/** Stickers with these codes are drawn from pixels. */
const int firstPixelEmoji = 110;
const int lastPixelEmoji = 129;
const QColor emptyFrame(0x8A, 0x90, 0x99);

void paintPixels(QPainter *painter, const QString &path, const QRectF &rect)
{
    QPixmap picture;
    // The resource path is the key, so items with the same figure share one pixmap. QPixmapCache
    // may drop entries, which is why a miss loads the file again.
    if (!QPixmapCache::find(path, &picture)) {
        picture = QPixmap(path);
        QPixmapCache::insert(path, picture);
    }
    painter->drawPixmap(rect, picture, picture.rect());
}

} // namespace

ZelXPixmap *ZelXPixmap::create(ZelGraphicsScene *scene)
{
    return static_cast<ZelXPixmap *>(createShape(ShapePicture, scene));
}

ZelXPixmap::ZelXPixmap(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXLinearShape(scene)
    , QGraphicsPixmapItem(parent)
    , m_pixmapPrivate(new PixmapPrivate(this))
{
    m_type = ShapePicture;
    // The board selects and moves items itself.
    QGraphicsItem::setFlags(ItemSendsGeometryChanges | ItemUsesExtendedStyleOption | ItemIsFocusable);
    followBoardTool(this);
}

ZelXPixmap::~ZelXPixmap()
{
    // Sets the amounts noted for this item to 0, so that the decoder doesn't go on counting an
    // item that is gone.
    if (PictureDecoder *decoder = this->decoder()) {
        decoder->setHeld(this, 0);
        decoder->setFileSize(this, 0);
    }
    if (!m_requestedUrl.isEmpty() && m_scene)
        m_scene->endDownloadPixmap();
}

void ZelXPixmap::setBox(const QRectF &box)
{
    // Has to come before the new size, because boundingRect is computed from m_width and m_height.
    announceGeometryChange();
    // boundingRect divides by the scale, so with 1 the item is exactly as large as the box.
    m_scaleX = m_scaleY = 1;
    m_originX = box.x();
    m_originY = box.y();
    m_width = box.width();
    m_height = box.height();
    m_centreX = box.center().x();
    m_centreY = box.center().y();
    updateGeometry();
}

void ZelXPixmap::updateGeometry()
{
    placeItem(this);
    // During matting its widget has to follow the picture to the new place.
    ZelSceneControl *control = m_pixmapPrivate->isMatting() && m_scene ? m_scene->getSceneControl() : nullptr;
    if (control && control->getMattingManager())
        control->getMattingManager()->updateWidgetGeometry(this);
}

void ZelXPixmap::setPixmapInfo(const QPixmap &pixmap, QPointF position, double scale, const QString &url,
                               bool isFullUrl)
{
    m_drawFinished = true;
    m_kind = KindPicture;
    showPicture(pixmap);
    setUrl(url, isFullUrl);
    // Read after setUrl, so that the pixels just shown are noted under the new address.
    m_shownUrl = getPixmapUrl();
    // The position is the upper left corner; a pixmap of 400 by 300 at scale 0.5 covers 200 by
    // 150.
    setBox(QRectF(position, QSizeF(pixmap.size()) * scale));
}

void ZelXPixmap::setRemotePixmap(QSize size, QPointF position, double scale, const QString &url, bool isFullUrl)
{
    m_drawFinished = true;
    m_kind = KindPicture;
    setUrl(url, isFullUrl);
    // The size comes from the caller because there may be no pixels yet. The box is set before the
    // fetch, so the item has its place and can show its frame meanwhile.
    setBox(QRectF(position, QSizeF(size) * scale));
    fetchPicture();
}

void ZelXPixmap::setCutPixmap(const QPixmap &pixmap, QSize size, QPointF position)
{
    m_drawFinished = true;
    m_kind = KindPicture;
    showPicture(pixmap);
    setUrl(QString(), true);
    // Here the size is given in scene units and doesn't depend on the number of pixels.
    setBox(QRectF(position, size));
}

void ZelXPixmap::setEmoji(quint16 code, QPointF position)
{
    m_drawFinished = true;
    m_kind = KindEmoji;
    m_emojiCode = code;
    setBox(QRectF(position, QSizeF(emojiSize, emojiSize)));
}

ZelXShape *ZelXPixmap::clone()
{
    auto *copy = static_cast<ZelXPixmap *>(ZelXShape::clone());
    if (!copy)
        return nullptr;
    copy->m_kind = m_kind;
    copy->m_emojiCode = m_emojiCode;
    copy->m_carriedByte = m_carriedByte;
    copy->m_fileId = m_fileId;
    copy->m_skinUrl = m_skinUrl;
    copy->m_angle = m_angle;
    copy->setUrl(m_url, m_isFullUrl);
    copy->m_shownUrl = m_shownUrl;
    copy->setFile(m_size, m_encoding.bytes);
    copy->m_shownSize = m_shownSize;
    copy->setPixels(m_pixels, m_pixelState);
    copy->updateGeometry();
    // Comes last, when address, file and pixels of the original have been copied and the fetch can
    // start from them.
    copy->fetchPicture();
    return copy;
}

// A homework tool

QPointF ZelXPixmap::takePress(QPointF press, Qt::KeyboardModifiers)
{
    // Without a view or a chosen grade the press passes through unchanged.
    const HomeworkGrade grade = m_view ? m_view->getCurrentTastType() : GradeNone;
    if (grade == GradeNone)
        return press;
    m_kind = grade;
    m_width = m_height = markSize;
    // A press at (100, 100) puts the corner at (88, 88), and the mark reaches to (113, 113), so
    // the pointer is near its middle.
    return press - markOffset;
}

void ZelXPixmap::drawPt(QPointF point, bool, bool)
{
    // Uses the size that takePress has set, so for a mark that has to run first. One point
    // completes the item.
    setBox(QRectF(point, QSizeF(m_width, m_height)));
    m_drawFinished = true;
}

void ZelXPixmap::drawEnd()
{
    m_drawFinished = true;
}

QVector<ZelXTabletPoint> ZelXPixmap::getDrawPoints(const ZelXTabletPoint &, Qt::KeyboardModifiers)
{
    // Moving on after the press adds no points.
    return {};
}

// What may be done with it. The marks of a grade belong to the teacher.

bool ZelXPixmap::isMark() const
{
    // Defined by exclusion: a kind added later counts as a mark until it is named here.
    return m_kind != KindPicture && m_kind != KindEmoji;
}

bool ZelXPixmap::mayTouchMarks() const
{
    return m_view && m_view->canDeleteHomeworkGradeIcon();
}

bool ZelXPixmap::canSelect()
{
    if (m_isSkin)
        return false;
    // For a mark the right to touch marks decides alone, and the general check isn't asked.
    // canCopy differs and needs both for a grade.
    return isMark() ? mayTouchMarks() : ZelXLinearShape::canSelect();
}

bool ZelXPixmap::canDelete()
{
    return isGrade() ? mayTouchMarks() : ZelXLinearShape::canDelete();
}

bool ZelXPixmap::canResize()
{
    return !isGrade() && ZelXLinearShape::canResize();
}

bool ZelXPixmap::canCopy()
{
    return (!isGrade() || mayTouchMarks()) && ZelXLinearShape::canCopy();
}

bool ZelXPixmap::canRotate()
{
    return !isMark() && ZelXLinearShape::canRotate();
}

void ZelXPixmap::onViewModeAndTypeChanged()
{
    if (m_isSkin)
        unsetCursor();
    else
        applyToolCursor();
}

// The graphics side

QVariant ZelXPixmap::itemChange(GraphicsItemChange change, const QVariant &value)
{
    // Sent after the change, so scene() is already the new one. The timer waits for the event
    // loop, and with this item as its context it doesn't fire once the item is deleted.
    if (change == ItemSceneHasChanged) {
        // Commands take items off the board and put them back at once.
        if (scene())
            m_isResting = false;
        else
            QTimer::singleShot(0, this, &ZelXPixmap::rest);
    }
    return QGraphicsPixmapItem::itemChange(change, value);
}

QRectF ZelXPixmap::boundingRect() const
{
    // Item coordinates have their zero at the centre, where placeItem puts the position. A width
    // of 200 at scale 2 gives -50 to 50.
    const QSizeF size(m_width / m_scaleX, m_height / m_scaleY);
    return QRectF(QPointF(-size.width() / 2, -size.height() / 2), size);
}

QPainterPath ZelXPixmap::shape() const
{
    QPainterPath path;
    // The whole rectangle can be hit, transparent parts of a picture included.
    path.addRect(boundingRect());
    return path;
}

QString ZelXPixmap::figurePath() const
{
    switch (m_kind) {
    case KindGoodMark:
        return QStringLiteral(":/images/homework/taskgood.svg");
    case KindBadMark:
        return QStringLiteral(":/images/homework/taskbad.svg");
    case KindEmoji: {
        // Code 110 leads to 110.png, code 109 to 109.svg.
        const bool isPixels = m_emojiCode >= firstPixelEmoji && m_emojiCode <= lastPixelEmoji;
        return QStringLiteral(":/images/homework/emoji/%1.%2").arg(m_emojiCode).arg(isPixels ? "png" : "svg");
    }
    case KindRightMark:
        return QStringLiteral(":/images/homework/taskright.png");
    case KindWrongMark:
        return QStringLiteral(":/images/homework/taskwrong.png");
    case KindHalfRightMark:
        return QStringLiteral(":/images/homework/taskhalfright.png");
    default:
        // Paint takes an empty path as nothing to draw.
        return QString();
    }
}

void ZelXPixmap::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *widget)
{
    if (WindowPainting::isOver())
        return;
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    const QRectF rect = boundingRect();
    if (m_kind != KindPicture) {
        const QString path = figurePath();
        if (path.endsWith(QLatin1String("svg")))
            ZelPainterHelper::paintSvg(painter, path, rect);
        else if (!path.isEmpty())
            paintPixels(painter, path, rect);
        return;
    }
    const QPixmap picture = pixelsFor(*painter, widget);
    if (!picture.isNull()) {
        painter->drawPixmap(QRect(int(rect.x()), int(rect.y()), int(rect.width()), int(rect.height())), picture,
                            picture.rect());
    } else if (!m_isSkin) {
        // Not here yet, or never to come: it can still be seen and deleted.
        painter->setPen(QPen(emptyFrame, 1));
        // Half a pixel inwards keeps the line of width 1 inside boundingRect.
        painter->drawRect(rect.adjusted(0.5, 0.5, -0.5, -0.5));
    }
}
