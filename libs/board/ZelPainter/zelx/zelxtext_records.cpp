/*
 * Writes a text item into records and reads it back, in three forms. The payload and the stored
 * _tagText each hold a whole item, while the draw records carry size and colour first and the text
 * separately. Both whole-item readers go the same way: they take over pen width and colour, place
 * the item, call drawEnd and set the text last. placeAt is the common way to a position, for
 * records as well as for the first point of a drawing.
 */
#include "zelx/zelxtext.h"

#include "commands/newcommands/taggedbinary.h"
#include "transwbf/wbfobject.h"
#include "zelgraphicsscene.h"
#include "zelx/ubgeometryutils.h"

#include <QDataStream>

namespace {

// Each tab becomes four spaces, so a tab between "a" and "b" leaves them four columns apart. Both
// whole-item readers use this, whereas decodeDrawing takes the text as it comes.
QString withoutTabs(const Board::_tagBinary &text)
{
    return Board::toQString(text).replace('\t', QLatin1String("    "));
}

} // namespace

void ZelXText::placeAt(QPointF position)
{
    // A point that the board refuses is replaced by (0, 0), so a bad record can't carry the item
    // off to it. Origin and centre are set to the same point here.
    if (!UBGeometryUtils::isBoardPoint(position))
        position = QPointF();
    m_originX = m_centreX = position.x();
    m_originY = m_centreY = position.y();
}

void ZelXText::encodeZip(QDataStream &stream, int mode, int layer, bool flag)
{
    // An item without committed text leaves no trace in the stream, not even a header.
    if (!m_committedText.isEmpty())
        ZelXShape::encodeZip(stream, mode, layer, flag);
}

void ZelXText::writePayload(QDataStream &stream, const RecordForm &form)
{
    writePoint(stream, QPointF(m_originX, m_originY));
    writePenWidth(stream, form);
    // The order of the fields is the format: readPayload must take them in the same order. The
    // text is the committed one, not what is still being typed.
    stream << m_lineColor << m_scene->normalizeX(boundingRect().width()) << Board::_tagBinary(m_committedText.toUtf8());
}

void ZelXText::readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form)
{
    const QPointF position = readPoint(stream, m);
    ZelXColor colour;
    double width = 0;
    Board::_tagBinary text;
    readPenWidth(stream, form);
    // The width is read just to reach the text behind it, and its value is dropped.
    stream >> colour >> width >> text;
    m_lineColor = colour;
    placeAt(position);
    drawEnd();
    setText(withoutTabs(text));
}

void ZelXText::deserialize(QDataStream &stream)
{
    WbfObject::_tagText stored;
    stream >> stored;
    // The stored size is unsigned. Capping it before the cast turns 3000000000 into 2147483647
    // instead of a negative width.
    m_penWidth = int(qMin(stored.fontSize, quint32(std::numeric_limits<int>::max())));
    m_lineColor = stored.color;
    m_scaleX = m_scaleY = 1;
    placeAt(QPointF(m_scene->recoveryX(stored.x), m_scene->recoveryY(stored.y)));
    drawEnd();
    setText(withoutTabs(stored.text));
}

// Draw records

/** Size and colour of a text have a place of their own on the board. */
void ZelXText::setDrawPen(int, const ZelXColor &, const QVector<double> &) {}

QPointF ZelXText::takePress(QPointF press, Qt::KeyboardModifiers)
{
    return topLeftForPressPoint(press);
}

void ZelXText::startDrawing(const ZelXTabletPoint &first, bool)
{
    placeAt(first.pos());
    updateGeometry();
}

void ZelXText::encodeDrawFields(QDataStream &stream)
{
    stream << qint32(getPenWidth()) << m_lineColor;
}

void ZelXText::decodeDrawFields(QDataStream &stream, ZelXTabletPoint &)
{
    qint32 size = 0;
    stream >> size >> m_lineColor;
    m_penWidth = size;
    updatePen();
}

void ZelXText::encodeDrawing(QDataStream &stream)
{
    // The whole text goes out each time, so decodeDrawing replaces what it has and appends
    // nothing.
    stream << Board::_tagBinary(fullText().toUtf8());
}

void ZelXText::decodeDrawing(QDataStream &stream)
{
    Board::_tagBinary text;
    stream >> text;
    // A cut record leaves the box as it is.
    if (stream.status() == QDataStream::Ok)
        setText(Board::toQString(text));
}
