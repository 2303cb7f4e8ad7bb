#include "boardwindow.h"
#include "hostservices.h"
#include "scripteddrawing.h"

#include "LinkEngine/model.h"

#include <QApplication>
#include <QCommandLineParser>
#include <QTranslator>

int main(int argc, char *argv[])
{
    // They choose the folders for settings and autosaves; the version goes into documents.
    QCoreApplication::setOrganizationName("ZelPainter");
    QCoreApplication::setApplicationName("boardhost");
    QCoreApplication::setApplicationVersion(BOARDHOST_VERSION);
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
    parser.addOption(scriptedDrawing);
    parser.process(app);

    QTranslator catalogue;
    if (catalogue.load(":/translations/boardhost_en.qm"))
        QCoreApplication::installTranslator(&catalogue);

    HostServices::prepareDocumentKey();
    const std::unique_ptr<Model> classroom = HostServices::openClassroom();

    BoardWindow window;
    window.show();
    if (parser.isSet(scriptedDrawing))
        return runScriptedDrawing(window, parser.value(scriptedDrawing));
    window.board()->loadAutosavedWbf();
    const int result = QApplication::exec();
    window.board()->autosaveWbf(false);
    return result;
}
