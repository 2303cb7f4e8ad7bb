// Lists of pictures, and pictures from addresses.

#include "LinkEngine/model.h"
#include "ZelBaseSupport/imagedownloader.h"
#include "ZelBaseSupport/zelmsgbox.h"
#include "ZelBaseSupport/zelxsettings.h"
#include "ZelUtils/zelhttpmanager.h"
#include "ZelUtils/zeltrack.h"
#include "imagehandler.h"
#include "zel_guard/picturefile.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/picturedecoder.h"
#include "zelx/pixmapprivate.h"
#include "zelx/zelxpixmap.h"

#include <QFileDialog>
#include <QImageReader>
#include <QJsonDocument>
#include <QJsonObject>
#include <QTimer>

namespace {

// As many as the 3x2 grid of photoGrid() can hold. Further pictures of a list are left out.
const int mostImages = 6;

/** The visible part of the board, divided among so many pictures. */
QVector<QRectF> gridCells(const QRectF &area, int count)
{
    // The cells are filled row by row. Five pictures on 1200x600 get a 3x2 grid of 400x300 cells,
    // and the one with index 4 lies in column 1 of row 1, at (400, 300). The count must not be 0,
    // because the grid would have no columns to divide by; insertImages() turns an empty list away
    // before.
    const QSize grid = ImageHandler::photoGrid(count);
    const QSizeF size(area.width() / grid.width(), area.height() / grid.height());
    QVector<QRectF> cells;
    for (int i = 0; i < count; ++i)
        cells.append(
            QRectF(area.topLeft() + QPointF(i % grid.width() * size.width(), i / grid.width() * size.height()), size));
    return cells;
}

} // namespace

// Files

void ImageHandler::showInsertImageDialog()
{
    ZelGraphicsView *view = this->view();
    // The limits are asked before the dialog opens, so that nobody chooses files for a board that
    // takes none. The 0 asks whether the board is over its limit already.
    if (!view || isForbiddenInClass() || !m_scene->getHasAuthority() || isOverPixelLimit(0))
        return;
    auto *dialog = new QFileDialog(view, QStringLiteral("Open File"), m_scene->getFolderToOpen(),
                                   qtTrId("ID_ZelPainter_ImageFormat"));
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setFileMode(QFileDialog::ExistingFiles);
    // The files arrive long after this method has returned. With the handler as context, the
    // connection ends with it and the lambda can't run on a deleted object.
    connect(dialog, &QFileDialog::filesSelected, this, [this](const QStringList &files) {
        // The right to draw may have gone while the user was choosing.
        if (m_scene->getHasAuthority() && this->view())
            this->view()->onOpenImageFiles(files);
    });
    // Returns at once, unlike exec(). The dialog deletes itself when it is closed.
    dialog->open();
}

void ImageHandler::onOpenImageFiles(QStringList fileList)
{
    // A list stays at the head of the queue until it is done. A size of 1 therefore means that
    // nothing is running, while a longer queue is continued by startNextList(). The queued call
    // lets the caller return before the first file is read or a box appears.
    m_fileLists.enqueue(fileList);
    if (m_fileLists.size() == 1)
        QMetaObject::invokeMethod(this, &ImageHandler::startFileList, Qt::QueuedConnection);
}

void ImageHandler::startFileList()
{
    // Each list starts its cascade in the corner of the view again.
    m_cascadeCount = 0;
    m_nextFile = 0;
    const QStringList files = m_fileLists.head();
    if (files.isEmpty()) {
        startNextList();
        return;
    }
    m_scene->clearSelectionZelx();
    // Without a slash lastIndexOf() gives -1 and the length is 0, so no folder is stored. For
    // "/pics/a.png" it is 6, and "/pics/" is what the next dialog can start from.
    const int folderLength = files.first().lastIndexOf(QLatin1Char('/')) + 1;
    ZelGraphicsView *view = this->view();
    if (folderLength > 0 && view && view->getSettings())
        view->getSettings()->setUploadFilesPath(files.first().left(folderLength));
    insertNextFile();
}

/** One picture at a time: a whole class could not draw while the board reads twenty. */
void ImageHandler::insertNextFile()
{
    // The head is there as long as the list runs, as only startNextList() removes it. The copy
    // keeps the names valid whatever happens to the queue during a box.
    const QStringList files = m_fileLists.head();
    if (m_nextFile >= files.size()) {
        endFileList(files);
        return;
    }
    const QString path = files.at(m_nextFile++);
    const QPointer<ImageHandler> self(this);
    // The file goes through the view, and reading it may show a box. A broken file is reported and
    // the list goes on, whereas a full or refusing board ends it.
    const int result = view() ? view()->insertPictureFile(path, false) : Refused;
    if (self && result == NoPicture)
        reportBrokenFiles({path});
    if (!self)
        return;
    // One box tells it for all that would follow.
    if (result == TooManyPixels || result == Refused) {
        activateBoard();
        // Jumps to the end instead of returning, so that the next turn still goes through
        // endFileList(). Otherwise the list would stay at the head and block those behind it.
        m_nextFile = files.size();
    }
    // Back to the event loop before the next file. The timer is bound to the handler and doesn't
    // fire once that is deleted.
    QTimer::singleShot(0, this, &ImageHandler::insertNextFile);
}

