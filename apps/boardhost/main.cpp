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

#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelUtils/zelsettings.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QFile>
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
        if (qstrcmp(source, "ID_datamgr_IsRemoveAllOnBlackboard") != 0)
            return QString();
        return QCoreApplication::translate("main", "Clear this slide, for everybody? This can't be undone.");
    }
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
    if (std::any_of(argv + 1, argv + argc, asksOnly))
        qputenv("QT_QPA_PLATFORM", "offscreen"); // who asks for help may have no display
    // Or icons are small pictures made large.
    QCoreApplication::setAttribute(Qt::AA_UseHighDpiPixmaps);
    QApplication app(argc, argv);
    // Strokes are as smooth as the positions that they are made of. Qt's X11 plugin has just switched this on.
    QCoreApplication::setAttribute(Qt::AA_CompressHighFrequencyEvents, false);

    QCommandLineParser parser;
    parser.setApplicationDescription(QCoreApplication::translate("main", "A window with an interactive board."));
    parser.addHelpOption();
    parser.addVersionOption();
    const QCommandLineOption scriptedDrawing(
        "scripted-drawing", QCoreApplication::translate("main", "Draw by script, save the board as FILE and end."),
        "FILE");
    const QCommandLineOption secondBoard(
        "second-board", QCoreApplication::translate(
                            "main", "Open a second window that shares the board with the first. Slides and small "
                                    "boards have none."));
    const QCommandLineOption xBoard(
        "x-board", QCoreApplication::translate("main", "Show an X board, the second kind of board widget. With "
                                                       "--second-board the second window has it."));
    const QCommandLineOption homework(
        "homework", QCoreApplication::translate("main", "Open a page of homework, as a student. It is not kept."));
    const QCommandLineOption smallBoards(
        "small-boards",
        QCoreApplication::translate("main", "Show a whole class, one small board for each of N students."), "N");
    const QCommandLineOption slides(
        "slides", QCoreApplication::translate("main", "Lay the board over five slides, which keep what is drawn."));
    const QCommandLineOption panel(
        "panel",
        QCoreApplication::translate("main", "Let the touch panel at the serial line DEVICE draw strokes itself. "
                                            "\"model\" opens a model of one."),
        "DEVICE");
    const QCommandLineOption pressure(
        "pressure", QCoreApplication::translate("main", "Let lines grow with the pressure of the stylus."));
    const QCommandLineOption cloud(
        "cloud",
        QCoreApplication::translate("main", "Play the classroom's cloud at ADDRESS: 127.0.0.1 or, for phones, this "
                                            "computer's address in the local network."),
        "ADDRESS");
    QCommandLineOption keptBoard("kept-board"); // only one that nobody shows, beside a start that shows the latest
    keptBoard.setFlags(QCommandLineOption::HiddenFromHelp);
    const QCommandLineOption verbose("verbose", QCoreApplication::translate("main", "Tell what the board does."));
    parser.addOptions({scriptedDrawing, secondBoard, xBoard, smallBoards, slides, homework, panel, pressure, cloud,
                       keptBoard, verbose});
    parser.process(app);
    if (parser.isSet(verbose))
        QLoggingCategory::setFilterRules("zel.usage.info=true");
    else
        quietenLog();
    if (parser.isSet(scriptedDrawing)) {
        QCoreApplication::setApplicationName("boardhost-script"); // the user's own board and settings stay as they are
        QFile picture(parser.value(scriptedDrawing));
        if (!picture.open(QIODevice::WriteOnly)) {
            QTextStream(stderr) << picture.fileName() << ": " << picture.errorString() << '\n';
            return 1;
        }
    }

    if (parser.isSet(pressure)) // for this start: what the user chose stays in the file
        ZelSettings::instance()->setNetSetting("Interface/PressureLine", true);

    const int students = parser.value(smallBoards).toInt();
    if (parser.isSet(smallBoards) && (students < 1 || students > SmallBoards::MostStudents)) {
        QTextStream(stderr) << "--small-boards: 1 to " << SmallBoards::MostStudents << '\n';
        return 1;
    }

    PanelOption touchPanel;
    if (parser.isSet(panel)) {
        const QString problem = touchPanel.use(parser.value(panel));
        if (!problem.isEmpty()) {
            QTextStream(stderr) << problem << '\n';
            return 1;
        }
    }

    QTranslator boardTexts;
    if (boardTexts.load(":/translations/zelpainter_en.qm"))
        QCoreApplication::installTranslator(&boardTexts);
    SlideTexts slideTexts;
    if (parser.isSet(slides))
        QCoreApplication::installTranslator(&slideTexts);

    HostServices::prepareDocumentKey();
    storeDefaults();
    MediaFiles::useAsStorage();
    // The classroom keeps a shared board, not this program.
    const bool isHomework = parser.isSet(homework) && !parser.isSet(smallBoards);
    const bool hasSecondBoard = parser.isSet(secondBoard) && !parser.isSet(slides) && !parser.isSet(smallBoards);
    const bool isShared = hasSecondBoard || parser.isSet(smallBoards);
    const bool isKept = !isShared && !parser.isSet(slides) && !parser.isSet(scriptedDrawing) && !isHomework;
    const HostServices::KeptBoards boards =
        isKept ? HostServices::takeBoard(parser.isSet(keptBoard)) : HostServices::KeptBoards{1};
    const int board = boards.taken;
    if (board == 0)
        return 0;
    const std::unique_ptr<Model> classroom = HostServices::openClassroom(isShared, board);

    if (isHomework)
        HostServices::becomeStudent(*classroom);

    CloudOption playedCloud;
    if (parser.isSet(cloud)) {
        const QString problem = playedCloud.use(parser.value(cloud));
        if (!problem.isEmpty()) {
            QTextStream(stderr) << problem << '\n';
            return 1;
        }
    }

    if (parser.isSet(smallBoards)) {
        MoleDataManagerLi::setUsingBlackBoardNew(true);
        SmallBoards window(*classroom, students);
        window.show();
        if (parser.isSet(scriptedDrawing))
            return runScriptedDrawing(*window.openLarge(1), nullptr, parser.value(scriptedDrawing));
        tellOfUnreadableSettings(window);
        return QApplication::exec();
    }

    BoardPlace place{isHomework ? "homework" : "bb", 1, hasSecondBoard, isHomework};
    place.keptAs = isKept ? board : 0;
    BoardPlace secondPlace{place.name + "-second", 2, true, isHomework, HostServices::StudentId};
    if (parser.isSet(xBoard) && hasSecondBoard) {
        secondPlace.isXBoard = true;
        HostServices::addListener(*classroom);
    } else if (parser.isSet(xBoard)) {
        place.isXBoard = true;
        MoleDataManagerLi::setUsingBlackBoardNew(true); // for the whole program, so only without a classic board
    }
    if (parser.isSet(slides)) {
        place.name = Slides::nameOf(1);
        place.type = BoardSmall;
        place.hasSlides = true;
    }
    std::unique_ptr<BoardWindow> second;
    const auto openSecond = [&second, secondPlace] {
        const QByteArray geometry = second ? second->saveGeometry() : QByteArray();
        if (second && second->isVisible() && !second->close())
            return;
        second.reset();
        second = std::make_unique<BoardWindow>(secondPlace);
        if (second->restoreGeometry(geometry))
            second->show();
    };
    if (hasSecondBoard) {
        ZelLoopback::join(place.name.toStdString(), secondPlace.name.toStdString(), secondPlace.userId);
        openSecond();
    }
    BoardWindow window(place);
    const ClassroomManager manager(window.findChild<PageFrame *>());
    QObject::connect(&window, &BoardWindow::secondBoardWanted, openSecond);
    if (second) {
        placeSideBySide(window, *second);
        second->show();
    }
    window.setAttribute(Qt::WA_ShowWithoutActivating, parser.isSet(keptBoard));
    window.show();
    if (parser.isSet(keptBoard))
        window.lower();
    if (parser.isSet(scriptedDrawing))
        return runScriptedDrawing(window, second.get(), parser.value(scriptedDrawing));
    tellOfUnreadableSettings(window);
    if (!isKept)
        return QApplication::exec();
    if (!parser.isSet(keptBoard)) {
        if (boards.isOpenAlready)
            QMessageBox::information(&window, window.windowTitle().remove("[*]"),
                                     QCoreApplication::translate(
                                         "main", "The program is open already. This window has a board of its own."));
        QStringList arguments{"--kept-board"};
        for (const QCommandLineOption &look : {xBoard, pressure}) {
            if (parser.isSet(look))
                arguments.append("--" + look.names().constFirst());
        }
        for (int i = 0; i < boards.left; ++i)
            QProcess::startDetached(QCoreApplication::applicationFilePath(), arguments);
    }
    window.board()->setAutosaveFile();
    window.board()->loadAutosavedWbf();
    const int result = QApplication::exec();
    window.board()->autosaveWbf(false);
    return result;
}
