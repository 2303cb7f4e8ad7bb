/*
 * Shows a window with one small board for each student, which the groups of a class use in turn.
 * Switching the group stores the document and the records of each board under the old group and
 * then restores those of the new one. A click on a tile opens the same board in a large window,
 * which shares the path of the small one. Whether something is unsaved is found by comparing the
 * records drawn with those known to be in a file. Saving runs in the background: saveAll orders
 * the pictures, a timer looks for the end, and checkPictures notes which files exist.
 */
#include "smallboards.h"

#include "boardwindow.h"
#include "buttonbar.h"
#include "hostservices.h"
#include "pageframe.h"
#include "roomonscreen.h"
#include "savedialog.h"

#include "LinkEngine/commandgroup.h"
#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelBaseSupport/zelpaintermngr.h"
#include "ZelUtils/zelutils.h"
#include "commands/newcommands/commandchangepage.h"
#include "zelgraphicsscene.h"
#include "zelxpainter.h"
#include "zelxpainterbase.h"

#include <QActionGroup>
#include <QCloseEvent>
#include <QDateTime>
#include <QDir>
#include <QFileDialog>
#include <QFileInfo>
#include <QGridLayout>
#include <QGuiApplication>
#include <QLabel>
#include <QLineF>
#include <QMenu>
#include <QMessageBox>
#include <QMouseEvent>
#include <QProgressDialog>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QShortcut>
#include <QStatusBar>
#include <QStyleHints>
#include <QTabletEvent>
#include <QTimer>
#include <QToolButton>
#include <QTouchEvent>
#include <QVBoxLayout>
#include <QWindow>

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>

namespace {

constexpr int BoardWidth = 240;
/** A whole class is seen at a glance on boards that are a little smaller. */
constexpr int LeastWidth = 160;
constexpr int Groups = 3;
constexpr QSize LargeWindow(940, 500);
/** How far apart the taps of a double one land on a large panel. */
constexpr int DoubleTapReach = 40;

// Multiplies before it divides, since the plain quotient of two integers would lose the
// proportion. For a page of 1600 by 900, a width of 240 would give 900 * 240 / 1600 = 135.
int heightOf(int boardWidth)
{
    return PageFrame::PageSize.height() * boardWidth / PageFrame::PageSize.width();
}

// The reverse of heightOf, rounded down as well, so a board of this width is not higher than the
// height given.
int widthOf(int boardHeight)
{
    return PageFrame::PageSize.width() * boardHeight / PageFrame::PageSize.height();
}

/** Every participant, the teacher first. */
QList<quint64> people(int students)
{
    // Students have consecutive ids, and addStudent counts them the same way: number 1 has
    // StudentId itself.
    QList<quint64> ids{Model::getLocalUserId()};
    for (int i = 0; i < students; ++i)
        ids.append(HostServices::StudentId + quint64(i));
    return ids;
}

} // namespace

SmallBoards::SmallBoards(Model &classroom, int students)
    : m_classroom(classroom)
    , m_area(new QScrollArea)
{
    setWindowTitle(tr("Small boards"));
    // Comes before the tiles, which ask the classroom for the names of the students.
    HostServices::addStudents(classroom, students);
    auto *desk = new QWidget;
    m_tiles = new QGridLayout(desk);
    m_tiles->setAlignment(Qt::AlignTop | Qt::AlignLeft);
    for (int number = 1; number <= students; ++number)
        addStudent(number);
    const QSize room = roomOnScreen(*this);
    // About as many columns as rows, but no more than the screen has room for. Ten students give 4
    // columns, as the root of 10 is rounded up; on a screen with 1000 pixels of room it is 1000 /
    // 270 = 3.
    placeTiles(qBound(1, int(std::ceil(std::sqrt(students))), room.width() / (BoardWidth + 30)), BoardWidth);
    m_area->setWidget(desk);
    m_area->setFrameShape(QFrame::NoFrame);
    m_area->setWidgetResizable(true);
    setCentralWidget(m_area);
    connect(&m_look, &QTimer::timeout, this, &SmallBoards::checkPictures);
    // Follows the making of the tiles, because it ends with a switch to group 1, which goes
    // through all students.
    addActions();
    statusBar(); // takes its room before the boards do
    resize((desk->sizeHint() + QSize(20, 110)).boundedTo(room));
}

