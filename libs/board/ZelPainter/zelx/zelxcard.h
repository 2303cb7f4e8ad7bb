#pragma once

#include "zelx/zelxshape.h"

#include <QAbstractGraphicsShapeItem>
#include <QUrl>

/**
 * What the cards for sound and film have in common: the file that a card stands for, its records, and its place. A card
 * begins at its own top left corner and keeps its size. Under the view tool a click plays it.
 */
class ZELPAINTER_EXPORT ZelXCard : public QObject, public ZelXShape, public QAbstractGraphicsShapeItem
{
    Q_OBJECT

public:
    ~ZelXCard() override;

    ZelXShape *clone() override;
    void updateGeometry() override;
    bool canResize() override { return false; }

    void encodeDrawFields(QDataStream &stream) override;
    void decodeDrawFields(QDataStream &stream, ZelXTabletPoint &first) override;
    /** What a draw command tells of a card. The size is a share of the page, the length in seconds. */
    void setDrawdata(QPointF origin, double normWidth, double normHeight, quint32 duration, const QString &fileName,
                     quint8 auxFlag, quint8 storageKind, const QString &appendix);

    QString getFileId() const { return m_fileId; }
    QString getUrl() const { return m_url; }

    QRectF boundingRect() const override { return QRectF(0, 0, m_width, m_height); }
    QPainterPath shape() const override;

protected:
    ZelXCard(ZelGraphicsScene *scene, QGraphicsItem *parent, int type, QSizeF size);

    void writePayload(QDataStream &stream, const RecordForm &form) override;
    void readPayload(QDataStream &stream, const TransMatrix &m, const RecordForm &form) override;
    void announceGeometryChange() override { prepareGeometryChange(); }

    void hoverEnterEvent(QGraphicsSceneHoverEvent *event) override;
    void hoverMoveEvent(QGraphicsSceneHoverEvent *event) override;
    void hoverLeaveEvent(QGraphicsSceneHoverEvent *event) override;

    /** The file or its length has changed. */
    virtual void onFileChanged() = 0;
    /** What else the appendix tells of the file. */
    virtual void writeFile(QJsonObject &) const {}
    virtual void readFile(const QJsonObject &) {}

    /** False, and nothing changes, for a place that lies nowhere near a board. A size that can't be is the card's own.
     */
    bool setBox(QPointF origin, QSizeF size);
    /** A new card. */
    void setFile(QPointF centre, const QString &fileId, const QString &url, const QString &fileName,
                 quint32 durationMs);
    /** Something, however short, lasts a second. */
    static quint32 toSeconds(quint32 milliseconds);
    /** Minutes and seconds, with hours for whatever is longer than one. */
    QString durationText(int seconds) const;
    /** Where a file of the cloud lies. Empty unless it is on the web or within the storage. */
    static QUrl fileAddress(const QString &url);

    const QSizeF m_designSize;
    QString m_fileId;
    QString m_fileName;
    quint32 m_duration = 0; // in seconds
    QString m_url;

private:
    QByteArray appendix() const;
    void setAppendix(const QByteArray &json);
    void writeDescription(QDataStream &stream) const;
    void showHoverCursor(QGraphicsSceneHoverEvent *event, Qt::CursorShape shape);

    quint8 m_auxFlag = 0; // carried along
    quint8 m_storageKind = 3;
};
