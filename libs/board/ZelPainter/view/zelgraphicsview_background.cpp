// The picture behind every item.

#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"

#include <QGraphicsPixmapItem>

// Without a scene the request is dropped, and the caller isn't told.
void ZelGraphicsView::skinInfoRequested(QJsonObject skinInfo, bool modifyWbf, bool sendData)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->skinInfoRequested(skinInfo, modifyWbf, sendData);
}

void ZelGraphicsView::skinInfoRequested(QJsonObject skinInfo, QPixmap pix, bool modifyWbf, bool sendData)
{
    if (ZelGraphicsScene *scene = getScene())
        scene->skinInfoRequested(skinInfo, pix, modifyWbf, sendData);
}

QGraphicsPixmapItem *ZelGraphicsView::getSkinElement() const
{
    const ZelGraphicsScene *scene = getScene();
    // Null without a scene as well, so callers have to check before they use the item.
    return scene ? scene->getSkinElement() : nullptr;
}

QPixmap ZelGraphicsView::getSkinImage() const
{
    const ZelGraphicsScene *scene = getScene();
    // Without a scene this is a null pixmap; saveOver, which takes this picture, tests for that
    // and saves nothing.
    return scene ? scene->getSkinImage() : QPixmap();
}

QPixmap ZelGraphicsView::getSkinOriginImage()
{
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->getSkinOriginImage() : QPixmap();
}

quint16 ZelGraphicsView::getSkinImageAngle()
{
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->getSkinImageAngle() : 0;
}

quint16 ZelGraphicsView::getSkinImageAngle(QByteArray &doc)
{
    // The angle is asked of the document manager, since it belongs to the document that is passed
    // in and not to the board on show. 0 also stands for a missing manager.
    ZelXDataMgr *documents = documentManager();
    return documents ? documents->getSkinImageAngle(doc) : 0;
}

QJsonObject ZelGraphicsView::getSkinInfo()
{
    const ZelGraphicsScene *scene = getScene();
    return scene ? scene->getSkinInfo() : QJsonObject();
}
