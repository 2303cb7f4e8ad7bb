/*
 * Starts the program, turns the options into board windows and runs them until the event loop
 * ends. main() prepares things in a fixed order: the application's name before the settings are
 * read, the board's number before the classroom whose teacher's id comes from it, and the cloud
 * before the first window. Then either showSmallBoards() or showBoards() takes over. Steps that
 * can fail before that hand back a text, and one that isn't empty ends the program through
 * refuse(). The first program of a kept start also starts one more for each board that is left.
 */
#include "boardwindow.h"
#include "classroommanager.h"
#include "cloudoption.h"
#include "hostservices.h"
#include "mediafiles.h"
#include "pageframe.h"
#include "paneloption.h"
#include "roomonscreen.h"
#include "scripteddrawing.h"
#include "slides.h"
#include "smallboards.h"
#include "startoptions.h"

#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelUtils/zelsettings.h"
#include "zel_guard/privatefiles.h"

#include <QApplication>
#include <QDateTime>
#include <QFile>
#include <QFileInfo>
#include <QLoggingCategory>
#include <QMessageBox>
#include <QProcess>
#include <QScreen>
#include <QTextStream>
#include <QTranslator>

#include <algorithm>
#include <utility>

namespace {

/** Before they are shown, or the window manager has the last word. On a small screen both title bars can be reached. */
void placeSideBySide(QWidget &left, QWidget &right)
{
    constexpr int LeastWidth = 780;
    const QRect screen = left.screen()->availableGeometry();
    const QSize half = QSize(screen.width() / 2, screen.height()) - WindowFrame;
    // Too narrow for two windows side by side: they overlap, the right one moved down and to the
    // right by the height of a title bar. The room is smaller by the same step, so that the right
    // one still fits.
    if (half.width() < LeastWidth) {
        const QPoint step(WindowFrame.height(), WindowFrame.height());
        const QSize room = screen.size() - WindowFrame - QSize(step.x(), step.y());
        for (QWidget *window : {&left, &right})
            window->resize(window->size().boundedTo(room));
        left.move(screen.topLeft());
        right.move(screen.topLeft() + step);
        return;
    }
    left.resize(left.size().boundedTo(half));
    // After the left one has been shrunk, so both have the same size.
    right.resize(left.size());
    left.move(screen.topLeft());
    right.move(screen.left() + screen.width() / 2, screen.top());
}

/** A slide is a board of its own. */
class SlideTexts : public QTranslator
{
public:
    QString translate(const char *, const char *source, const char *, int) const override
    {
        // A null string makes Qt ask the next translator. The translate() call below comes through
        // here again, but with another source text, so it doesn't go round in circles.
        if (qstrcmp(source, "ID_datamgr_IsRemoveAllOnBlackboard") != 0)
            return QString();
        return QCoreApplication::translate("main", "Clear this slide, for everybody? This can't be undone.");
    }
    // A QTranslator that has loaded no file counts as empty. This one has its text in the code.
    bool isEmpty() const override { return false; }
};

void tellOfUnreadableSettings(QWidget &window)
{
    const QString file = ZelSettings::instance()->unreadableFile();
    if (!file.isEmpty())
        QMessageBox::warning(&window, QCoreApplication::translate("main", "Settings"),
                             QCoreApplication::translate(
                                 "main", "The settings could not be read and begin anew. The old ones are kept in %1.")
                                 .arg(file));
}

/** The popup of the text tool offers white first. Without it, pasted text would be small and red. */
void storeDefaults()
{
    ZelSettings *settings = ZelSettings::instance();
    // Whoever once switched the question off would clear other boards later without one.
    settings->setSetting("Blackboard/ClearDirectly", false);
    for (const auto &[key, value] : {std::pair("textColor", 0), std::pair("textSize", 2)}) {
        // Only where nothing is stored yet, so that a colour or size that the user chose stays.
        if (!settings->getSetting(key).isValid())
            settings->setSetting(key, value);
    }
}

/** Warnings only. */
void quietenLog()
{
    QString rules = QStringLiteral("*.debug=false\n*.info=false\n");
    // Without a display Qt warns of each window that has a smallest size.
    if (QGuiApplication::platformName() == "offscreen")
        rules += "default.warning=false\n";
    QLoggingCategory::setFilterRules(rules);
}

/** Each has a program of its own, like the one that the user has started. */
void openFurtherBoards(int count, const StartOptions &options)
{
    // The arguments name no board. Each program finds its own through takeBoard(), whose locks
    // keep two of them from taking the same one.
    QStringList arguments{"--kept-board"};
    if (options.isXBoard)
        arguments.append("--x-board");
    if (options.hasPressure)
        arguments.append("--pressure");
    for (int i = 0; i < count; ++i)
        QProcess::startDetached(QCoreApplication::applicationFilePath(), arguments);
}

QString tellWhereOpen(const QString &computer)
{
    if (computer == QSysInfo::machineHostName())
        return QCoreApplication::translate("main", "The program is open already. This window has a board of its own.");
    return QCoreApplication::translate("main",
                                       "The program is open already on the computer %1. This window has a board "
                                       "of its own. If %1 is switched off, start again in a minute.")
        .arg(computer);
}

/** One question for all: maybe the plug was pulled while they were opened. After a yes only the culprit is left. */
void askForUnopened(QWidget &window, const QList<int> &boards)
{
    if (boards.isEmpty())
        return;
    const QString folder = QFileInfo(HostServices::copyOf(1)).path();
    QMessageBox question(QMessageBox::Question, QCoreApplication::translate("main", "Open"),
                         QCoreApplication::translate("main", "The program ended while it opened what was kept of the "
                                                             "last start. Do you want to open it again?\n\nOtherwise "
                                                             "it is put aside in %1.")
                             .arg(folder),
                         QMessageBox::Yes | QMessageBox::No, &window);
    // Closing the question or pressing Escape counts as yes, so files are moved only after a clear
    // no.
    question.setEscapeButton(QMessageBox::Yes);
    if (question.exec() != QMessageBox::No)
        return;
    for (int board : boards) {
        const QString copy = HostServices::copyOf(board);
        // With the new ending neither restore() nor keptBoards() finds the copy under its old
        // name. The time in seconds keeps it apart from copies that were put aside earlier.
        QFile::rename(copy, QStringLiteral("%1.unopened-%2").arg(copy).arg(QDateTime::currentSecsSinceEpoch()));
    }
}

int showSmallBoards(Model &classroom, const StartOptions &options)
{
    // Set before SmallBoards makes its boards.
    MoleDataManagerLi::setUsingBlackBoardNew(true);
    SmallBoards window(classroom, *options.students);
    window.show();
    if (options.picture)
        return runScriptedDrawing(*window.openLarge(1), nullptr, *options.picture);
    tellOfUnreadableSettings(window);
    return QApplication::exec();
}

int showBoards(Model &classroom, const StartOptions &options, const HostServices::KeptBoards &boards)
{
    BoardPlace place{options.isHomework ? "homework" : "bb", 1, options.hasSecondBoard, options.isHomework};
    // Taking a board is not enough: if its lock can't be held, another program might write to the
    // same copy. Then keptAs is 0 and the user is warned below.
    const bool isKept = options.isKept() && HostServices::holdsBoard();
    place.keptAs = isKept ? boards.taken : 0;
    BoardPlace secondPlace{place.name + "-second", 2, true, options.isHomework, HostServices::StudentId};
    // With two boards the second is the X board and the first stays classic. The listener makes
    // three people of teacher and student, so that the board names those who draw.
    if (options.isXBoard && options.hasSecondBoard) {
        secondPlace.isXBoard = true;
        HostServices::addListener(classroom);
    } else if (options.isXBoard) {
        place.isXBoard = true;
        MoleDataManagerLi::setUsingBlackBoardNew(true); // for the whole program, so only without a classic board
    }
    // Comes after secondPlace has got its name, which therefore still begins with "bb" or
    // "homework". join() below needs the final name of the first.
    if (options.hasSlides) {
        place.name = Slides::nameOf(1);
        place.type = BoardSmall;
        place.hasSlides = true;
    }
    std::unique_ptr<BoardWindow> second;
    // Serves the first opening as well as each later one. Holds its own copy of secondPlace, but
    // refers to the one window in second.
    const auto openSecond = [&second, secondPlace] {
        const QByteArray geometry = second ? second->saveGeometry() : QByteArray();
        // If the user refuses to close the visible window, it stays and no new one is made.
        if (second && second->isVisible() && !second->close())
            return;
        // The old window has to be gone before the new one is constructed. The assignment alone
        // would make the new one first, and for a moment there would be two boards with the same
        // name.
        second.reset();
        second = std::make_unique<BoardWindow>(secondPlace);
        // At the first opening the geometry is empty and this is false. The window is then shown
        // further down, once it has been placed beside the first.
        if (second->restoreGeometry(geometry))
            second->show();
    };
    if (options.hasSecondBoard) {
        // Joined before either window exists, so that the two boards are connected from the start.
        ZelLoopback::join(place.name.toStdString(), secondPlace.name.toStdString(), secondPlace.userId);
        openSecond();
    }
    BoardWindow window(place);
    // Declared after the window and so destroyed before it.
    const ClassroomManager manager(window.findChild<PageFrame *>());
    QObject::connect(&window, &BoardWindow::secondBoardWanted, openSecond);
    if (second) {
        placeSideBySide(window, *second);
        second->show();
    }
    // The attribute has an effect only if it is set before show(). Together with lower() it keeps
    // further windows from covering the one that the user started.
    window.setAttribute(Qt::WA_ShowWithoutActivating, options.isFurther);
    window.show();
    if (options.isFurther)
        window.lower();
    // A scripted drawing ends here, before the dialogs, which would wait for an answer, and before
    // restore().
    if (options.picture)
        return runScriptedDrawing(window, second.get(), *options.picture);
    tellOfUnreadableSettings(window);
    if (!options.isKept())
        return QApplication::exec();

    // Qt puts the mark for unsaved changes where "[*]" stands in a window's title. A message box
    // should not show it.
    const QString title = window.windowTitle().remove("[*]");
    if (!isKept)
        QMessageBox::warning(&window, title,
                             QCoreApplication::translate("main",
                                                         "Nothing can be written to %1. So only the latest "
                                                         "board is shown, and what you draw is not kept for the "
                                                         "next start. Save it elsewhere.")
                                 .arg(PrivateFiles::dataFolder()));
    else if (!options.isFurther && !boards.openOn.isEmpty())
        QMessageBox::information(&window, title, tellWhereOpen(boards.openOn));
    // The question comes before the further programs start and before restore(), so that copies
    // the user doesn't want are out of the way for all of them.
    if (!options.isFurther) {
        askForUnopened(window, boards.unopened);
        openFurtherBoards(boards.left, options);
    }
    window.restore();
    const int result = QApplication::exec();
    // The event loop has ended, but the window and its board still exist, so the last state can be
    // written.
    window.board()->autosaveWbf(false);
    return result;
}

/** Why the program can't do what the command line asks for. Otherwise empty. */
QString problemWith(const StartOptions &options)
{
    if (!options.surplus.isEmpty())
        return QStringLiteral("Unexpected argument '%1'. Files are opened in the window.").arg(options.surplus);
    if (options.students && (*options.students < 1 || *options.students > SmallBoards::MostStudents))
        return QStringLiteral("--small-boards: 1 to %1").arg(SmallBoards::MostStudents);
    if (!options.picture)
        return QString();
    QFile picture(*options.picture);
    // Opening it for writing creates the file or empties an existing one. So a bad path is told at
    // once and not after the drawing.
    return picture.open(QIODevice::WriteOnly) ? QString() : picture.fileName() + ": " + picture.errorString();
}

int refuse(const QString &problem)
{
    QTextStream(stderr) << problem << '\n';
    return 1;
}

} // namespace

