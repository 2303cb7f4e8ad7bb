// Files that the user brings: which go onto the board, which to the host, and what is asked before.

#include "LinkEngine/commandgroup.h"
#include "LinkEngine/model.h"
#include "ZelUtils/zeltrack.h"
#include "ZelUtils/zelutils.h"
#include "imagehandler.h"
#include "popups/thememessagebox.h"
#include "zel_guard/networkaccess.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxdatamgr.h"

#include <QAbstractButton>
#include <QDebug>
#include <QFileInfo>
#include <QMimeDatabase>
#include <QSet>
#include <QTimer>

namespace {

// The comparison in openFile() is inclusive, so a file of exactly 524,288,000 bytes still goes up.
// The product is computed in int before it widens to qint64; a limit of 2048 MiB or more would
// need a 64-bit first factor.
const qint64 largestUpload = 500 * 1024 * 1024;
const int classroomWithoutSharing = 3;

/** As in the dialog that inserts pictures. */
const QSet<QString> pictureSuffixes{"jpg", "jpe", "jpeg", "png", "bmp", "gif", "svg"};
// Stands above cloudSuffixes because that set copies it and pictureSuffixes while it is built, and
// globals of one source file are initialised from top to bottom.
const QString boardSuffix = QStringLiteral("wbf");

/** What the classroom's viewer in the cloud shows. */
const QSet<QString> cloudSuffixes =
    QSet<QString>{// code and text
                  "txt", "html", "htm", "css", "js", "as", "cpp", "c", "cc", "cxx", "h", "java", "md", "matlab",
                  "pascal", "pl", "php", "py", "r", "rb", "ru", "sql", "swift", "rbx", "rs", "go",
                  // audio
                  "mp3", "wav", "wma", "aac", "flac", "m4a", "oga", "opus",
                  // video
                  "mp4", "3gp", "mpg", "mpeg", "3g2", "avi", "flv", "wmv", "h264", "m4v", "mj2", "mov", "ogg", "ogv",
                  "rm", "qt", "vob", "webm",
                  // presentations, documents, spreadsheets
                  "pptx", "ppt", "pptm", "pdf", "docx", "docm", "doc", "xlsx", "xls", "csv",
                  // courses, books, game records
                  "wbu", "wba", "epub", "wbv", "wbt", "pgn", "fen", "wblink", "sgf", boardSuffix}
        .unite(pictureSuffixes);

// Groups suffixes for the statistics: "docx" becomes "word", while one without an entry, such as
// "pdf", passes through unchanged. The keys are lower case, so the caller has to lower the suffix
// first.
QString trackedFileType(const QString &suffix)
{
    static const QHash<QString, QString> names{
        {"doc", "word"},
        {"docx", "word"},
        {"xls", "excel"},
        {"xlsx", "excel"},
        {"xlsm", "excel"},
        {"jpg", QStringLiteral("图片")},
        {"jpeg", QStringLiteral("图片")},
        {"bmp", QStringLiteral("图片")},
        {"png", QStringLiteral("图片")},
        {"gif", QStringLiteral("图片")},
    };
    return names.value(suffix, suffix);
}

// One event name serves two cases: a file that openFile() has passed on, and the answer to the
// offer of desktop sharing. The latter can be told by its extra "is_share" key.
void trackOpening(const QMap<QString, QVariant> &params)
{
    ZelTrack::instance()->track(QStringLiteral("OpenLocalFiles"), params);
}

/** Whether the local user may share the desktop with the whole class. */
bool mayShareDesktop(Model *model)
{
    const CommandGroup *group = model ? model->getCommandGroup() : nullptr;
    return group && group->inMasterClassoom() && model->isTeacherLike(0);
}

} // namespace

// The key must have at least two parts joined by "-", or the request is dropped. Its second part
// is the owner's number: "a-42" opens the board for owner 42, but with canDownload set the local
// user's own id takes its place. A second part that is no number yields 0.
void ZelGraphicsView::loadWbfRequested(QString fileKey, QString fileUrl, QString wbfName, bool canDownload)
{
    const QStringList parts = fileKey.split(QLatin1Char('-'));
    if (parts.size() < 2)
        return;
    qCInfo(logDocuments) << "fileKey: " << fileKey << "fileUrl: " << NetworkAccess::loggable(QUrl(fileUrl)) << wbfName
                         << canDownload;
    const quint64 ownerId = canDownload ? getUid() : parts[1].toULongLong();
    if (ZelXDataMgr *documents = documentManager())
        documents->onOpenWbfUrl(fileKey, ownerId, fileUrl, wbfName);
}

