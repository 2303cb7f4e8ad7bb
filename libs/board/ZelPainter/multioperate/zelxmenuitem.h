#pragma once

#include <QElapsedTimer>
#include <QGraphicsWidget>
#include <QPointer>

class ZelGraphicsContextMenu;
class ZelGraphicsView;

/**
 * One button of the floating menu, an item of the board's scene. It reports clicks, or opens a popup beside itself when
 * it has one. Its icons are SVG files.
 */
class ZelXMenuItem : public QGraphicsWidget
{
    Q_OBJECT

public:
    explicit ZelXMenuItem(ZelGraphicsContextMenu *menu);
    ~ZelXMenuItem() override;

    /** The popup is a child of the view. */
    void setViewAndPopup(ZelGraphicsView *view, QWidget *popup);
    bool isEnable() const { return m_enable; }
    void setEnable(bool on);
    bool isChecked() const { return m_checked; }
    void setChecked(bool on);
    void setIcons(const QString &checked, const QString &normal, const QString &checkedHover, const QString &hover);
    void setDisabledIcons(const QString &checked, const QString &normal);

    /** Places the popup at the button, below it if there is room, and shows or hides it. */
    void updatePopupPosition(bool show);
    /** Whether an open popup is still in use. */
    bool isMouseOverItemOrPopup() const;

    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

signals:
    /** The button leaves its own state alone: the argument is what it would change to. */
    void signalClick(bool checked);

protected:
    void timerEvent(QTimerEvent *event) override;
    void hideEvent(QHideEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void hoverEnterEvent(QGraphicsSceneHoverEvent *event) override;
    void hoverLeaveEvent(QGraphicsSceneHoverEvent *event) override;
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event) override;
    QVariant itemChange(GraphicsItemChange change, const QVariant &value) override;

private:
    void click();
    void setHover(bool on);
    /** Over the popup or the button. */
    bool isCursorOver() const;
    bool isCursorOverItem() const;
    QRect rectInView() const;
    QString icon() const;

    ZelGraphicsContextMenu *m_menu;
    QPointer<ZelGraphicsView> m_view;
    QPointer<QWidget> m_popup;
    bool m_enable = true;
    bool m_checked = false;
    bool m_hover = false;
    bool m_pressed = false;
    QElapsedTimer m_sincePress;
    QString m_iconChecked;
    QString m_iconNormal;
    QString m_iconCheckedHover;
    QString m_iconHover;
    QString m_iconCheckedDisabled;
    QString m_iconDisabled;
    int m_leaveTimerId = 0;
};

/** The line between two groups of buttons. */
class ZelXMenuItemSpacer : public QGraphicsWidget
{
    Q_OBJECT

public:
    explicit ZelXMenuItemSpacer(QGraphicsItem *parent);
    ~ZelXMenuItemSpacer() override;

    void setColor(const QColor &color) { m_color = color; }
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

private:
    QColor m_color;
};
