// The bytes of a document.

#include "zelx/zelxdatamgr.h"

#include "commands/newcommands/taggedbinary.h"
#include "interface/zelmix.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/wbfreader.h"
#include "zelx/zelxpixmap.h"
#include "zelx/zelxshapegroup.h"

#include <QCoreApplication>
#include <QDataStream>
#include <QDebug>
#include <QSet>
#include <QtEndian>

#include <algorithm>
#include <limits>

namespace {

// Turns board items into the bytes of a document and opens such bytes again. A document has two
// layers: an outer one with magic, version and a flag for compression, and an inner one with page
// data, background and item records. writeWbf builds the inner block and then wraps it;
// openDocument peels the layers in reverse and hands data of an older version to openOldDocument.
// Copies for the clipboard take the same way out, but without background and compression.
const char magic[] = "wbf";
const quint16 currentVersion = 50;
// The page count, a quint16, takes bytes 0 and 1 of the inner block, so the record count starts at
// byte 2. This must follow any change in the order of the header.
const int recordCountOffset = 2;

QRectF unitedRect(const QList<ZelXShape *> &shapes)
{
    QRectF united;
    for (ZelXShape *shape : shapes) {
        if (shape)
            united |= shape->getSceneRect();
    }
    return united;
}

} // namespace

void ZelXDataMgr::writeWbf(QList<ZelXShape *> &shapes, QByteArray &out, int pageCount, unsigned int flags,
                           QRectF *bounds, bool clipboard)
{
    // Returning here leaves out as it was, whereas too many items leave it empty.
    if (!m_view || !m_scene || !m_scene->getFirstView())
        return;
    out.clear();
    if (bounds)
        *bounds = unitedRect(shapes);
    const QByteArray inner = writeInnerBlock(shapes, pageCount, flags, clipboard);
    if (!inner.isEmpty())
        out = wrapInnerBlock(inner, clipboard ? nullptr : mixService());
    qCInfo(logDocuments) << "black board old write wbf wbf data size" << out.size();
}

QByteArray ZelXDataMgr::writeInnerBlock(const QList<ZelXShape *> &shapes, int pageCount, unsigned int flags,
                                        bool clipboard)
{
    QByteArray inner;
    QDataStream stream(&inner, QIODevice::WriteOnly);
    stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
    // The second number is a placeholder for the record count, which is known only after the items
    // are written.
    stream << quint16(pageCount) << quint16(0) << float(m_view->getPageHeight()) << float(m_view->getPageWidth())
           << quint8(0) << Board::_tagBinary(QCoreApplication::applicationVersion().toUtf8())
           << qint64(m_view->getCurTime()) << m_documentColor;
    // The background belongs to the board, not to what is copied from it.
    ZelXPixmap *background = clipboard ? nullptr : m_scene->getSkin();
    if (background)
        background->encodeSkin(stream);
    else
        stream << quint32(0);

    int count = 0;
    const auto write = [&](ZelXShape *shape) {
        const int start = inner.size();
        shape->setItemIndex(quint16(count));
        shape->encodeZip(stream, int(flags), count, clipboard);
        // Empty texts and unrecognised items write nothing; a reader would look for them.
        if (inner.size() > start)
            ++count;
    };
    QSet<const ZelXShape *> groups;
    for (const ZelXShape *shape : shapes) {
        if (shape && shape->isShapeGroup())
            groups.insert(shape);
    }
    // For a group G of A and B, followed by C, the numbers are A 0, B 1, G 2, C 3. If B writes
    // nothing, G gets 1 and C gets 2. A member whose group is not in the list is written at its
    // own place.
    for (ZelXShape *shape : shapes) {
        // A group comes after its members, whose numbers it names.
        if (!shape || (shape->isInGroup() && groups.contains(shape->getGroup())))
            continue;
        if (const auto *group = dynamic_cast<ZelXShapeGroup *>(shape)) {
            QList<ZelXShape *> members = group->getShapes();
            std::stable_sort(members.begin(), members.end(),
                             [](const ZelXShape *a, const ZelXShape *b) { return a->getZValue() < b->getZValue(); });
            for (ZelXShape *member : qAsConst(members))
                write(member);
        }
        write(shape);
    }
    // 65535 records fit; 65536 would be stored as 0.
    if (count > std::numeric_limits<quint16>::max()) {
        qCWarning(logDocuments) << "the board has more items than a document can hold";
        return QByteArray();
    }
    qToBigEndian(quint16(count), inner.data() + recordCountOffset);
    return inner;
}

/** Adds the outer layer. Runs on the saving thread as well. */
QByteArray ZelXDataMgr::wrapInnerBlock(const QByteArray &inner, ZelMix *mix)
{
    QByteArray block = inner;
    const QByteArray packed = mix ? mix->GZipCompress(block) : QByteArray();
    QByteArray document;
    QDataStream stream(&document, QIODevice::WriteOnly);
    // The magic is written as a length of 4, three letters and a closing zero, then come 2 bytes
    // of version and 1 of flag, so the inner block begins at byte 11. When compression gives
    // nothing, the flag is 0 and the block is stored plain.
    stream << magic << currentVersion << quint8(!packed.isEmpty());
    document += packed.isEmpty() ? inner : packed;
    return document;
}

/** False for a version that is read in another way. */
bool ZelXDataMgr::readOuterLayer(WbfReader &reader, bool &packed)
{
    reader.readBlock(); // documents are known by their version; the magic differs in some
    const quint16 version = reader.read<quint16>();
    packed = reader.read<quint8>();
    // Versions from 50 on pass; 49, or data cut short, gives false.
    return reader.isOk() && version >= currentVersion;
}

/** The inner block is a view of the data when it was not packed. */
bool ZelXDataMgr::unpackOuterLayer(const QByteArray &data, QByteArray &inner) const
{
    WbfReader reader(data);
    bool packed = false;
    if (!readOuterLayer(reader, packed))
        return false;
    inner = reader.readRest();
    if (packed) {
        ZelMix *mix = mixService();
        // Without the service inner becomes empty and the answer is still true, since it speaks
        // for the outer layer alone. The header check in openDocument comes after it.
        inner = mix ? mix->GZipUnCompress(inner) : QByteArray();
    }
    return true;
}

ZelXDataMgr::OpenedDocument ZelXDataMgr::openDocument(const QByteArray &data) const
{
    auto document = std::make_shared<WbfDocument>();
    // Kept in the document itself, because inner and records may be views into these bytes.
    document->data = data;
    if (unpackOuterLayer(document->data, document->inner)) {
        WbfReader reader(document->inner);
        if (document->header.read(reader)) {
            document->records = reader.readRest();
            return document;
        }
    } else if (openOldDocument(*document)) {
        return document;
    }
    qCWarning(logDocuments) << "unsupported wbf, version error!";
    return nullptr;
}
