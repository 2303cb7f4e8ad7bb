#pragma once

#include "zelpainterglobal.h"

#include <QList>
#include <QObject>
#include <QPointer>
#include <QRectF>
#include <QSet>
#include <QVector>

#include <array>

class QAlignIndicatorItem;
class QGraphicsItem;
class ZelGraphicsScene;
class ZelGraphicsView;
class ZelXShape;

/**
 * Lets what is dragged or resized snap to the edges and centre lines of the other items, and shows along which of them
 * it lies. The selection control holds one and drives it. Everything is in scene coordinates.
 */
class ZELPAINTER_EXPORT GraphicsItemAlignMgr : public QObject
{
    Q_OBJECT

public:
    enum Guide : quint32 {
        GuideTop = 1,
        GuideVerticalCentre = 2,
        GuideBottom = 4,
        GuideLeft = 8,
        GuideHorizontalCentre = 16,
        GuideRight = 32
    };

    /** The guide to snap to in each direction, 0 for none, and the way there. */
    struct AlignResult
    {
        /** Top, vertical centre or bottom: yOffset leads there. */
        quint32 verticalAlignment = 0;
        double xOffset = 0;
        quint32 horizontalAlignment = 0;
        double yOffset = 0;
    };

    /** The guide lines become children of the parent, which a clear leaves on the board. */
    explicit GraphicsItemAlignMgr(ZelGraphicsScene *scene, QGraphicsItem *parent = nullptr);

    /** Only items beside this area attract. */
    void setVisibleSceneRect(const QRectF &rect) { m_visibleSceneRect = rect; }
    /** What is moved itself. */
    void setIgnoredItems(const QList<ZelXShape *> &shapes);

    /** How far the rectangle is from the nearest guides. Those in the mask are left out. */
    void checkAlign(const QRectF &rect, AlignResult *result, quint32 excludedGuides);
    void updateAlignIndicators(const QRectF &rect);
    void hideAlignIndicators();

public slots:
    void onViewMatrixChanged();
    void onAlignIndicatorSceneChanged(QGraphicsItem *item);

private:
    static constexpr int guideCount = 6;

    void createIndicators();
    void hideIndicator(int guide);
    QVector<QRectF> collectCandidates() const;

    QPointer<ZelGraphicsScene> m_scene;
    QPointer<ZelGraphicsView> m_view;
    QGraphicsItem *m_parent;
    QSet<const ZelXShape *> m_ignored;
    QRectF m_visibleSceneRect;
    /** What the last check has found. The lines that follow it use it up. */
    QVector<QRectF> m_candidates;
    bool m_hasCandidates = false;
    /** In the order of the guides. They belong to their scene. */
    std::array<QPointer<QAlignIndicatorItem>, guideCount> m_indicators;
};