// The large windows were made without a parent, so they don't go away with this window by
// themselves.
SmallBoards::~SmallBoards()
{
    for (const Student &student : qAsConst(m_students))
        delete student.window;
}

void SmallBoards::addStudent(int number)
{
    const quint64 userId = HostServices::StudentId + quint64(number - 1);
    Student student{
        m_classroom.getUserName(userId), userId, QStringLiteral("small-%1").arg(number), nullptr, nullptr, {}, {}, {}};

    // Whatever is sent for the board comes from the student.
    ZelLoopback::join(student.path.toStdString(), student.path.toStdString(), userId);

    // The board lets the pointer through, so a press anywhere on the tile opens it.
    auto *tile = new QPushButton;
    tile->setObjectName(student.path);
    tile->setFlat(true);
    auto *column = new QVBoxLayout(tile);
    BoardPlace place;
    place.name = student.path;
    // Small boards use the student's number, large ones add MostStudents to it, so the two boards
    // on one path differ in their code. Both sums have to fit into eight bits.
    place.deviceCode = quint8(number);
    place.online = true;
    place.isXBoard = true;
    place.type = BoardSmall;
    student.board = makeBoard(tile, place);
    // Each group starts with the document of the fresh board, so a switch finds one even for a
    // group that was never shown.
    for (int group = 1; group <= Groups; ++group)
        student.documents.insert(group, documentOf(student.board));
    student.board->setPainterEnable(false);
    student.board->setAttribute(Qt::WA_TransparentForMouseEvents);
    student.board->setFocusPolicy(Qt::NoFocus);
    column->addWidget(student.board);
    column->addWidget(new QLabel(student.name), 0, Qt::AlignHCenter);
    tile->installEventFilter(this);
    // The large window may open right under the pointer, hence the wait for a second click.
    connect(tile, &QPushButton::clicked, this, [this, number] {
        openLarge(number);
        awaitNextClick();
    });
    student.board->setDataModifiedNotice(true);
    connect(student.board, &ZelPainterBase::ZelPainter::dataModified, this, [this, number] {
        const Student &student = m_students[number];
        // Compares with what is known to be saved for the group shown now. With no such records
        // the mark of change stays.
        const QList<QByteArray> saved = student.saved.value(m_group);
        // The class tells a group that returns what is in its files already.
        if (!saved.isEmpty() && student.board->isDataChanged() && drawingOf(student, m_group) == saved)
            student.board->setIsDataChanged(false);
    });
    // Nobody draws here, but both sizes of a board have one history.
    ZelGraphicsScene *scene = static_cast<ZelXPainter *>(student.board)->getScene();
    // The shortcut works only while the tile itself has the focus, so the keys reach the history
    // of one board and not those of its neighbours.
    const auto addKey = [tile](const QKeySequence &key, const std::function<void()> &action) {
        auto *shortcut = new QShortcut(key, tile, nullptr, nullptr, Qt::WidgetShortcut);
        connect(shortcut, &QShortcut::activated, tile, action);
    };
    addKey(QKeySequence::Undo, [scene] { scene->undo(); });
    addKey(Qt::CTRL + Qt::Key_Y, [scene] { scene->redo(); });
    // The map gets a copy. The lambdas for the click and for changed data therefore carry the
    // number and look the student up when they run.
    m_students.insert(number, student);
}

void SmallBoards::placeTiles(int columns, int boardWidth)
{
    for (auto student = m_students.cbegin(); student != m_students.cend(); ++student) {
        QWidget *tile = student->board->parentWidget();
        // The board gets its size first, as the size hint of the tile is computed from it.
        student->board->setFixedSize(boardWidth, heightOf(boardWidth));
        tile->setFixedSize(tile->layout()->sizeHint());
        // Numbers start at 1, cells at 0: with 3 columns, student 5 gets row 4 / 3 = 1 and column
        // 4 % 3 = 1. A tile that is in the grid already moves to its new cell.
        m_tiles->addWidget(tile, (student.key() - 1) / columns, (student.key() - 1) % columns);
    }
}