int main(int argc, char *argv[])
{
    // They choose the folders for settings and autosaves; the version goes into documents.
    QCoreApplication::setOrganizationName("ZelPainter");
    QCoreApplication::setApplicationName("boardhost");
    QCoreApplication::setApplicationVersion(BOARDHOST_VERSION);
    const auto asksOnly = [](const char *argument) {
        return QByteArrayList{"-h", "--help", "-v", "--version"}.contains(argument);
    };
    // Has to happen before QApplication is constructed, which chooses its platform then.
    if (std::any_of(argv + 1, argv + argc, asksOnly))
        qputenv("QT_QPA_PLATFORM", "offscreen"); // who asks for help may have no display
    // Or icons are small pictures made large.
    QCoreApplication::setAttribute(Qt::AA_UseHighDpiPixmaps);
    QApplication app(argc, argv);
    // Strokes are as smooth as the positions that they are made of. Qt's X11 plugin has just switched this on.
    QCoreApplication::setAttribute(Qt::AA_CompressHighFrequencyEvents, false);

    const StartOptions options = StartOptions::read();
    if (options.isVerbose)
        QLoggingCategory::setFilterRules("zel.*.info=true\nzel.curveracce.info=false");
    else
        quietenLog();
    QString problem = problemWith(options);
    if (!problem.isEmpty())
        return refuse(problem);
    // Has to come before the first use of ZelSettings just below, because the name chooses the
    // folder.
    if (options.picture)
        QCoreApplication::setApplicationName("boardhost-script"); // the user's own board and settings stay as they are
    if (options.hasPressure) // for this start: what the user chose stays in the file
        ZelSettings::instance()->setNetSetting("Interface/PressureLine", true);

    // Lives until main() ends, and so for as long as the windows.
    PanelOption touchPanel;
    if (options.panel)
        problem = touchPanel.use(*options.panel);
    if (!problem.isEmpty())
        return refuse(problem);

    QTranslator boardTexts;
    if (boardTexts.load(":/translations/zelpainter_en.qm"))
        QCoreApplication::installTranslator(&boardTexts);
    SlideTexts slideTexts;
    // Qt asks the translator installed last first, so this text wins over the one in boardTexts.
    // Both are declared here because the application doesn't own them.
    if (options.hasSlides)
        QCoreApplication::installTranslator(&slideTexts);

    HostServices::prepareDocumentKey();
    storeDefaults();
    MediaFiles::useAsStorage();
    // A start that keeps nothing takes no lock and simply counts as board 1.
    const HostServices::KeptBoards boards =
        options.isKept() ? HostServices::takeBoard(options.isFurther) : HostServices::KeptBoards{1};
    // Happens only to a further program, when others have taken all kept boards before it. That is
    // no error, so it ends quietly with 0.
    if (boards.taken == 0)
        return 0;
    const std::unique_ptr<Model> classroom = HostServices::openClassroom(options.isShared(), boards.taken);
    // Needs the classroom and its signed-in user from the line before.
    if (options.isHomework)
        HostServices::becomeStudent(*classroom);

    // Declared after the classroom, so it is destroyed first. It has to be in use before the
    // windows below make their boards.
    CloudOption playedCloud;
    if (options.cloud)
        problem = playedCloud.use(*options.cloud);
    if (!problem.isEmpty())
        return refuse(problem);
    return options.students ? showSmallBoards(*classroom, options) : showBoards(*classroom, options, boards);
}
