#pragma once

class QPixmap;

namespace ImageOp {

/** Cuts the picture to the shape of the mask, which is stretched over it. The picture keeps its size. */
void magicAvatar(QPixmap &image, const QPixmap &mask);

} // namespace ImageOp
