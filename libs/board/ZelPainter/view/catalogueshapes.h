#pragma once

#include <QPointF>
#include <QVector>

#include <memory>

class QByteArray;
class ZELShapeKit;
class ZelGraphicsView;
class ZelXColor;
class ZelXShapeGroup;
struct shapeGroupCorner;

/**
 * The shapes of the catalogue. Asks the board's shape kit to make, change and turn them, and takes the records that the
 * kit hands back. Owned by the view, whose createShape, processShape and rotateShape lead here; GUI thread only.
 */
class CatalogueShapes
{
public:
    /** The size is that of the whole board. */
    CatalogueShapes(ZelGraphicsView &view, int kitId, double width, double height);
    ~CatalogueShapes();

    ZELShapeKit *kit() const { return m_kit.get(); }
    /** The place is one of the view. */
    void insert(int type, int x, int y);
    void change(double x, double y, ZelXShapeGroup *group, int handle, const QVector<shapeGroupCorner> &corners,
                int phase);
    void turn(ZelXShapeGroup *group, double angle, int phase);
    void setShapeConfig(double width, int lineStyle, const ZelXColor &lineColour, const ZelXColor &fillColour);
    void handleShapeData(const QByteArray &record);
    QPointF createTopLeftPos(QPointF point) const;

private:
    void insertShape(int type, int zValue, double x, double y, double width, double height);
    void prepareShapeKit(int width, int lineStyle, const ZelXColor &lineColour, const ZelXColor &fillColour);
    bool prepareShapeChange(const ZelXShapeGroup *group, int phase);

    ZelGraphicsView &m_view;
    std::unique_ptr<ZELShapeKit> m_kit;
};
