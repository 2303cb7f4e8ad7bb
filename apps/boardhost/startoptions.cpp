/*
 * Turns the program's arguments into one StartOptions object. read() describes the options, lets a
 * parser take the arguments apart and copies the answers into the fields, settling which kind of
 * board wins when several are asked for at once. The arguments come from the application object,
 * so that must exist before the call. The shared and kept states in the header are worked out from
 * these fields, so what is settled here decides them too.
 */
#include "startoptions.h"

#include <QCommandLineParser>

StartOptions StartOptions::read()
{
    const QCommandLineOption picture("scripted-drawing", tr("Draw by script, save the board as FILE and end."), "FILE");
    const QCommandLineOption secondBoard("second-board", tr("Open a second window that shares the board with the "
                                                            "first. Slides and small boards have none."));
    const QCommandLineOption xBoard("x-board", tr("Show an X board, the second kind of board widget. With "
                                                  "--second-board the second window has it."));
    const QCommandLineOption homework("homework", tr("Open a page of homework, as a student. It is not kept."));
    const QCommandLineOption smallBoards("small-boards",
                                         tr("Show a whole class, one small board for each of N students."), "N");
    const QCommandLineOption slides("slides", tr("Lay the board over five slides, which keep what is drawn."));
    const QCommandLineOption panel("panel",
                                   tr("Let the touch panel at the serial line DEVICE draw strokes itself. "
                                      "\"model\" opens a model of one."),
                                   "DEVICE");
    const QCommandLineOption pressure("pressure", tr("Let lines grow with the pressure of the stylus."));
    const QCommandLineOption cloud("cloud",
                                   tr("Play the classroom's cloud at ADDRESS: 127.0.0.1 or, for phones, this "
                                      "computer's address in the local network."),
                                   "ADDRESS");
    const QCommandLineOption verbose("verbose", tr("Tell what the board does."));
    QCommandLineOption keptBoard("kept-board");
    keptBoard.setFlags(QCommandLineOption::HiddenFromHelp);

    QCommandLineParser parser;
    parser.setApplicationDescription(tr("A window with an interactive board."));
    parser.addHelpOption();
    parser.addVersionOption();
    parser.addOptions(
        {picture, secondBoard, xBoard, smallBoards, slides, homework, panel, pressure, cloud, keptBoard, verbose});
    // Besides help and version, an unknown option or a missing value ends the program here, so the
    // lines below see only arguments that parsed.
    parser.process(*QCoreApplication::instance());

    const auto valueOf = [&parser](const QCommandLineOption &option) {
        return parser.isSet(option) ? std::optional(parser.value(option)) : std::nullopt;
    };
    StartOptions options;
    options.surplus = parser.positionalArguments().value(0);
    options.picture = valueOf(picture);
    options.panel = valueOf(panel);
    options.cloud = valueOf(cloud);
    // Text that is no number becomes 0, and 0 still counts as small boards, because the tests
    // below ask whether the optional holds a value, not which.
    if (parser.isSet(smallBoards))
        options.students = parser.value(smallBoards).toInt();
    // Small boards win over slides, and slides over a second board. With --slides --second-board,
    // hasSlides is true and hasSecondBoard false; with --small-boards 20 added, both are false.
    options.hasSlides = parser.isSet(slides) && !options.students;
    options.hasSecondBoard = parser.isSet(secondBoard) && !options.hasSlides && !options.students;
    options.isHomework = parser.isSet(homework) && !options.students;
    options.isXBoard = parser.isSet(xBoard);
    options.hasPressure = parser.isSet(pressure);
    options.isVerbose = parser.isSet(verbose);
    options.isFurther = parser.isSet(keptBoard);
    return options;
}
