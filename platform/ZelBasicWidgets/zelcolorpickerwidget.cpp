/*
 * Sets up the standard colour dialog with a given window opacity and, on request, a channel for
 * transparency.
 */
#include "ZelBasicWidgets/zelcolorpickerwidget.h"

ZelColorPickerWidget::ZelColorPickerWidget(double opacity, QWidget *view, bool isAlphaShown)
    : QColorDialog(view)
{
    setWindowOpacity(opacity);
    setOption(ShowAlphaChannel, isAlphaShown);
}

ZelColorPickerWidget::~ZelColorPickerWidget() = default;
