#pragma once

#include "zelfontbox.h"

#include <QList>

class DecorationWorker;
class FontSizeWidget;

/**
 * The popup of the classroom, dark or light. The keys of a writing pad walk through it: first over the sizes, then over
 * all buttons.
 */
class ZELPAINTER_EXPORT FontBoxForRoom : public ZelFontBox
{
    Q_OBJECT

public:
    /** In fill mode the popup offers colours only, the transparent one among them. */
    FontBoxForRoom(bool chalk, bool shortcutTips, QWidget *parent, bool shapeRow, bool fillMode, bool lineStyleRow,
                   bool darkStyle);
    ~FontBoxForRoom() override;

    void setLightBackground();

    void nextWritePadSelect();
    void backWritePadSelect();
    void sureWritePadSelect();
    void resetWritePadSelect();

    ActionImages getImages() const override;

protected:
    void onHide() override;
    void onTextFontSettingChanged() override;

private:
    FontSizeWidget *makeFontSizeWidget();
    void setCurrentWritePadSelectState(bool marked);

    const bool m_isDark;
    DecorationWorker *m_decoration;
    FontSizeWidget *m_fontSizeWidget = nullptr;
    QList<QAbstractButton *> m_padButtons;
    int m_padIndex = -1; // -1 is the size selector, which has a mark of its own
};
