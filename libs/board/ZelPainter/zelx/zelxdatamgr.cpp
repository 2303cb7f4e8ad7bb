#include "zelx/zelxdatamgr.h"

#include "zelgraphicsscene.h"

ZelXDataMgr::ZelXDataMgr(QObject *parent, ZelGraphicsView *)
    : QObject(parent)
    , m_scene(qobject_cast<ZelGraphicsScene *>(parent))
{}

ZelXDataMgr::~ZelXDataMgr() = default;

void ZelXDataMgr::stopTaskPool()
{
    m_pool.stop();
}

void ZelXDataMgr::removeShape(ZelXShape *) {}

void ZelXDataMgr::clearShapes() {}

bool ZelXDataMgr::load(QByteArray &)
{
    return false;
}

bool ZelXDataMgr::load(QString, bool)
{
    return false;
}

void ZelXDataMgr::setPainterContent(QByteArray &, bool) {}

void ZelXDataMgr::addCleanStackForHomework() {}

bool ZelXDataMgr::save(QString, unsigned int, bool)
{
    return false;
}

bool ZelXDataMgr::save(QString, QByteArray)
{
    return false;
}

void ZelXDataMgr::writeToBytes(QByteArray &, unsigned int) {}

void ZelXDataMgr::getPainterContent(QByteArray &) {}

void ZelXDataMgr::getPainterSize(QByteArray &, double &, double &) {}

unsigned short ZelXDataMgr::getSkinImageAngle(QByteArray &)
{
    return 0;
}

bool ZelXDataMgr::canClose()
{
    return true;
}
