#include "boardfile.h"

#include "savedialog.h"
#include "slides.h"

#include "ZelUtils/zelsettings.h"
#include "zelgraphicsview.h"

#include <QFileInfo>
#include <QMessageBox>

#include <utility>

BoardFile::BoardFile(ZelPainterBase::ZelPainter *board, Slides *slides, int keptAs, QWidget *window)
    : QObject(window)
    , m_board(board)
    , m_slides(slides)
    , m_window(window)
    , m_keptAs(keptAs)
    , m_isRestoring(keptAs > 0)
{}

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
    if (m_keptAs > 0)
        ZelSettings::instance()->setSetting(settingFor("File"), path);
}

QString BoardFile::settingFor(const char *what) const
{
    return QStringLiteral("KeptBoards/%1%2").arg(what).arg(m_keptAs);
}

QString BoardFile::proposedPath(const QString &ending) const
{
    QString base = QFileInfo(name()).completeBaseName();
    if (base.isEmpty())
        base = m_slides ? Slides::nameOf(m_slides->current()) : QStringLiteral("board");
    return recentFolder(m_board) + '/' + base + '.' + ending;
}

bool BoardFile::save()
{
    return path().isEmpty() ? saveAs() : write(path());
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
    // After a crash the next start shows the board's copy under the name of this file. It must not be older.
    m_board->autosaveWbf(false);
    if (!m_board->save(path, 0u)) {
        m_board->setIsDataChanged(true);
        QMessageBox::warning(m_window, tr("Save"), tr("The board could not be written to %1.").arg(path));
        return false;
    }
    m_isRestoring = false;
    const QFileInfo file(path);
    ZelSettings::instance()->setUploadFilesPath(file.path() + '/');
    setPath(path);
    setName(file.fileName());
    setUnsaved(false);
    return true;
}

void BoardFile::forget()
{
    setPath(QString());
    setName(QString());
}

void BoardFile::takeOpened()
{
    const bool isRestored = std::exchange(m_isRestoring, false) && name().isEmpty();
    if (!isRestored) {
        setPath(path());
        if (!name().isEmpty())
            setUnsaved(m_board->isDataChanged()); // it may have joined what was there
        return;
    }
    const QString path = ZelSettings::instance()->getSetting(settingFor("File")).toString();
    if (path.isEmpty())
        return;
    const bool isUnsaved = ZelSettings::instance()->getSetting(settingFor("Unsaved"), true).toBool();
    setPath(path);
    setName(QFileInfo(path).fileName());
    setUnsaved(isUnsaved);
}

/** The board's own flag also goes with each autosave. */
void BoardFile::setUnsaved(bool unsaved)
{
    m_window->setWindowModified(unsaved);
    m_board->setDataModifiedNotice(!unsaved); // the board counts its items for each notice
    if (m_keptAs > 0 && !m_isRestoring)
        ZelSettings::instance()->setSetting(settingFor("Unsaved"), unsaved);
}

bool BoardFile::mayClose()
{
    const QList<int> unsavedSlides = m_slides ? m_slides->unsaved() : QList<int>();
    const bool isBlank = m_board->isEmpty() && path().isEmpty();
    const bool isUnsaved = m_slides ? !unsavedSlides.isEmpty() : m_window->isWindowModified() && !isBlank;
    if (m_keptAs > 0 || !isUnsaved)
        return true;
    const int answer =
        askBeforeClosing(m_window, tr("What was drawn here is in no file and is lost when the window closes."));
    if (answer != QMessageBox::Save)
        return answer == QMessageBox::Discard;
    if (!m_slides)
        return save();
    for (int slide : unsavedSlides) {
        m_slides->show(slide);
        if (!save())
            return false;
    }
    return true;
}
