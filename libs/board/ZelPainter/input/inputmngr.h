#pragma once

#include "ZelTouchSupport/zelxgesturepoint.h"
#include "input/mousemovepointshelper.h"

#include <QMap>
#include <QObject>
#include <QPointF>
#include <QPointer>
#include <QVector>

#include <optional>

class BuriedPointManager;
class FormSenseHandler;
class MultiOperate;
class QSvgWidget;
class SelectedManager;
class ZelGraphicsScene;
class ZelGraphicsView;
class ZelSceneControl;
class ZelXShape;
class ZelXTabletPoint;

namespace Board {
class CommandDraw;
class CommandEraser;
} // namespace Board

/**
 * Turns the gesture points that the view routes here into commands: strokes, erasers, selections, stamps and text.
 * Several contacts may be at work at once. Made and deleted by the view, used on the GUI thread only.
 */
class InputMngr : public QObject
{
    Q_OBJECT

public:
    InputMngr(ZelGraphicsScene *scene, ZelGraphicsView *view, ZelSceneControl *control);
    ~InputMngr() override;

    void penPress(const ZelXGesturePoint &point);
    void penMove(const ZelXGesturePoint &point);
    void penRelease(const ZelXGesturePoint &point);
    Board::CommandDraw *startDraw(const ZelXGesturePoint &point);
    void doingDraw(Board::CommandDraw *command, const ZelXGesturePoint &point, bool release);
    /** Resizes a recognised shape while the pen that drew it is still down. */
    void scaleItem(QPointF scenePoint);
    /** Ends the stroke or the erasing with this command key. */
    void finishDraw(const QString &key);
    void clearOperation();
    void cancelOperation();
    double getDpi() const;

    void eraserPress(const ZelXGesturePoint &point);
    void eraserMove(const ZelXGesturePoint &point);
    void eraserRelease(const ZelXGesturePoint &point);
    void gestureEraserPress(const ZelXGesturePoint &point);
    void gestureEraserMove(const ZelXGesturePoint &point);
    void gestureEraserRelease(const ZelXGesturePoint &point);
    /** Keeps the running erasers away from an item that leaves the board. */
    void removeEraserShape(ZelXShape *shape);

    void selectPress(const ZelXGesturePoint &point);
    void selectMove(const ZelXGesturePoint &point);
    void selectRelease(const ZelXGesturePoint &point);
    void homeworkPress(const ZelXGesturePoint &point);
    void homeworkMove(const ZelXGesturePoint &point);
    void homeworkRelease(const ZelXGesturePoint &point);
    bool isAreaSelecting(QPointF scenePoint) const;

    void textPress(const ZelXGesturePoint &point);
    void textMove(const ZelXGesturePoint &point);
    void textRelease(const ZelXGesturePoint &point);
    void insertText(QPoint global);
    /** True when the text was recorded. */
    bool drawText(const QString &text);
    void removeUnfinishText();
    void finishCurrentOperationText();
    /** The history is forgotten: strokes end, a text stays open. */
    void interruptOperation();
    /** The page turns: what the pointers have drawn and wiped stays, and they do no more until the next press. */
    void leavePage();
    bool isOperating() const;
    /** A stroke, an erasing or a press with the selection is under way. */
    bool isPointerDown() const { return m_selecting || isDrawing(); }
    bool isSelecting() const { return m_selecting; }
    bool isDrawing() const { return !m_strokes.isEmpty() || !m_erasings.isEmpty(); }

private:
    /** What one contact draws. */
    struct Stroke
    {
        QString key;
        QPointer<Board::CommandDraw> command;
        QPointer<FormSenseHandler> recogniser;
        QPointF scenePoint;
        QPointF globalPoint;
        /** Where a shape was pressed that has no size yet: a tap leaves none. */
        std::optional<QPointF> tap;
        /** The scene has a step of it, which may run host code. Whatever ends the stroke meanwhile waits. */
        bool isHandedOver = false;
        bool endsAfterwards = false;
        std::optional<ZelXGesturePoint> release;
    };
    struct Erasing
    {
        QString key;
        QPointer<Board::CommandEraser> command;
        QPointer<QSvgWidget> cursor;
        /** Contacts of the same hand. They wipe nothing while the first one is down. */
        QVector<quint64> others;
    };

    /** A pointer that moved less since the press is taken as standing still. */
    static constexpr double ShakeRange = 5.0;

    SelectedManager *selectedManager() const;
    MultiOperate *multiOperate() const;
    BuriedPointManager *usageTracker() const;
    /** A recognised shape is selected for the moment. */
    bool isSelectionPending() const;

    QPoint pointerPosition(const ZelXGesturePoint &point) const;
    QVector<ZelXTabletPoint> pointsSinceLastMove(const ZelXGesturePoint &point);
    void handOver(Board::CommandDraw *command, bool confirmed);
    Stroke *findStroke(const QString &key);
    void followPointer(Stroke &stroke, const ZelXGesturePoint &point);
    bool finishCommand(Board::CommandDraw *command, bool confirmed);
    FormSenseHandler *createRecogniser(quint64 contact, Board::CommandDraw *command);
    static void dropRecogniser(const Stroke &stroke);
    bool hasRecognised(quint64 contact) const;
    void endStroke(quint64 contact, bool confirmed);
    void selectRecognisedShape();
    void startErasing(const ZelXGesturePoint &point, QSize size);
    bool joinErasing(const ZelXGesturePoint &point);
    void eraseStep(const ZelXGesturePoint &point, QSize size);
    /** Sends the last record and forgets the eraser. */
    void finishErasing(quint64 contact);
    void trackErasing(quint32 sizeClass);
    QSvgWidget *createEraserCursor(const ZelXGesturePoint &point, QSize size);
    /** The Ctrl-drag: leaves the selected items and drags copies of them. */
    void startCopyDrag(QPointF scenePoint);
    void addCopiedShapes(QList<ZelXShape *> copies);
    bool isOnEditedText(QPointF scenePoint) const;
    void startText(QPointF scenePoint);
    void finishTextCommand();
    /** Ends the edit that goes on. A new text without a letter disappears. */
    void finishText();
    void finishStrokes();

    QPointer<ZelGraphicsScene> m_scene;
    QPointer<ZelGraphicsView> m_view;
    MouseMovePointsHelper m_history;
    double m_lastPressure = -1.0;
    bool m_selecting = false;
    bool m_copyStarted = false;
    QPointer<ZelSceneControl> m_control;
    // By contact.
    QMap<quint64, Stroke> m_strokes;
    QMap<quint64, Erasing> m_erasings;
    /** Whose pen drew the recognised shape. */
    std::optional<quint64> m_recognisedContact;
    bool m_recognisedScaling = false;
    QPointF m_pressAnchor;
    QPointF m_scaleAnchor;
    int m_shapeType = 0;
    /** Carries the letters of a new text until the edit ends. */
    QPointer<Board::CommandDraw> m_textCommand;
    /** It has no letter yet, and no other board knows of it. */
    bool m_isNewText = false;
    /** The text tool was pressed on a text. */
    bool m_textSelecting = false;
};
