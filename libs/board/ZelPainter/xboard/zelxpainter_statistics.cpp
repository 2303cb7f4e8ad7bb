// What the usage statistics hear of the board.

#include "ZelPainterBaseInterface/zelinterfacemngr.h"
#include "statistics/zelpainterburiedpoint.h"
#include "zelxpainter.h"

/** Null when the host has statistics of its own. */
ZelPainterBuriedPoint *ZelXPainter::statistics() const
{
    ZelPainterBase::ZelInterfaceMngr *services = getInterfaceMngr();
    // The cast gives null both for a missing object and for one of another class, so callers need
    // a single test.
    return services ? dynamic_cast<ZelPainterBuriedPoint *>(services->getMixMngr()) : nullptr;
}

void ZelXPainter::setClassroomInfo(const QMap<QString, QVariant> &info)
{
    if (ZelPainterBuriedPoint *events = statistics())
        events->setClassroomInfo(info);
}

void ZelXPainter::setClassroomInfo(const QString &key, const QMap<QString, QVariant> &info)
{
    if (ZelPainterBuriedPoint *events = statistics())
        events->setClassroomInfo(key, info);
}

void ZelXPainter::trackToolChoice() const
{
    // Asks for the general interface and not for statistics(), so a host with statistics of its
    // own hears of tool choices too. Classroom details reach ZelPainterBuriedPoint alone.
    ZelPainterBase::ZelInterfaceMngr *services = getInterfaceMngr();
    if (ZelPainterBase::ZelMix *events = services ? services->getMixMngr() : nullptr)
        events->track(ZelPainterBuriedPoint::ChoseTool, {});
}
