#pragma once

#include "zelpainterglobal.h"

#include <QColor>

/** The popup in which the user chooses pen and text values. So far only the stored values for new texts. */
class ZELPAINTER_EXPORT ZelFontBox
{
public:
    static QColor getStoredTextColor();
    static int getStoredTextSize();
};
