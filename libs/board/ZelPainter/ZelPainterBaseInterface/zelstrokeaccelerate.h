#pragma once

#include "zelpainterglobal.h"

#include <QWidget>

namespace ZelPainterBase {

/** What a panel that draws strokes itself asks of an X board. */
class ZELPAINTER_EXPORT ZelStrokeAccelerate : public QWidget
{
    Q_OBJECT
};

} // namespace ZelPainterBase
