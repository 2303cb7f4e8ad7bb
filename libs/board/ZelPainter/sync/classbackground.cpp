/*
 * Keeps the records by which this board set its background, in class and alone, and decides after
 * a history whether one must be sent again. startRecord remembers what is being played, and
 * noteTold then settles whose background counts. leaveClass and returnToClass switch between the
 * two records, and endHistory acts on what the history left untold.
 */
#include "sync/classbackground.h"

#include "commands/newcommands/commandfactory.h"
#include "commands/newcommands/commandskinimage.h"
#include "sync/presentclass.h"
#include "zelgraphicsscene.h"

#include <algorithm>
#include <memory>
#include <utility>

QByteArray ClassBackground::recordOf(ZelGraphicsScene &scene)
{
    const std::unique_ptr<Board::CommandHeader> command(
        Board::createCommand(Board::TypeSkinImage, &scene, scene.getFirstView(), true));
    auto *skinCommand = dynamic_cast<Board::CommandSkinImage *>(command.get());
    if (!skinCommand)
        return {};
    skinCommand->setSkinItem(scene.getSkin());
    return skinCommand->serialize();
}

void ClassBackground::bringBack(ZelGraphicsScene &scene)
{
    // Of its own one the board has told again with the clear.
    if (!scene.getSkin() || !m_setInClass.isEmpty())
        return;
    scene.noteToldSkin(true, true);
    const QByteArray record = recordOf(scene);
    noteSet(record);
    scene.userSendFootpath(record);
}

// While away only m_setAlone changes, so the record known to the class survives. In class the
// record counts as on its way until startRecord meets the same bytes.
void ClassBackground::noteSet(const QByteArray &record)
{
    m_isHidden = false;
    if (m_isAway) {
        m_setAlone = record;
        return;
    }
    m_setInClass = record;
    m_isOnItsWay = true;
    m_setAlone.clear();
    m_isTold = true;
}

void ClassBackground::startRecord(const QByteArray &record)
{
    m_playedBefore = std::exchange(m_playing, record);
    if (record == m_setInClass)
        m_isOnItsWay = false;
}

bool ClassBackground::isPlayingKnown() const
{
    // Behind length, tag and place: on other pages the same picture takes another share of the board.
    constexpr int Start = Board::CommandHeader::headerSize + sizeof(quint32) + sizeof(quint8) + 4 * sizeof(double);
    // Start is the header size plus 4 + 1 + 32 = 37 bytes. The sizes are compared first because
    // std::equal reads as many bytes from m_playedBefore as from m_playing.
    const bool isRepeated = m_playing.size() > Start && m_playing.size() == m_playedBefore.size() &&
                            std::equal(m_playing.begin() + Start, m_playing.end(), m_playedBefore.begin() + Start);
    return isRepeated || m_playing == m_original;
}

void ClassBackground::noteTold(bool isOwn)
{
    m_isHidden = false;
    // Alone, a board hears only itself.
    if (m_isAway)
        return;
    m_isTold = true;
    // What is on its way comes later, on all boards.
    if (!m_isOnItsWay)
        m_setInClass = isOwn ? m_playing : QByteArray();
}

void ClassBackground::leaveClass(bool wasInClass)
{
    m_isAway = true;
    m_wasInClass = wasInClass && PresentClass::exists();
}

void ClassBackground::returnToClass(bool isHistoryToCome)
{
    // Only a board that was really away counts as returning; after a mere loss of network
    // endHistory must not clear the skin.
    m_isReturning = std::exchange(m_isAway, false) && isHistoryToCome;
    if (!isHistoryToCome && !m_setAlone.isEmpty())
        m_setInClass = std::exchange(m_setAlone, {});
}

void ClassBackground::endHistory(ZelGraphicsScene &scene)
{
    if (m_isAway)
        return;
    const bool isReturning = std::exchange(m_isReturning, false);
    // Reset to true, so a second call without a new startHistory sends nothing again.
    const bool isTold = std::exchange(m_isTold, true);
    const QByteArray setAlone = std::exchange(m_setAlone, {});
    if (setAlone.isEmpty() && isTold)
        return;
    // What was set alone wins, even over a background that the history has named. With neither
    // record, the skin goes only after a return to a class.
    const QByteArray record = setAlone.isEmpty() ? m_setInClass : setAlone;
    if (record.isEmpty()) {
        if (isReturning && m_wasInClass)
            scene.clearSkin();
        return;
    }
    // Own records that come back change nothing unless another background has come since.
    scene.noteToldSkin(true, false);
    scene.addCommand(scene.getName(), record, true);
    scene.userSendFootpath(record);
    noteSet(record);
}

void ClassBackground::forget()
{
    m_setInClass.clear();
    m_setAlone.clear();
    m_isHidden = true;
}
