/*
 * Writes the same list of items as a document of one of seven format versions, and supplies two
 * sample lists to write. write() picks the writer, which turns places on the board into the
 * version's own coordinates: hundredths of the width, offsets from a zero point, or fractions of
 * the board. Except for the JSON versions, fields are appended one after another to a byte buffer,
 * without names. Their order and the number type of each call therefore are the format, and
 * neither can change without making another one.
 */
#include "olddocuments.h"

#include "pngbytes.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QUuid>
#include <QtEndian>

#include <cmath>

namespace OldDocuments {

namespace {

// Pictures of the versions up to 30 were shown at this scale, and their own scales undo it.
constexpr double viewScale = 0.5;

class Bytes
{
public:
    QByteArray data;

    // The argument's type decides how many bytes are written, hence the casts at the calls:
    // quint16(15) gives 00 0F, while 1.0 gives the eight bytes of a double.
    template <typename Number>
    void add(Number number)
    {
        const Number bigEndian = qToBigEndian(number);
        data.append(reinterpret_cast<const char *>(&bigEndian), sizeof bigEndian);
    }
    template <typename Number>
    void addLittleEndian(Number number)
    {
        const Number littleEndian = qToLittleEndian(number);
        data.append(reinterpret_cast<const char *>(&littleEndian), sizeof littleEndian);
    }
    void addBlock(const QByteArray &block)
    {
        // The length takes four bytes and does not count itself. An empty block is just four zero
        // bytes.
        add(quint32(block.size()));
        data.append(block);
    }
    void addColour(const QColor &colour)
    {
        // The sample colour E1 52 33 with alpha F4 is written as F4 33 52 E1.
        for (int part : {colour.alpha(), colour.blue(), colour.green(), colour.red()})
            add(quint8(part));
    }
};

QUuid id(int position)
{
    // Just the last byte tells items apart, so ids repeat after 256 items. The same position has
    // the same id in every document.
    return QUuid(0xA1B2C3D4, 0xE5F6, 0x4718, 0x89, 0x9A, 0xAB, 0xBC, 0xCD, 0xDE, 0xEF, uchar(position));
}

QPointF scales(const Item &picture)
{
    // A file of 40 x 30 pixels shown at 160 x 60 gets 40 * 0.5 / 160 = 0.125 and 30 * 0.5 / 60 =
    // 0.25. Neither side of the size may be 0.
    return {picture.pixels.width() * viewScale / picture.size.width(),
            picture.pixels.height() * viewScale / picture.size.height()};
}

void addHead(Bytes &out, int version, int pages, int items)
{
    // The explicit size takes in the zero that ends the string, so the block has the length 4, not
    // 3.
    out.addBlock(QByteArray("wbf", 4));
    out.add(quint16(version));
    out.add(quint16(pages));
    out.add(quint32(items));
}

// Versions 13 and 14. Their board ends at 0 and lies 29400 units above it, with 0 in the middle of its width.
QByteArray writeJson(int version, const QVector<Item> &items)
{
    auto hundredths = [](double units) { return units * 100 / 1280; };
    auto point = [](double x, double y) { return QJsonObject{{"pointX", x}, {"pointY", y}}; };
    // The point (100, 60) becomes (-42.1875, -2292.1875): 540 units left of the middle and 29340
    // above the end, as hundredths of 1280.
    auto place = [&](QPointF at) { return point(hundredths(at.x() - 640), hundredths(at.y() - 29400)); };
    auto colour = [](const QColor &c) {
        return QJsonObject{{"red", c.red()}, {"green", c.green()}, {"blue", c.blue()}, {"alpha", c.alpha()}};
    };

    QJsonArray list;
    for (const Item &item : items) {
        QJsonObject entry{{"id", id(list.size()).toString()}, {"shapeType", item.type}, {"zValue", item.layer}};
        const QPointF first = item.points.first();
        if (item.type == Text) {
            entry["data"] = place(first);
            entry["text"] = item.text;
            entry["textColor"] = colour(item.colour);
            entry["fontSize"] = hundredths(item.width);
        } else if (item.type == Picture) {
            entry["data"] = place(first);
            entry["xscale"] = scales(item).x();
            entry["yscale"] = scales(item).y();
            entry["vscale"] = viewScale;
            if (item.locked)
                entry["isLocked"] = true;
            // Latin-1 turns each byte into the character of the same number, so the file's bytes
            // survive as a JSON string.
            entry["pixmap"] = QString::fromLatin1(item.file.constData(), item.file.size());
        } else {
            entry["pen"] = QJsonObject{{"penColor", colour(item.colour)}, {"penWidth", item.width}};
            entry["pos"] = place(first);
            QJsonArray points;
            // Points count from the item's first one, which becomes (0, 0), and stay in board
            // units. Just "pos" is in hundredths.
            for (QPointF p : item.points)
                points.append(point(p.x() - first.x(), p.y() - first.y()));
            entry["data"] = points;
        }
        list.append(entry);
    }
    const QJsonObject document{{"docid", "vezazedirizov"}, {"version", version}, {"pagenum", 100}, {"items", list}};
    // This is Qt's binary form of JSON, not text. Its function is deprecated, and the warning is
    // silenced for this one call.
    QT_WARNING_PUSH
    QT_WARNING_DISABLE_DEPRECATED
    return QJsonDocument(document).toBinaryData();
    QT_WARNING_POP
}

// Version 15 has its zero point in the middle of the board's width, 14700 units below its top.
QByteArray write15(const QVector<Item> &items)
{
    Bytes out;
    addHead(out, 15, 50, items.size());
    for (int i = 0; i < items.size(); ++i) {
        const Item &item = items[i];
        const QPointF first = item.points.first() - QPointF(640, 14700);
        out.add(quint16(item.type));
        out.add(quint16(item.layer));
        out.add(quint32(item.locked));
        out.addBlock(id(i).toRfc4122());
        out.add(first.x());
        out.add(first.y());
        if (item.type == Picture) {
            out.add(scales(item).x());
            out.add(scales(item).y());
            out.add(viewScale);
            out.addBlock(item.file);
            continue;
        }
        out.add(quint32(item.width));
        out.addColour(item.colour);
        if (item.type == Text) {
            out.addBlock(item.text.toUtf8());
            continue;
        }
        Bytes points;
        // Unlike in the JSON versions, points count from the board's zero point and not from the
        // item's first point, which is therefore written twice: above as doubles, here as floats.
        for (QPointF p : item.points) {
            points.addLittleEndian(float(p.x() - 640));
            points.addLittleEndian(float(p.y() - 14700));
        }
        // The count is of points, the block's length of bytes: four points give 4 and then 32.
        out.add(quint32(item.points.size()));
        out.addBlock(points.data);
    }
    return out.data;
}

// Circles and ellipses are kept as their centre and a point on the circle or a corner of the box.
QVector<QPointF> oldPoints(const Item &item)
{
    if (item.type != Circle && item.type != Ellipse)
        return item.points;
    const QPointF corner = item.points.last();
    const QPointF centre = (item.points.first() + corner) / 2;
    // The circle in the box from (400, 60) to (520, 180) becomes its centre (460, 120) and the
    // point (520, 120). An ellipse keeps the box's last corner instead.
    return {centre, item.type == Circle ? QPointF(corner.x(), centre.y()) : corner};
}

// Versions 20 and 30. From here on places are fractions of the whole board.
QByteArray write20(int version, const QVector<Item> &items, Pages pages)
{
    // Pages are taken as 1280 x 590 here; of the argument just the count matters.
    const double boardHeight = 590.0 * pages.count;
    Bytes out;
    addHead(out, version, pages.count, items.size());
    for (int i = 0; i < items.size(); ++i) {
        const Item &item = items[i];
        out.add(quint16(item.type));
        out.add(qint32(item.layer));
        out.add(quint32(item.locked));
        // Apart from the number in the head, this is where versions 20 and 30 differ.
        if (version == 30) {
            out.add(item.rotation);
            out.add(1.0);
        }
        out.addBlock(id(i).toRfc4122());

        if (item.type == Text || item.type == Picture) {
            out.add(item.points.first().x() / 1280);
            out.add(item.points.first().y() / boardHeight);
        }
        if (item.type == Picture) {
            out.add(scales(item).x());
            out.add(scales(item).y());
            out.add(item.pixels.width() * viewScale / 1280);
            out.add(item.pixels.height() * viewScale / boardHeight);
            out.addBlock(item.file);
            continue;
        }
        out.add(quint32(item.width));
        out.addColour(item.colour);
        if (item.type == Text) {
            out.addBlock(item.text.toUtf8());
            continue;
        }
        const QVector<QPointF> places = oldPoints(item);
        Bytes points;
        for (int p = 0; p < places.size(); ++p) {
            points.addLittleEndian(places[p].x() / 1280);
            points.addLittleEndian(places[p].y() / boardHeight);
            // The pressure follows its point's coordinates within the block, so a pressure stroke
            // needs at least as many pressures as points.
            if (item.type == PressureStroke)
                points.addLittleEndian(item.pressures[p]);
        }
        out.add(quint32(places.size()));
        out.addBlock(points.data);
    }
    return out.data;
}

// Records of the versions 40 and 50 have the same fields, the later ones in fewer bytes.
class Record : public Bytes
{
public:
    Record(int version, Pages pages)
        : m_short(version == 50)
        , m_width(pages.width)
        , m_height(pages.height * pages.count)
    {}
    // Eight bytes in version 40, four in version 50.
    void addReal(double value) { m_short ? add(float(value)) : add(value); }
    // Version 50 has a single byte for the width, so a value above 255 would wrap around.
    void addWidth(int value) { m_short ? add(quint8(value)) : add(qint32(value)); }
    void addCount(int value) { m_short ? add(quint16(value)) : add(quint32(value)); }
    void addPlace(QPointF at)
    {
        addReal(at.x() / m_width);
        addReal(at.y() / m_height);
    }

