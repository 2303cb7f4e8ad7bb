#pragma once

#include "zelx/zelxtypes.h"

#include <QByteArray>
#include <QtEndian>

#include <cmath>
#include <limits>

/**
 * Reads documents from outside without ever leaving their bytes. Numbers are big-endian, floating point has single
 * precision. A read past the end gives zero or nothing, and the reader stays failed from then on. Blocks are views of
 * the document, which must outlive them.
 */
class WbfReader
{
public:
    explicit WbfReader(const QByteArray &bytes)
        : m_bytes(bytes)
    {}

    bool isOk() const { return m_ok; }
    int remaining() const { return m_bytes.size() - m_position; }

    template <typename Number>
    Number read()
    {
        const QByteArray bytes = readBytes(sizeof(Number));
        return bytes.isEmpty() ? Number() : qFromBigEndian<Number>(bytes.constData());
    }

    QByteArray readBytes(quint32 length)
    {
        if (!m_ok || length > quint32(remaining())) {
            m_ok = false;
            return QByteArray();
        }
        const QByteArray view = QByteArray::fromRawData(m_bytes.constData() + m_position, int(length));
        m_position += int(length);
        return view;
    }

    /** A length and as many bytes. */
    QByteArray readBlock() { return readBytes(read<quint32>()); }
    /** The next item: its type, and its record without type and length. */
    QByteArray readRecord(int &type)
    {
        const quint32 prefixLength = 5;
        type = read<quint8>();
        const quint32 length = read<quint32>();
        m_ok = m_ok && length >= prefixLength;
        return readBytes(length - prefixLength);
    }
    QByteArray readRest() { return readBytes(quint32(remaining())); }

private:
    QByteArray m_bytes;
    int m_position = 0;
    bool m_ok = true;
};

/** The classroom's blackboard has these pages, whatever a document says. Before version 40 every board had them. */
namespace BlackboardPages {
constexpr int count = 50;
constexpr int width = 1280;
constexpr int height = 590;
} // namespace BlackboardPages

/** What a document tells before its items. */
struct WbfHeader
{
    quint16 pageCount = 0;
    quint32 recordCount = 0;
    float pageHeight = 0;
    float pageWidth = 0;
    ZelXColor color;
    /** Empty without a background picture. */
    QByteArray background;

    /** False for a header that is cut short or describes no board that could exist. */
    bool read(WbfReader &reader)
    {
        pageCount = reader.read<quint16>();
        recordCount = reader.read<quint16>();
        pageHeight = reader.read<float>();
        pageWidth = reader.read<float>();
        reader.read<quint8>();
        reader.readBlock();    // application version
        reader.read<qint64>(); // time of saving
        color = ZelXColor::fromWord(reader.read<quint32>());
        background = reader.readBlock();
        return reader.isOk() && isPossible();
    }

    /** Of version 40, whose page and item count came before. */
    bool readOld(WbfReader &reader)
    {
        pageHeight = float(reader.read<double>());
        pageWidth = float(reader.read<double>());
        reader.read<quint32>();
        reader.read<quint8>();
        reader.readBlock();    // application version
        reader.read<qint64>(); // time of saving
        background = reader.readBlock();
        return reader.isOk() && isPossible();
    }

    bool hasBackground() const
    {
        constexpr int EmptyRecord = 41;
        return background.size() > EmptyRecord;
    }

private:
    bool isPossible() const { return pageCount > 0 && isPossibleSize(pageWidth) && isPossibleSize(pageHeight); }
    /** The whole board must fit into int coordinates as well. */
    bool isPossibleSize(float size) const
    {
        return std::isfinite(size) && size >= 1 && double(size) * pageCount <= std::numeric_limits<int>::max();
    }
};

/**
 * A document that was opened and accepted, and waits for its reading. Header and records are views of the bytes that it
 * holds.
 */
struct WbfDocument
{
    WbfDocument() = default;
    WbfDocument(const WbfDocument &) = delete;
    WbfDocument &operator=(const WbfDocument &) = delete;

    /** From version 40 on, documents tell the size of their pages and the length of each item. */
    bool hasPageSize() const { return version >= 40; }
    bool hasItemLengths() const { return version >= 40; }
    /** From version 50 on, items have short records, and numbers by which groups name them. */
    bool isCompact() const { return version >= 50; }

    quint16 version = 50;
    QByteArray data;
    /** Without the packing. */
    QByteArray inner;
    /** Its conversion has left some out. */
    bool hasLeftOutItems = false;
    WbfHeader header;
    /** All that follows the header. */
    QByteArray records;
};
