/*
 * Writes a window's board to its file, keeps track of whether all of it is there, and brings the
 * board of the last start back. The path lives in the board, the star in the window, and for a
 * kept board the settings File, State and Unsaved repeat them under its number. Bringing a board
 * back takes restore() and later takeRestored(); in between m_isRestoring keeps State and Unsaved
 * from being written over before they are read. mayLose() and mayClose() ask before work is lost.
 */
#include "boardfile.h"

#include "hostservices.h"
#include "makeboard.h"
#include "savedialog.h"
#include "slides.h"

#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zelutils.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"

#include <QDateTime>
#include <QFileInfo>
#include <QMessageBox>
#include <QPushButton>
#include <QTimer>

#include <chrono>
#include <utility>

using namespace std::chrono_literals;

/** Differs when somebody else has written the file. Sticks keep their times in steps of two seconds. */
static QString stateOf(const QString &path)
{
    // Seconds 1000 and 1001 both give 500, so a time that a stick has rounded down still matches;
    // 1002 gives 501.
    const QFileInfo file(path);
    return QStringLiteral("%1 %2").arg(file.size()).arg(file.lastModified().toSecsSinceEpoch() / 2);
}

BoardFile::BoardFile(ZelPainterBase::ZelPainter *board, Slides *slides, const QString &boardName, int keptAs,
                     QWidget *window)
    : QObject(window)
    , m_board(board)
    , m_slides(slides)
    , m_boardName(boardName)
    , m_window(window)
    , m_keptAs(keptAs)
    , m_isRestoring(keptAs > 0)
{
    if (m_keptAs == 0)
        return;
    auto *timer = new QTimer(this);
    connect(timer, &QTimer::timeout, this, &BoardFile::isKept);
    timer->start(15s);
}

/** While this computer sleeps, another one may take the board. It shows what was kept until then. */
bool BoardFile::isKept()
{
    if (m_keptAs > 0 && !HostServices::holdsBoard()) {
        // Zero for good, and set before the message opens: it is shown once, and the settings kept
        // under the number are no longer written from here.
        m_keptAs = 0;
        const QString text = tr("This board was opened on another computer meanwhile. What you draw here is not kept "
                                "for the next start. Save it if you need it.");
        auto *message = new QMessageBox(QMessageBox::Warning, tr("Board"), text, QMessageBox::Ok, m_window);
        message->setAttribute(Qt::WA_DeleteOnClose);
        // Does not wait for an answer, as isKept() is also called in the middle of setPath() and
        // setUnsaved().
        message->open();
    }
    return m_keptAs > 0;
}

QString BoardFile::name() const
{
    ZelPainterBase::MoleFileInfo info;
    m_board->getFileInfo(info);
    return QString::fromUtf8(info.name);
}

void BoardFile::setName(const QString &name)
{
    ZelPainterBase::MoleFileInfo info;
    m_board->getFileInfo(info);
    info.name = name.toUtf8();
    m_board->setFileInfo(info, false); // others have their own copies
    emit nameChanged();
}

QString BoardFile::path() const
{
    return static_cast<ZelGraphicsView *>(m_board)->getFileName();
}

void BoardFile::setPath(const QString &path)
{
    static_cast<ZelGraphicsView *>(m_board)->setFileName(path);
    if (!path.isEmpty())
        noteBoardsFolder(QFileInfo(path).path());
    if (!isKept())
        return;
    ZelSettings::instance()->setSetting(settingFor("File"), path);
    keepForNextStart();
}

const ZelXDataMgr *BoardFile::documents() const
{
    return static_cast<ZelGraphicsView *>(m_board)->getScene()->getDataMgr();
}

QString BoardFile::settingFor(const char *what) const
{
    return QStringLiteral("KeptBoards/%1%2").arg(what).arg(m_keptAs);
}

QString BoardFile::proposedPath(const QString &ending) const
{
    QString base = QFileInfo(name()).completeBaseName();
    if (base.isEmpty())
        base = m_slides ? Slides::nameOf(m_slides->current()) : ZelUtils::toPathEscaped(m_boardName);
    const QString start = boardsFolder() + '/' + base;
    QString proposed = start + '.' + ending;
    // A board with a file gets the same name with the new ending, even if that exists. One without
    // is numbered: beside Board.pdf and Board (2).pdf it becomes Board (3).pdf.
    if (!path().isEmpty())
        return proposed;
    // What was saved yesterday, in another group or with more in it is something else.
    for (int number = 2; QFileInfo::exists(proposed); ++number)
        proposed = start + QStringLiteral(" (%1).").arg(number) + ending;
    return proposed;
}

