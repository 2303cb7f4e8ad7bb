#pragma once

#include <QBasicTimer>
#include <QElapsedTimer>
#include <QMap>
#include <QObject>
#include <QPointer>
#include <QVector>
#include <QWidget>

#include <algorithm>

/**
 * Hides widgets that nobody has shown again for a while. Names and pens of others say where somebody works now, so each
 * piece of news shows them anew. Counts by a steady clock.
 */
class IdleHider : public QObject
{
    Q_OBJECT

public:
    /** Looks every so many milliseconds for widgets that are older than the idle time. */
    IdleHider(int interval, int idleTime, QObject *parent);

    void show(QWidget *widget);
    void hide(QWidget *widget);
    void stop();
    bool isRunning() const { return m_timer.isActive(); }

signals:
    void checked();

protected:
    void timerEvent(QTimerEvent *event) override;

private:
    struct Shown
    {
        QPointer<QWidget> widget;
        QElapsedTimer since;
    };

    int m_interval;
    int m_idleTime;
    QBasicTimer m_timer;
    QVector<Shown> m_shown;
};

/**
 * The widget that stands for the key. Whoever has none yet takes a hidden one. Null when so many are at work that
 * nobody could tell them apart: records can name as many people as they like.
 */
template <typename Key, typename Widget, typename Maker>
Widget *widgetFor(const Key &key, QMap<Key, Widget *> &widgets, const Maker &makeWidget)
{
    const int mostWidgets = 48;
    if (Widget *known = widgets.value(key))
        return known;
    const auto hidden =
        std::find_if(widgets.begin(), widgets.end(), [](const Widget *widget) { return widget->isHidden(); });
    if (hidden == widgets.end() && widgets.size() >= mostWidgets)
        return nullptr;
    Widget *widget = hidden == widgets.end() ? makeWidget() : *hidden;
    if (hidden != widgets.end())
        widgets.erase(hidden);
    widgets.insert(key, widget);
    return widget;
}
