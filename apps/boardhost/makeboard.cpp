#include "makeboard.h"

#include "hostservices.h"
#include "pagedrag.h"
#include "pageframe.h"

#include "LinkEngine/rulergaugetoolmoledata.h"
#include "RulerGaugeTool/rulergaugetoolwidget.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelTouchSupport/zelgesture.h"
#include "ZelUtils/zelcolor.h"
#include "sync/boardplayer.h"
#include "turnpagehandler.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelxpainter.h"

#include <QDir>
#include <QFileInfo>

namespace {
constexpr int PageCount = 50; // opening a document would give the board as many anyway

/** The measuring tools draw on the board "bb". Whatever path it takes, each window shows one board. */
template <typename Widget>
class WindowBoard : public Widget
{
public:
    using Widget::Widget;
    QString getName() override { return "bb"; }

    void showLoadDialog() override
    {
        if (mayOpen())
            Widget::showLoadDialog();
    }
    /** What is neither a document nor a picture is the window's business. */
    void openFile(QString path, bool askReplace) override
    {
        const bool isDocument = path.endsWith(".wbf", Qt::CaseInsensitive);
        QString kind;
        if (!isDocument && !QDir::match("*.png *.jpg *.jpeg *.jpe *.bmp *.gif *.svg", QFileInfo(path).fileName()) &&
            !Widget::filterImage(path, kind))
            emit this->uploadToCloudAndOpen(path, false);
        else if (!isDocument || mayOpen())
            Widget::openFile(path, askReplace);
    }
    void loadWbfRequested(QString fileKey, QString fileUrl, QString wbfName, bool canDownload) override
    {
        if (mayOpen())
            Widget::loadWbfRequested(fileKey, fileUrl, wbfName, canDownload);
    }
    /** Another program may have the file by now. */
    void autosaveWbf(bool async) override
    {
        if (HostServices::holdsBoard())
            Widget::autosaveWbf(async);
    }

    std::function<bool()> mayOpen;
};

template <typename Widget>
class HomeworkBoard : public WindowBoard<Widget>
{
public:
    using WindowBoard<Widget>::WindowBoard;

protected:
    bool mayUndo() override { return mayUndoHomework(this); }
};

/** Signs a user in for a while: boards and tools ask once whose they are. */
class SignedIn
{
public:
    explicit SignedIn(quint64 userId)
        : m_before(ZelEngine::CoreEngine::instance()->userId())
    {
        if (userId != 0)
            ZelEngine::CoreEngine::instance()->setUserId(userId);
    }
    ~SignedIn() { ZelEngine::CoreEngine::instance()->setUserId(m_before); }
    SignedIn(const SignedIn &) = delete;
    SignedIn &operator=(const SignedIn &) = delete;

private:
    const quint64 m_before;
};

template <typename Board>
ZelGraphicsView *newBoard(QWidget *parent, const BoardPlace &place, const std::function<bool()> &mayOpen)
{
    const QSize page = PageFrame::PageSize;
    const bool isOnePage = place.homework || place.hasSlides;
    auto *board =
        new Board(parent, page.width(), page.height(), isOnePage ? 1 : PageCount, ResizeFit, false, place.deviceCode);
    board->mayOpen = mayOpen;
    return board;
}

ZelGraphicsView *newBoardOfItsKind(QWidget *parent, const BoardPlace &place, const std::function<bool()> &mayOpen)
{
    if (place.homework)
        return place.isXBoard ? newBoard<HomeworkBoard<ZelXPainter>>(parent, place, mayOpen)
                              : newBoard<HomeworkBoard<ZelPainter>>(parent, place, mayOpen);
    return place.isXBoard ? newBoard<WindowBoard<ZelXPainter>>(parent, place, mayOpen)
                          : newBoard<WindowBoard<ZelPainter>>(parent, place, mayOpen);
}
} // namespace

