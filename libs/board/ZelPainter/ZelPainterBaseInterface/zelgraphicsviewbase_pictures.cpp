/*
 * Puts pictures and emojis on the board as ZelXPixmap items, and counts what is there. Positions
 * given in screen coordinates are mapped to the viewport and then to the scene. Pictures end in
 * imageHandler()->place(), whereas an emoji is raised and sent right here.
 */
#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"

#include "imagehandler.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"

namespace ZelPainterBase {

quint64 ZelGraphicsViewBase::getBlackBoardPictureNum() const
{
    return quint64(getScene()->getCountPixmapTask());
}

double ZelGraphicsViewBase::getBlackBoardPixMapAllSize() const
{
    const ZelXDataMgr *documents = documentManager();
    return documents ? documents->countPixels(Board::SaveFullSize) : 0;
}

void ZelGraphicsViewBase::insertItemPixmap(QPoint global, QPixmap picture, QSize size, QString url, bool isFullUrl)
{
    insertPicture(mapToScene(viewport()->mapFromGlobal(global)), picture, size, url, isFullUrl);
}

void ZelGraphicsViewBase::insertItemThumPixWithUrl(QPoint global, QPixmap thumbnail, QSize size, QString url,
                                                   bool isFullUrl)
{
    const QPointF corner = mapToScene(viewport()->mapFromGlobal(global));
    // No item comes back for an empty picture or size, and then there is nothing to download.
    if (ZelXPixmap *item = insertPicture(corner, thumbnail, size, url, isFullUrl))
        item->downloadPixmapFromCos();
}

void ZelGraphicsViewBase::insterItemPixSweepCodeUp(QPoint scene, QPixmap, QSize size, QString url, bool isFullUrl)
{
    // The picture itself is not used here. The item is made from size and address alone, so the
    // size has to be a real one.
    if (size.isEmpty())
        return;
    ZelXPixmap *item = ZelXPixmap::create(getScene());
    item->setRemotePixmap(size, scene, 1.0, url, isFullUrl);
    imageHandler()->place(item);
}

void ZelGraphicsViewBase::insertEmojiItemPixmap(QPoint scene, int code)
{
    ZelXPixmap *item = ZelXPixmap::create(getScene());
    // Only the low 16 bits of the code are kept.
    item->setEmoji(quint16(code), scene);
    item->bringToTop();
    item->sendShape(false);
}

/** Null when there is nothing to see, or when the host has closed the board at once. */
ZelXPixmap *ZelGraphicsViewBase::insertPicture(QPointF corner, const QPixmap &picture, QSize size, const QString &url,
                                               bool isFullUrl)
{
    if (picture.isNull() || size.isEmpty())
        return nullptr;
    const QPointer<ZelXPixmap> item = ZelXPixmap::create(getScene());
    // The scale comes from the widths alone: a picture 400 wide, asked for at 200, gets 0.5. The
    // height of the size has no say in it.
    item->setPixmapInfo(picture, corner, double(size.width()) / picture.width(), url, isFullUrl);
    imageHandler()->place(item);
    // The weak pointer turns null if placing the item led to its deletion.
    return item;
}

} // namespace ZelPainterBase