void ImageHandler::reportBrokenFiles(const QStringList &paths)
{
    const QPointer<ImageHandler> self(this);
    QMap<QString, QStringList> names; // by what is wrong with them
    for (const QString &path : paths) {
        // Has to outlive the reader made from it in the next line, which only borrows the device.
        const std::unique_ptr<QIODevice> file = PictureFile::open(path);
        const bool isTooLarge = PictureFile::hasTooManyPixels(QImageReader(file.get()));
        names[isTooLarge ? qtTrId("ID_ZelPainter_PictureTooLarge") : qtTrId("ID_ZelPainter_BrokenPicture")].append(
            QFileInfo(path).fileName());
    }
    // One line for each kind of problem: two broken files and one that is too large give two lines
    // in a single box. Where the text has a place for the names they are put in there, otherwise
    // the names stand alone.
    QStringList lines;
    for (auto problem = names.cbegin(); problem != names.cend(); ++problem) {
        const QString list = problem->join(QStringLiteral(", "));
        lines.append(problem.key().contains("%1") ? problem.key().arg(list) : list);
    }
    ZelMsgBox::showInformation(m_scene->getParentWidget(), lines.join('\n'));
    if (self)
        activateBoard();
}

void ImageHandler::endFileList(const QStringList &files)
{
    // Names and number cover the whole list as it was chosen, including files that were skipped
    // after a refusal.
    QStringList names;
    for (const QString &file : files)
        names.append(QFileInfo(file).fileName());
    QMap<QString, QVariant> params;
    if (const QPointer<Model> model = Model::getInstance())
        model->getCommonTrackParams(params);
    params.insert(QStringLiteral("file_name"), names.join(QLatin1Char(',')));
    params.insert(QStringLiteral("file_num"), files.size());
    params.insert(QStringLiteral("file_type"), QStringLiteral("图片"));
    ZelTrack::instance()->track(QStringLiteral("OpenLocalFiles"), params);

    // A slot connected to the signal may delete the handler, so the queue is touched only after a
    // test.
    const QPointer<ImageHandler> self(this);
    emit cutPictureFinished();
    if (self)
        startNextList();
}

void ImageHandler::startNextList()
{
    // Needs a list at the head, so it may run only once for each list that was started. The next
    // one is started through the event loop, which keeps a row of empty lists from nesting calls.
    m_fileLists.dequeue();
    if (!m_fileLists.isEmpty())
        QMetaObject::invokeMethod(this, &ImageHandler::startFileList, Qt::QueuedConnection);
}

void ImageHandler::activateBoard()
{
    // Gives the window back its place in front after a box.
    if (ZelGraphicsView *view = this->view())
        view->activateWindow();
}

// One picture from an address

ImageDownloader *ImageHandler::downloader()
{
    ZelGraphicsView *view = this->view();
    // The view must exist, which insertImageFile() has checked. The maximum size is read only
    // once, when the downloader is made. A withdrawn request is passed on as cutPictureFinished,
    // so that those who wait for the end of the insertion hear of it too.
    if (!m_downloader) {
        m_downloader = new ImageDownloader(view, view->getMaxPixmapSize(), this);
        connect(m_downloader, &ImageDownloader::finished, this, &ImageHandler::onDownloadImageFinished);
        connect(m_downloader, &ImageDownloader::withdrawn, this, &ImageHandler::cutPictureFinished);
    }
    return m_downloader;
}

void ImageHandler::onDownloadImageFinished(const QImage &picture)
{
    const QPointer<ImageHandler> self(this);
    if (picture.isNull()) {
        reportNoPicture();
    } else {
        // The picture comes unasked as far as the user's present work goes, so it must not take
        // the selection from a text being written. Capturing by reference is possible because
        // takeLate() runs the lambda before it returns.
        takeLate([&] {
            QPixmap pixmap = QPixmap::fromImage(picture);
            ZelXPixmap *item = nullptr;
            insertPixmap(pixmap, item, 0, QLatin1String(""), true);
        });
    }
    if (self)
        emit cutPictureFinished();
}

void ImageHandler::reportNoPicture()
{
    // One box tells it for all that fail meanwhile.
    ZelMsgBox *boxes = view() ? view()->getMsgBoxMngr().data() : nullptr;
    // While the box is open, further downloads may fail and come back here. The flag drops them
    // until it is closed.
    if (!boxes || m_isReporting)
        return;
    m_isReporting = true;
    const QPointer<ImageHandler> self(this);
    boxes->showFileEncounteredProblem(m_scene->getParentWidget());
    // The box may have outlived the handler, and then the flag is gone as well.
    if (!self)
        return;
    m_isReporting = false;
    activateBoard();
}

// A picture out of a web page or a chat

bool ImageHandler::isThumbnail(const QByteArray &json)
{
    // Broken JSON or a missing entry gives an invalid variant and thus false, so the picture
    // counts as the real one.
    return QJsonDocument::fromJson(json).object().value("isThumbnail").toVariant().toBool();
}

