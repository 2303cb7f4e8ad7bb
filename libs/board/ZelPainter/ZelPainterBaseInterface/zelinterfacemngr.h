#pragma once

#include "zelpainterglobal.h"

#include <QObject>
#include <QPointer>

namespace ZelPainterBase {

class ZelBoardAudioPlayer;
class ZelMenuMngr;
class ZelMix;
class ZelStrokeAccelerate;
class ZelWebProxy;

/**
 * The services of one X board. A host that has services of its own installs a subclass of ZelXInterfaceMngr on the
 * board, which owns it. That one also carries the board's records to the class; with a subclass of this one, the host
 * does. Each service is made when it is first asked for, and deleted with this object. Null: the board does without.
 */
class ZELPAINTER_EXPORT ZelInterfaceMngr : public QObject
{
    Q_OBJECT

public:
    ZelInterfaceMngr();
    ~ZelInterfaceMngr() override;

    virtual ZelMenuMngr *createMenuMngr();
    virtual ZelWebProxy *createWebProxy();
    virtual ZelMix *createMixMngr();
    virtual ZelStrokeAccelerate *createStrokeAccelerate();
    virtual ZelBoardAudioPlayer *createBoardAudioPlayer();

    ZelMenuMngr *getMenuMngr();
    ZelWebProxy *getWebProxy();
    ZelMix *getMixMngr();
    ZelStrokeAccelerate *getStrokeAccelerate();
    ZelBoardAudioPlayer *getBoardAudioPlayer();

private:
    QPointer<ZelMenuMngr> m_menuMngr;
    QPointer<ZelWebProxy> m_webProxy;
    QPointer<ZelMix> m_mixMngr;
    QPointer<ZelStrokeAccelerate> m_strokeAccelerate;
    QPointer<ZelBoardAudioPlayer> m_boardAudioPlayer;
};

} // namespace ZelPainterBase
