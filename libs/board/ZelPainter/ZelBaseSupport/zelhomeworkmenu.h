#pragma once

#include "multioperate/zelxmenuitem.h"

/** The white buttons that the menu of a selected item has on X boards for homework. */
namespace ZelHomeworkMenu {

/** A button with pictures, or one that shows a colour of the item: a ring for its outline, a dot for its filling. */
class ZELPAINTER_EXPORT ZelMenuItemDefault : public ZelXMenuItem
{
    Q_OBJECT

public:
    void setIsBorder(bool on) { m_isBorder = on; }
    void setItemColor(QColor color) override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

private:
    QString colorIconPath(const QColor &color, bool on, bool hover) const;

    bool m_isBorder = false;
};

/** The number beside the letter. */
class ZELPAINTER_EXPORT ZelFontSizeItem : public ZelMenuItemDefault
{
    Q_OBJECT

public:
    ZelFontSizeItem() { setFixedSize(40, 28); }
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;
};

/** A letter over a bar in the text's colour. */
class ZELPAINTER_EXPORT ZelFontColorItem : public ZelMenuItemDefault
{
    Q_OBJECT

public:
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;
};

using ZelMenuItemSpacer = ZelXMenuItemSpacer;

/** The colour of the pen and text popups that stands for the given one. */
ZELPAINTER_EXPORT QColor nearestColor(const QColor &color);

} // namespace ZelHomeworkMenu
