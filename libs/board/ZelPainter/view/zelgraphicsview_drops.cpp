// What is dragged onto the board: files, pictures out of a browser, previews of files in the cloud.

#include "LinkEngine/commandsingleusersettings.h"
#include "LinkEngine/model.h"
#include "ZelUtils/zeltrack.h"
#include "ZelWidgets/dragframe.h"
#include "imagehandler.h"
#include "zel_guard/networkaccess.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"

#include <QDragEnterEvent>
#include <QFileInfo>
#include <QMimeData>

namespace {

/** Only people who may put something on the board can drop it there. */
bool mayDrop()
{
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return false;
    if (model->isTeacherLike(0) || model->isGroupLeader(0))
        return true;
    return model->isStudentOrPublicStudent(0) && CommandSingleUserSettings(Model::getLocalUserId()).isAuthorized();
}

} // namespace

/** A browser gives the address of the picture. Other addresses lead to pages, which no board can show. */
bool ZelGraphicsView::isDroppable(const QUrl &url)
{
    return url.isLocalFile() ||
           (NetworkAccess::isWebAddress(url) && isPictureSuffix(QFileInfo(url.path()).suffix().toLower()));
}

void ZelGraphicsView::dragEnterEvent(QDragEnterEvent *event)
{
    qCInfo(logBoard) << "dragEnterEvent";
    event->ignore();
    const QList<QUrl> urls = event->mimeData()->urls();
    const bool isSmall = getBoardType() == BoardSmall;
    if (!mayDrop() || urls.isEmpty() || !std::all_of(urls.begin(), urls.end(), &ZelGraphicsView::isDroppable))
        return;

    // The files stay where they are: after a move the file manager would delete them.
    event->setDropAction(Qt::CopyAction);
    if (urls.size() > 1) {
        event->accept();
        showDragFrame(false, isSmall ? qtTrId("ID_Zelpainter_File_OnlySupportDraggingSingleFileIntoSmallBlackBoard")
                                     : qtTrId("ID_Zelpainter_File_OnlySupportDraggingSingleFileIntoClassroom"));
        return;
    }
    const bool isPicture = isPictureSuffix(QFileInfo(urls.first().path()).suffix().toLower());
    if (isSmall ? !isPicture : getBoardType() != BoardClassroom)
        return;
    event->accept();
    showDragFrame(true, isSmall ? qtTrId("ID_Zelpainter_File_DragToSmallBlackBoard")
                                : qtTrId("ID_Zelpainter_File_DragIntoClassroom"));
}

/** What was accepted when the drag came in holds for all its moves; the scene would refuse it. */
void ZelGraphicsView::dragMoveEvent(QDragMoveEvent *) {}

void ZelGraphicsView::dragLeaveEvent(QDragLeaveEvent *)
{
    qCInfo(logBoard) << "dragLeaveEvent";
    DragFrame::getInstance()->hide();
}

void ZelGraphicsView::showDragFrame(bool accept, const QString &tips)
{
    qCInfo(logBoard) << "bAccept:" << accept << "tips:" << tips;
    DragFrame::getInstance()->showDragFrame(accept, tips, this);
}

void ZelGraphicsView::dropEvent(QDropEvent *event)
{
    DragFrame::getInstance()->hide();
    update();
    event->ignore();
    const QList<QUrl> urls = event->mimeData()->urls();
    if (!mayDrop() || urls.size() != 1 || !isDroppable(urls.first()))
        return;
    qCInfo(logBoard) << "dropEvent";
    event->setDropAction(Qt::CopyAction);
    event->accept();
    ZelTrack::instance()->setOpenLocalFileForwardPage(QStringLiteral("拖拽"));

    const QUrl url = urls.first();
    std::function<void()> open = [this, url] { openFile(url.toLocalFile(), true); };
    const QByteArray source = event->mimeData()->data(ImageHandler::sourceFormat());
    if (ImageHandler::isThumbnail(source)) {
        const QPixmap preview(url.toLocalFile());
        open = [this, preview, source] {
            if (!preview.isNull())
                insertPreview(preview, source);
        };
    } else if (!url.isLocalFile()) {
        open = [this, url] { imageRequested(url.toString(QUrl::FullyEncoded)); };
    }
    // Whoever the file came from waits until this event is over, and opening it may ask the user something.
    const auto openHere = [this, open] {
        activateWindow();
        setFocus();
        open();
    };
    QMetaObject::invokeMethod(this, openHere, Qt::QueuedConnection);
}
