#pragma once

#include "zelpainterglobal.h"

#include <QObject>

class ZelGraphicsScene;
class ZelGraphicsView;

/** The place of a board's audio and video cards, of which there are none yet. Owned by the scene. */
class ZELPAINTER_EXPORT ZelXAVMgr : public QObject
{
    Q_OBJECT

public:
    ZelXAVMgr(ZelGraphicsScene *scene, ZelGraphicsView *view);
};
