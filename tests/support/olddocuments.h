#pragma once

#include <QByteArray>
#include <QColor>
#include <QPointF>
#include <QSizeF>
#include <QString>
#include <QVector>

/**
 * Writes board documents as earlier versions of the program did, for the tests of their readers. It knows
 * the layouts only as numbers, texts and bytes and uses nothing of the board: what writer and reader both
 * had wrong would otherwise stay hidden.
 */
namespace OldDocuments {

enum Type {
    Stroke = 0,
    Rectangle = 1,
    Circle = 2,
    Text = 3,
    Picture = 4,
    Ellipse = 6,
    Line = 7,
    Triangle = 9,
    PressureStroke = 10,
    Highlighter = 15
};

/** An item as it lies on the board, in units from the upper left corner of the first page. */
struct Item
{
    Type type = Stroke;
    int layer = 0;
    QColor colour;
    int width = 0; // of the pen; a text's font size
    // Boxes have their upper left and lower right corner, texts and pictures their upper left one.
    QVector<QPointF> points;
    QVector<double> pressures = {}; // one for each point of a pressure stroke
    QString text = {};
    QByteArray file = {}; // of a picture, with its size in pixels and on the board
    QSize pixels = {};
    QSizeF size = {};
    bool locked = false;
    double rotation = 0.0; // from version 30 on
};

/** Versions 13 to 15 only know 50 pages of 1280 x 590. Versions 20 and 30 have the count, but not the size. */
struct Pages
{
    int count = 50;
    int width = 1280;
    int height = 590;
};

/** What every version can hold: two strokes, a text and a locked picture. */
QVector<Item> drawing();
/** One of each shape and of the other pens. Versions 20 and later have them. */
QVector<Item> shapes();

/** A document of version 13, 14, 15, 20, 30, 40 or 50. The last one is not compressed. */
QByteArray write(int version, const QVector<Item> &items, Pages pages = {});

/** A few items for which the documents of all layouts were worked out by hand, and these documents. */
QVector<Item> smallDrawing(int version);
QByteArray smallDocument(int version);

} // namespace OldDocuments
