/*
 * A box is drawn with a trophy on its top left corner, which plays a short movie and then rests.
 * The end of drawing, a finished record and a copy start the movie through popUp; the time line
 * then asks for repaints, and paint takes the frame from it until m_movieFinished is set. Resizing
 * has a calculator of its own: calcuSizeStart or startScale comes first, giving it the corners and
 * turning m_boxGeometry off, and calcuSize or scaleBy then ask it for the new corners.
 */
#include "zelx/zelxtaskgood.h"

#include "ZelPainterBase/painttypes.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/geometrydata.h"

#include <QImageReader>
#include <QPainter>

#include <algorithm>

namespace {

const double trophySize = 60;
/** By so much the trophy reaches over the corner of the box. A smaller box isn't shown. */
const double trophyReach = trophySize / 2;
const double cornerRadius = 6;
const int frameDuration = 100;
/** Pictures are kept twice as large as they are shown, which is enough for a dense screen and for a board seen closer.
 */
const QSize keptSize(120, 120);

/** Decoded once for all stickers: after a document was opened, all of them pop up together. */
const QVector<QImage> &trophyFrames()
{
    static const QVector<QImage> frames = [] {
        QVector<QImage> read;
        QImageReader reader(QStringLiteral(":/images/homework/trophy.gif"));
        // The loop ends at the first null picture, which comes after the last frame or when
        // reading fails, so a file that can't be read gives an empty list.
        for (QImage frame = reader.read(); !frame.isNull(); frame = reader.read())
            read.append(frame.scaled(keptSize, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
        return read;
    }();
    return frames;
}

const QImage &restingTrophy()
{
    static const QImage picture = QImage(QStringLiteral(":/images/homework/trophy_lastframe.png"))
                                      .scaled(keptSize, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    return picture;
}

/** The box within the frame of the selection, which the trophy and half the pen make larger. */
QRectF boxInFrame(const QRectF &frame, int handle, int penWidth)
{
    const double half = penWidth / 2;
    const QRectF inner = frame.adjusted(0, 0, -penWidth, -penWidth);
    const double reach = trophyReach;
    switch (handle) {
    case 1:
        return inner.translated(half, half);
    case 2:
        return inner.adjusted(reach + half, 0, half, -reach);
    case 3:
    case 4:
        return inner.adjusted(reach + half, half, half, half);
    // With a pen of 2, a frame of 132 x 112 at (0, 0) gives left and top 31, right 131 and bottom
    // 111. That is a box of 100 x 80: the frame is larger by 30 for the trophy and 2 for the pen.
    case 5:
        return inner.adjusted(reach + half, reach + half, half, half);
    case 6:
    case 7:
        return inner.adjusted(half, reach + half, half, half);
    case 8:
        return frame.adjusted(0, 0, -reach - penWidth, 0);
    default:
        return QRectF();
    }
}

} // namespace

ZelXTaskGood::ZelXTaskGood(ZelGraphicsScene *scene, QGraphicsItem *parent)
    : ZelXBoxShape(scene, Corners)
    , QGraphicsRectItem(parent)
    , m_movie(trophyFrames().size() * frameDuration)
{
    m_type = ShapeGradeSticker;
    initBoxItem(this);
    setFillColor(ZelXColor(QColor(254, 122, 73, 31)));
    setLineColor(ZelXColor(QColor(255, 141, 99)));
    setDashPattern({});
    setPenWidth(2);

    m_movie.setEasingCurve(QEasingCurve::Linear);
    m_movie.setUpdateInterval(frameDuration);
    // The range ends one past the last index, so that each frame gets its 100 ms. With 10 frames,
    // number 10 comes only at the very end, and paint brings it back to 9.
    m_movie.setFrameRange(0, trophyFrames().size());
    connect(&m_movie, &QTimeLine::frameChanged, this, &ZelXTaskGood::onFrameChanged);
    connect(&m_movie, &QTimeLine::finished, this, &ZelXTaskGood::onFinished);
}

ZelXTaskGood::~ZelXTaskGood() = default;

ZelXShape *ZelXTaskGood::clone()
{
    auto *copy = static_cast<ZelXTaskGood *>(ZelXBoxShape::clone());
    if (copy)
        copy->popUp();
    return copy;
}

void ZelXTaskGood::popUp()
{
    // A call while the movie runs doesn't start it over.
    if (!trophyFrames().isEmpty() && m_movie.state() == QTimeLine::NotRunning)
        m_movie.start();
}

void ZelXTaskGood::onFrameChanged(int)
{
    update();
}

void ZelXTaskGood::onFinished()
{
    // Nothing takes this back, so a later run of the time line still shows the resting picture.
    m_movieFinished = true;
    update();
}

void ZelXTaskGood::onViewModeAndTypeChanged()
{
    applyToolCursor();
}

void ZelXTaskGood::drawEnd()
{
    ZelXBoxShape::drawEnd();
    popUp();
}

void ZelXTaskGood::readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form)
{
    ZelXBoxShape::readPayload(stream, m, form);
    // A sticker that is still being drawn waits for drawEnd to start its movie.
    if (m_drawFinished)
        popUp();
}

bool ZelXTaskGood::canSelect()
{
    const ZelGraphicsView *view = getView();
    return view && view->canDeleteHomeworkGradeIcon();
}

void ZelXTaskGood::setItemRect(const QRectF &)
{
    // The argument isn't used. A box of 100 x 80 gives (-80, -70) and 130 x 110: the box begins at
    // (-50, -40), which is the middle of the trophy. The least size of 60 keeps room for the whole
    // trophy when the box is tiny.
    setRect(-m_width / 2 - trophyReach, -m_height / 2 - trophyReach, std::max(m_width + trophyReach, trophySize),
            std::max(m_height + trophyReach, trophySize));
}

QPainterPath ZelXTaskGood::outlineIn(const QRectF &rect) const
{
    QPainterPath path;
    path.addRoundedRect(rect, cornerRadius, cornerRadius);
    return path;
}

void ZelXTaskGood::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *window)
{
    painter->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // One long side is enough to show the box. The other is then drawn at least 30 long, so 100 x
    // 5 becomes 100 x 30.
    if (m_width > trophyReach || m_height > trophyReach) {
        QRectF box = scaledBox();
        box.setSize(box.size().expandedTo({trophyReach, trophyReach}));
        painter->setPen(pen());
        painter->setBrush(getFillColor());
        painter->drawPath(outlineIn(box));
    }
    const QRectF trophy(rect().topLeft(), QSizeF(trophySize, trophySize));
    const QVector<QImage> &frames = trophyFrames();
    if (m_movieFinished || !window) // pictures of the board show no movie
        painter->drawImage(trophy, restingTrophy());
    else if (!frames.isEmpty())
        painter->drawImage(trophy, frames[std::min(m_movie.currentFrame(), frames.size() - 1)]);
}

// Resizing. Its corners are never turned.

QByteArray ZelXTaskGood::calcuSizeStart(QRectF rect, int handle, bool compact, bool)
{
    m_boxGeometry = false;
    // The same least size of 30 as in paint, so the calculator starts from the corners of the box
    // as it is drawn.
    const QRectF box(m_originX, m_originY, std::max(m_width, trophyReach), std::max(m_height, trophyReach));
    m_gradeCalculator.start(boxInFrame(rect, handle, m_penWidth), handle, box.topLeft(), box.bottomRight(),
                            box.bottomLeft(), box.topRight());
    return keepGeometryData(box.topLeft(), box.bottomRight(), compact);
}

QByteArray ZelXTaskGood::calcuSize(QPointF point, bool compact, bool)
{
    if (isLockSize())
        return keptGeometryData();
    QPointF p1, p2;
    m_gradeCalculator.drag(point, p1, p2);
    return keepGeometryData(p1, p2, compact);
}

QByteArray ZelXTaskGood::startScale(bool compact)
{
    m_boxGeometry = false;
    m_gradeCalculator.startScale(sceneBox().topLeft(), sceneBox().bottomRight());
    return keepGeometryData(sceneBox().topLeft(), sceneBox().bottomRight(), compact);
}

QByteArray ZelXTaskGood::scaleBy(double factor, bool compact)
{
    if (isLockSize())
        return keptGeometryData();
    QPointF p1, p2;
    m_gradeCalculator.scale(factor, p1, p2);
    return keepGeometryData(p1, p2, compact);
}

QByteArray ZelXTaskGood::getGeometryData(bool compact)
{
    if (m_boxGeometry)
        return ZelXBoxShape::getGeometryData(compact);
    QPointF p1, p2;
    m_gradeCalculator.rotatedPoints(p1, p2);
    return GeometryData::write(m_scene, p1, p2, compact);
}
