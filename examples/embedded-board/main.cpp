// A class of two boards in one window: what is done on one is seen on the other.

#include <LinkEngine/model.h>
#include <ZELServerProxy/zelloopback.h>
#include <ZelCoreEngine/coreengine.h>
#include <ZelPainterBase/boardtools.h>
#include <ZelUtils/zelsettings.h>
#include <zelpainter.h>

#include <QtWidgets>

static ZelPainter *newBoard(QMainWindow &window, const QString &name, quint64 userId, unsigned char deviceCode)
{
    ZelEngine::CoreEngine::instance()->setUserId(userId); // a board belongs to whoever is signed in when it is made
    auto *board = new ZelPainter(nullptr, 1280, 590, 50, ResizeFit, false, deviceCode); // pages as in documents
    board->initName(name, BoardClassroom, false);
    board->setPainterEnable(true);
    board->setCustomStyleSheet("{background:#2f3a36;}"); // without it the board is white, like its first pen
    board->setFixedSize(640, 295);                       // the proportions of a page
    window.centralWidget()->layout()->addWidget(board);
    return board;
}

int main(int argc, char *argv[])
{
    QApplication app(argc, argv);
    QCoreApplication::setOrganizationName("Example"); // they name the folders for settings and kept boards
    QCoreApplication::setApplicationName("embedded-board");
    QTranslator texts;
    texts.load(":/translations/zelpainter_en.qm");
    QCoreApplication::installTranslator(&texts);
    if (!ZelSettings::instance()->getSetting("Blackboard/DocumentKey").isValid()) // kept boards are enciphered with it
        ZelSettings::instance()->setSetting("Blackboard/DocumentKey", QUuid::createUuid().toString().left(29));

    Model classroom; // before the boards, and it outlives them
    classroom.setClassroomId(1);
    classroom.setUser(1, {"Teacher", User::Teacher});
    classroom.setUser(2, {"Student", User::Student});
    ZelLoopback::join("bb", "student", 2); // stands in for the network between two programs

    QMainWindow window;
    window.setCentralWidget(new QWidget);
    new QHBoxLayout(window.centralWidget());
    ZelPainter *student = newBoard(window, "student", 2, 2);
    ZelPainter *board = newBoard(window, "bb", 1, 1);

    const QString file = QDir::home().filePath("board.wbf");
    QToolBar *buttons = window.addToolBar("Board");
    buttons->addAction("Pen", [board, student] {
        const BoardToolPen pen(ShapeStroke, 4, Qt::yellow, LineSolid);
        board->setBoardToolNew(&pen);
        student->setBoardToolNew(&pen);
    });
    buttons->addAction("Picture", [board] { board->imageRequested(":/images/homework/trophy_lastframe.png"); });
    buttons->addAction("Save", [board, file] { board->save(file, Board::SaveFullSize); });
    buttons->addAction("Undo", board, &ZelPainter::slotUndo);
    buttons->addAction("Open", [board, file] { board->openFile(file, true); });
    window.show();
    return QApplication::exec();
}
