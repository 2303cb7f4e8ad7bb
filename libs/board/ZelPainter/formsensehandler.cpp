/*
 * Turns a freehand stroke into a regular shape when the pen is held still. startRecognize names
 * the stroke, and a point outside the still range restarts a single-shot timer. When that runs
 * out, onTimer asks the recogniser, finishes the drawing, builds the matching shape with the
 * current pen and puts it in the stroke's place on all boards.
 */
#include "formsensehandler.h"

#include "ZelBaseSupport/zelxsettings.h"
#include "ZelPainterBase/boardtools.h"
#include "commands/newcommands/commandreplaceitem.h"
#include "recognition/regularshapes.h"
#include "recognition/strokepicture.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/dashpattern.h"
#include "zelx/zelxlinearshape.h"
#include "zelx/zelxpressureline.h"
#include "zelx/zelxtraceline.h"

#include <QLineF>

#include <cmath>

using FormSensing::ShapeRecoResult;

FormSenseHandler::FormSenseHandler(ZelGraphicsView *view)
    : m_view(view)
{
    // Comes first because the timer takes its interval from the value read here.
    readSettings();
    m_holdTimer.setSingleShot(true);
    m_holdTimer.setInterval(m_timeoutToRecognize);
    connect(&m_holdTimer, &QTimer::timeout, this, &FormSenseHandler::onTimer);
    showStroke(m_recogniser, [this] { return strokePoints(); });
}

FormSenseHandler::~FormSenseHandler() = default;

void FormSenseHandler::readSettings()
{
    ZelXSettings *settings = m_view ? m_view->getSettings().data() : nullptr;
    if (!settings)
        return;
    const double range =
        settings->getSetting(QStringLiteral("ShapeRecognize/TolerableShakeRange"), m_tolerableShakeRange).toDouble();
    const int timeout =
        settings->getSetting(QStringLiteral("ShapeRecognize/TimeoutToRecognize"), m_timeoutToRecognize).toInt();
    // Text that is no number reads as 0, which passes as a range but not as a timeout. An infinite
    // range would keep the timer from being restarted by movement.
    if (std::isfinite(range) && range >= 0)
        m_tolerableShakeRange = range;
    if (timeout >= 1)
        m_timeoutToRecognize = timeout;
}

void FormSenseHandler::startRecognize(QObject *strokeItem, const QString &drawKey)
{
    m_strokeItem = strokeItem;
    m_drawKey = drawKey;
}

/** In a small window a pixel is wide, and no hand holds stiller than a pixel. */
double FormSenseHandler::stillRange() const
{
    // At scale 0.5 a range of 4 grows to 8 scene units, which is 4 pixels again; from scale 1
    // upwards it is unchanged. abs covers a mirrored view, and the test against 0 avoids a
    // division by zero.
    const double pixels = m_view ? std::abs(m_view->transform().m11()) : 1;
    return pixels > 0 && pixels < 1 ? m_tolerableShakeRange / pixels : m_tolerableShakeRange;
}

void FormSenseHandler::updatePoint(QPointF scenePoint)
{
    // The reference point stays while the pointer is within range, so slow drift adds up: with a
    // range of 4 and steps of 1 along a line, the fourth step restarts the timer.
    if (!m_strokeItem || (m_stillPoint && QLineF(*m_stillPoint, scenePoint).length() < stillRange()))
        return;
    m_stillPoint = scenePoint;
    m_holdTimer.start();
}

void FormSenseHandler::stopRecognize()
{
    m_strokeItem.clear();
    m_holdTimer.stop();
}

QVector<QPointF> FormSenseHandler::strokePoints() const
{
    // The result is empty for a stroke that is gone or not freehand.
    if (const auto *stroke = dynamic_cast<const ZelXTraceline *>(m_strokeItem.data()))
        return stroke->isFreehand() ? stroke->getPoints() : QVector<QPointF>();
    QVector<QPointF> points;
    const auto *stroke = dynamic_cast<const ZelXPressureLine *>(m_strokeItem.data());
    if (stroke && stroke->isFreehand()) {
        for (const ZelXTabletPoint &point : stroke->getTabletPoints())
            points.append(point.pos());
    }
    return points;
}

