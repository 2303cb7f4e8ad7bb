#pragma once

#include <QImage>
#include <QMap>
#include <QPointF>
#include <QWidget>

/**
 * A see-through sheet with one icon for each person whose place is known, as shares of the parent's size. The host
 * keeps it as large as the parent. Lets the pointer through.
 */
class MarkerOverlay : public QWidget
{
public:
    /** The name is that of the class. */
    MarkerOverlay(const QString &name, const QString &picture, QWidget *parent);

protected:
    void setMarker(quint64 person, QPointF place);
    void removeMarker(quint64 person);

    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    QImage m_picture;
    QMap<quint64, QPointF> m_markers;
};