bool BoardFile::save()
{
    const QString path = this->path();
    if (path.isEmpty())
        return saveAs();
    if (!hasChanged(path))
        return write(path);
    QMessageBox question(
        QMessageBox::Question, tr("Save"),
        tr("%1 has been changed since it was last saved or opened here. Do you want to replace it?").arg(path),
        QMessageBox::Yes | QMessageBox::Save | QMessageBox::Cancel, m_window);
    question.button(QMessageBox::Yes)->setText(tr("Replace"));
    question.button(QMessageBox::Save)->setText(tr("Save as…"));
    question.setDefaultButton(QMessageBox::Save);
    const int answer = question.exec();
    return answer == QMessageBox::Yes ? write(path) : answer == QMessageBox::Save && saveAs();
}

bool BoardFile::hasChanged(const QString &path) const
{
    // A file that is gone has nothing to protect, so it is written again without a question.
    return QFileInfo::exists(path) && fileStateOf(m_board) != stateOf(path);
}

bool BoardFile::saveAs()
{
    const QString title = m_slides ? tr("Save slide %1").arg(m_slides->current()) : tr("Save");
    const QString path = askWhereToSave(m_window, title, proposedPath("wbf"), tr("Board documents (*.wbf)"));
    return !path.isEmpty() && write(path);
}

bool BoardFile::write(const QString &path)
{
    if (m_slides)
        m_slides->finishLoading();
    if (!documents()->canLoad()) {
        // Half of it would take the place of the file.
        QMessageBox::information(m_window, tr("Save"),
                                 tr("A document is being opened. The board can be saved when it is there."));
        return false;
    }
    // After a crash the next start shows the board's copy under the name of this file. It must not be older.
    m_board->autosaveWbf(false);
    if (!m_board->save(path, 0u)) {
        m_board->setIsDataChanged(true);
        QMessageBox::warning(m_window, tr("Save"), tr("The board could not be written to %1.").arg(path));
        return false;
    }
    m_isRestoring = false;
    const QFileInfo file(path);
    // The order matters: setPath() calls keepForNextStart(), which notes the state that the board
    // holds by then. With the old state, the next start would take this very file for one that
    // others have changed. For the same reason m_isRestoring has to be false already, or no state
    // is noted at all.
    setFileState(m_board, stateOf(path));
    ZelSettings::instance()->setUploadFilesPath(file.path() + '/');
    setPath(path);
    setUnsaved(false);
    // Last, because its signal makes the window copy the document and its flag to the small board.
    setName(file.fileName());
    return true;
}

void BoardFile::forget()
{
    setPath(QString());
    setName(QString());
}

void BoardFile::takeOpened(bool isUnsaved)
{
    // takeRestored() sets path, state and flag itself, from the settings.
    if (m_isRestoring)
        return;
    setFileState(m_board, stateOf(path()));
    setPath(path());
    if (!name().isEmpty())
        setUnsaved(isUnsaved);
}

void BoardFile::restore()
{
    if (QFile::exists(HostServices::copyOf(m_keptAs)))
        QFile(HostServices::openingNote(m_keptAs)).open(QIODevice::WriteOnly);
    m_board->setAutosaveFile();
    m_board->loadAutosavedWbf();
}

void BoardFile::takeRestored(const QString &unreadable)
{
    // Holds the path itself, since it may run when this object is being destroyed. The timer does
    // not fire after that, so the connection to destroyed() removes the note if the window closes
    // within the second.
    const auto endOpening = [note = HostServices::openingNote(m_keptAs)] { QFile::remove(note); };
    QTimer::singleShot(1s, this, endOpening); // when it has been painted, too
    connect(this, &QObject::destroyed, endOpening);
    if (!unreadable.isEmpty())
        QMessageBox::warning(
            m_window, tr("Open"),
            tr("The board of the last start could not be read in whole. It is kept in %1.").arg(unreadable));
    const QString path = ZelSettings::instance()->getSetting(settingFor("File")).toString();
    // False if write() has succeeded meanwhile: then path, state and flag are already those of the
    // new file.
    if (!std::exchange(m_isRestoring, false))
        return;
    if (path.isEmpty()) {
        noteNewStart();
        return;
    }
    // Read before setUnsaved() below writes it anew. Without a setting the board counts as
    // unsaved.
    const bool isUnsaved = ZelSettings::instance()->getSetting(settingFor("Unsaved"), true).toBool();
    setFileState(m_board, ZelSettings::instance()->getSetting(settingFor("State")).toString());
    // For an empty board any existing file is worth the question. Otherwise the noted state
    // decides; an empty one, noted by mayOpen() or when there was no room for the copy, never
    // equals a size and a time, so it leads to the question as well while the file exists.
    const bool isOlder = m_board->isEmpty() ? QFileInfo::exists(path) : hasChanged(path);
    if (m_board->isEmpty()) {
        forget();
    } else {
        setPath(path);
        setName(QFileInfo(path).fileName());
        setUnsaved(isUnsaved);
    }
    if (!isOlder)
        return;
    // forget() may have cleared the stored path by now; the local one still names the file.
    // Whoever answers no keeps a board that may differ from it, so it is marked as unsaved.
    const QString question = tr("%1 may be newer than this board. Do you want to open it?").arg(path);
    if (QMessageBox::question(m_window, tr("Open"), question) == QMessageBox::Yes)
        m_board->openFile(path, false);
    else if (!m_board->isEmpty())
        setUnsaved(true);
}

