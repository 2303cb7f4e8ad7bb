/*
 * Brings sounds and films onto a board and plays them by their id. The button and insertMedia
 * share one path: a MediaFiles object reads the files, and its cards reach the board all at once.
 * Playing finds the file first, then either answers the board or uses a media window.
 */
#include "mediabuttons.h"

#include "buttonbar.h"
#include "mediafiles.h"
#include "mediawindow.h"
#include "savedialog.h"
#include "zelgraphicsview.h"

#include <QCoreApplication>
#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QJsonObject>
#include <QMessageBox>

using Painter = ZelPainterBase::ZelPainter;

namespace {

const QString MediaFilter =
    QStringLiteral("*.mp3 *.wav *.ogg *.oga *.flac *.m4a *.mp4 *.m4v *.mov *.mkv *.webm *.ogv *.avi");

QString text(const char *source)
{
    return QCoreApplication::translate("MediaButtons", source);
}

void insertFiles(Painter *board, const QStringList &files, QWidget *parent)
{
    // Reading starts from the event loop, so connecting after the constructor misses nothing. The
    // object deletes itself when done, or goes with the board.
    const auto *media = new MediaFiles(files, board);
    QObject::connect(media, &MediaFiles::ready, parent,
                     [board, parent](const QJsonArray &cards, const QStringList &broken) {
                         // The cards go first, as the warning blocks until it is closed.
                         static_cast<ZelGraphicsView *>(board)->aVRequested(cards);
                         if (!broken.isEmpty())
                             QMessageBox::warning(parent, text("Audio and video"),
                                                  text("These files can't be played: %1").arg(broken.join(", ")));
                     });
}

void chooseMedia(Painter *board, QWidget *parent)
{
    const QStringList files =
        QFileDialog::getOpenFileNames(parent, text("Audio and video"), usersFolder(QStandardPaths::MusicLocation),
                                      text("Sounds and films (%1)").arg(MediaFilter));
    if (!files.isEmpty())
        insertFiles(board, files, parent);
}

bool isSound(Painter *board, const QString &fileId)
{
    // An id that isn't among the board's sounds counts as a film.
    for (const QJsonValue &card : board->getAudioData()) {
        if (card.toObject().value("fileId") == fileId)
            return true;
    }
    return false;
}

} // namespace

void addMediaButton(ButtonBar *bar, Painter *board, QWidget *parent)
{
    bar->add(PlaceMedia, "media", text("Audio and video"), {}, board, [board, parent] { chooseMedia(board, parent); });
}

bool insertMedia(Painter *board, const QString &path, QWidget *parent)
{
    // Only the name is compared, in any case: "Song.MP3" passes, "notes.txt" doesn't. True means
    // that reading has begun; a broken file is reported later.
    if (!QDir::match(MediaFilter, QFileInfo(path).fileName()))
        return false;
    insertFiles(board, {path}, parent);
    return true;
}

bool playMedia(Painter *board, const QString &fileId, QWidget *parent)
{
    const QString path = MediaFiles::path(fileId);
    if (path.isEmpty())
        return false;
    // Outside the classroom a sound is answered to the board, with its id as the url. Films, and
    // everything in class, go to the window.
    if (!board->isInClassroom() && isSound(board, fileId)) {
        board->answerHomeworkFileInfo({{"fileId", fileId}, {"fileName", MediaFiles::name(fileId)}, {"url", fileId}},
                                      true);
        return true;
    }
    // The window becomes a child of the parent, so the next call finds it and uses it again.
    auto *window = parent->findChild<MediaWindow *>();
    if (!window)
        window = new MediaWindow(parent);
    window->play(path, MediaFiles::name(fileId), isSound(board, fileId));
    return true;
}
