// The picture behind every item.

#include "sync/boardplayer.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxpixmap.h"

/** Below every item. */
static const double skinLayer = -999999999999999.0;

void ZelGraphicsScene::skinInfoRequested(const QJsonObject &info, bool markModified, bool send)
{
    skinInfoRequested(info, QPixmap(), markModified, send);
}

// Without `send` the skin counts as not the board's own, so `sendOwnSkin` won't repeat it after a
// clear. An existing skin item is reused and only gets the new info; a null `pixmap` means that
// the info alone is set.
void ZelGraphicsScene::skinInfoRequested(const QJsonObject &info, const QPixmap &pixmap, bool markModified, bool send)
{
    if (isBlackBoardInClassroom())
        return;
    if (markModified)
        setIsDataModified(true);
    if (!m_skin) {
        ZelXPixmap *skin = ZelXPixmap::create(this);
        if (!skin)
            return;
        installSkin(skin);
    }
    if (pixmap.isNull())
        m_skin->setSkinInfo(info);
    else
        m_skin->setSkinInfoWithPixmap(info, pixmap);
    if (send) {
        sendSkin();
        return;
    }
    m_isOwnSkin = false;
    if (m_player)
        m_player->background().noteHidden();
}

// Takes ownership of `skin`, even where it is refused and deleted at once. A null `skin` leaves
// the present one in place. The old item is deleted before the new one goes in, so the two must be
// different objects. With `quiet`, `m_isOwnSkin` keeps its former value.
void ZelGraphicsScene::setSkinImage(ZelXPixmap *skin, bool quiet)
{
    if (isBlackBoardInClassroom()) {
        delete skin;
        return;
    }
    if (!skin)
        return;
    if (m_skin) {
        removeItem(m_skin);
        delete m_skin;
        m_skin = nullptr;
    }
    installSkin(skin);
    if (!quiet)
        sendSkin();
}

void ZelGraphicsScene::installSkin(ZelXPixmap *skin)
{
    m_skin = skin;
    static_cast<QGraphicsItem *>(skin)->setZValue(skinLayer);
    addItem(skin);
}

// The record is made from the scene, so the skin must be installed and filled before this call.
void ZelGraphicsScene::sendSkin()
{
    m_isOwnSkin = true;
    m_isSkinOvertaken = false;
    const QByteArray record = ClassBackground::recordOf(*this);
    if (m_player)
        m_player->background().noteSet(record);
    userSendFootpath(record);
}

void ZelGraphicsScene::sendOwnSkin()
{
    if (m_isOwnSkin && m_skin)
        sendSkin();
}

// Unlike `sendOwnSkin`, this also sends a skin that came from others, which then counts as the
// board's own.
void ZelGraphicsScene::sendToldSkin()
{
    if (m_skin && !(m_player && m_player->background().isHidden()))
        sendSkin();
}

void ZelGraphicsScene::noteToldSkin(bool isOwn, bool isRealTime)
{
    m_isOwnSkin = isOwn;
    // Once set it stays set until `sendSkin` resets it: an own record in real time leaves it as it
    // was.
    m_isSkinOvertaken |= !isOwn || !isRealTime;
    if (m_player)
        m_player->background().noteTold(isOwn);
}

void ZelGraphicsScene::clearSkin()
{
    // The board's own record is still to be shown when it comes back.
    m_isSkinOvertaken = true;
    if (!m_skin)
        return;
    // `removeItem` hands the item back to the caller, so it needs the scene as its new parent to
    // be deleted at all.
    removeItem(m_skin);
    // It may be busy with a download, so it lives on until the scene goes.
    m_skin->setParent(this);
    m_skin = nullptr;
}

QGraphicsPixmapItem *ZelGraphicsScene::getSkinElement() const
{
    // Whoever asks for the element looks for its pixels there.
    if (m_skin)
        m_skin->setPixmap(m_skin->pixmap());
    return m_skin;
}

QPixmap ZelGraphicsScene::getSkinImage() const
{
    return m_skin ? m_skin->pixmap() : QPixmap();
}

QPixmap ZelGraphicsScene::getSkinOriginImage() const
{
    return m_skin ? m_skin->getSkinOriginImage() : QPixmap();
}

quint16 ZelGraphicsScene::getSkinImageAngle() const
{
    // 0 can also mean that there is no skin.
    return m_skin ? m_skin->getSkinImageAngle() : 0;
}

QJsonObject ZelGraphicsScene::getSkinInfo() const
{
    return m_skin ? m_skin->getSkinInfo() : QJsonObject();
}