/** As large as all of them fit into the window. When they would be too small to be read, some are out of sight. */
void SmallBoards::resizeEvent(QResizeEvent *event)
{
    QMainWindow::resizeEvent(event);
    const int count = m_students.size();
    const QMargins edge = m_tiles->contentsMargins();
    const QSize gap(m_tiles->horizontalSpacing(), m_tiles->verticalSpacing());
    const ZelPainterBase::ZelPainter *board = m_students.first().board;
    // What a tile needs besides its board, with one gap included. The room below is enlarged by
    // one gap in return, since n tiles have only n - 1 gaps between them. Three tiles of 100 with
    // gaps of 6 take 312, and 312 + 6 is 3 * 106.
    const QSize around = board->parentWidget()->size() - board->size() + gap;
    const QSize room =
        m_area->maximumViewportSize() - QSize(edge.left() + edge.right(), edge.top() + edge.bottom()) + gap;
    int columns = 1;
    int width = 0;
    // Tries each number of columns and keeps the one with the widest boards; on a tie the smaller
    // number stays. Ten tiles in 4 columns need (10 + 3) / 4 = 3 rows, and the width is limited by
    // the column or by the height of a row, whichever is tighter.
    for (int tried = 1; tried <= count; ++tried) {
        const int rows = (count + tried - 1) / tried;
        const int fitting =
            qMin(room.width() / tried - around.width(), widthOf(room.height() / rows - around.height()));
        if (fitting > width) {
            columns = tried;
            width = fitting;
        }
    }
    // Now the tiles may run out of sight below, so the scroll bar takes its share of the width. If
    // 1100 pixels are left and a tile needs 30 around its board, 1100 / 270 gives 4 columns and
    // 1100 / 4 - 30 = 245 for the board. In a very narrow window one column of the full BoardWidth
    // remains.
    if (width < LeastWidth) {
        const int beside = room.width() - m_area->verticalScrollBar()->sizeHint().width();
        columns = qMax(1, beside / (BoardWidth + around.width()));
        width = qMax(BoardWidth, beside / columns - around.width());
    }
    placeTiles(columns, width);
}

void SmallBoards::addActions()
{
    auto *bar = new ButtonBar(tr("Class"), this);
    bar->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    addToolBar(bar);
    QAction *groups = bar->add(PlaceGroups, "groups", tr("Group 1"), {}, this, [] {});
    auto *menu = new QMenu(this);
    auto *choice = new QActionGroup(menu);
    for (int group = 1; group <= Groups; ++group) {
        const QString name = tr("Group %1").arg(group);
        QAction *entry = menu->addAction(name, this, [this, groups, group, name] {
            const auto mayLeave = [&name](const Student &student) {
                return !student.window || student.window->mayLoseDrawnAlone(name);
            };
            // Stops at the first large window that refuses, and then nothing has been switched.
            if (!std::all_of(m_students.begin(), m_students.end(), mayLeave)) {
                // The action group has already checked the new entry by now. setChecked does not
                // emit triggered, so putting the mark back starts no further switch.
                m_groupEntries[m_group - 1]->setChecked(true);
                return;
            }
            groups->setText(name);
            switchGroup(group);
        });
        entry->setCheckable(true);
        entry->setChecked(group == 1);
        choice->addAction(entry);
        m_groupEntries.append(entry);
    }
    ButtonBar::setMenu(bar->widgetForAction(groups), menu);
    bar->add(PlaceSaveAll, "save-all", tr("Save all"), {}, this, &SmallBoards::saveAll);
    bar->add(PlaceEmptyAll, "clear", tr("Empty all"), {}, this, &SmallBoards::emptyAll);
    switchGroup(1);
}

