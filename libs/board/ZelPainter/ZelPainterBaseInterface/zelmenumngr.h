#pragma once

#include "zelpainterglobal.h"

#include <QObject>

namespace ZelPainterBase {

/** Makes what the menu of a selected item shows on X boards. */
class ZELPAINTER_EXPORT ZelMenuMngr : public QObject
{
    Q_OBJECT
};

} // namespace ZelPainterBase
