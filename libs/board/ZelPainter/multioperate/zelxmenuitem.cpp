/*
 * Draws menu buttons from one of six SVG files, and the thin line that parts groups of them. The
 * setters only store file names and ask for a repaint; which file is shown is decided anew at each
 * paint, from the enabled, checked and hover state that the base class holds. A change of state
 * therefore needs no new icons, just another paint.
 */
#include "multioperate/zelxmenuitem.h"

#include "zelpainterhelper.h"

#include <QPainter>

ZelXMenuItem::ZelXMenuItem(QGraphicsItem *menu)
    : ZelMenuItem(menu)
{
    setFixedSize(28, 28);
}

ZelXMenuItem::~ZelXMenuItem() = default;

void ZelXMenuItem::setIcons(const QString &checked, const QString &normal, const QString &checkedHover,
                            const QString &hover)
{
    m_iconChecked = checked;
    m_iconNormal = normal;
    m_iconCheckedHover = checkedHover;
    m_iconHover = hover;
    update();
}

void ZelXMenuItem::setDisabledIcons(const QString &checked, const QString &normal)
{
    m_iconCheckedDisabled = checked;
    m_iconDisabled = normal;
    update();
}

void ZelXMenuItem::setIconFiles(const QString &look, const QString &icon, const QString &selected,
                                const QString &selectedUnusable)
{
    // Fills %1 and %2 at once and leaves %3 for the ending: "tools", "pen" and "on" give
    // :/images/tools/penonhover.svg as the checked hover file. With an empty selected, a checked
    // button looks like an unchecked one while enabled.
    const QString picture = QStringLiteral(":/images/%1/%2%3.svg").arg(look, icon);
    setIcons(picture.arg(selected), picture.arg(""), picture.arg(selected + "hover"), picture.arg("hover"));
    setDisabledIcons(picture.arg(selectedUnusable), picture.arg("unusable"));
}

void ZelXMenuItem::setMattingIcons(bool isLight)
{
    const QString picture =
        QStringLiteral(":/images/zelgraphicscontextmenu/%1%2.svg").arg(isLight ? "homeworkMattingItem" : "mattingItem");
    setIcons(picture.arg("Checked"), picture.arg(""), picture.arg("Hover"), picture.arg("Hover"));
    // The two sets of files spell this ending differently.
    const QString disabled = picture.arg(isLight ? "Disabled" : "Disable");
    setDisabledIcons(disabled, disabled);
}

void ZelXMenuItem::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    const QString file = icon();
    if (!file.isEmpty())
        ZelPainterHelper::paintSvg(painter, file, boundingRect());
}

QString ZelXMenuItem::icon() const
{
    // Being disabled outranks hover, for which there is no disabled picture.
    if (!isEnable())
        return isChecked() ? m_iconCheckedDisabled : m_iconDisabled;
    if (looksChecked())
        return isHover() ? m_iconCheckedHover : m_iconChecked;
    return isHover() ? m_iconHover : m_iconNormal;
}

ZelXMenuItemSpacer::ZelXMenuItemSpacer(QGraphicsItem *parent)
    : ZelMenuItem(parent)
{
    setFixedSize(1, 28);
    setAcceptHoverEvents(false);
    setAcceptedMouseButtons(Qt::NoButton);
}

ZelXMenuItemSpacer::~ZelXMenuItemSpacer() = default;

void ZelXMenuItemSpacer::paint(QPainter *painter, const QStyleOptionGraphicsItem *, QWidget *)
{
    QPen pen(m_color, 1);
    // Keeps the line one pixel wide however the view is scaled.
    pen.setCosmetic(true);
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing, false);
    painter->setPen(pen);
    painter->drawLine(QPointF(0, 5), QPointF(0, 21));
    painter->restore();
}
