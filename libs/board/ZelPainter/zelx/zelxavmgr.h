#pragma once

#include "zelpainterglobal.h"

#include <QObject>

class ZelGraphicsScene;
class ZelGraphicsView;

/** The audio and video cards of a board. The scene owns the cards and this manager. */
class ZELPAINTER_EXPORT ZelXAVMgr : public QObject
{
    Q_OBJECT

public:
    ZelXAVMgr(ZelGraphicsScene *scene, ZelGraphicsView *view);
};
