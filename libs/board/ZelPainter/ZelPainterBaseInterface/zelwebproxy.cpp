/*
 * Gives the abstract proxy a constructor and a destructor without work of their own.
 */
#include "ZelPainterBaseInterface/zelwebproxy.h"

namespace ZelPainterBase {

ZelWebProxy::ZelWebProxy() = default;
ZelWebProxy::~ZelWebProxy() = default;

} // namespace ZelPainterBase
