#pragma once

#include "ZelPainterBaseInterface/zelmenuitem.h"

/** A button of the floating menu whose looks are SVG files. */
class ZELPAINTER_EXPORT ZelXMenuItem : public ZelPainterBase::ZelMenuItem
{
    Q_OBJECT

public:
    explicit ZelXMenuItem(QGraphicsItem *menu = nullptr);
    ~ZelXMenuItem() override;

    void setIcons(const QString &checked, const QString &normal, const QString &checkedHover, const QString &hover);
    void setDisabledIcons(const QString &checked, const QString &normal);
    /** Files that are named alike. The endings are those for a chosen button. */
    void setIconFiles(const QString &look, const QString &icon, const QString &selected = QString(),
                      const QString &selectedUnusable = QStringLiteral("unusable"));
    void setMattingIcons(bool isLight);

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

protected:
    /** The file for the state that the button is in. */
    QString icon() const;

private:
    QString m_iconChecked;
    QString m_iconNormal;
    QString m_iconCheckedHover;
    QString m_iconHover;
    QString m_iconCheckedDisabled;
    QString m_iconDisabled;
};

/** The line between two groups of buttons. */
class ZELPAINTER_EXPORT ZelXMenuItemSpacer : public ZelPainterBase::ZelMenuItem
{
    Q_OBJECT

public:
    explicit ZelXMenuItemSpacer(QGraphicsItem *parent = nullptr);
    ~ZelXMenuItemSpacer() override;

    void setColor(const QColor &color) { m_color = color; }
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

private:
    QColor m_color;
};
