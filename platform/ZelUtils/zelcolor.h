#pragma once

#include <QColor>

/** The classroom's own colours. */
namespace ZelColor {

inline const QColor BlackboardGrey(0x2E, 0x30, 0x37);
inline const QColor DarkGrey(0x1F, 0x21, 0x26);

} // namespace ZelColor