/** The board's own flag also goes with each autosave. */
void BoardFile::setUnsaved(bool unsaved)
{
    m_window->setWindowModified(unsaved);
    m_board->setDataModifiedNotice(!unsaved); // the board counts its items for each notice
    // Until takeRestored() has read the old flag, it must not be replaced.
    if (!m_isRestoring && isKept())
        ZelSettings::instance()->setSetting(settingFor("Unsaved"), unsaved);
}

void BoardFile::noteNewStart()
{
    if (!isBlank() || !name().isEmpty())
        return;
    m_board->setIsDataChanged(false);
    setUnsaved(false);
}

/** The next start shows the copy under the file's name. If there is no room for the copy, the file is newer. */
bool BoardFile::keepForNextStart()
{
    if (!documents()->canLoad())
        return true; // the board is whole when the program ends, and kept then
    m_board->autosaveWbf(false);
    const bool hasCopy = !documents()->isAutosaveDue();
    if (!m_isRestoring)
        noteState(hasCopy ? fileStateOf(m_board) : QString());
    return hasCopy;
}

void BoardFile::noteState(const QString &state)
{
    ZelSettings::instance()->setSetting(settingFor("State"), state);
    ZelSettings::instance()->flush();
}

bool BoardFile::mayOpen()
{
    if (!mayLose(tr("Open")))
        return false;
    // From now on the copy may already show the document, and its file's name is still that of the last one.
    if (!m_isRestoring && isKept())
        noteState(QString());
    return true;
}

bool BoardFile::mayLose(const QString &title)
{
    if (m_slides)
        m_slides->finishLoading();
    if (isBlank() || !m_window->isWindowModified())
        return true;
    const int answer = askToSave(
        m_window, title,
        name().isEmpty() ? tr("What was drawn here is in no file. Do you want to save it before it is lost?")
                         : tr("The latest changes are in no file. Do you want to save them before they are lost?"));
    // Save counts only if the file was written; a cancelled file dialog leaves everything as it
    // is.
    return answer == QMessageBox::Discard || (answer == QMessageBox::Save && save());
}

bool BoardFile::isBlank() const
{
    return m_board->isEmpty() && path().isEmpty() && !static_cast<ZelGraphicsView *>(m_board)->getScene()->getSkin();
}

bool BoardFile::mayClose()
{
    // With a copy for the next start nobody is asked, star or not. If the copy fails, it goes on
    // as for a board that is not kept.
    if (isKept() && keepForNextStart()) {
        // While restoring, the board may be empty only because its copy is not there yet, so it is
        // not noted as blank.
        HostServices::noteBlankBoard(m_keptAs, !m_isRestoring && isBlank());
        return true;
    }
    if (!m_slides)
        return mayLose(tr("Close"));
    const QList<int> unsavedSlides = m_slides->unsaved();
    if (unsavedSlides.isEmpty())
        return true;
    QStringList numbers;
    for (int slide : unsavedSlides)
        numbers.append(QString::number(slide));
    const int answer =
        askToSave(m_window, tr("Close"),
                  tr("Some of what was drawn is in no file and is lost when the window closes. Slides: %1")
                      .arg(numbers.join(", ")));
    if (answer != QMessageBox::Save)
        return answer == QMessageBox::Discard;
    // save() writes the slide on show. The first one that is not saved stops the closing; those
    // before it stay saved.
    for (int slide : unsavedSlides) {
        m_slides->show(slide);
        if (!save())
            return false;
    }
    return true;
}
