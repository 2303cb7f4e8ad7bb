#pragma once

#include "zelpainterglobal.h"

#include <QGraphicsLineItem>
#include <QObject>

/** One guide line. It tells when it leaves the scene in which its manager wants it. */
class ZELPAINTER_EXPORT QAlignIndicatorItem : public QObject, public QGraphicsLineItem
{
    Q_OBJECT

public:
    explicit QAlignIndicatorItem(QGraphicsItem *parent = nullptr);

    void setOwnerScene(QGraphicsScene *scene) { m_ownerScene = scene; }

signals:
    void sceneChanged(QGraphicsItem *item);

protected:
    QVariant itemChange(GraphicsItemChange change, const QVariant &value) override;

private:
    QGraphicsScene *m_ownerScene = nullptr;
};
