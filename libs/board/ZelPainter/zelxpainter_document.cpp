// Documents of the class, and where the board saves itself.

#include "zelxpainter.h"

void ZelXPainter::setFileInfo(const ZelPainterBase::MoleFileInfo &info, bool send)
{
    ZelGraphicsViewBase::setFileInfo(info, send);
}

void ZelXPainter::setAutosaveFile() {}

void ZelXPainter::getBlackBoardWbfData(QByteArray &out, unsigned int mode)
{
    write(out, mode);
}

QString ZelXPainter::getRecentPath()
{
    return ZelGraphicsViewBase::getRecentPath();
}

void ZelXPainter::timerEvent(QTimerEvent *event)
{
    ZelGraphicsViewBase::timerEvent(event);
}
