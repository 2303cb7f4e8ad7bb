/*
 * Paints the colour, font size and font colour buttons of the homework menu. setItemColor() gives
 * a button pictures if its colour is nearest to transparent, and empty paths otherwise.
 * ZelMenuItemDefault::paint() goes by that: with a picture the base class paints, without one it
 * draws a dot or a ring itself. The two text buttons share their frame and picture code and add a
 * number or a colour bar.
 */
#include "ZelBaseSupport/zelhomeworkmenu.h"

#include "ZelPainterBase/paintparam.h"
#include "multioperate/boardpalette.h"
#include "zelpainterhelper.h"

#include <QPainter>

namespace ZelHomeworkMenu {

namespace {

const QColor dark(58, 58, 58);
const QColor edge("#8A9099");

/** White, black and the greys between them, which vanish on one bar or the other. */
bool needsEdge(const QColor &color)
{
    // A colour outside the palette has index -1 and would pass too, so callers hand in what
    // nearestColor() returned.
    return PaintParam::palette().indexOf(color) < 4;
}

/** Behind what is chosen or under the pointer. */
void paintHighlight(QPainter *painter, const QRectF &area, bool isOutlined)
{
    painter->setPen(isOutlined ? QPen(dark, 0.5) : Qt::NoPen);
    painter->setBrush(QColor(58, 58, 58, 33));
    painter->drawRoundedRect(area, 5, 5);
}

void paintDot(QPainter *painter, QPointF centre, const QColor &color)
{
    const bool hasEdge = needsEdge(color);
    // Half of the edge's width lies outside the radius: 7.5 + 0.5 = 8, so dots with and without an
    // edge are equally large.
    const double radius = hasEdge ? 7.5 : 8;
    painter->setPen(hasEdge ? QPen(edge, 1) : Qt::NoPen);
    painter->setBrush(color);
    painter->drawEllipse(centre, radius, radius);
}

void paintRing(QPainter *painter, QPointF centre, const QColor &color)
{
    painter->setBrush(Qt::NoBrush);
    if (!needsEdge(color)) {
        painter->setPen(QPen(color, 3));
        painter->drawEllipse(centre, 7, 7);
        return;
    }
    // The order matters. The edge pen covers radii 5.25 to 8.75, then the colour covers 6.25 to
    // 7.75, which leaves a rim 1 wide on both sides.
    for (const QPen &pen : {QPen(edge, 3.5), QPen(color, 1.5)}) {
        painter->setPen(pen);
        painter->drawEllipse(centre, 7, 7);
    }
}

/** What letter and size have in common. */
void paintTextButton(QPainter *painter, const QRectF &area, bool isChosen, bool isHover, const QString &picture,
                     const QRectF &place)
{
    // Hints, pen and brush stay changed, so callers save and restore the painter.
    painter->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter->setPen(isHover ? QPen(dark, 0.5) : Qt::NoPen);
    painter->setBrush(isChosen ? QColor(235, 238, 240) : QColor(Qt::transparent));
    painter->drawRoundedRect(area, 4, 4);
    ZelPainterHelper::paintSvg(painter, QStringLiteral(":/images/multioperate/") + picture, place);
}

} // namespace

QColor nearestColor(const QColor &color)
{
    return nearestPaletteColor(color, PaintParam::palette());
}

void ZelMenuItemDefault::setItemColor(QColor color)
{
    ZelXMenuItem::setItemColor(color);
    // The order is on, off, on under the pointer, off under the pointer.
    setIcons(colorIconPath(color, true, false), colorIconPath(color, false, false), colorIconPath(color, true, true),
             colorIconPath(color, false, true));
}

/** Only the missing colour has a picture. A missing outline leaves its button empty. */
QString ZelMenuItemDefault::colorIconPath(const QColor &color, bool on, bool hover) const
{
    // The empty path is what tells paint() to draw the colour itself.
    if (nearestColor(color) != QColor(Qt::transparent))
        return QString();
    // A chosen outline button under the pointer gets color_border_on_hover_12.svg, a filling that
    // is not chosen color_fill_off_12.svg.
    return QStringLiteral(":/images/homework/fontbox/color_%1_%2%3_12.svg")
        .arg(m_isBorder ? "border" : "fill", on ? "on" : "off", hover ? "_hover" : "");
}

void ZelMenuItemDefault::paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget)
{
    // A disabled button is left to the base class, even when it has no picture.
    if (!isEnable() || !icon().isEmpty()) {
        ZelXMenuItem::paint(painter, option, widget);
        return;
    }
    const QRectF area = boundingRect();
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    // Drawn first, so that the dot or ring lies on top.
    if (looksChecked() || isHover())
        paintHighlight(painter, area, isHover());
    (m_isBorder ? paintRing : paintDot)(painter, area.center(), nearestColor(getItemColor()));
    painter->restore();
}

void ZelFontSizeItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    const bool isChosen = looksChecked();
    painter->save();
    // The button is 40 x 28. The number takes the left 24, the letter the 16 after it, with 7 free
    // above and below its height of 14.
    paintTextButton(painter, boundingRect(), isChosen, isHover(),
                    isChosen ? "menufontsizehomeworkchecked.svg" : "menuhomeworkfontsize.svg", QRectF(24, 7, 16, 14));
    QFont font;
    font.setPixelSize(16);
    painter->setFont(font);
    painter->setPen(dark);
    painter->drawText(QRectF(0, 0, 24, 28), Qt::AlignCenter, QString::number(getFontSize()));
    painter->restore();
}

void ZelFontColorItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    const bool isChosen = looksChecked();
    painter->save();
    paintTextButton(painter, boundingRect(), isChosen, isHover(),
                    isChosen ? "menuhomeworkfontcolorchecked.svg" : "menuhomeworkfontcolor.svg", QRectF(8, 5, 12, 13));
    const QRectF bar(5, 20, 18, 2);
    // needsEdge() knows palette colours only, hence the nearest one, while the bar itself shows
    // the exact colour. The edge goes first and is 1 larger on each side: 4 to 24 across and 19 to
    // 23 down, around a bar from 5 to 23 and 20 to 22.
    if (needsEdge(nearestColor(getItemColor())))
        painter->fillRect(bar.adjusted(-1, -1, 1, 1), edge);
    painter->fillRect(bar, getItemColor());
    painter->restore();
}

} // namespace ZelHomeworkMenu
