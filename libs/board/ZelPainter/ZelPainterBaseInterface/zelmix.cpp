/*
 * Shrinks pictures to a given box, from a pixmap, a path or raw bytes, and ignores tracked events
 * unless a subclass takes them.
 */
#include "ZelPainterBaseInterface/zelmix.h"

#include "interface/zelmix.h"
#include "zel_guard/picturefile.h"

namespace ZelPainterBase {

ZelMix::ZelMix() = default;
ZelMix::~ZelMix() = default;

void ZelMix::track(int, TRACKPARAMS) {}

QPixmap ZelMix::scalePix(const QPixmap &picture, QSize box)
{
    // An empty box sets no limit.
    if (box.isEmpty() || (picture.width() <= box.width() && picture.height() <= box.height()))
        return picture;
    // A very flat picture must not lose its height: 4000 by 10 in a box of 100 by 100 comes to 100
    // by 0, and is raised to 100 by 1.
    const QSize size = picture.size().scaled(box, Qt::KeepAspectRatio).expandedTo(QSize(1, 1));
    return picture.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QPixmap ZelMix::loadFromPath(const QString &path, QSize box)
{
    return scalePix(::ZelMix::loadFromPath(path, box), box);
}

QPixmap ZelMix::loadFromData(const QByteArray &bytes, QSize box, bool applyOrientation)
{
    return PictureFile::pixmapFromData(bytes, box, applyOrientation);
}

} // namespace ZelPainterBase