// Here the owner comes ready from the caller, so there is no key to take apart. The name stays
// empty and the last argument has no effect.
void ZelGraphicsView::loadWbfRequested(qulonglong ownerId, QString fileUrl, bool)
{
    if (ZelXDataMgr *documents = documentManager())
        documents->onOpenWbfUrl(ownerId, fileUrl, QString());
}

// Tries the ways to open a file in a fixed order: picture, board, upload, refusal. The order
// matters because cloudSuffixes also holds the picture suffixes and "wbf"; tested first, it would
// send those to the cloud as well.
void ZelGraphicsView::openFile(QString path, bool askReplace)
{
    const QFileInfo file(path);
    // Lowered because the suffix sets hold lower case and compare exactly. Only what follows the
    // last dot counts, so "a.b.PDF" gives "pdf".
    const QString suffix = file.suffix().toLower();
    QMap<QString, QVariant> params;
    if (const QPointer<Model> model = Model::getInstance())
        model->getCommonTrackParams(params);
    params.insert(QStringLiteral("file_name"), file.fileName());
    params.insert(QStringLiteral("file_size"), file.size());
    params.insert(QStringLiteral("file_type"), trackedFileType(suffix));

    QString realSuffix;
    // A known picture suffix settles it without a look at the content. Otherwise the content
    // decides, so a PNG named "scan.dat" is inserted as a picture too. "wbt" is kept from that
    // test and goes on to the upload branch.
    if (pictureSuffixes.contains(suffix) || (suffix != QLatin1String("wbt") && filterImage(path, realSuffix))) {
        // The handler is tested again after insertPictureFile(), since it may be gone when that
        // call returns; the QPointer then reads null and nothing is reported.
        const QPointer<ImageHandler> handler = imageHandler();
        if (handler && insertPictureFile(path, true) == ImageHandler::NoPicture && handler)
            handler->reportBrokenFiles({path});
        params.insert(QStringLiteral("file_num"), 1);
    } else if (suffix == boardSuffix) {
        // False means that the file was not accepted as a board or that the user chose neither
        // answer. Nothing was opened then, so no event is tracked.
        if (!openBoardFile(path, askReplace))
            return;
    } else if (cloudSuffixes.contains(suffix) && file.size() <= largestUpload) {
        emit uploadToCloudAndOpen(path, false);
    } else {
        // A suffix from cloudSuffixes can only get here by its size: an "mp4" of 600,000,000 bytes
        // gives true, an "exe" of any size false. The event is left to offerDesktopSharing(),
        // which adds the user's answer.
        refuseFile(cloudSuffixes.contains(suffix), params);
        return;
    }
    trackOpening(params);
}

/** Nothing changes before the file has proved to be a board and the user has chosen. */
bool ZelGraphicsView::openBoardFile(const QString &path, bool askReplace)
{
    // Tells after each longer call whether the view still exists. It has to be asked before
    // isEmpty() or another member is used.
    const QPointer<ZelGraphicsView> self(this);
    ZelXDataMgr *documents = documentManager();
    const auto document = documents ? documents->readAcceptedFile(path) : nullptr;
    if (!document || !self)
        return false;

    // Without a question the file replaces the board. That holds when the caller wants none and
    // also when the board is empty, as there is nothing to combine with.
    bool replaces = true;
    if (askReplace && !isEmpty()) {
        auto *box = ThemeMessageBox<0>::createBox(this, ZelUtils::getMessageBoxTitle(QMessageBox::Information),
                                                  qtTrId("ID_zelpainter_ClearContext"),
                                                  ZelMessageBox::Yes | ZelMessageBox::No, ZelMessageBox::Yes, nullptr);
        box->button(ZelMessageBox::Yes)->setText(qtTrId("ID_Replace"));
        box->button(ZelMessageBox::No)->setText(qtTrId("ID_zelpainter_Combine"));
        // exec() runs an event loop of its own, in which the view may be deleted. Until self has
        // been tested, only locals may be touched.
        const int answer = box->exec();
        if (!self)
            return false;
        if (answer != ZelMessageBox::Yes && answer != ZelMessageBox::No)
            return false;
        replaces = answer == ZelMessageBox::Yes;
    }
    // The document already read and the user's choice are handed over first, because
    // onOpenWbfAccept() receives nothing but the path.
    documents->prepareToOpen(path, document, replaces);
    onOpenWbfAccept(path);
    return true;
}

