#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"

namespace ZelPainterBase {

quint64 ZelGraphicsViewBase::getBlackBoardPictureNum() const
{
    return 0;
}

double ZelGraphicsViewBase::getBlackBoardPixMapAllSize() const
{
    return 0;
}

void ZelGraphicsViewBase::insertItemPixmap(QPoint, QPixmap, QSize, QString, bool) {}

void ZelGraphicsViewBase::insertItemThumPixWithUrl(QPoint, QPixmap, QSize, QString, bool) {}

void ZelGraphicsViewBase::insterItemPixSweepCodeUp(QPoint, QPixmap, QSize, QString, bool) {}

void ZelGraphicsViewBase::insertEmojiItemPixmap(QPoint, int) {}

} // namespace ZelPainterBase
