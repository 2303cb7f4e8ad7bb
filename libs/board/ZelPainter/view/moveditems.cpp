#include "view/moveditems.h"

#include <QApplication>
#include <QEvent>
#include <QGraphicsScene>
#include <QGraphicsView>
#include <QMetaMethod>
#include <QPointer>

namespace {

/**
 * Qt looks for moved items in a queued call. When the window paints before that, Qt forgets where they were, and
 * nobody clears the place. So the scenes in a window are looked through just before it paints: not while it does,
 * because they ask for more to be painted. One for the program.
 */
class MovedItemsFilter : public QObject
{
public:
    static MovedItemsFilter *instance()
    {
        static QPointer<MovedItemsFilter> filter;
        if (!filter)
            filter = new MovedItemsFilter;
        return filter;
    }

    void add(QGraphicsView *view)
    {
        m_views.append(view);
        connect(view, &QObject::destroyed, this, [this, view] { m_views.removeOne(view); });
    }

private:
    MovedItemsFilter()
        : QObject(qApp)
    {
        qApp->installEventFilter(this);
    }

    bool eventFilter(QObject *watched, QEvent *event) override
    {
        if (event->type() != QEvent::UpdateRequest || !watched->isWidgetType())
            return false;
        // Private to Qt 5.15, whose last version this is.
        static const QMetaMethod findMovedItems = QGraphicsScene::staticMetaObject.method(
            QGraphicsScene::staticMetaObject.indexOfMethod("_q_processDirtyItems()"));
        const QVector<QGraphicsView *> views = m_views; // painting may close one
        for (QGraphicsView *view : views) {
            if (m_views.contains(view) && view->isVisible() && view->window() == watched && view->scene())
                findMovedItems.invoke(view->scene(), Qt::DirectConnection);
        }
        return false;
    }

    QVector<QGraphicsView *> m_views;
};

} // namespace

void clearOldPlacesBeforePainting(QGraphicsView *view)
{
    MovedItemsFilter::instance()->add(view);
}
