#pragma once

#include "zelpainterglobal.h"

#include <QObject>

namespace ZelPainterBase {

/** Brings the pictures of X boards to the cloud and back. */
class ZELPAINTER_EXPORT ZelWebProxy : public QObject
{
    Q_OBJECT
};

} // namespace ZelPainterBase
