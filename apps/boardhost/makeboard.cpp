#include "makeboard.h"

#include "pagedrag.h"
#include "pageframe.h"

#include "ZelCoreEngine/coreengine.h"
#include "ZelTouchSupport/zelgesture.h"
#include "ZelUtils/zelcolor.h"
#include "turnpagehandler.h"
#include "zelpainter.h"

namespace {
constexpr int PageCount = 50; // opening a document would give the board as many anyway
}

ZelPainterBase::ZelPainter *makeBoard(QWidget *parent, const BoardPlace &place)
{
    const QSize page = PageFrame::PageSize;
    const int pageCount = place.homework ? 1 : PageCount;
    // A board asks once who is signed in.
    auto *engine = ZelEngine::CoreEngine::instance();
    const quint64 signedIn = engine->userId();
    if (place.userId != 0)
        engine->setUserId(place.userId);
    auto *board = new ZelPainter(parent, page.width(), page.height(), pageCount, ResizeFit, false, place.deviceCode);
    engine->setUserId(signedIn);
    board->setIsOnline(place.online);
    board->initName(place.name, BoardClassroom, false);
    board->setPainterEnable(true);
    if (place.homework) {
        board->setInClassroom(false);
        board->setBoardUseType(UseHomework);
    }
    // Several fingers draw and wipe at once, each for itself. The other tools are made for one.
    QObject::connect(board, &ZelPainter::boardToolNewChanged, board, [board] {
        const Board::PaintMode mode = board->getPaintMode();
        if (mode == ZelPainterBase::ModePen || mode == ZelPainterBase::ModeEraser)
            ZelGesture::grab(board->viewport(), ZelGesture::MultiWriting, nullptr);
        else
            ZelGesture::ungrab(board->viewport(), ZelGesture::MultiWriting);
    });
    new PageDrag(board);
    board->setCustomStyleSheet(QStringLiteral("{background:%1;}").arg(ZelColor::BlackboardGrey.name()));
    return board;
}

void setOnline(ZelPainterBase::ZelPainter *board, bool online)
{
    auto *widget = static_cast<ZelPainter *>(board);
    // Only an online board can leave its path or take it again.
    if (!online)
        widget->unRegMoleCallback();
    widget->setIsOnline(online);
    if (online)
        widget->regMoleCallback();
}

void goNextPage(ZelPainterBase::ZelPainter *board)
{
    board->findChild<TurnPageHandler *>()->goNextPage();
}

void goPrevPage(ZelPainterBase::ZelPainter *board)
{
    board->findChild<TurnPageHandler *>()->goPrevPage();
}

void insertShape(ZelPainterBase::ZelPainter *board, int type)
{
    auto *widget = static_cast<ZelPainter *>(board);
    const QSizeF size(200, 200);
    const QRectF visible = widget->getVisibleSceneRect();
    QPointF corner = widget->createTopLeftPos(visible.topLeft());
    if (!visible.contains(QRectF(corner, size)))
        corner = visible.topLeft() + QPointF(100, 100);
    const QPoint middle = widget->mapFromScene(QRectF(corner, size).center());
    widget->createShape(type, middle.x(), middle.y());
}
