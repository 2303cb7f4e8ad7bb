#pragma once

#include <QObject>

/**
 * Layers of the selection overlays. Items use small whole numbers; these lie just below 10^15, which a double still
 * holds exactly, so that the overlays stay above whatever the items grow to.
 */
class ItemZValueHelper : public QObject
{
    Q_OBJECT

public:
    explicit ItemZValueHelper(QObject *parent = nullptr);

    static quint64 rubberBandZValue() { return 999999999999998; }
    static quint64 contextMenuZValue() { return 999999999999997; }
    static quint64 itemCornerZValue() { return 999999999999994; }
    static quint64 itemCornerLowZValue() { return 999999999999993; }
    static quint64 sceneControlZValue() { return 999999999999990; }
};
