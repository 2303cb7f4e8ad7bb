#pragma once

#include <QColorDialog>

/** The window with all colours, see-through ones too. Show it by open(): only "OK" chooses. */
class ZelColorPickerWidget : public QColorDialog
{
    Q_OBJECT

public:
    ZelColorPickerWidget(double opacity, QWidget *view, bool isAlphaShown);
    ~ZelColorPickerWidget() override;
};
