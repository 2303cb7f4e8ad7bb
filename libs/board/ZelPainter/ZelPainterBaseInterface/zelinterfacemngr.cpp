/*
 * Makes a board's services on demand and keeps them. Each getter calls its virtual create method
 * while its pointer is null, and the create methods here return null, so a subclass overrides
 * those for the services it offers.
 */
#include "ZelPainterBaseInterface/zelinterfacemngr.h"

#include "ZelPainterBaseInterface/zelboardaudioplayer.h"
#include "ZelPainterBaseInterface/zelmenumngr.h"
#include "ZelPainterBaseInterface/zelmix.h"
#include "ZelPainterBaseInterface/zelstrokeaccelerate.h"
#include "ZelPainterBaseInterface/zelwebproxy.h"

namespace ZelPainterBase {

ZelInterfaceMngr::ZelInterfaceMngr() = default;

ZelInterfaceMngr::~ZelInterfaceMngr()
{
    // A service that was deleted elsewhere has left its QPointer null, and deleting null does
    // nothing.
    delete m_boardAudioPlayer;
    delete m_strokeAccelerate;
    delete m_mixMngr;
    delete m_webProxy;
    delete m_menuMngr;
}

ZelMenuMngr *ZelInterfaceMngr::createMenuMngr()
{
    return nullptr;
}

ZelWebProxy *ZelInterfaceMngr::createWebProxy()
{
    return nullptr;
}

ZelMix *ZelInterfaceMngr::createMixMngr()
{
    return nullptr;
}

ZelStrokeAccelerate *ZelInterfaceMngr::createStrokeAccelerate()
{
    return nullptr;
}

ZelBoardAudioPlayer *ZelInterfaceMngr::createBoardAudioPlayer()
{
    return nullptr;
}

ZelMenuMngr *ZelInterfaceMngr::getMenuMngr()
{
    // Null is not remembered as an answer: as long as the create method returns it, each call asks
    // again. A service deleted elsewhere is made anew in the same way. Since this happens after
    // construction, the subclass's override is reached.
    if (!m_menuMngr)
        m_menuMngr = createMenuMngr();
    return m_menuMngr;
}

ZelWebProxy *ZelInterfaceMngr::getWebProxy()
{
    if (!m_webProxy)
        m_webProxy = createWebProxy();
    return m_webProxy;
}

ZelMix *ZelInterfaceMngr::getMixMngr()
{
    if (!m_mixMngr)
        m_mixMngr = createMixMngr();
    return m_mixMngr;
}

ZelStrokeAccelerate *ZelInterfaceMngr::getStrokeAccelerate()
{
    if (!m_strokeAccelerate)
        m_strokeAccelerate = createStrokeAccelerate();
    return m_strokeAccelerate;
}

ZelBoardAudioPlayer *ZelInterfaceMngr::getBoardAudioPlayer()
{
    if (!m_boardAudioPlayer)
        m_boardAudioPlayer = createBoardAudioPlayer();
    return m_boardAudioPlayer;
}

} // namespace ZelPainterBase
