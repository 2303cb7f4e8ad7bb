#include "zelx/zelxstrokebase.h"

void ZelXStrokeBase::encode(QDataStream &, int, int) {}

void ZelXStrokeBase::encodeZip(QDataStream &, int, int, bool) {}

void ZelXStrokeBase::decode(QDataStream &, TransMatrix) {}

void ZelXStrokeBase::decodeZip(QDataStream &, TransMatrix, bool) {}

void ZelXStrokeBase::deserialize(QDataStream &) {}

void ZelXStrokeBase::encodeDrawStart(QDataStream &) {}

void ZelXStrokeBase::encodeDrawing(QDataStream &) {}
