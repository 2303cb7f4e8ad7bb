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
    // An erase that never got its release only ends here.
    if (m_eraserKeys.contains(point.id())) {
        finishErasing(m_eraserKeys.value(point.id()));
        return;
    }
    if (BuriedPointManager *tracker = usageTracker())
        tracker->restartTimer();
    startErasing(point, m_view->getCurrentEraserSize());
}

void InputMngr::eraserMove(const ZelXGesturePoint &point)
{
    if (!m_scene || !m_view || m_view->isOutDrawingArea(m_view->transPtFromGesture2Scene(point)))
        return;
    if (!m_eraserKeys.contains(point.id())) {
        m_view->showEraseModeCursor(point.pos().toPoint());
        return;
    }
    m_view->destroyEraseModeCursor();
    eraseStep(point, m_view->getCurrentEraserSize());
}

void InputMngr::eraserRelease(const ZelXGesturePoint &point)
{
    if (!m_scene || !m_view)
        return;
    m_view->createAndShowEraseModeCursor();
    if (m_eraserKeys.contains(point.id())) {
        const QString key = m_eraserKeys.value(point.id());
        eraseStep(point, m_view->getCurrentEraserSize());
        const QPointer<Board::CommandEraser> command = m_eraserCommands.value(key);
        if (command && point.isConfirmed())
            command->finishErase();
        finishErasing(key);
        trackErasing(quint32(m_scene->getPaintParam()->getEraserType()));
    }
    m_view->showEraseModeCursor(point.pos().toPoint());
}

// The palm, in any tool: one at a time

void InputMngr::gestureEraserPress(const ZelXGesturePoint &point)
{
    if (!m_scene || !m_view)
        return;
    if (m_eraserKeys.contains(point.id())) {
        finishErasing(m_eraserKeys.value(point.id()));
        return;
    }
    if (!m_eraserKeys.isEmpty())
        return;
    if (BuriedPointManager *tracker = usageTracker())
        tracker->restartTimer();
    startErasing(point, m_view->getGestureEraserSize());
}

void InputMngr::gestureEraserMove(const ZelXGesturePoint &point)
{
    if (!m_scene || !m_view || m_view->isOutDrawingArea(m_view->transPtFromGesture2Scene(point)))
        return;
    eraseStep(point, m_view->getGestureEraserSize());
}

void InputMngr::gestureEraserRelease(const ZelXGesturePoint &point)
{
    if (SelectedManager *selected = selectedManager())
        selected->setAreaSelectPending(false);
    if (!m_scene || !m_view || !m_eraserKeys.contains(point.id()))
        return;
    const QString key = m_eraserKeys.value(point.id());
    eraseStep(point, m_view->getGestureEraserSize());
    if (const QPointer<Board::CommandEraser> command = m_eraserCommands.value(key))
        command->finishErase();
    finishErasing(key);
    trackErasing(EraserLarge);
}

// Steps of both

void InputMngr::startErasing(const ZelXGesturePoint &point, QSize size)
{
    auto *command =
        dynamic_cast<Board::CommandEraser *>(Board::createCommand(Board::TypeEraser2, m_scene, m_view, true));
    if (!command)
        return;
    command->setEraserSize(size);
    command->startErase(m_view->transPtFromGesture2Scene(point));
    const QString key = command->toKeyString();
    m_eraserKeys.insert(point.id(), key);
    m_eraserCommands.insert(key, command);
    m_eraserCursors.insert(key, createEraserCursor(point, size));
    m_scene->addCommand(command);
}

void InputMngr::eraseStep(const ZelXGesturePoint &point, QSize size)
{
    const QString key = m_eraserKeys.value(point.id());
    if (Board::CommandEraser *command = m_eraserCommands.value(key)) {
        command->eraseTo(m_view->transPtFromGesture2Scene(point));
        m_scene->addCommand(command);
    }
    if (QSvgWidget *cursor = m_eraserCursors.value(key))
        m_view->updateEraserCursor(cursor, point, size);
}

void InputMngr::finishErasing(const QString &key)
{
    // Out of the maps first: handing over the last record may run host code that ends every operation.
    const auto contact = std::find(m_eraserKeys.begin(), m_eraserKeys.end(), key);
    if (contact != m_eraserKeys.end())
        m_eraserKeys.erase(contact);
    if (const QPointer<QSvgWidget> cursor = m_eraserCursors.take(key))
        cursor->deleteLater();
    const QPointer<Board::CommandEraser> command = m_eraserCommands.take(key);
    if (!command)
        return;
    command->finish();
    if (m_scene)
        m_scene->addCommand(command);
    delete command;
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
    m_view->updateEraserCursor(cursor, point, size);
    return cursor;
}

void InputMngr::removeEraserShape(ZelXShape *shape)
{
    for (const QPointer<Board::CommandEraser> &command : qAsConst(m_eraserCommands)) {
        if (command)
            command->removeErasedItem(shape);
    }
}