void SmallBoards::switchGroup(int group)
{
    // Needs the old group in m_group and its drawings on the boards, just like the loop after it.
    // Once m_group has changed, drawingOf would take the old group's records from the snapshot
    // that is being made here.
    noteSaved();
    for (Student &student : m_students) {
        student.documents.insert(m_group, documentOf(student.board));
        student.drawn.insert(m_group, drawingOf(student, m_group));
    }
    m_group = group;
    // The user record is built afresh, so name and role are written again along with the group.
    // The teacher moves to the group too.
    for (quint64 id : people(m_students.size())) {
        User user;
        user.name = m_classroom.getUserName(id);
        user.roles = m_classroom.isTeacher(id) ? User::Teacher : User::Student;
        user.groupId = quint8(group);
        m_classroom.setUser(id, user);
    }
    emit m_classroom.getCommandGroup()->groupSwitched();
    // The boards are empty now, and what the group has drawn is about to come.
    for (const Student &student : qAsConst(m_students)) {
        // The small board gets its document before the large window joins it.
        restoreDocument(student.board, student.documents.value(group));
        if (student.window)
            student.window->joinDocument();
    }
}

BoardWindow *SmallBoards::openLarge(int number)
{
    Student &student = m_students[number];
    // There is at most one large window for a student, so a second click brings the open one to
    // the front.
    if (student.window) {
        student.window->raise();
        student.window->activateWindow();
        return student.window;
    }
    BoardPlace place;
    place.name = student.path;
    place.deviceCode = quint8(MostStudents + number);
    place.online = true;
    place.isXBoard = true;
    place.type = BoardSmall;
    place.userId = student.userId;
    place.title = student.name;
    place.smallBoard = student.board;
    student.window = new BoardWindow(place);
    student.window->setAttribute(Qt::WA_DeleteOnClose);
    student.window->resize(LargeWindow); // beside the others, which go on
    student.window->show();
    // The native window exists only after show(). Its filter sees a press before the widgets
    // inside do and can therefore keep it from the board.
    student.window->windowHandle()->installEventFilter(this);
    return student.window;
}

void SmallBoards::awaitNextClick()
{
    m_nextClick.setRemainingTime(QGuiApplication::styleHints()->mouseDoubleClickInterval());
}

/** A large window comes up under the pointer, but the second click of a double one still means the tile. */
bool SmallBoards::eventFilter(QObject *watched, QEvent *event)
{
    // Screen coordinates, because the two presses to be compared land in different windows.
    QPointF place;
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        place = static_cast<QMouseEvent *>(event)->screenPos();
        break;
    case QEvent::TabletPress:
        place = static_cast<QTabletEvent *>(event)->globalPosF();
        break;
    case QEvent::TouchBegin:
        place = static_cast<QTouchEvent *>(event)->touchPoints().first().screenPos();
        break;
    default:
        return false;
    }
    // Tiles are widgets, and large windows are watched through their QWindow. A press on a tile is
    // only noted and goes on to the button.
    if (!watched->isWindowType()) {
        m_click = place;
        return false;
    }
    // A second tap 30 pixels right and 20 down of the first is 36 away and is swallowed; at 30 and
    // 30 it is 42 away and reaches the board.
    if (m_nextClick.hasExpired() || QLineF(m_click, place).length() > DoubleTapReach)
        return false;
    // The time starts again with each press that is swallowed. With an interval of 500 ms, presses
    // 300 and 700 ms after the click are both held back.
    awaitNextClick();
    return true;
}

void SmallBoards::closeEvent(QCloseEvent *event)
{
    // Pictures that are still being made decide what counts as saved, so they come before the
    // question.
    waitForPictures();
    if (!mayClose()) {
        event->ignore();
        return;
    }
    for (const Student &student : qAsConst(m_students)) {
        // A large window can refuse to close, and then this one stays open as well. Those that
        // were closed before it remain closed.
        if (student.window && !student.window->close()) {
            event->ignore();
            return;
        }
    }
}

