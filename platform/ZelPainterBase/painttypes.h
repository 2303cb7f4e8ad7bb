#pragma once

#include <QByteArray>
#include <QColor>
#include <QMap>
#include <QMetaType>
#include <QString>
#include <QVariant>

enum LineStyle : int { LineSolid = 0, LineDashed = 1 };

/** The type codes of the board's items, as every record carries them. */
enum ShapeType : int {
    ShapeStroke = 0,
    ShapeRectangle = 1,
    ShapeCircle = 2,
    ShapeText = 3,
    ShapePicture = 4,
    ShapeEllipse = 6,
    ShapeLine = 7,
    ShapeTriangle = 9,
    ShapePressureStroke = 10,
    ShapePolygon = 13,
    ShapeHighlighter = 15,
    ShapeArc = 16,
    ShapeGroup = 20,
    ShapeGradeSticker = 210,
    ShapeAudio = 211,
    ShapeVideo = 212,
    ShapeSeveral = 255
};

enum EraserType : int { EraserSmall = 0, EraserMiddle = 1, EraserLarge = 2, EraserClearAll = 3 };
enum BoardType : int { BoardClassroom = 1, BoardSmall = 2, BoardEditor = 3, BoardFixedSize = 5 };
/** What a board is used for. Marking is for whoever marks homework. */
enum BoardUseType : int { UseOrdinary = 0, UseHomework = 1, UseMarking = 2, UseDocumentEditor = 3 };
/** Fit: the page fills the widget. Pages: the host scales and the board scrolls. */
enum BoardResizeMode : int { ResizeFit = 0, ResizePages = 1 };
enum HomeworkGrade : int {
    GradeGood = 2,
    GradeBad = 3,
    GradeNone = 101,
    GradeRight = 200,
    GradeWrong = 201,
    GradeHalfRight = 202
};
enum PixmapSource : int { PixmapSourceDefault = 0, PixmapSourceLibrary = 1 };

namespace ZelPainterBase {

using ItemType = ShapeType;
using TRACKPARAMS = QMap<QString, QVariant>;

/** What a pointer on the board does. */
enum PaintMode : int {
    ModeView = 0,
    ModeSelect = 1,
    ModePen = 2,
    ModeText = 3,
    ModeEraser = 4,
    ModeNone = 5,
    ModeHomework = 6,
    ModeLasso = 8,
    // The homework marks, for boards that tell them apart by their mode.
    ModeMarkRight = 9,
    ModeMarkWrong = 10,
    ModeMarkHalfRight = 11,
    ModeMarkTrophy = 12
};

/** Whose document a board shows. The name is UTF-8. */
struct MoleFileInfo
{
    bool first = false;
    bool createFile = false;
    quint64 fileValue = 0;
    quint64 ownerUid = 0;
    QByteArray name;
    bool hasSpace = false;
};

class LineParam
{
public:
    LineParam() = default;
    LineParam(ItemType type, QColor colour, int width, LineStyle style)
        : m_type(type)
        , m_colour(colour)
        , m_width(width)
        , m_style(style)
    {}

    ItemType lineType() const { return m_type; }
    QColor lineColor() const { return m_colour; }
    int lineWidth() const { return m_width; }
    LineStyle lineStyle() const { return m_style; }
    void setLineColor(QColor colour) { m_colour = colour; }
    void setLineWidth(int width) { m_width = width; }
    bool operator!=(const LineParam &other) const
    {
        return m_type != other.m_type || m_colour != other.m_colour || m_width != other.m_width ||
               m_style != other.m_style;
    }

private:
    ItemType m_type = ShapeStroke;
    QColor m_colour = Qt::white;
    int m_width = 4;
    LineStyle m_style = LineSolid;
};

class TextParam
{
public:
    TextParam() = default;
    TextParam(QColor colour, int size)
        : m_colour(colour)
        , m_size(size)
    {}

    QColor textColor() const { return m_colour; }
    int textSize() const { return m_size; }
    bool operator!=(const TextParam &other) const { return m_colour != other.m_colour || m_size != other.m_size; }

private:
    QColor m_colour = Qt::white;
    int m_size = 14;
};

} // namespace ZelPainterBase

namespace Board {

using ZelPainterBase::PaintMode;

/** Size of the pictures in a stored board. SaveLarger is one and a half times the shown size. */
enum WbfSaveMode : int { SaveFullSize = 0, SaveShownSize = 1, SaveLarger = 2 };

} // namespace Board

Q_DECLARE_METATYPE(LineStyle)
Q_DECLARE_METATYPE(EraserType)
Q_DECLARE_METATYPE(ShapeType)
Q_DECLARE_METATYPE(ZelPainterBase::PaintMode)
