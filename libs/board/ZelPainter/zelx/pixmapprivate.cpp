/*
 * Keeps the replaced picture as a guarded QObject and casts it back, which needs the full class
 * here.
 */
#include "zelx/pixmapprivate.h"

#include "zelx/zelxpixmap.h"

PixmapPrivate::PixmapPrivate(QObject *parent)
    : QObject(parent)
{}

ZelXPixmap *PixmapPrivate::getReplacedPicture() const
{
    return qobject_cast<ZelXPixmap *>(m_replacedPicture);
}

void PixmapPrivate::setReplacedPicture(ZelXPixmap *picture)
{
    m_replacedPicture = picture;
}
