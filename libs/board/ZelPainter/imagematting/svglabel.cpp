/*
 * Renders the loaded SVG into the label's whole rectangle before QLabel paints on top; an invalid
 * file leaves a plain label.
 */
#include "imagematting/svglabel.h"

#include <QPainter>
#include <QSvgRenderer>

SvgLabel::SvgLabel(QWidget *parent)
    : QLabel(parent)
    , m_picture(new QSvgRenderer(this))
{}

void SvgLabel::setSvgPath(const QString &path)
{
    m_picture->load(path);
    update();
}

void SvgLabel::paintEvent(QPaintEvent *event)
{
    QPainter painter(this);
    if (m_picture->isValid())
        m_picture->render(&painter, rect());
    QLabel::paintEvent(event);
}
