#pragma once

#include "ZelPainterBase/painttypes.h"
#include "zelpainterglobal.h"

#include <QWidget>

class DecorationWorker;
class QHBoxLayout;
class QToolButton;
class SliderBarWidget;

/**
 * The popup in which the user chooses the size of the eraser or clears the board. It remembers the size in the settings
 * and reports each choice; its owner changes the board. The two subclasses build it with buttons or with a slider.
 */
class ZELPAINTER_EXPORT RubberWidget : public QWidget
{
    Q_OBJECT

public:
    explicit RubberWidget(QWidget *parent);
    ~RubberWidget() override;

    EraserType getRubberType() const { return m_type; }
    /** Whether the popup hides when the pointer leaves it. */
    void setLeaveHide(bool on) { m_leaveHide = on; }
    void setLightBackground();

signals:
    /** A size, or EraserClearAll. */
    void rubberChanged(EraserType type);

protected:
    void leaveEvent(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

    void choose(EraserType type);
    void clearAll();
    /** The bin, with a line to its right. */
    void addClearButton(QHBoxLayout *layout, QToolButton *button);

private:
    DecorationWorker *m_decoration;
    EraserType m_type;
    bool m_leaveHide = true;
};

/** Three buttons for the sizes. */
class ZELPAINTER_EXPORT RubberWidgetNormal : public RubberWidget
{
    Q_OBJECT

public:
    RubberWidgetNormal(int unused, bool showClear, QWidget *parent);
    ~RubberWidgetNormal() override;
};

/** A slider for the sizes. The keys of a writing pad walk through it. */
class ZELPAINTER_EXPORT RubberWidgetInRoom : public RubberWidget
{
    Q_OBJECT

public:
    RubberWidgetInRoom(int unused, bool showClear, QWidget *parent);
    ~RubberWidgetInRoom() override;

    void nextWritePadSelect();
    void backWritePadSelect();
    void sureWritePadSelect();
    void resetWritePadSelect();

private:
    void markClearButton(bool marked);

    QToolButton *m_clearButton = nullptr;
    SliderBarWidget *m_slider;
    int m_writePadIndex = -1; // 0 is the bin, 1 the slider
};
