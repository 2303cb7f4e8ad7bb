#pragma once

#include <QFont>
#include <QGraphicsSvgItem>
#include <QTimer>

/**
 * A picture on a measuring tool that serves as its button: it shows whether it is usable, under the pointer or held.
 * What a press does is up to the tool, which gets the same press and owns the button.
 */
class RulerGaugeToolSvgItem : public QGraphicsSvgItem
{
    Q_OBJECT

public:
    /** One picture for every state. */
    RulerGaugeToolSvgItem(const QString &file, QGraphicsItem *parent);
    /** Without an active picture the button looks the same while it is held. */
    RulerGaugeToolSvgItem(const QString &normal, const QString &hover, const QString &disabled, const QString &active,
                          QGraphicsItem *parent);

    void setIconFiles(const QString &normal, const QString &hover, const QString &disabled, const QString &active);
    /** A text over the middle of the picture. */
    void setLabel(const QFont &font, const QString &text);
    void setButtonEnabled(bool enabled);
    /** Scales the picture; otherwise it has its own size. */
    void setFixedSize(QSize size);
    void setActiveState(bool active);
    /** It becomes active when it is held long enough, unless its state is set before. */
    void startHold() { m_holdTimer.start(); }
    /** The picture stays upright, however the tool is turned. */
    void setUpright() { m_isUpright = true; }

    QRectF boundingRect() const override;
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;

public slots:
    void onTimer();

protected:
    void hoverEnterEvent(QGraphicsSceneHoverEvent *event) override;
    void hoverLeaveEvent(QGraphicsSceneHoverEvent *event) override;

private:
    void showPicture();

    QString m_labelText;
    QFont m_labelFont;
    QTimer m_holdTimer;
    bool m_isUpright = false;
    bool m_hovered = false;
    bool m_active = false;
    QString m_normalFile;
    QString m_hoverFile;
    QString m_disabledFile;
    QString m_activeFile;
    QSize m_fixedSize;
};
