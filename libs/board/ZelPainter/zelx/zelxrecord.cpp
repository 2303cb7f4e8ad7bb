#include "zelx/zelxshape.h"

void ZelXShape::encode(QDataStream &, int, int) {}

void ZelXShape::encodeZip(QDataStream &, int, int, bool) {}

void ZelXShape::decode(QDataStream &, TransMatrix) {}

void ZelXShape::decodeZip(QDataStream &, TransMatrix, bool) {}

void ZelXShape::writeDrawStartPrefix(QDataStream &, QPointF) {}
