#pragma once

#include "commands/newcommands/taggedbinary.h"
#include "zel_guard/picturefile.h"
#include "zelpainterlog.h"
#include "zelx/zelxtypes.h"

#include <QDataStream>
#include <QDebug>
#include <QPixmap>

#include <algorithm>

/**
 * Records of the older board documents. The item classes read them through these operators. The fields are big-endian
 * at the stream's double precision; the points inside the byte buffers are little-endian doubles.
 */
namespace WbfObject {

/** The start of every older document. Reading keeps the magic's first four characters, without its zero byte. */
struct _tagHead
{
    QByteArray magic = "wbf";
    quint16 version = 0;
    quint16 pages = 0;
    quint32 count = 0;
};

inline QDataStream &operator<<(QDataStream &stream, const _tagHead &head)
{
    return stream << head.magic.constData() << head.version << head.pages << head.count;
}

inline QDataStream &operator>>(QDataStream &stream, _tagHead &head)
{
    Board::_tagBinary magic;
    stream >> magic;
    const QByteArray text = magic.bytes.left(4).constData();
    if (!text.isEmpty())
        head.magic = text;
    return stream >> head.version >> head.pages >> head.count;
}

/** The start of an item in documents of version 20. */
struct _tagShapeLegacy
{
    quint16 type = 255;
    qint32 layer = 0;
    quint32 flags = 0;
    Board::UUID id;
};

inline QDataStream &operator<<(QDataStream &stream, const _tagShapeLegacy &shape)
{
    return stream << shape.type << shape.layer << shape.flags << shape.id;
}

inline QDataStream &operator>>(QDataStream &stream, _tagShapeLegacy &shape)
{
    return stream >> shape.type >> shape.layer >> shape.flags >> shape.id;
}

/** The start of an item in documents of version 30. */
struct _tagShape
{
    _tagShape() = default;
    explicit _tagShape(const _tagShapeLegacy &shape)
        : type(shape.type)
        , layer(shape.layer)
        , flags(shape.flags)
        , id(shape.id)
    {}

    quint16 type = 255;
    qint32 layer = 0;
    quint32 flags = 0;
    double rotation = 0.0;
    double scale = 1.0;
    Board::UUID id;
};

inline QDataStream &operator<<(QDataStream &stream, const _tagShape &shape)
{
    return stream << shape.type << shape.layer << shape.flags << shape.rotation << shape.scale << shape.id;
}

inline QDataStream &operator>>(QDataStream &stream, _tagShape &shape)
{
    return stream >> shape.type >> shape.layer >> shape.flags >> shape.rotation >> shape.scale >> shape.id;
}

/** Strokes, lines and outline shapes: pairs of x and y, 16 bytes a point. */
struct _tagStroke
{
    quint32 penWidth = 0;
    ZelXColor color;
    quint32 pointCount = 0;
    Board::_tagBinary points;

    /** How many points the buffer really holds, whatever the record says. */
    quint32 usablePoints(quint32 bytesPerPoint = 16) const
    {
        return std::min(pointCount, points.length() / bytesPerPoint);
    }
};

inline QDataStream &operator<<(QDataStream &stream, const _tagStroke &stroke)
{
    return stream << stroke.penWidth << stroke.color << stroke.pointCount << stroke.points;
}

inline QDataStream &operator>>(QDataStream &stream, _tagStroke &stroke)
{
    return stream >> stroke.penWidth >> stroke.color >> stroke.pointCount >> stroke.points;
}

/** The same fields with 24 bytes a point: x, y and pressure. */
struct _tagPressureStroke : _tagStroke
{
    quint32 usablePoints(quint32 bytesPerPoint = 24) const { return _tagStroke::usablePoints(bytesPerPoint); }
};

struct _tagText
{
    double x = 0.0;
    double y = 0.0;
    quint32 fontSize = 0;
    ZelXColor color;
    Board::_tagBinary text;
};

inline QDataStream &operator<<(QDataStream &stream, const _tagText &text)
{
    return stream << text.x << text.y << text.fontSize << text.color << text.text;
}

inline QDataStream &operator>>(QDataStream &stream, _tagText &text)
{
    return stream >> text.x >> text.y >> text.fontSize >> text.color >> text.text;
}

struct _tagPixmap
{
    double x = 0.0;
    double y = 0.0;
    double xScale = 1.0;
    double yScale = 1.0;
    double width = 0.0;
    double height = 0.0;
    Board::_tagBinary picture;

    /** Null, with a warning, when the bytes are no picture. */
    QPixmap toPixmap() const
    {
        const QPixmap pixmap = PictureFile::pixmapFromData(picture.bytes, false);
        if (pixmap.isNull())
            qCWarning(logBoard) << "pixmap is null";
        return pixmap;
    }
};

inline QDataStream &operator<<(QDataStream &stream, const _tagPixmap &pixmap)
{
    return stream << pixmap.x << pixmap.y << pixmap.xScale << pixmap.yScale << pixmap.width << pixmap.height
                  << pixmap.picture;
}

inline QDataStream &operator>>(QDataStream &stream, _tagPixmap &pixmap)
{
    return stream >> pixmap.x >> pixmap.y >> pixmap.xScale >> pixmap.yScale >> pixmap.width >> pixmap.height >>
           pixmap.picture;
}

} // namespace WbfObject
