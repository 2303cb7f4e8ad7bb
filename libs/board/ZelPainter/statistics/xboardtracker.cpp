/*
 * Translates the calls that a classic board would report itself into event numbers of
 * ZelPainterBuriedPoint with named parameters. Nearly every method chooses an event, fills a map
 * and ends in track(), which passes both to the statistics service of the board. What the base
 * class remembers about erasing and recognised shapes is read here when the stroke, edit or
 * erasure is reported. The parameter keys and eraser widths must match what ZelPainterBuriedPoint
 * reads.
 */
#include "statistics/xboardtracker.h"

#include "ZelPainterBaseInterface/zelgraphicsviewbase.h"
#include "ZelPainterBaseInterface/zelinterfacemngr.h"
#include "ZelPainterBaseInterface/zelmix.h"
#include "statistics/buriedpointtexts.h"
#include "statistics/zelpainterburiedpoint.h"

#include <utility>

using Event = ZelPainterBuriedPoint;

namespace {

/** 0 for what is no event. */
int editEvent(int operation, int itemType)
{
    static const QHash<int, int> events{{BuriedPointManager::EditColor, Event::EditedLineColor},
                                        {BuriedPointManager::EditFillColor, Event::EditedFillColor},
                                        {BuriedPointManager::EditLock, Event::Locked},
                                        {BuriedPointManager::EditUnlock, Event::Unlocked},
                                        {BuriedPointManager::EditLockSize, Event::LockedSize},
                                        {BuriedPointManager::EditUnlockSize, Event::UnlockedSize},
                                        {BuriedPointManager::EditCopy, Event::Copied},
                                        {BuriedPointManager::EditDelete, Event::Deleted},
                                        {BuriedPointManager::EditScaleByCorner, Event::ScaledByCorner},
                                        {BuriedPointManager::EditScaleByGesture, Event::ScaledByGesture},
                                        {BuriedPointManager::EditDragAnchor, Event::DraggedAnchor},
                                        {BuriedPointManager::EditRotate, Event::Rotated},
                                        {BuriedPointManager::EditUnfold, Event::UnfoldedMenu},
                                        {BuriedPointManager::EditFold, Event::FoldedMenu},
                                        {BuriedPointManager::EditLineStyle, Event::EditedLineStyle},
                                        {BuriedPointManager::EditLineWidth, Event::EditedLineWidth},
                                        {BuriedPointManager::EditFontSize, Event::EditedFontSize},
                                        {BuriedPointManager::EditBringToFront, Event::BroughtToFront},
                                        {BuriedPointManager::EditSendToBack, Event::SentToBack}};
    // The table knows EditColor only as a line colour; for a text item the same operation means
    // the colour of its font.
    if (operation == BuriedPointManager::EditColor && itemType == ShapeText)
        return Event::EditedTextColor;
    // An operation without an entry, such as EditMatting, gives 0, the default of an int, and is
    // then not reported.
    return events.value(operation);
}

} // namespace

XBoardTracker::XBoardTracker(ZelPainterBase::ZelGraphicsViewBase *board)
    : BuriedPointManager(board)
    , m_board(board)
{}

void XBoardTracker::track(int eventType, QMap<QString, QVariant> params) const
{
    // While a board closes, its services go first.
    ZelPainterBase::ZelInterfaceMngr *services = m_board ? m_board->getInterfaceMngr() : nullptr;
    // The service is looked up for each event and not kept, so a replaced one is used from the
    // next event on. Without one the event is dropped.
    if (ZelPainterBase::ZelMix *statistics = services ? services->getMixMngr() : nullptr)
        statistics->track(eventType, std::move(params));
}

void XBoardTracker::restartTimer()
{
    // Only starts the clock. Whether tool or hand erases need not be known yet, because
    // ZelPainterBuriedPoint keeps one clock for both and sends nothing until "timeEnd" arrives.
    track(Event::ErasedByTool, {{QStringLiteral("timeStart"), true}});
}

