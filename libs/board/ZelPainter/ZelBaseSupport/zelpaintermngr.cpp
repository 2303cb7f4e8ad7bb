#include "ZelBaseSupport/zelpaintermngr.h"

ZelPainterMngr *ZelPainterMngr::getInstance()
{
    static ZelPainterMngr manager;
    return &manager;
}

void ZelPainterMngr::savePngFromSmallBlackboard(const QString &, const QList<QByteArray> &) {}

void ZelPainterMngr::saveWbsFromSmallBlackboard(const QString &, const QList<QByteArray> &) {}

void ZelPainterMngr::changeTotalPageCount(int, int, int) {}

void ZelPainterMngr::uploadSmallBlackboardToCloud(quint64, const QString &, const QList<QByteArray> &) {}
