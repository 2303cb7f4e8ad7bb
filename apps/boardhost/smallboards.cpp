#include "smallboards.h"

#include "boardwindow.h"
#include "buttonbar.h"
#include "hostservices.h"
#include "pageframe.h"
#include "savedialog.h"

#include "LinkEngine/commandgroup.h"
#include "LinkEngine/model.h"
#include "LinkEngine/moledatamanagerli.h"
#include "ZELServerProxy/zelloopback.h"
#include "ZelBaseSupport/zelpaintermngr.h"
#include "ZelUtils/zelutils.h"
#include "zelgraphicsscene.h"
#include "zelxpainter.h"
#include "zelxpainterbase.h"

#include <QActionGroup>
#include <QCloseEvent>
#include <QDateTime>
#include <QDir>
#include <QFileDialog>
#include <QGridLayout>
#include <QLabel>
#include <QMenu>
#include <QMessageBox>
#include <QProgressDialog>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QShortcut>
#include <QStatusBar>
#include <QTimer>
#include <QToolButton>
#include <QVBoxLayout>

#include <algorithm>
#include <cmath>
#include <functional>

namespace {

constexpr int BoardWidth = 240;
constexpr int Groups = 3;
constexpr QSize LargeWindow(940, 500);

/** Every participant, the teacher first. */
QList<quint64> people(int students)
{
    QList<quint64> ids{Model::getLocalUserId()};
    for (int i = 0; i < students; ++i)
        ids.append(HostServices::StudentId + quint64(i));
    return ids;
}

} // namespace

SmallBoards::SmallBoards(Model &classroom, int students)
    : m_classroom(classroom)
{
    setWindowTitle(tr("Small boards"));
    HostServices::addStudents(classroom, students);
    auto *area = new QScrollArea;
    auto *desk = new QWidget;
    auto *tiles = new QGridLayout(desk);
    tiles->setAlignment(Qt::AlignTop | Qt::AlignLeft);
    const int room = screen()->availableSize().width();
    const int columns = qBound(1, int(std::ceil(std::sqrt(students))), room / (BoardWidth + 30));
    for (int number = 1; number <= students; ++number)
        tiles->addWidget(addStudent(number), (number - 1) / columns, (number - 1) % columns);
    area->setWidget(desk);
    area->setFrameShape(QFrame::NoFrame);
    setCentralWidget(area);
    addActions();
    resize((desk->sizeHint() + QSize(20, 110)).boundedTo(screen()->availableSize()));
}

SmallBoards::~SmallBoards()
{
    for (const Student &student : qAsConst(m_students))
        delete student.window;
}

QWidget *SmallBoards::addStudent(int number)
{
    const quint64 userId = HostServices::StudentId + quint64(number - 1);
    Student student{
        m_classroom.getUserName(userId), userId, QStringLiteral("small-%1").arg(number), nullptr, nullptr, {}, {}};

    // Whatever is sent for the board comes from the student.
    ZelLoopback::join(student.path.toStdString(), student.path.toStdString(), userId);

    // The board lets the pointer through, so a press anywhere on the tile opens it.
    auto *tile = new QPushButton;
    tile->setObjectName(student.path);
    tile->setFlat(true);
    auto *column = new QVBoxLayout(tile);
    BoardPlace place;
    place.name = student.path;
    place.deviceCode = quint8(number);
    place.online = true;
    place.isXBoard = true;
    place.type = BoardSmall;
    student.board = makeBoard(tile, place);
    for (int group = 1; group <= Groups; ++group)
        student.documents.insert(group, documentOf(student.board));
    student.board->setPainterEnable(false);
    student.board->setAttribute(Qt::WA_TransparentForMouseEvents);
    student.board->setFocusPolicy(Qt::NoFocus);
    student.board->setFixedSize(BoardWidth, PageFrame::PageSize.height() * BoardWidth / PageFrame::PageSize.width());
    column->addWidget(student.board);
    column->addWidget(new QLabel(student.name), 0, Qt::AlignHCenter);
    tile->setMinimumSize(column->sizeHint());
    connect(tile, &QPushButton::clicked, this, [this, number] { openLarge(number); });
    // Nobody draws here, but both sizes of a board have one history.
    ZelGraphicsScene *scene = static_cast<ZelXPainter *>(student.board)->getScene();
    const auto addKey = [tile](const QKeySequence &key, const std::function<void()> &action) {
        auto *shortcut = new QShortcut(key, tile, nullptr, nullptr, Qt::WidgetShortcut);
        connect(shortcut, &QShortcut::activated, tile, action);
    };
    addKey(QKeySequence::Undo, [scene] { scene->undo(); });
    addKey(Qt::CTRL + Qt::Key_Y, [scene] { scene->redo(); });
    m_students.insert(number, student);
    return tile;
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
        QAction *entry = menu->addAction(tr("Group %1").arg(group), this, [this, groups, group] {
            groups->setText(tr("Group %1").arg(group));
            switchGroup(group);
        });
        entry->setCheckable(true);
        entry->setChecked(group == 1);
        choice->addAction(entry);
        m_groupEntries.append(entry);
    }
    groups->setMenu(menu);
    if (auto *button = qobject_cast<QToolButton *>(bar->widgetForAction(groups)))
        button->setPopupMode(QToolButton::InstantPopup);
    bar->add(PlaceSaveAll, "save-all", tr("Save all"), {}, this, &SmallBoards::saveAll);
    bar->add(PlaceEmptyAll, "clear", tr("Empty all"), {}, this, &SmallBoards::emptyAll);
    switchGroup(1);
}

