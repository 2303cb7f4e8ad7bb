#pragma once

#include "zelpainterglobal.h"

#include <QColor>
#include <QGraphicsWidget>
#include <QPointer>

class ZelGraphicsView;

namespace ZelPainterBase {

/**
 * A button of the floating menu, an item of the board's scene. It hovers, reports clicks, or opens a popup beside
 * itself when it has one. What it looks like is up to the subclass. The menu owns it.
 */
class ZELPAINTER_EXPORT ZelMenuItem : public QGraphicsWidget
{
    Q_OBJECT

public:
    explicit ZelMenuItem(QGraphicsItem *parent = nullptr);
    ~ZelMenuItem() override;

    /** The popup opens over the board, and hides when the board does. Whoever made it deletes it. */
    void setViewAndPopup(ZelGraphicsView *view, QWidget *popup);
    bool isEnable() const { return m_enable; }
    void setEnable(bool on);
    bool isChecked() const { return m_checked; }
    void setChecked(bool on);
    bool isHover() const { return m_hover; }
    void setFixedSize(double width, double height);
    /** What the selected item has. */
    QColor getItemColor() const { return m_itemColor; }
    virtual void setItemColor(QColor color);
    int getFontSize() const { return m_fontSize; }
    void setFontSize(int size);
    virtual void updateUI();

    /** Places the popup at the button, below it if there is room, and shows or hides it. */
    void updatePopupPosition(bool show);
    /** Whether an open popup is still in use. */
    bool isMouseOverItemOrPopup() const;

    bool eventFilter(QObject *watched, QEvent *event) override;

public slots:
    void click();

signals:
    /** The button leaves its own state alone: the argument is what it would change to. */
    void signalClick(bool checked);
    void popupShown(bool isOpen);

protected:
    /** A button with a popup shows whether that is open. */
    bool looksChecked() const;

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
    void setHover(bool on);
    /** Over the popup or the button. */
    bool isCursorOver() const;
    bool isCursorOverItem() const;
    QRect rectInView() const;

    QPointer<ZelGraphicsView> m_view;
    QPointer<QWidget> m_popup;
    QColor m_itemColor;
    int m_fontSize = 0;
    bool m_enable = true;
    bool m_checked = false;
    bool m_hover = false;
    bool m_pressed = false;
    int m_leaveTimerId = 0;
};

} // namespace ZelPainterBase