/** The records of all that the group has drawn there. Empty for an empty board. */
QList<QByteArray> SmallBoards::drawingOf(const Student &student, int group) const
{
    // Other groups are not on the boards. Their records were noted when they were left.
    if (group != m_group)
        return student.drawn.value(group);
    // A board that was wiped still has records, so the list alone does not tell whether anything
    // is on it. An empty board counts as blank only if its records differ from those noted for the
    // group; if they are the same, the drawing is taken to be still arriving.
    QList<QByteArray> records = MoleDataManagerLi::instance()->getFootPathList(student.path);
    records.erase(std::remove_if(records.begin(), records.end(), &Board::isPageRecord), records.end());
    // What the group had drawn when it left may still be on its way to the board.
    const bool isBlank = student.board->isEmpty() && records != student.drawn.value(group);
    return isBlank ? QList<QByteArray>() : records;
}

/** The boards themselves know whether all that is on them is in their files. */
void SmallBoards::noteSaved()
{
    for (Student &student : m_students) {
        // The large window finishes sending before the small board is asked for its state.
        if (student.window)
            student.window->finishSending();
        // A board with changes keeps the older entry, which isUnsaved then finds to differ.
        if (!student.board->isDataChanged())
            student.saved.insert(m_group, drawingOf(student, m_group));
    }
}

bool SmallBoards::isUnsaved(int group) const
{
    return std::any_of(m_students.begin(), m_students.end(), [this, group](const Student &student) {
        const QList<QByteArray> drawing = drawingOf(student, group);
        // With A saved and A, B drawn, the group is unsaved. A board with nothing on it needs no
        // file, whatever was saved before.
        return !drawing.isEmpty() && student.saved.value(group) != drawing;
    });
}

/** The boards show what the question is about. */
bool SmallBoards::mayClose()
{
    noteSaved();
    for (int group = 1; group <= Groups; ++group) {
        if (!isUnsaved(group))
            continue;
        // Goes through the menu entry, so the large windows are asked and the label and the check
        // mark follow.
        if (group != m_group)
            m_groupEntries[group - 1]->trigger();
        // The group is still the old one if a large window refused the switch, and then closing is
        // called off.
        if (group != m_group)
            return false;
        const auto answer = askToSave(
            this, tr("Close"),
            tr("Some of what group %1 has drawn is in no file and is lost when the window closes.").arg(group));
        if (answer == QMessageBox::Discard)
            continue;
        if (answer == QMessageBox::Cancel || !saveAll())
            return false;
        waitForPictures();
        // saveAll only orders the pictures and also returns true when some fail later. Asking
        // again after the wait keeps the window open in that case.
        if (isUnsaved(group))
            return false;
    }
    return true;
}

void SmallBoards::emptyAll()
{
    // No is the default, so an Enter pressed by mistake removes nothing.
    const int answer = QMessageBox::question(this, tr("Empty all"),
                                             tr("Remove everything from all small boards? This can't be undone."),
                                             QMessageBox::Yes | QMessageBox::No, QMessageBox::No);
    if (answer != QMessageBox::Yes)
        return;
    QStringList paths;
    for (const Student &student : qAsConst(m_students))
        paths.append(student.path);
    ZelXPainterBase::clearFootpath(paths);
    for (const Student &student : qAsConst(m_students)) {
        // Backgrounds stay, and boards that are opened later hear only of what is sent from now on.
        static_cast<ZelXPainter *>(student.board)->getScene()->sendToldSkin();
        // What is drawn next has nothing to do with the files.
        BoardDocument document = documentOf(student.board);
        document.info.name.clear();
        document.path.clear();
        restoreDocument(student.board, document);
        if (student.window)
            student.window->joinDocument();
    }
}