ZelPainterBase::ZelPainter *makeBoard(QWidget *parent, const BoardPlace &place, const std::function<bool()> &mayOpen)
{
    const SignedIn user(place.userId);
    ZelGraphicsView *board = newBoardOfItsKind(parent, place, mayOpen);
    // Nobody clears pages that he doesn't see without a question.
    board->getScene()->getDataMgr()->askForPages();
    board->setIsOnline(place.online);
    board->initName(place.name, place.type, place.isXBoard);
    board->setPainterEnable(true);
    // All boards of a program would save to the same file. Away from the class it belongs to the board that is kept.
    if (place.isXBoard && place.type == BoardClassroom && place.online && !place.homework)
        board->setAutosaveFile();
    if (place.homework) {
        board->setInClassroom(false);
        board->setBoardUseType(UseHomework);
    }
    board->setClassroomInfo({{"bb_scene", QStringLiteral("大黑板")}}); // as the usage statistics know it
    // Several fingers draw and wipe at once, each for itself. The other tools are made for one.
    QObject::connect(board, &ZelGraphicsView::boardToolNewChanged, board, [board] {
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

RulerGaugeToolWidget *makeMeasuringTools(QWidget *parent, const BoardPlace &place)
{
    const SignedIn user(place.userId);
    // A ruler on a student's board is his alone, and lies there for whoever opens it.
    auto *channel = new RulerGaugeToolMoleData(nullptr, place.type == BoardSmall ? place.name : QString());
    auto *tools = new RulerGaugeToolWidget(parent);
    channel->setParent(tools); // the tools send until their end
    channel->setOnline(place.online);
    tools->setAuthority(true);
    return tools;
}

void setOnline(ZelPainterBase::ZelPainter *board, RulerGaugeToolWidget *tools, bool online)
{
    tools->findChild<RulerGaugeToolMoleData *>()->setOnline(online);
    board->setIsOnline(online);
}

bool mayUndoHomework(ZelPainterBase::ZelPainter *board)
{
    const ZelGraphicsScene *scene = static_cast<ZelGraphicsView *>(board)->getScene();
    return scene->getHasAuthority() && (!scene->isOnline() || scene->hasTeacherAuthority());
}

void setMarking(ZelPainterBase::ZelPainter *board, bool on)
{
    if (qobject_cast<ZelXPainter *>(board)) {
        board->setBoardUseType(on ? UseMarking : UseHomework);
        return;
    }
    board->setHomewrokIsTeacher(on);
    board->setCanDeleteHomeworkGradeIcon(on);
}

BoardDocument documentOf(ZelPainterBase::ZelPainter *board)
{
    BoardDocument document;
    board->getFileInfo(document.info);
    document.pageSize = QSize(int(board->getPageWidth()), int(board->getPageHeight()));
    document.pageCount = board->getPageNum();
    document.path = static_cast<ZelGraphicsView *>(board)->getFileName();
    document.fileState = fileStateOf(board);
    const ZelGraphicsScene *scene = static_cast<ZelGraphicsView *>(board)->getScene();
    document.items = scene->getOriginalItems();
    document.background = scene->getBoardPlayer()->background().getOriginal();
    return document;
}

void takeDocument(ZelPainterBase::ZelPainter *board, const BoardDocument &document)
{
    auto *view = static_cast<ZelGraphicsView *>(board);
    // Saved there, a document of others would take the place of this board's own.
    if (documentOf(board).info.name != document.info.name)
        view->setFileName(QString());
    board->setFileInfo(document.info, false);
    view->getScene()->setOriginalItems(document.items);
    view->getScene()->getBoardPlayer()->background().setOriginal(document.background);
    view->reviseTotalPageCount(document.pageCount, document.pageSize.width(), document.pageSize.height());
}

void restoreDocument(ZelPainterBase::ZelPainter *board, const BoardDocument &document)
{
    takeDocument(board, document);
    static_cast<ZelGraphicsView *>(board)->setFileName(document.path);
    setFileState(board, document.fileState);
}

static const char FileState[] = "fileState";

QString fileStateOf(const ZelPainterBase::ZelPainter *board)
{
    return board->property(FileState).toString();
}

void setFileState(ZelPainterBase::ZelPainter *board, const QString &state)
{
    board->setProperty(FileState, state);
}

void goNextPage(ZelPainterBase::ZelPainter *board)
{
    if (qobject_cast<ZelXPainter *>(board))
        board->turnToNextPage();
    else
        board->findChild<TurnPageHandler *>()->goNextPage();
}

void goPrevPage(ZelPainterBase::ZelPainter *board)
{
    if (qobject_cast<ZelXPainter *>(board))
        board->turnToPrevPage();
    else
        board->findChild<TurnPageHandler *>()->goPrevPage();
}

/** The first place on the visible page where nothing lies. On a full page it is beside what was inserted last. */
static QRectF placeForShape(ZelGraphicsView &board)
{
    constexpr QSizeF Size(200, 200);
    constexpr double Margin = 20;
    const QRectF visible = board.getVisibleSceneRect();
    // With room above for the button that turns it, also in small windows.
    for (double y = visible.top() + 3 * Margin; y + Size.height() < visible.bottom(); y += Margin) {
        for (double x = visible.left() + Margin; x + Size.width() < visible.right(); x += Margin) {
            const QRectF place(QPointF(x, y), Size);
            if (board.getScene()->getShapesIn(place).isEmpty())
                return place;
        }
    }
    const QRectF place(board.createTopLeftPos(visible.topLeft()), Size);
    return visible.contains(place) ? place : QRectF(visible.topLeft() + QPointF(100, 100), Size);
}

void insertShape(ZelPainterBase::ZelPainter *board, int type)
{
    auto *widget = static_cast<ZelGraphicsView *>(board);
    const QPoint middle = widget->mapFromScene(placeForShape(*widget).center());
    widget->createShape(type, middle.x(), middle.y());
}
