#pragma once

#include "ZelBasicWidgets/fontsizeinterface.h"
#include "zelpainterglobal.h"

#include <QWidget>

/** A small slider with a few steps, by which the popups let the user choose a size. */
class ZELPAINTER_EXPORT SliderBarWidget : public QWidget, public FontSizeInterface
{
    Q_OBJECT

public:
    SliderBarWidget(QWidget *parent, bool dark);
    ~SliderBarWidget() override;

    int getCount() const { return m_count; }
    /** At least two. */
    void setCount(int count);

    void nextWritePadSelect() override;
    void backWritePadSelect() override;
    void sureWritePadSelect() override;
    int getCurrentIndex() override { return m_currentIndex; }
    void setCurrenIndex(int index) override;
    int getCurrentWritePadSelect() override { return m_writePadSelect; }
    void resetWritePadSelect() override;

signals:
    void selectFinish(int index);

protected:
    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    /** Follows the pointer to the step that it is at. */
    void updateState(QPoint position);

private:
    void press(QPoint position);
    void release();

    QString m_imageFolder;
    int m_count = 2;
    int m_currentIndex = 0;
    int m_indexBeforePress = 0;
    int m_writePadSelect = -1;
    bool m_pressed = false;
    QPoint m_mousePos;
};
