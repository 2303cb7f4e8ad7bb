// Documents of the versions before 50. The board reads three older layouts and turns the others into the last of them.

#include "transwbf/wbfconverter.h"
#include "zelgraphicsscene.h"
#include "zelx/wbfreader.h"
#include "zelx/zelxdatamgr.h"

#include <QDataStream>

bool ZelXDataMgr::openOldDocument(WbfDocument &document)
{
    document.data = WbfConverter::upgraded(document.data, document.hasLeftOutItems);
    WbfObject::_tagHead head;
    QDataStream stream(document.data);
    stream >> head;
    if (stream.status() != QDataStream::Ok || head.magic != "wbf")
        return false;

    document.version = head.version;
    document.header.pageCount = head.pages;
    document.header.recordCount = head.count;
    WbfReader reader(document.data);
    reader.readBytes(quint32(stream.device()->pos()));
    if (head.version == 40) {
        if (!document.header.readOld(reader))
            return false;
    } else if (head.version == 30 || head.version == 20) {
        document.header.pageCount = head.pages > 0 ? head.pages : BlackboardPages::count;
        document.header.pageWidth = BlackboardPages::width;
        document.header.pageHeight = BlackboardPages::height;
    } else {
        return false;
    }
    document.records = reader.readRest();
    return true;
}

/** Nothing but the item itself tells where it ends. Null when it can't be read. */
ZelXShape *ZelXDataMgr::readOldItem(WbfReader &reader, quint16 version)
{
    const QByteArray rest = WbfReader(reader).readRest();
    QDataStream stream(rest);
    ZelXShape *shape = ZelXShape::createFromOldData(version, stream, m_scene);
    reader.readBytes(quint32(stream.device()->pos()));
    return shape;
}