/** The board cannot take the file. A teacher of the whole class may share the desktop instead. */
void ZelGraphicsView::refuseFile(bool isTooLarge, const QMap<QString, QVariant> &params)
{
    const QPointer<Model> model = Model::getInstance();
    // The timer has the view as its context, so the offer lapses if the view is destroyed before
    // it fires. The lambda holds its own copy of params, as the caller's map is gone by then.
    if (mayShareDesktop(model)) {
        // The caller, a drop for instance, finishes first.
        QTimer::singleShot(1, this, [this, isTooLarge, params] { offerDesktopSharing(isTooLarge, params); });
        return;
    }
    // Whoever may not share gets just a tip, and no event is tracked on this way.
    if (model)
        model->showTopmostTips(isTooLarge ? qtTrId("ID_zelpainter_FileSizeOverMaximum")
                                          : qtTrId("ID_zelpainter_file_NotSupportOpenInClassroom"));
}

// Takes params by value because it adds the answer to them before tracking.
void ZelGraphicsView::offerDesktopSharing(bool isTooLarge, QMap<QString, QVariant> params)
{
    const QPointer<Model> model = Model::getInstance();
    const bool isNewSharing = hasNewDesktopSharing();
    QString text;
    if (isTooLarge)
        text = isNewSharing ? qtTrId("ID_zelpainter_file_FileSizeOverMaximumCanShareDestop_NewShare")
                            : qtTrId("ID_zelpainter_file_FileSizeOverMaximumCanShareDestop");
    else
        text = isNewSharing ? qtTrId("ID_zelpainter_file_NotSupportOpenInClassroomCanShareDestop_NewShare")
                            : qtTrId("ID_zelpainter_file_NotSupportOpenInClassroomCanShareDestop");
    auto *box = ThemeMessageBox<0>::createBox(this, ZelUtils::getMessageBoxTitle(QMessageBox::Information), text,
                                              ZelMessageBox::Ok | ZelMessageBox::Cancel, ZelMessageBox::Ok, nullptr);
    box->button(ZelMessageBox::Ok)->setText(qtTrId("ID_Start"));
    box->button(ZelMessageBox::Cancel)->setText(qtTrId("ID_Cancel"));
    // For an unsupported type the start button is disabled in a classroom of the type above, which
    // leaves the user only the way out. A file that is merely too large skips this block.
    if (!isTooLarge) {
        box->setShowPositionType(1);
        const CommandClassroomState *state = model ? model->getCommandClassroomState() : nullptr;
        if (state && state->getType() == classroomWithoutSharing)
            box->button(ZelMessageBox::Ok)->setEnabled(false);
    }
    // Guards the signal, since the view may go while the box is open. The tracking below needs
    // only locals and therefore happens either way, for a refusal too.
    const QPointer<ZelGraphicsView> self(this);
    const bool isAccepted = box->exec() == ZelMessageBox::Ok;
    if (isAccepted && self)
        emit openDesktopSharing();
    params.insert(QStringLiteral("is_share"), isAccepted);
    trackOpening(params);
}

// Without a model the answer is false. In offerDesktopSharing() it affects the wording alone.
bool ZelGraphicsView::hasNewDesktopSharing() const
{
    const QPointer<Model> model = Model::getInstance();
    return model && model->getScreenShareFlag();
}

// Compares exactly: "png" is found, "PNG" is not, so callers lower the suffix first.
bool ZelGraphicsView::isPictureSuffix(const QString &suffix)
{
    return pictureSuffixes.contains(suffix);
}

// Tells whether the file is a picture that the board takes, and leaves in suffix the one that fits
// the content. The suffix is written even when the result is false.
bool ZelGraphicsView::filterImage(const QString &path, QString &suffix)
{
    suffix = QFileInfo(path).suffix();
    // There is no content to read in a file that does not exist, so its name alone decides.
    if (!QFileInfo::exists(path))
        return pictureSuffixes.contains(suffix);
    // MatchContent leaves the name out of account: JPEG data in "photo.txt" is still found to be
    // image/jpeg.
    const QMimeType type = QMimeDatabase().mimeTypeForFile(path, QMimeDatabase::MatchContent);
    if (!type.name().startsWith(QLatin1String("image/")))
        return false;
    // A suffix that belongs to the type found stays, as "jpe" does for JPEG data. A wrong one,
    // such as "png" on the same data, gives way to the type's preferred suffix.
    if (!type.suffixes().contains(suffix))
        suffix = type.preferredSuffix();
    // Being an image is not enough. WebP data passes the test above but is turned down here, since
    // "webp" is not among the picture suffixes.
    return pictureSuffixes.contains(type.preferredSuffix());
}
