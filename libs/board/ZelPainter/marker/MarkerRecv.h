#pragma once

#include "marker/markeroverlay.h"
#include "zelpainterglobal.h"

/** Where students mark something. Nothing fills it yet. */
class ZELPAINTER_EXPORT MarkerRecv : public MarkerOverlay
{
    Q_OBJECT

public:
    explicit MarkerRecv(QWidget *parent = nullptr);
};
