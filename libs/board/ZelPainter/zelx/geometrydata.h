#pragma once

#include <QByteArray>
#include <QPointF>
#include <QVector>

class ZelGraphicsScene;

/**
 * The geometry data of all items that two points describe: a count and the points as shares of the scene, 18 bytes in
 * the compact form and 36 in the full one.
 */
namespace GeometryData {

QByteArray write(const ZelGraphicsScene *scene, QPointF p1, QPointF p2, bool compact);
/** The same form for items with more points. */
QByteArray write(const ZelGraphicsScene *scene, const QVector<QPointF> &points, bool compact);
/** False, and the points untouched, unless two whole and finite points are there. */
bool read(const ZelGraphicsScene *scene, const QByteArray &data, bool compact, QPointF &p1, QPointF &p2);
/** All points, or none unless 1 to 255 whole and finite ones are there. */
QVector<QPointF> read(const ZelGraphicsScene *scene, const QByteArray &data, bool compact);

} // namespace GeometryData
