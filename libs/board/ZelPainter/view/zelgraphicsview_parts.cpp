// What the view leaves to its parts.

#include "input/pointerrouter.h"
#include "view/boardpictures.h"
#include "view/catalogueshapes.h"
#include "view/tooldrawing.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxtypes.h"

void ZelGraphicsView::drawGeometry(const ZelXGesturePoint &point)
{
    // The router is used without a check, so it must be set before the first gesture point
    // arrives.
    m_pointerRouter->drawGeometry(point);
}

// Lines and arcs along the measuring tools

void ZelGraphicsView::startDrawLine(QPoint global)
{
    // m_toolDrawing keeps the state of a line or arc between calls, so they belong in the order
    // start, process, finish. The view passes the screen points on unconverted and does not test
    // the pointer.
    m_toolDrawing->startLine(global);
}

void ZelGraphicsView::processDrawLine(QPoint global)
{
    m_toolDrawing->drawLine(global);
}

void ZelGraphicsView::finishDrawLine(QPoint global)
{
    m_toolDrawing->finishLine(global);
}

void ZelGraphicsView::startDrawArc(QPoint centre, double radius, double startAngle, double endAngle)
{
    m_toolDrawing->startArc(centre, radius, startAngle, endAngle);
}

void ZelGraphicsView::processDrawArc(double angle)
{
    m_toolDrawing->drawArc(angle);
}

void ZelGraphicsView::finishDrawArc(double angle, bool circle, QPoint centre, double radius)
{
    m_toolDrawing->finishArc(angle, circle, centre, radius);
}

QVector<ZelXTabletPoint> ZelGraphicsView::getPtsFromArc(QPointF centre, double radius, double startAngle,
                                                        double endAngle)
{
    // Called on the class, so unlike the methods above it needs no m_toolDrawing object.
    return ToolDrawing::getPtsFromArc(centre, radius, startAngle, endAngle);
}

// Pictures and PDFs of the board

bool ZelGraphicsView::savePngFile(QString file, QColor background, QStringList texts)
{
    // The view hands itself over as the source of the picture and returns the result as it comes,
    // so callers have to look at it to notice a failure.
    return BoardPictures::save(*this, file, background, texts);
}

bool ZelGraphicsView::savePngFile(QString file, QPixmap picture)
{
    // The aspect ratio is kept here, in contrast to savePngFileAndSkin, which lets it change.
    return BoardPictures::saveOver(*this, file, picture, Qt::KeepAspectRatio);
}

/** The board stretches its background over the page, so here the page is stretched over the background's picture. */
bool ZelGraphicsView::savePngFileAndSkin(QString file)
{
    // The scene is tested first, so without one the result is false and the skin image is not even
    // fetched.
    return getScene() && BoardPictures::saveOver(*this, file, getSkinImage(), Qt::IgnoreAspectRatio);
}

void ZelGraphicsView::savePngFile(QPixmap &pixmap)
{
    // Draws into the caller's own pixmap. Despite the method's name no file is named here, and no
    // result is reported.
    BoardPictures::drawOver(*this, pixmap);
}

// The colour is accepted but ignored, so it makes no difference to the PDF.
bool ZelGraphicsView::savePdfFile(QString file, QColor)
{
    return BoardPictures::savePdf(*this, file);
}

QImage ZelGraphicsView::getImageFromView(QColor background, QString caption, int minHeight)
{
    return BoardPictures::paintWithCaption(*this, background, caption, minHeight);
}

// Shapes of the catalogue

ZELShapeKit *ZelGraphicsView::getShapeKit() const
{
    // The kit and the shape methods below share the one m_catalogueShapes object, so a
    // configuration set through setShapeConfig reaches the same object that createShape inserts
    // with.
    return m_catalogueShapes->kit();
}

void ZelGraphicsView::createShape(int type, int x, int y)
{
    m_catalogueShapes->insert(type, x, y);
}

void ZelGraphicsView::processShape(double x, double y, ZelXShapeGroup *group, int handle,
                                   const QVector<shapeGroupCorner> &corners, int phase)
{
    // Handle, corners and phase are passed on uninterpreted. The view itself keeps nothing between
    // the calls of one change.
    m_catalogueShapes->change(x, y, group, handle, corners, phase);
}

void ZelGraphicsView::rotateShape(ZelXShapeGroup *group, double angle, int phase)
{
    m_catalogueShapes->turn(group, angle, phase);
}

void ZelGraphicsView::setShapeConfig(double width, int lineStyle, const ZelXColor &lineColour,
                                     const ZelXColor &fillColour)
{
    m_catalogueShapes->setShapeConfig(width, lineStyle, lineColour, fillColour);
}

void ZelGraphicsView::handleShapeData(const QByteArray &record)
{
    // The bytes are neither parsed nor checked here.
    m_catalogueShapes->handleShapeData(record);
}

QPointF ZelGraphicsView::createTopLeftPos(QPointF point) const
{
    return m_catalogueShapes->createTopLeftPos(point);
}
