/*
 * Signals when an event has a listed type and the caller's predicate accepts it, which is asked
 * for listed types only.
 */
#include "ZelUtils/commoneventfilter.h"

#include <utility>

CommonEventFilter::CommonEventFilter(QObject *watched, QList<QEvent::Type> types, std::function<bool(QEvent *)> accept)
    : QObject(watched)
    , m_types(std::move(types))
    , m_accept(std::move(accept))
{}

bool CommonEventFilter::eventFilter(QObject *, QEvent *event)
{
    if (m_types.contains(event->type()) && m_accept(event))
        emit eventTriggred();
    // False lets the event go on to the watched object.
    return false;
}
