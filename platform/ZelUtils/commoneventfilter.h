#pragma once

#include <QEvent>
#include <QList>
#include <QObject>

#include <functional>

/** Tells of some events of an object and swallows none. Belongs to that object; the caller installs it there. */
class CommonEventFilter : public QObject
{
    Q_OBJECT

public:
    CommonEventFilter(QObject *watched, QList<QEvent::Type> types, std::function<bool(QEvent *)> accept);

    bool eventFilter(QObject *watched, QEvent *event) override;

signals:
    void eventTriggred();

private:
    const QList<QEvent::Type> m_types;
    const std::function<bool(QEvent *)> m_accept;
};