/** As pictures. Whether they were made shows later. */
bool SmallBoards::saveAll()
{
    const QString parent =
        QFileDialog::getExistingDirectory(this, tr("Save all"), usersFolder(QStandardPaths::PicturesLocation));
    // The path is empty when the dialog was cancelled. The false then keeps mayClose from closing
    // the window.
    if (parent.isEmpty())
        return false;
    // Pictures that exist are not written again.
    const QString time = QDateTime::currentDateTime().toString(QStringLiteral("yyyy-MM-dd hh-mm-ss"));
    const QDir folder(parent + '/' + tr("Small boards %1, group %2").arg(time).arg(m_group));
    bool isEmpty = true;
    for (int number : m_students.keys()) {
        const Student &student = m_students[number];
        const QList<QByteArray> drawing = drawingOf(student, m_group);
        if (drawing.isEmpty())
            continue;
        isEmpty = false;
        // Made inside the loop, so no folder appears when all boards are empty. For the later
        // boards it exists already, which mkpath counts as success.
        if (!folder.mkpath(".")) {
            QMessageBox::warning(this, tr("Save all"), tr("The folder could not be made: %1").arg(folder.path()));
            return false;
        }
        ZelPainterMngr *painter = ZelPainterMngr::getInstance();
        const BoardDocument document = documentOf(student.board);
        // The painter is one for all, so it is told the size and page count of this board before
        // the picture is ordered.
        painter->changeTotalPageCount(document.pageSize.width(), document.pageSize.height(), document.pageCount);
        const QString path = folder.filePath(ZelUtils::toPathEscaped(student.name) + ".png");
        painter->savePngFromSmallBlackboard(path, drawing);
        // Keeps the records as they were ordered. If drawing goes on meanwhile, only these count
        // as saved and the rest still shows as unsaved.
        m_pictures.append({number, m_group, path, drawing});
    }
    if (isEmpty) {
        statusBar()->showMessage(tr("There is nothing on the boards to save."));
        return true;
    }
    statusBar()->showMessage(tr("The boards are being saved to %1").arg(folder.path()));
    // Looks again every 200 ms until checkPictures stops the timer.
    m_look.start(200);
    return true;
}

/** What has failed is known by its missing file alone. */
void SmallBoards::checkPictures()
{
    // While files are left the timer goes on, and the next tick asks again.
    if (m_pictures.isEmpty() || ZelPainterMngr::getInstance()->filesLeft() > 0)
        return;
    m_look.stop();
    const QString folder = QFileInfo(m_pictures.constLast().path).path();
    QStringList missing;
    // The list is emptied before the results are handled, so a call that comes in while the
    // warning is open finds nothing to do.
    for (const Picture &picture : std::exchange(m_pictures, {})) {
        Student &student = m_students[picture.student];
        // Entered under the group the picture was ordered for, as another may be on the boards by
        // now.
        if (QFileInfo::exists(picture.path))
            student.saved.insert(picture.group, picture.records);
        else
            missing.append(student.name);
    }
    if (missing.isEmpty()) {
        statusBar()->showMessage(tr("The boards were saved to %1").arg(folder));
        return;
    }
    statusBar()->clearMessage();
    QMessageBox::warning(this, tr("Save all"),
                         tr("These boards could not be saved to %1: %2").arg(folder, missing.join(", ")));
}

/** Who stops that is asked about the boards as if he had not saved them. */
void SmallBoards::waitForPictures()
{
    m_look.stop(); // its message would lie below the bar
    const ZelPainterMngr *painter = ZelPainterMngr::getInstance();
    const int count = painter->filesLeft();
    // Does not wait if this window has ordered no pictures, even when the painter is busy.
    if (count > 0 && !m_pictures.isEmpty()) {
        QProgressDialog progress(tr("The boards are still being saved."), tr("Stop saving"), 0, count, this);
        progress.setWindowTitle(tr("Save all"));
        progress.setValue(0); // a bar that has none takes no notice of being full
        QTimer look;
        // With 12 files at the start and 5 left the bar stands at 7. At 12 the dialog closes by
        // itself, which ends exec().
        connect(&look, &QTimer::timeout, &progress, [&] { progress.setValue(count - painter->filesLeft()); });
        look.start(100);
        progress.exec();
        // Without the list checkPictures returns at once and marks nothing as saved.
        if (progress.wasCanceled())
            m_pictures.clear();
    }
    checkPictures();
}
