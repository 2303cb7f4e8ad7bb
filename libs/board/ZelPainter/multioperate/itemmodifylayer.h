#pragma once

#include <QWidget>

/** The popup in which the user brings the selected items to the front or sends them to the back. It only reports. */
class ItemModifyLayerInterface : public QWidget
{
    Q_OBJECT

public:
    explicit ItemModifyLayerInterface(QWidget *parent)
        : QWidget(parent)
    {}

    virtual bool isMouseInside() const { return false; }

signals:
    void clickLayerUp();
    void clickLayerDown();
    void clickLayerTop();
    void clickLayerBottom();
};

/** The dark popup of the classroom. */
class ItemModifyLayer : public ItemModifyLayerInterface
{
    Q_OBJECT

public:
    explicit ItemModifyLayer(QWidget *parent);
    ~ItemModifyLayer() override;

    bool isMouseInside() const override { return m_mouseInside; }
    bool eventFilter(QObject *watched, QEvent *event) override;

public slots:
    void onClickBtnUp();
    void onClickBtnDown();
    void onClickBtnTop();
    void onClickBtnBottom();

protected:
    struct Look
    {
        const char *name;
        const char *panel;     // its colours
        const char *textColor; // of the two rows
        const char *images;    // folder of their pictures
    };
    ItemModifyLayer(QWidget *parent, const Look &look);

    void enterEvent(QEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void hideEvent(QHideEvent *event) override;

private:
    bool m_mouseInside = false;
};

/** The white popup of homework boards. */
class ItemModifyLayerHw : public ItemModifyLayer
{
    Q_OBJECT

public:
    explicit ItemModifyLayerHw(QWidget *parent);
    ~ItemModifyLayerHw() override;
};
