#pragma once

#include "panelcable.h"

#include <QColor>
#include <QEvent>
#include <QPolygon>
#include <QRect>
#include <QVector>

/**
 * A touch panel that draws strokes by itself. It feels the pointer on its glass, which is every window of this program,
 * and hears over the line where the board lies and which pen is in hand. It never looks at the board. All places are
 * pixels of the screen.
 */
class PanelModel : public QObject
{
    Q_OBJECT

public:
    enum Activity { Waiting, Ready, Drawing, Erasing, Cleared };

    /** What the computer has said. Areas end in front of their last coordinates. */
    struct Settings
    {
        QSize screen;
        QRect board;
        QRect keptFree;
        int penWidth = 0;
        QColor colour;
        bool isDashed = false;
        int frameRate = 0;
    };

    explicit PanelModel(QObject *parent = nullptr);

    PanelCable &cable() { return m_cable; }
    /** A silent panel hears and obeys, and answers nothing. */
    void setSilent(bool silent) { m_isSilent = silent; }

    const Settings &settings() const { return m_settings; }
    Activity activity() const { return m_activity; }
    /** The line that is being drawn, or the last one. */
    const QPolygon &line() const { return m_line; }
    /** The ids of all commands so far. */
    const QVector<int> &heard() const { return m_heard; }

signals:
    void changed();

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    /** Mouse events that are made from touches and styluses are no further pointers. */
    enum Pointer { NoPointer, Mouse, Stylus, Finger };

    void feel(Pointer pointer, QEvent::Type type, const QPointF &global);
    void hear(const QByteArray &bytes);
    /** How many bytes at the front are done with; 0 to wait for more. */
    int takeFrame();
    int takeSwitchFrame();
    void obey(int command, const QByteArray &payload);

    PanelCable m_cable;
    bool m_isSilent = false;
    QByteArray m_unread;
    QVector<int> m_heard;
    Settings m_settings;
    Activity m_activity = Waiting;
    Pointer m_pointer = NoPointer;
    /** Since the press: the word to draw arrives after the first points. */
    QPolygon m_trail;
    QPolygon m_line;
};
