#pragma once

#include "zelpainterglobal.h"

#include <QObject>

class ZelGraphicsScene;
class ZelGraphicsView;

/** An audio or video file of the cloud, as the host describes it. */
struct AudioAndVideoCloudInfo
{
    QString fileId;
    QString fileName;
    QString url;
    QString thumbnail;
    int duration = 0;
    int type = 0;
};

/** The place of a board's audio and video cards, of which there are none yet. Owned by the scene. */
class ZELPAINTER_EXPORT ZelXAVMgr : public QObject
{
    Q_OBJECT

public:
    ZelXAVMgr(ZelGraphicsScene *scene, ZelGraphicsView *view);
};
