#include "zelfontbox.h"

QColor ZelFontBox::getStoredTextColor()
{
    return QColor(0xF3, 0x3B, 0x1F);
}

int ZelFontBox::getStoredTextSize()
{
    return 14;
}
