/*
 * Runs erases that are kept in m_erasings under the id of the contact that leads them. A press
 * creates an entry with a command and a cursor widget, moves extend the command and hand it to the
 * scene, and the release takes a last step, ends the command and reports the use. The eraser tool
 * and the hands share this map and these steps, but a hand may also join a running erase or take
 * it over.
 */
#include "input/inputmngr.h"

#include "ZelTouchSupport/zelxgesturepoint.h"
#include "commands/newcommands/commanderaser.h"
#include "commands/newcommands/commandfactory.h"
#include "multioperate/selectedmanager.h"
#include "statistics/buriedpointmanager.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"

#include <QSvgWidget>

#include <algorithm>

// The eraser tool: one erase for each contact

void InputMngr::eraserPress(const ZelXGesturePoint &point)
{
    if (!m_scene || !m_view || m_view->isOutDrawingArea(m_view->transPtFromGesture2Scene(point)))
        return;
    startErasing(point, m_view->getCurrentEraserSize());
}

void InputMngr::eraserMove(const ZelXGesturePoint &point)
{
    if (!m_scene || !m_view || m_view->isOutDrawingArea(m_view->transPtFromGesture2Scene(point)))
        return;
    // Without an entry the pointer hovers, or its press started no erase: the mode cursor follows
    // it and nothing is erased.
    if (!m_erasings.contains(point.id())) {
        m_view->showEraseModeCursor(point.pos().toPoint());
        return;
    }
    m_view->destroyEraseModeCursor();
    eraseStep(point, m_view->getCurrentEraserSize());
}

void InputMngr::eraserRelease(const ZelXGesturePoint &point)
{
    // The drawing area is not tested here, unlike in the press and the move, so an erase that ends
    // outside it is still finished.
    if (!m_scene || !m_view)
        return;
    m_view->createAndShowEraseModeCursor();
    if (m_erasings.contains(point.id())) {
        eraseStep(point, m_view->getCurrentEraserSize());
        const QPointer<Board::CommandEraser> command = m_erasings.value(point.id()).command;
        // An unconfirmed release skips finishErase, yet finishErasing below still ends the command
        // and removes entry and cursor.
        if (command && point.isConfirmed())
            command->finishErase();
        finishErasing(point.id());
        trackErasing(quint32(m_scene->getPaintParam()->getEraserType()));
    }
    m_view->showEraseModeCursor(point.pos().toPoint());
}

// Hands, in any tool: one erase for each

void InputMngr::gestureEraserPress(const ZelXGesturePoint &point)
{
    if (m_scene && m_view && !joinErasing(point))
        startErasing(point, m_view->getGestureEraserSize());
}

/** Some touch layers tell of one hand as of several contacts. They lie closer together than two hands can. */
bool InputMngr::joinErasing(const ZelXGesturePoint &point)
{
    // A contact that already leads an erase must not join one, so that startErasing gets to end
    // the stale entry.
    if (m_erasings.contains(point.id()))
        return false;
    // With a size of 100 by 100 and a cursor covering x 0 to 99, a contact at x 140 on the same
    // height covers 91 to 190 and joins; one at x 150 covers 101 to 200 and starts its own erase.
    QRect place(QPoint(), m_view->getGestureEraserSize());
    place.moveCenter(point.pos().toPoint());
    for (Erasing &erasing : m_erasings) {
        if (erasing.cursor && erasing.cursor->geometry().intersects(place)) {
            erasing.others.append(point.id());
            return true;
        }
    }
    return false;
}

void InputMngr::gestureEraserMove(const ZelXGesturePoint &point)
{
    if (!m_scene || !m_view || m_view->isOutDrawingArea(m_view->transPtFromGesture2Scene(point)))
        return;
    eraseStep(point, m_view->getGestureEraserSize());
}

void InputMngr::gestureEraserRelease(const ZelXGesturePoint &point)
{
    // Cleared before the checks, so the flag does not stay set when scene or view is gone.
    if (SelectedManager *selected = selectedManager())
        selected->setAreaSelectPending(false);
    if (!m_scene || !m_view)
        return;
    for (Erasing &erasing : m_erasings)
        erasing.others.removeOne(point.id());
    if (!m_erasings.contains(point.id()))
        return;
    eraseStep(point, m_view->getGestureEraserSize());
    // The hand still rests on other contacts, so the first of them takes over the same command and
    // cursor. If contact 1 leads with others 2 and 3, its release leaves an entry under 2 with 3
    // as the other.
    if (!m_erasings.value(point.id()).others.isEmpty()) {
        Erasing erasing = m_erasings.take(point.id());
        const quint64 next = erasing.others.takeFirst();
        m_erasings.insert(next, erasing);
        return;
    }
    if (const QPointer<Board::CommandEraser> command = m_erasings.value(point.id()).command)
        command->finishErase();
    finishErasing(point.id());
    trackErasing(EraserLarge);
}

// Steps of both

void InputMngr::startErasing(const ZelXGesturePoint &point, QSize size)
{
    // An erase that never got its release only ends here.
    if (m_erasings.contains(point.id())) {
        // The press that finds a stale entry starts nothing itself.
        finishErasing(point.id());
        return;
    }
    if (BuriedPointManager *tracker = usageTracker())
        tracker->restartTimer();
    auto *command =
        dynamic_cast<Board::CommandEraser *>(Board::createCommand(Board::TypeEraser2, m_scene, m_view, true));
    if (!command)
        return;
    command->setEraserSize(size);
    command->startErase(m_view->transPtFromGesture2Scene(point));
    // Entered before the command goes to the scene, so code that runs during the hand-over already
    // finds the erase under its contact.
    m_erasings.insert(point.id(), {command->toKeyString(), command, createEraserCursor(point, size), {}});
    m_scene->addCommand(command);
}

void InputMngr::eraseStep(const ZelXGesturePoint &point, QSize size)
{
    // An unknown id gives an empty entry, so the moves of a joined contact do nothing here.
    const Erasing erasing = m_erasings.value(point.id());
    if (erasing.command) {
        erasing.command->eraseTo(m_view->transPtFromGesture2Scene(point));
        m_scene->addCommand(erasing.command);
    }
    if (erasing.cursor)
        m_view->updateEraserCursor(erasing.cursor, point, size);
}

void InputMngr::finishErasing(quint64 contact)
{
    // Out of the map first: handing over the last record may run host code that ends every operation.
    const Erasing erasing = m_erasings.take(contact);
    if (erasing.cursor)
        erasing.cursor->deleteLater();
    if (!erasing.command)
        return;
    erasing.command->finish();
    if (m_scene)
        m_scene->addCommand(erasing.command);
    delete erasing.command;
}

void InputMngr::trackErasing(quint32 sizeClass)
{
    if (BuriedPointManager *tracker = usageTracker()) {
        tracker->setEraseSize(sizeClass);
        tracker->trackUseEraser();
    }
}

QSvgWidget *InputMngr::createEraserCursor(const ZelXGesturePoint &point, QSize size)
{
    QSvgWidget *cursor = m_view->makeEraserCursor(QStringLiteral(":/images/eraser.svg"));
    if (cursor)
        m_view->updateEraserCursor(cursor, point, size);
    return cursor;
}

void InputMngr::removeEraserShape(ZelXShape *shape)
{
    // Several contacts may have touched the same shape, so each running command is told.
    for (const Erasing &erasing : qAsConst(m_erasings)) {
        if (erasing.command)
            erasing.command->removeErasedItem(shape);
    }
}
