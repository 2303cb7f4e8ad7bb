#pragma once

#include <QWidget>

/**
 * Says over a widget what a drop there will do. It never takes part in the drag itself. A source that dies sends no end
 * of the drag, so the next use of the pointer hides the frame, too.
 */
class DragFrame : public QWidget
{
    Q_OBJECT

public:
    /** Belongs to the widget that it covered last, and is made anew when that has gone. */
    static DragFrame *getInstance();

    void showDragFrame(bool isAccepted, const QString &tips, QWidget *covered);
    bool isAccepted() const { return m_isAccepted; }
    QString tips() const { return m_tips; }

protected:
    void paintEvent(QPaintEvent *event) override;
    void hideEvent(QHideEvent *event) override;
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    DragFrame();

    bool m_isAccepted = false;
    QString m_tips;
};
