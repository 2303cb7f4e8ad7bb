#pragma once

#include "marker/markeroverlay.h"
#include "zelpainterglobal.h"

/** Where the others point on a shared screen. The host hands in what they send. */
class ZELPAINTER_EXPORT VncShowRecv : public MarkerOverlay
{
    Q_OBJECT

public:
    explicit VncShowRecv(QWidget *parent = nullptr);

public slots:
    /** The name is "vnc" and the sender's number. Without data, or without a usable place, the marker goes. */
    void recvVncShowData(quint64 sourceUid, QString moleName, int dataLen, char *dataPtr);
};