void XBoardTracker::trackUseEraser()
{
    // Taken once and before the branch, so that wiping the whole board uses up the type, too, and
    // does not leave it to the next erasure.
    const quint32 type = takeEraseType();
    if (type == BuriedPointTexts::ErasingWholeBoard) {
        track(Event::ErasedWholeBoard, {});
        return;
    }
    // The widths are the upper limits of the classes in eraserClass(): size 1 is sent as 42, which
    // falls into class 1 there and is reported as "2号".
    const int widths[] = {22, 42, 64};
    // qMin keeps size 3, the whole board, within the three widths.
    track(type == BuriedPointTexts::ErasingByHand ? Event::ErasedByHand : Event::ErasedByTool,
          {{QStringLiteral("timeEnd"), true}, {QStringLiteral("eraseSize"), widths[qMin(eraseSize(), 2u)]}});
}

void XBoardTracker::trackBlackboardDrawing(QMap<QString, QVariant> params)
{
    // Read before the type is taken and the flag cleared, as it still has to choose the event at
    // the end.
    const bool isRecognised = isRecognisedShape();
    params.insert(QStringLiteral("itemType"), takeItemType(ShapeStroke));
    // Otherwise the next plain stroke would be reported as a recognised shape.
    setRecognisedShape(false);
    track(isRecognised ? Event::DrewRecognisedShape : Event::Drew, std::move(params));
}

void XBoardTracker::trackTextToUse(QMap<QString, QVariant> params)
{
    track(Event::UsedText, std::move(params));
}

// Left empty so that the base class sends nothing for an X board. The selection itself is reported
// through trackUseSelect(2).
void XBoardTracker::trackTwoFingersSelect(int, quint16) {}

void XBoardTracker::trackUseSecondEditTool(int itemType, int operation, const QMap<QString, QVariant> &extra,
                                           quint16 shapeCode)
{
    // Chosen by the type that the caller gave, before a recognised shape replaces it. An operation
    // that is no event returns without using up the recognised type.
    const int event = editEvent(operation, itemType);
    if (event == 0)
        return;
    QMap<QString, QVariant> params = extra;
    itemType = takeItemType(itemType);
    // A catalogue code goes in place of the item type, not beside it: trackEdit() looks at
    // "shapeCode" only when there is no "itemType".
    if (shapeCode != NoShapeCode) {
        params.insert(QStringLiteral("shapeCode"), int(shapeCode));
    } else if (itemType == ShapeStroke || itemType == ShapeHighlighter) {
        // Both are ink, told apart by their opacity.
        params.insert(QStringLiteral("itemType"), int(ShapeStroke));
        // trackEdit() takes an opacity below 1 for highlighter ink, so 0.5 is named "荧光笔画" and 1.0
        // "笔画".
        params.insert(QStringLiteral("colorAlpha"), itemType == ShapeStroke ? 1.0 : 0.5);
    } else {
        params.insert(QStringLiteral("itemType"), itemType);
    }
    track(event, std::move(params));
}

// Empty for the same reason as trackTwoFingersSelect(): the base class must not report for an X
// board.
void XBoardTracker::trackUseClick() {}

void XBoardTracker::trackUseSelect(int chooseType)
{
    const bool isLasso = m_board && m_board->getCurrentPaintMode() == ZelPainterBase::ModeLasso;
    // The order follows chooseType. The lasso changes only entry 0; a selection for the moment
    // stays one even in lasso mode.
    const int events[] = {isLasso ? Event::SelectedByLasso : Event::SelectedByTool, Event::SelectedForTheMoment,
                          Event::SelectedByTwoFingers};
    // Other numbers would read outside the array and are ignored.
    if (chooseType >= 0 && chooseType <= 2)
        track(events[chooseType], {});
}

void XBoardTracker::trackRemovePictureBackground(QMap<QString, QVariant> params)
{
    track(Event::RemovedBackground, std::move(params));
}

void XBoardTracker::trackDeleteReturnPicture(QMap<QString, QVariant> params)
{
    track(Event::DeletedResult, std::move(params));
}

void XBoardTracker::trackImageUploadOperation(const QString &imageScene, int imageNumber)
{
    // These keys are already those of the finished event; ZelPainterBuriedPoint sends them on as
    // they are, with the common entries added.
    track(Event::InsertedPictures,
          {{QStringLiteral("image_scene"), imageScene}, {QStringLiteral("image_number"), imageNumber}});
}
