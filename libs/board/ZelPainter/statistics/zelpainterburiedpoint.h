/*
 * Declares the receiver of an X board's events and their numbers. track() is the one way in for
 * events; painter and classroom information can be set at any time before and fill in what the
 * caller does not know. The private helpers each complete one kind of event and send it.
 */
#pragma once

#include "ZelBaseSupport/classroominformationmanager.h"
#include "ZelPainterBaseInterface/zelmix.h"

#include <QElapsedTimer>
#include <QPointer>

class ZelXPainter;

/**
 * Makes usage events of what it hears about an X board, and reports them to the host's statistics. The names and texts
 * are those that the evaluation knows. GUI thread only.
 */
class ZELPAINTER_EXPORT ZelPainterBuriedPoint : public ZelPainterBase::ZelMix
{
public:
    /* track() compares these numbers by range, 1 to 39 for the common entries and 4 to 25 for
       edits, and XBoardTracker uses 0 for no event. Moving or inserting a value can therefore
       change how it is handled. */
    enum EventType : int {
        RemovedBackground = 1,
        EditedLineColor = 4,
        EditedFillColor = 5,
        EditedTextColor = 6,
        Locked = 7,
        Unlocked = 8,
        LockedSize = 9,
        UnlockedSize = 10,
        Copied = 11,
        Deleted = 12,
        ScaledByCorner = 13,
        ScaledByGesture = 14,
        DraggedAnchor = 15,
        Rotated = 16,
        EditedLineStyle = 17,
        EditedLineWidth = 18,
        EditedFontSize = 19,
        BroughtToFront = 22,
        SentToBack = 23,
        UnfoldedMenu = 24,
        FoldedMenu = 25,
        SelectedByTool = 26,
        SelectedByTwoFingers = 27,
        SelectedForTheMoment = 28,
        ErasedByTool = 29,
        ErasedByHand = 30,
        ErasedWholeBoard = 31,
        UsedText = 32,
        Drew = 33,
        DrewRecognisedShape = 34,
        DeletedResult = 35,
        ChoseTool = 36,
        /* Sent exactly like UsedText. */
        UsedTextToo = 37,
        InsertedPictures = 38,
        SelectedByLasso = 39,
        EditedFillOpacity = 40,
        LoadedDocument = 3007,
        CountedItems = 3008
    };

    ZelPainterBuriedPoint();
    ~ZelPainterBuriedPoint() override;

    /** Whose tools the events name. */
    void setPainter(QPointer<ZelXPainter> painter);
    void setClassroomInfo(const QString &key, const QMap<QString, QVariant> &info);
    void setClassroomInfo(const QMap<QString, QVariant> &info);

    void track(int eventType, ZelPainterBase::TRACKPARAMS params) override;

private:
    using Params = ZelPainterBase::TRACKPARAMS;

    void trackEdit(int eventType, Params params) const;
    void trackSelection(int eventType, Params params) const;
    /* Not const like the other helpers, because it restarts the clock. */
    void trackErasing(int eventType, Params params);
    void trackDrawing(int eventType, Params params) const;
    void trackToolChoice(Params params) const;
    /* Needs a living painter; trackDrawing() checks that before it calls. */
    void addLine(Params &params, int itemType) const;

    ClassroomInformationManager m_classroom;
    /* Runs from the latest "timeStart" and is invalid until the first one. */
    QElapsedTimer m_elapsed;
    /* May be null, before setPainter() or after the painter's end, so each use is preceded by a
       check. */
    QPointer<ZelXPainter> m_painter;
};