void ImageHandler::insertRichImage(const QPixmap &picture, const QByteArray &json)
{
    // Everything is captured by value, since the address may come from the cloud after the
    // caller's picture and JSON are gone.
    findAddress(json, this, [this, picture, isThumbnail = isThumbnail(json)](const QString &address) {
        insertWithAddress(picture, address, isThumbnail);
    });
}

void ImageHandler::findAddress(const QByteArray &json, QObject *context,
                               const std::function<void(const QString &)> &use)
{
    const QJsonObject source = QJsonDocument::fromJson(json).object();
    // An address in the source wins over the ids and is used before this method returns. Otherwise
    // the answer comes later, through one of the two requests.
    const QString url = source.value("url").toString();
    if (!url.isEmpty()) {
        use(url);
        return;
    }
    // The ids have 64 bits.
    const qint64 fileId = source.value("fileId").toVariant().toLongLong();
    // Going through a variant also accepts ids written as text, which keep all their digits. A
    // JSON number held as a double is exact only up to 2^53.
    const qint64 shareUid = source.value("shareUid").toVariant().toLongLong();
    const auto pod = std::make_shared<CommonPostParamPod>(0, context, false, false);
    const int from = source.value("from").toInt(-1);
    if (from == 1) {
        // Copies the callback, because the reference belongs to the caller and may be dead when
        // the reply arrives.
        const auto parse = [use](const std::shared_ptr<ResponsePod> &reply) {
            ZelHttpResponseParser::parseRequestSharedFileDetailZelxPainter(reply, use);
        };
        ZelHttpManager::requestSharedFileDetail(fileId, shareUid, 0, parse, pod);
    } else if (from == 2) {
        const auto parse = [use](const std::shared_ptr<ResponsePod> &reply) {
            ZelHttpResponseParser::parseTransFileDetailZelxPainter(reply, use);
        };
        ZelHttpManager::requestTransFileDetail(fileId, shareUid, false, 0, 0, false, 0, parse, pod);
    }
}

/** Without an address the picture is all there is. A thumbnail gives way to what lies there. */
void ImageHandler::insertWithAddress(const QPixmap &picture, const QString &url, bool isThumbnail)
{
    if (!m_scene)
        return;
    const QPointer<ImageHandler> self(this);
    QPixmap pixmap = picture;
    ZelXPixmap *item = nullptr;
    // The item is made from the picture at hand first, so there is something to see during the
    // download. It is set only when the result is Inserted, which is why that is tested before it
    // is used.
    const int result = insertPixmap(pixmap, item, 0, url, url.isEmpty());
    if (self && isThumbnail && result == Inserted && !url.isEmpty())
        item->downloadPixmapFromCos();
}

// Several addresses at once

bool ImageHandler::insertImages(const std::vector<std::pair<QString, QSize>> &images, QList<ZelXShape *> &inserted)
{
    ZelGraphicsView *view = this->view();
    if (!view || images.empty() || isHomeworkFull() || isForbiddenInClass())
        return false;
    const int count = std::min(mostImages, int(images.size()));
    const QVector<QRectF> cells = gridCells(view->getVisibleSceneRect(), count);
    // A running total: for 1000x1000 and 2000x1000 the limit is asked about 1,000,000 and then
    // 3,000,000 pixels. When it is reached midway, the pictures before it stay on the board and in
    // the list.
    double pixels = 0;
    for (int i = 0; i < count; ++i) {
        const auto &[address, size] = images.at(size_t(i));
        // An unknown size can't be scaled. Its cell stays empty, and the others keep their places.
        if (size.isEmpty())
            continue;
        pixels += double(size.width()) * size.height();
        if (!checkPixmapCapacity(pixels))
            return false;
        insertRemotePixmap(size, cells.at(i), inserted, address, true);
    }
    return false;
}

bool ImageHandler::insertRemotePixmap(QSize size, QRectF cell, QList<ZelXShape *> &inserted, QString address,
                                      bool isFullUrl)
{
    ZelGraphicsView *view = this->view();
    if (!view)
        return false;
    const double scale = photoScale(size, QSize(int(cell.width()), int(cell.height())));
    // Cut down to whole pixels, which can leave nothing: 10000x41 in a cell 200 wide has a scale
    // of 0.02 and a height of 0.82, which becomes 0. No item is made then.
    const QSize shown(int(size.width() * scale), int(size.height() * scale));
    ZelXPixmap *item = shown.isEmpty() ? nullptr : ZelXPixmap::create(m_scene);
    if (!item)
        return false;
    // The corner is half of the shown size away from the centre of the cell, so a small picture
    // sits in its middle.
    item->setRemotePixmap(size, cell.center() - QPointF(shown.width(), shown.height()) / 2, scale,
                          QStringLiteral("https://") + address, isFullUrl);
    item->getPixmapPrivate()->setSelectAfterDownload(true);
    item->bringToTop();
    // Unlike place(), this selects nothing. The caller finds the new items in the list and can
    // select them together.
    inserted.append(item);
    item->sendShape(false);
    view->setFocus();
    return false;
}
