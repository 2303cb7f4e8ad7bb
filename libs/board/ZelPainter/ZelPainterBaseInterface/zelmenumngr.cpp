/*
 * Defines the constructor and destructor of ZelMenuMngr, both defaulted.
 */
#include "ZelPainterBaseInterface/zelmenumngr.h"

namespace ZelPainterBase {

ZelMenuMngr::ZelMenuMngr() = default;
ZelMenuMngr::~ZelMenuMngr() = default;

} // namespace ZelPainterBase