    void addHead(const Item &item, int position)
    {
        add(quint8(m_short ? 50 : 40));
        // Version 50 names an item by its position in two bytes, where version 40 has a full id
        // and an owner.
        if (m_short) {
            add(quint16(position));
        } else {
            data.append(id(position).toRfc4122());
            add(quint64(4711)); // the owner
        }
        add(qint32(item.layer));
        add(quint32(item.locked));
        addReal(item.rotation);
        addReal(1.0);
        addReal(1.0);
    }

    void addItem(const Item &item)
    {
        if (item.type == Text) {
            addPlace(item.points.first());
            addWidth(item.width);
            addColour(item.colour);
            addReal(0.1); // the text's width, which nobody reads
            addBlock(item.text.toUtf8());
            return;
        }
        if (item.type == Picture) {
            addPlace(item.points.first());
            // The size goes through addPlace() because it is a fraction of the board as well: a
            // width of 160 on 1280 gives 0.125.
            addPlace({item.size.width(), item.size.height()});
            add(quint8(0));
            add(quint8(0)); // bytes of a file follow
            addBlock(item.file);
            return;
        }
        addWidth(item.width);
        addColour(item.colour);
        const bool isBox = item.type == Rectangle || item.type == Circle || item.type == Ellipse;
        // Version 50 has the fill before the dashes for all closed shapes. Version 40 does so for
        // triangles, but puts the fill of boxes after the points, at the end of this method.
        if (item.type == Triangle || (isBox && m_short))
            addColour(QColor(0, 0, 0, 0)); // not filled
        if (item.type != PressureStroke)
            add(quint8(0)); // no dashes
        // Circles and ellipses keep the two corners of their box here, without oldPoints().
        addCount(item.points.size());
        for (int i = 0; i < item.points.size(); ++i) {
            addPlace(item.points[i]);
            if (item.type == PressureStroke)
                addReal(item.pressures[i]);
        }
        if (isBox && !m_short)
            addColour(QColor(0, 0, 0, 0));
    }

private:
    bool m_short;
    double m_width;
    double m_height;
};

void addRecords(Bytes &out, int version, const QVector<Item> &items, Pages pages)
{
    for (int i = 0; i < items.size(); ++i) {
        Record record(version, pages);
        record.addHead(items[i], i);
        record.addItem(items[i]);
        out.add(quint8(items[i].type));
        // The record is built apart because its length stands before it. The 5 are the type's byte
        // and the length's own four, so 100 bytes of data give 105.
        out.add(quint32(record.data.size() + 5));
        out.data.append(record.data);
    }
}

QByteArray write40(const QVector<Item> &items, Pages pages)
{
    Bytes out;
    addHead(out, 40, pages.count, items.size());
    out.add(double(pages.height));
    out.add(double(pages.width));
    out.add(quint32(0));
    out.add(quint8(0));
    // Made from a plain string, this block has five bytes and no closing zero, unlike the "wbf"
    // block.
    out.addBlock("4.0.1"); // of the program
    out.add(qint64(1500000000));
    out.add(quint32(0)); // no background
    addRecords(out, 40, items, pages);
    return out.data;
}

QByteArray write50(const QVector<Item> &items, Pages pages)
{
    Bytes out;
    // addHead() does not fit here: a byte comes before the pages, and the number of items has two
    // bytes instead of four.
    out.addBlock(QByteArray("wbf", 4));
    out.add(quint16(50));
    out.add(quint8(0)); // not compressed
    out.add(quint16(pages.count));
    out.add(quint16(items.size()));
    out.add(float(pages.height));
    out.add(float(pages.width));
    out.add(quint8(0));
    out.addBlock("5.0.1");
    out.add(qint64(1600000000));
    out.addColour(QColor(0, 0, 0, 0));
    out.add(quint32(0));
    addRecords(out, 50, items, pages);
    return out.data;
}

} // namespace

QByteArray write(int version, const QVector<Item> &items, Pages pages)
{
    // The pages have an effect from version 20 on. The earlier writers use fixed numbers of pages.
    switch (version) {
    case 13:
    case 14:
        return writeJson(version, items);
    case 15:
        return write15(items);
    case 20:
    case 30:
        return write20(version, items, pages);
    case 40:
        return write40(items, pages);
    case 50:
        return write50(items, pages);
    }
    // qFatal() ends the program, so nothing needs to be returned.
    qFatal("no documents of version %d", version);
}

// x is unlike y, the parts of each colour differ, the layers run against the order, and not all is on one page.
QVector<Item> drawing()
{
    Item zigzag{Stroke, 40, QColor(0xE1, 0x52, 0x33, 0xF4), 6, {{100, 60}, {180, 140}, {260, 50}, {340, 170}}};
    Item bow{Stroke, 30, QColor(0x15, 0x66, 0xB7, 0xC8), 3, {}};
    // 21 points run from (700, 1300) to x = 1000, on the third page of 590 units. A document with
    // this drawing needs at least three pages. Dividing by 20.0 keeps the fraction.
    for (int i = 0; i <= 20; ++i)
        bow.points.append({700 + 15.0 * i, 1300 + 90 * std::sin(i / 20.0 * 3)});
    Item text{Text, 20, QColor(0x21, 0x92, 0x43, 0xFF), 30, {{420, 830}}};
    // Three of the twelve characters take two bytes in UTF-8, so the block's length is 15 and
    // differs from the number of characters.
    text.text = QString::fromUtf8("Grüße, 3 × 4");
    Item picture{Picture, 10, QColor(), 0, {{880, 210}}};
    picture.pixels = {40, 30};
    // The picture is stretched four times in width but twice in height, so that exchanged scales
    // would show.
    picture.size = {160, 60};
    picture.file = pngBytes(picture.pixels);
    picture.locked = true;
    return {zigzag, bow, text, picture};
}

QVector<Item> shapes()
{
    const QColor colour(0xD1, 0x42, 0x83, 0xF4);
    const QVector<QPointF> wave{{120, 700}, {160, 760}, {230, 690}, {300, 780}};
    // Boxes are given by two opposite corners, and the circle's box is square. The pressure stroke
    // has one pressure for each of the wave's four points. Layers fall from 80 to 20, against the
    // order of the list.
    return {{Rectangle, 80, colour, 3, {{100, 50}, {260, 130}}},
            {Circle, 70, colour, 4, {{400, 60}, {520, 180}}},
            {Ellipse, 60, colour, 5, {{600, 80}, {840, 170}}},
            {Line, 50, colour, 6, {{900, 60}, {1100, 220}}},
            {Triangle, 40, colour, 7, {{300, 300}, {420, 480}, {180, 450}}},
            {PressureStroke, 30, colour, 8, wave, {0.25, 0.5, 1.0, 0.75}},
            {Highlighter, 20, QColor(0xF1, 0xD2, 0x33, 0x84), 20, wave}};
}

} // namespace OldDocuments
