#pragma once

#include "transwbf/wbfobject.h"

#include <QByteArray>
#include <QDataStream>
#include <QPointF>
#include <QSize>
#include <QString>
#include <QVector>

/**
 * Turns a document of the versions 13 to 15 into one of version 30, which the board reads. There is one converter for
 * each layout; it converts one document and goes.
 */
class WbfConverter
{
public:
    /** A document of version 20 or newer stays as it is. Empty when the bytes are no document. */
    static QByteArray upgraded(QByteArray data, bool &hasLeftOutItems);

    /** True also for a file that needs no upgrade: then nothing is written. */
    static bool versionUpgrade(QString &source, QString &target);
    static bool versionUpgrade(QString &path) { return versionUpgrade(path, path); }
    /** The file has the new content or, when this is false, keeps the old. */
    static bool save(QString path, QByteArray &bytes);

    virtual ~WbfConverter() = default;
    WbfConverter(const WbfConverter &) = delete;
    WbfConverter &operator=(const WbfConverter &) = delete;

    /** Empty when this is no document of the converter's versions. */
    virtual QByteArray convert(QByteArray &document) = 0;
    /** Whether the document had items that nobody knows or that were cut short. */
    bool hasLeftOutItems() const { return m_hasLeftOutItems; }

protected:
    WbfConverter() = default;

    /** Takes one item: its header, then its record. */
    QDataStream &nextItem();
    void leaveOutItem() { m_hasLeftOutItems = true; }
    /** The document with all that was taken. */
    QByteArray finish() const;

private:
    quint32 m_count = 0;
    QByteArray m_items;
    QDataStream m_stream{&m_items, QIODevice::WriteOnly};
    bool m_hasLeftOutItems = false;
};

/** The board of those versions had units of its own, from (-640, -14700) on. Newer documents have shares of it. */
namespace OldBoard {

const double width = 1280;
const double height = 29500;

QPointF toShare(double x, double y);
/** A picture that can't be read has none. */
QSize pictureSize(const QByteArray &picture);
WbfObject::_tagStroke stroke(quint32 penWidth, const ZelXColor &colour, const QVector<QPointF> &points);

} // namespace OldBoard
