// Apart from the types, so that a program that only uses these need not supply the kit's log.
#include "shapekit/skhost.h"
#include "shapekit/skpacketwriter.h"

void SKBuffer::dump() const
{
    skHostLog(-1, data.empty() ? "data length is 0" : toHex().c_str());
}

void SKPacketWriter::dump() const
{
    if (totalLength() > 0)
        flatten().dump();
}