void SmallBoards::switchGroup(int group)
{
    if (isUnsaved())
        m_unsavedGroups.insert(m_group);
    m_unsavedGroups.remove(group);
    for (Student &student : m_students)
        student.documents.insert(m_group, documentOf(student.board));
    m_group = group;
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
        takeDocument(student.board, student.documents.value(group));
        if (student.window)
            student.window->joinDocument();
    }
}

BoardWindow *SmallBoards::openLarge(int number)
{
    Student &student = m_students[number];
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
    return student.window;
}

void SmallBoards::closeEvent(QCloseEvent *event)
{
    if (!mayClose()) {
        event->ignore();
        return;
    }
    for (const Student &student : qAsConst(m_students)) {
        if (student.window && !student.window->close()) {
            event->ignore();
            return;
        }
    }
    finishSaving();
}

bool SmallBoards::isUnsaved() const
{
    return std::any_of(m_students.begin(), m_students.end(), [this](const Student &student) {
        return !student.board->isEmpty() &&
               student.saved.value(m_group) != MoleDataManagerLi::instance()->getFootPathList(student.path);
    });
}

/** The boards show what the question is about. */
bool SmallBoards::mayClose()
{
    QSet<int> unsaved = m_unsavedGroups;
    if (isUnsaved())
        unsaved.insert(m_group);
    for (int group = 1; group <= Groups; ++group) {
        if (!unsaved.contains(group))
            continue;
        if (group != m_group)
            m_groupEntries[group - 1]->trigger();
        const auto answer = askBeforeClosing(
            this, tr("What group %1 has drawn is in no file and is lost when the window closes.").arg(group));
        if (answer == QMessageBox::Cancel || (answer == QMessageBox::Save && !saveAll()))
            return false;
    }
    return true;
}

void SmallBoards::emptyAll()
{
    const int answer = QMessageBox::question(this, tr("Empty all"), tr("Remove everything from all small boards?"),
                                             QMessageBox::Yes | QMessageBox::No, QMessageBox::No);
    if (answer != QMessageBox::Yes)
        return;
    QStringList paths;
    for (const Student &student : qAsConst(m_students))
        paths.append(student.path);
    ZelXPainterBase::clearFootpath(paths);
}

/** As pictures. */
bool SmallBoards::saveAll()
{
    const QString parent =
        QFileDialog::getExistingDirectory(this, tr("Save all"), usersFolder(QStandardPaths::PicturesLocation));
    if (parent.isEmpty())
        return false;
    // Pictures that exist are not written again.
    const QString time = QDateTime::currentDateTime().toString(QStringLiteral("yyyy-MM-dd hh-mm-ss"));
    const QDir folder(parent + '/' + tr("Small boards %1").arg(time));
    bool isEmpty = true;
    for (Student &student : m_students) {
        const QList<QByteArray> records = MoleDataManagerLi::instance()->getFootPathList(student.path);
        if (records.isEmpty())
            continue;
        isEmpty = false;
        if (!folder.mkpath(".")) {
            QMessageBox::warning(this, tr("Save all"), tr("The folder could not be made: %1").arg(folder.path()));
            return false;
        }
        ZelPainterMngr *painter = ZelPainterMngr::getInstance();
        const BoardDocument document = documentOf(student.board);
        painter->changeTotalPageCount(document.pageSize.width(), document.pageSize.height(), document.pageCount);
        painter->savePngFromSmallBlackboard(folder.filePath(ZelUtils::toPathEscaped(student.name) + ".png"), records);
        student.saved.insert(m_group, records);
    }
    if (isEmpty) {
        statusBar()->showMessage(tr("There is nothing on the boards to save."));
        return true;
    }
    statusBar()->showMessage(tr("The boards are being saved to %1").arg(folder.path()));
    auto *look = new QTimer(this);
    connect(look, &QTimer::timeout, this, [this, look, path = folder.path()] {
        if (ZelPainterMngr::getInstance()->filesLeft() > 0)
            return;
        look->deleteLater();
        statusBar()->showMessage(tr("The boards were saved to %1").arg(path));
    });
    look->start(200);
    return true;
}

/** The program would end without the pictures that are still to be made. */
void SmallBoards::finishSaving()
{
    const ZelPainterMngr *painter = ZelPainterMngr::getInstance();
    const int count = painter->filesLeft();
    if (count == 0)
        return;
    QProgressDialog progress(tr("The boards are still being saved."), tr("Stop saving"), 0, count, this);
    progress.setWindowTitle(tr("Save all"));
    QTimer look;
    connect(&look, &QTimer::timeout, &progress, [&] { progress.setValue(count - painter->filesLeft()); });
    look.start(100);
    progress.exec();
}
