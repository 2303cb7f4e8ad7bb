#pragma once

#include "RulerGaugeTool/rulergaugetoolwidget.h"
#include "ZelPainterBase/painterinterface.h"

#include <QImage>
#include <QStringList>
#include <QWidget>

class QTouchDevice;
class RulerGaugeToolBaseItem;
class RulerGaugeToolMoleData;

Q_DECLARE_METATYPE(RulerGaugeTool)

/** A board that only notes what reaches it. Points are its own pixels. */
class FakeBoard : public ZelPainterBase::ZelPainter
{
public:
    explicit FakeBoard(QWidget *parent);

    QString getName() override { return name; }
    int getCurrentLineWidth() override { return lineWidth; }
    BoardToolBase *getBoardToolNew() override { return tool; }
    void startDrawLine(QPoint global) override { note("start", global); }
    void processDrawLine(QPoint global) override { note("to", global); }
    void finishDrawLine(QPoint global) override;
    void startDrawArc(QPoint centre, double radius, double startAngle, double endAngle) override;
    void processDrawArc(double angle) override;
    void finishDrawArc(double angle, bool circle, QPoint centre, double radius) override;
    void slotUndo() override { calls << "undo"; }
    void slotRedo() override { calls << "redo"; }

    QString name = "bb";
    int lineWidth = 1;
    BoardToolBase *tool = nullptr;
    /** What the tools asked for: "start 10,20", "to 30,20", "finish". */
    QStringList calls;
    /** The presses, wheel turns and drops that reached the board itself: "mouse", "finger", "stylus", "wheel", "drag".
     */
    QStringList input;

protected:
    bool viewportEvent(QEvent *event) override;

private:
    void note(const char *call, QPoint global);

    bool m_isDrawing = false;
};

/**
 * A window with a fake board and the measuring tools over it, as large as the page unless told otherwise. It has an end
 * of the tools' channel, so that several of them are several participants. Its pointers go the whole way from the
 * window; all points are pixels of the board.
 */
class MeasuringDesk : public QWidget
{
public:
    explicit MeasuringDesk(quint64 userId = 1, double scale = 1.0);
    ~MeasuringDesk() override;

    /** The new tool, or null. */
    RulerGaugeToolBaseItem *open(RulerGaugeTool type);
    /** All tools, the uppermost first. */
    QList<RulerGaugeToolBaseItem *> toolItems() const;
    /** As if nobody else had touched the tools for a second: only then they can be closed. */
    void endUse() const;
    /** One line for each tool with everything that its record tells: equal desks give equal lists. */
    QStringList content() const;
    /** The tools alone. */
    QImage picture(const QColor &ground = Qt::white) const;

    void press(QPoint point, Qt::KeyboardModifiers modifiers = Qt::NoModifier);
    void move(QPoint point);
    void release(QPoint point);
    void hover(QPoint point);
    void drag(const QVector<QPoint> &way);
    enum FingerState { Down, On, Up };
    /** One change of several fingers, each with its number. */
    void fingers(const QVector<std::tuple<int, FingerState, QPoint>> &changes);
    void stylus(QEvent::Type type, QPoint point, bool isUpsideDown = false);

    FakeBoard *const board;
    RulerGaugeToolMoleData *const channel;
    RulerGaugeToolWidget *const overlay;

private:
    void sendMouse(QEvent::Type type, QPoint point, Qt::MouseButton button, Qt::MouseButtons held,
                   Qt::KeyboardModifiers modifiers = Qt::NoModifier);
};