void FormSenseHandler::onTimer()
{
    // Local guarded pointers, since the members may be cleared or the objects destroyed during
    // finishDraw. The plain pointer stroke is valid only as long as strokeItem isn't null.
    const QPointer<QObject> strokeItem = m_strokeItem;
    const QPointer<ZelGraphicsView> view = m_view;
    auto *stroke = dynamic_cast<ZelXShape *>(strokeItem.data());
    FormSensing::ShapeType type;
    ShapeRecoResult result;
    // Without a match the stroke remains set, so the next move out of the still range gives
    // another try.
    if (!stroke || !view || !m_recogniser.recognizeShape(type, result))
        return;

    // Ends this handler as well.
    view->finishDraw(m_drawKey);
    if (!view || !strokeItem)
        return;
    view->accelerateCurve(0);
    view->revertHiteVisionSDKAccelerate();
    stopRecognize();
    ZelGraphicsScene *scene = stroke->getScene();
    if (!scene || !stroke->isDrawFinished() || !scene->isOnBoard(stroke))
        return;

    // Notices if the item is deleted during the replacement; the signal then carries null, as it
    // does when no shape could be made.
    QPointer<ZelXShapeObj> shape;
    if (ZelXShape *item = createShape(type, result, scene)) {
        shape = item->getShapeObj();
        Board::replaceOnAllBoards(stroke, item, view);
    }
    if (view)
        emit recognitionFinish(shape ? shape->shape() : nullptr);
}

ZelXShape *FormSenseHandler::createShape(FormSensing::ShapeType type, const ShapeRecoResult &result,
                                         ZelGraphicsScene *scene) const
{
    int itemType = ShapeLine;
    QVector<QPointF> points;
    const auto setBox = [&points](QPointF middle, QSizeF size) {
        // Middle (10, 10) and size 6 by 4 give the corners (7, 8) and (13, 12). Two corners carry
        // no angle, so the angle goes into RegularShapes alone.
        const QPointF half(size.width() / 2, size.height() / 2);
        points = {middle - half, middle + half};
    };
    switch (type) {
    case FormSensing::Line:
        points = {QPointF(result.line.x1, result.line.y1), QPointF(result.line.x2, result.line.y2)};
        break;
    case FormSensing::Rectangle: {
        const auto &box = result.rectangle;
        itemType = ShapeRectangle;
        setBox(QPointF(box.x, box.y), RegularShapes::rectangle(QSizeF(box.width, box.height), box.angle));
        break;
    }
    case FormSensing::Ellipse: {
        const auto &box = result.ellipse;
        // The comparison is exact: 40 by 40.5 is an ellipse.
        itemType = box.width == box.height ? ShapeCircle : ShapeEllipse;
        setBox(QPointF(box.x, box.y), RegularShapes::ellipse(QSizeF(box.width, box.height), box.angle));
        break;
    }
    case FormSensing::Triangle: {
        const auto &corners = result.triangle;
        itemType = ShapeTriangle;
        points = RegularShapes::triangle(
            {QPointF(corners.x1, corners.y1), QPointF(corners.x2, corners.y2), QPointF(corners.x3, corners.y3)});
        break;
    }
    default:
        return nullptr;
    }

    ZelXShape *shape = ZelXShape::createShape(itemType, scene);
    if (!shape)
        return nullptr;
    applyPen(shape);
    // takeFirst needs a list that isn't empty, and leaves the remaining points for the loop.
    shape->drawPt(points.takeFirst(), false, true);
    for (const QPointF &point : qAsConst(points))
        shape->drawingPt(point);
    shape->drawEnd();
    shape->bringToTop();
    return shape;
}

void FormSenseHandler::applyPen(ZelXShape *shape) const
{
    const BoardToolPen *tool = m_view->drawingPen();
    if (!tool)
        return;
    shape->setLineColor(tool->getToolColor());
    // The dash pattern depends on the width, so both use the same drawn width.
    const int width = ZelXLinearShape::drawnWidth(tool->getToolSize());
    shape->setPenWidthAndDash(width, dashPattern(tool->getLineStyle(), width));
}
