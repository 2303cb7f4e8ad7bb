/*
 * Puts a board into a window with its tools, buttons, page label and file, and keeps it in step
 * with other views of the same board. Buttons call the board, and the board's signals come back to
 * showHistory(), showPage(), showTool() and noteChange(), which update what the window shows. An
 * opened document takes two steps: shareDocument() at the end of reading, then a queued call that
 * passes it to the BoardFile and to the other views. Those are a student's small board and the
 * online classroom windows that otherSharedWindows() finds.
 */
#include "boardwindow.h"

#include "boardexport.h"
#include "boardfile.h"
#include "markbuttons.h"
#include "mediabuttons.h"
#include "pageframe.h"
#include "phonephoto.h"
#include "picturebuttons.h"
#include "roomonscreen.h"
#include "savedialog.h"
#include "shapebutton.h"
#include "slides.h"
#include "toolpalette.h"

#include "LinkEngine/model.h"
#include "RulerGaugeTool/rulergaugetoolwidget.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelUtils/zelsettings.h"
#include "ZelWidgets/simplemessagepopup.h"
#include "multioperate/zelscenecontrol.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxtext.h"

#include <QApplication>
#include <QCloseEvent>
#include <QDeadlineTimer>
#include <QFileInfo>
#include <QKeyEvent>
#include <QLabel>
#include <QMenu>
#include <QMessageBox>
#include <QTimer>
#include <QToolButton>

#include <algorithm>
#include <utility>

using Painter = ZelPainterBase::ZelPainter;

namespace {

/** Does what the key does with Ctrl: a text that is being typed takes it first, else the board's own action. */
void pressOnBoard(Painter *board, Qt::Key key)
{
    QKeyEvent offer(QEvent::ShortcutOverride, key, Qt::ControlModifier);
    // A new event counts as accepted, so without this every offer would look taken.
    offer.ignore();
    QCoreApplication::sendEvent(board, &offer);
    if (offer.isAccepted()) {
        QKeyEvent press(QEvent::KeyPress, key, Qt::ControlModifier);
        QCoreApplication::sendEvent(board, &press);
        return;
    }
    const QList<QAction *> actions = board->actions();
    for (QAction *action : actions) {
        if (action->shortcut() == QKeySequence(Qt::CTRL + key))
            action->trigger();
    }
}

QString titleFor(const BoardPlace &place)
{
    if (!place.title.isEmpty())
        return place.title;
    if (place.isXBoard)
        return BoardWindow::tr("X board");
    // Board number 1 is plain Board, number 2 is Board 2.
    return place.deviceCode == 1 ? BoardWindow::tr("Board") : BoardWindow::tr("Board %1").arg(place.deviceCode);
}

} // namespace

// The board's callback reads m_file only when it is called. Until m_file is made there is no file
// to ask, so the board must not open anything while the window is being built.
BoardWindow::BoardWindow(const BoardPlace &place)
    : m_place(place)
    , m_frame(new PageFrame(this))
    , m_board(makeBoard(m_frame, place, [this] { return m_file->mayOpen(); }))
    , m_slides(place.hasSlides ? new Slides(m_board) : nullptr)
    , m_measuringTools(makeMeasuringTools(m_frame, place))
    , m_palette(new ToolPalette(this))
    , m_bar(new ButtonBar(tr("Board"), this))
    , m_pageLabel(new QLabel(this))
    , m_file(new BoardFile(m_board, m_slides, titleFor(place), place.keptAs, this))
{
    setCentralWidget(m_frame);
    m_frame->setBoard(m_board, m_measuringTools);
    m_board->setEraserGestureProxy(m_frame); // or hands that land beside the page would not wipe
    if (m_slides) {
        connect(m_slides, &Slides::changed, this, &BoardWindow::showDocument);
        connect(m_slides, &Slides::loaded, m_file, &BoardFile::setUnsaved);
    }
    addShapeButton(m_palette, m_board);
    addToolBar(Qt::LeftToolBarArea, m_palette);
    addActions(place);
    connectBoard();
    m_board->setBoardToolNew(m_palette->tool().get());
    m_board->setFocus(); // shortcuts belong to the focused board
    // Before joinDocument(), which sets the star again if the small board brings unsaved work.
    m_file->setUnsaved(false);
    joinDocument();
    resize(sizeHint().boundedTo(roomOnScreen(*this)));
}

BoardWindow::~BoardWindow()
{
    // While they go, they still tell what ends with them.
    m_board->disconnect(this);
    // Children are deleted by the base class, after this class's own members are gone, so a late
    // signal would reach a half-destroyed window.
    m_file->disconnect(this);
}

void BoardWindow::restore()
{
    m_file->restore();
}

void BoardWindow::closeEvent(QCloseEvent *event)
{
    // Whoever still shows the same board keeps it.
    const QList<BoardWindow *> others = otherSharedWindows();
    // Another view keeps the work alive: the small board while this one is online, or a visible
    // window of the same lesson. Then mayClose() is not called at all, so neither a question is
    // asked nor a copy made.
    const bool isShownElsewhere =
        (m_place.smallBoard && m_board->isOnline()) ||
        std::any_of(others.begin(), others.end(), [](const QWidget *w) { return w->isVisible(); });
    event->setAccepted(m_board->canClose() && (isShownElsewhere || m_file->mayClose()));
}

/** A dialog or another window ends the typing. Whoever was in the middle of a word goes on after it. */
bool BoardWindow::event(QEvent *event)
{
    if (event->type() == QEvent::WindowDeactivate) {
        if (ZelXText *text = static_cast<ZelGraphicsView *>(m_board)->getCurrentEditingText()) {
            m_openText = text;
            m_caret = text->textCursor();
        }
    } else if (event->type() == QEvent::WindowActivate) {
        // Put off until the current events are done, so that the selection and the active window
        // have settled. If the window is not active by then, m_openText stays for the next
        // activation; otherwise it is emptied, so one interruption resumes the typing at most
        // once.
        QTimer::singleShot(0, this, [this] {
            if (!isActiveWindow()) // one dialog follows another
                return;
            const QPointer<ZelXText> text = std::exchange(m_openText, nullptr);
            // After the dialog something else may be selected, for instance a new picture. Who comes back with a press
            // on the board does what he presses.
            if (!text || QApplication::mouseButtons() ||
                !static_cast<ZelGraphicsView *>(m_board)->getSceneCtl()->isSelected(text))
                return;
            text->startEdit();
            text->setTextCursor(m_caret);
        });
    }
    return QMainWindow::event(event);
}

void BoardWindow::addActions(const BoardPlace &place)
{
    addToolBar(m_bar);
    // The board has most of these keys itself.
    m_bar->add(PlaceOpen, "open", tr("Open"), QKeySequence::Open, m_board, &Painter::showLoadDialog)
        ->setShortcut(QKeySequence::Open);
    QAction *save = m_bar->add(PlaceSave, "save", tr("Save"), QKeySequence::Save, m_file, &BoardFile::save);
    save->setShortcut(QKeySequence::Save);
    auto *saveMenu = new QMenu(this);
    saveMenu->addAction(tr("Save as…"), m_file, &BoardFile::saveAs, Qt::CTRL + Qt::SHIFT + Qt::Key_S);
    m_bar->addMenu(save, saveMenu);
    // The action itself does nothing; addExports() gives its button a menu.
    addExports(m_bar->add(PlaceExport, "export", tr("Export"), {}, this, [] {}));

    m_undo = m_bar->add(PlaceUndo, "undo", tr("Undo"), Qt::CTRL + Qt::Key_Z, m_board, &Painter::slotUndo);
    m_redo = m_bar->add(PlaceRedo, "redo", tr("Redo"), Qt::CTRL + Qt::Key_Y, m_board, &Painter::slotRedo);
    // When nothing can be undone, the board may have been cleared; noteNewStart() checks that
    // itself and leaves a board with content alone.
    connect(static_cast<ZelGraphicsView *>(m_board), &ZelGraphicsView::undoStatusChanged, this,
            [this](bool isPossible) {
                m_canUndo = isPossible;
                showHistory();
                if (!isPossible)
                    m_file->noteNewStart();
            });
    connect(m_board, &Painter::redoStatusChanged, this, [this](bool isPossible) {
        m_canRedo = isPossible;
        showHistory();
    });

    const auto addKeyButton = [this](int place, const char *icon, const QString &text, Qt::Key key) {
        m_bar->add(place, icon, text, Qt::CTRL + key, this, [this, key] { pressOnBoard(m_board, key); });
    };
    addKeyButton(PlaceCopy, "copy", tr("Copy"), Qt::Key_C);
    addKeyButton(PlacePaste, "paste", tr("Paste"), Qt::Key_V);

    m_bar->add(PlaceClear, "clear", tr("Clear the board"), {}, this, &BoardWindow::clear);

    addPictureButtons(m_bar, m_board, place, this);
    // The bar of homework windows is full.
    if (!place.homework && !ZelEngine::CoreEngine::instance()->webServerBase().isEmpty())
        new PhonePhoto(m_bar, m_board, place, this);
    addMediaButton(m_bar, m_board, this);
    if (place.isXBoard)
        m_palette->leaveOutMark(GradeBad);
    // Whether homework may be undone is asked again after a mark.
    if (place.homework)
        connect(addMarkButtons(m_bar, m_palette, m_board), &QAction::triggered, this, &BoardWindow::showHistory);

    if (place.online) {
        m_online = m_bar->add(PlaceShare, "online", tr("Share with the class"), {}, this, &BoardWindow::share);
        m_online->setCheckable(true);
        m_online->setChecked(true);
        if (place.deviceCode == 1) {
            m_bar->add(PlaceSecondBoard, "second-board", tr("Reopen the second board"), {}, this,
                       &BoardWindow::secondBoardWanted);
        }
    }

    addLineButton(PlaceLineUp, "line-up", tr("Scroll up"), "turnToPrevLine");
    QAction *previous =
        m_bar->add(PlacePreviousPage, "previous", tr("Previous page"), Qt::Key_PageUp, this, [this] { turnPage(-1); });
    m_bar->add(PlacePageLabel, m_pageLabel);
    QAction *next = m_bar->add(PlaceNextPage, "next", tr("Next page"), Qt::Key_PageDown, this, [this] { turnPage(1); });
    // Small boards have no page keys, and slides are none of the board's business.
    const QList<QAction *> keys = m_board->actions();
    const auto hasPageKey = [](const QAction *key) { return key->shortcut() == Qt::Key_PageUp; };
    // If the board has the key already, a second action with it would be ambiguous to Qt, and
    // neither would be triggered.
    if (std::none_of(keys.begin(), keys.end(), hasPageKey)) {
        previous->setShortcut(Qt::Key_PageUp);
        next->setShortcut(Qt::Key_PageDown);
    }
    addLineButton(PlaceLineDown, "line-down", tr("Scroll down"), "turnToNextLine");
    // No signal has come yet, so the buttons have to be set once by hand.
    showHistory();
}

void BoardWindow::share(bool on)
{
    // If the user wants to keep what was drawn alone, the button springs back and the board stays
    // offline.
    if (on && !mayLoseDrawnAlone(m_online->text())) {
        m_online->setChecked(false);
        return;
    }
    setOnline(m_board, m_measuringTools, on);
    if (m_place.smallBoard)
        m_board->setIsDataChanged(isWindowModified()); // so far the small one has known
    // Counted after the switch, as the mark for mayLoseDrawnAlone(). Offline at 40 changes and
    // still 40 on return: no question. At 43 something was drawn alone, and the file is asked
    // whether it may be lost.
    m_sharedChanges = static_cast<ZelGraphicsView *>(m_board)->getScene()->getChangeCount();
    showHistory();
    joinDocument();
}

/** A classic board brings it along. */
bool BoardWindow::mayLoseDrawnAlone(const QString &title)
{
    const quint64 changes = static_cast<ZelGraphicsView *>(m_board)->getScene()->getChangeCount();
    return !m_place.isXBoard || m_board->isOnline() || changes == m_sharedChanges || m_file->mayLose(title);
}

void BoardWindow::addExports(QAction *action)
{
    const QString pictures = tr("Pictures (*.png)");
    auto *menu = new QMenu(this);
    const auto add = [this, menu](const QString &text, const QString &ending, const QString &filter, Export write) {
        menu->addAction(text, this, [=] { exportBoard(text, ending, filter, write); });
    };
    add(tr("This page as a picture"), "png", pictures, BoardExport::savePage);
    add(tr("Whole board as a picture"), "png", pictures, BoardExport::saveWholeBoard);
    add(tr("PDF to print"), "pdf", tr("PDF documents (*.pdf)"), BoardExport::savePdf);
    ButtonBar::setMenu(m_bar->widgetForAction(action), menu);
}

/** Goes on while it is held. The board's interface does not know lines, so they are called by name. */
void BoardWindow::addLineButton(int place, const char *icon, const QString &text, const char *turn)
{
    auto *button = new QToolButton;
    button->setObjectName(icon);
    button->setIcon(ButtonBar::picture(icon));
    button->setToolTip(text);
    button->setAutoRaise(true);
    // The focus stays on the board, which needs it for its shortcuts and for a text being typed.
    button->setFocusPolicy(Qt::NoFocus);
    button->setAutoRepeat(true);
    m_bar->add(place, button);
    // The name is kept as a bare pointer, so it has to be a string literal or live as long as the
    // button. Each repeat while the button is held is one more click and calls the slot once more.
    connect(button, &QToolButton::clicked, m_board, [this, turn] { QMetaObject::invokeMethod(m_board, turn); });
}

void BoardWindow::connectBoard()
{
    connect(m_palette, &ToolPalette::toolChosen, m_board, [this](const BoardToolBase &tool) {
        // Who picks a tool is done with the interrupted text, so it is not opened again when the
        // window is activated.
        m_openText = nullptr;
        m_board->setBoardToolNew(&tool);
    });
    connect(m_palette, &ToolPalette::clearWanted, this, &BoardWindow::clear);
    connect(m_palette, &ToolPalette::measuringToolWanted, this, [this](RulerGaugeTool type) {
        const auto [isOpen, problem] = m_measuringTools->createRulerGaugeAsTool(type);
        if (!isOpen && !problem.isEmpty())
            SimpleMessagePopup::popupSimpleMessage(problem, m_measuringTools, 0);
    });
    // The board changes the tool itself, for instance after it has pasted something.
    connect(m_board, &Painter::boardToolNewChanged, this, &BoardWindow::showTool);
    connect(m_board, &Painter::currentPageChanged, this, &BoardWindow::showPage);
    connect(m_board, &Painter::dataModified, this, &BoardWindow::noteChange);
    if (m_place.smallBoard)
        connect(m_place.smallBoard, &Painter::dataModified, this, &BoardWindow::noteChange);
    connect(m_file, &BoardFile::nameChanged, this, [this] {
        showDocument();
        shareFile();
    });
    const ZelXDataMgr *documents = static_cast<ZelGraphicsView *>(m_board)->getScene()->getDataMgr();
    connect(documents, &ZelXDataMgr::signalClearBoard, this, &BoardWindow::forgetDocument);
    // Queued, since takeRestored() may show dialogs and open another file, and the data manager
    // should have finished its own work by then.
    connect(documents, &ZelXDataMgr::autosavedWbfLoaded, m_file, &BoardFile::takeRestored, Qt::QueuedConnection);
    connect(documents, &ZelXDataMgr::autosaveFailed, this, [this] {
        // The exchange comes last in the condition, so the one message is not used up while the
        // board is unkept or has nothing unsaved.
        if (m_place.keptAs > 0 && isWindowModified() && !std::exchange(m_hasToldOfCopy, true))
            SimpleMessagePopup::popupSimpleMessage(
                tr("The disk takes no copy of this board for the next start. Save it elsewhere."), m_board, 0);
    });
    // The pages are passed on at once; path, name and star follow in the queued call. The flag is
    // captured here, so a change to it in between does not reach takeOpened().
    connect(m_board, &Painter::endLoadWbf, this, [this] {
        shareDocument();
        // The board learns the document's name right after it has read it.
        const auto showOpened = [this, isUnsaved = m_board->isDataChanged()] {
            m_file->takeOpened(isUnsaved);
            shareDocument();
            shareFile();
            // A large document has come to them in parts, before they knew of it.
            for (const BoardWindow *window : otherSharedWindows()) {
                window->m_board->setIsDataChanged(isUnsaved);
                window->m_file->setUnsaved(isUnsaved);
            }
        };
        QMetaObject::invokeMethod(this, showOpened, Qt::QueuedConnection);
    });

    if (const QPointer<Model> classroom = Model::getInstance())
        connect(classroom, &Model::wbfOwnerInform, this, &BoardWindow::showDocument, Qt::QueuedConnection);

    const auto refuse = [this](const QString &text) { QMessageBox::information(this, windowTitle(), text); };
    connect(m_board, &Painter::uploadToCloudAndOpen, this, [this, refuse](const QString &path) {
        if (!insertMedia(m_board, path, this))
            refuse(tr("Pictures, sounds, films and board documents can be dropped here."));
    });
    connect(m_board, &Painter::requestHomeworkFile, this, [this, refuse](const QString &fileId) {
        if (!playMedia(m_board, fileId, this))
            refuse(tr("This file is not on this computer."));
    });
}

/** What the class tells a large board anew is no change of the small one, which was there before. */
void BoardWindow::noteChange()
{
    // While the board is online, the small board's flag decides; offline or without a small one,
    // the large board's. This method only sets the star; saving, opening and clearing take it
    // away.
    Painter *board = m_place.smallBoard && m_board->isOnline() ? m_place.smallBoard : m_board;
    if (board->isDataChanged())
        m_file->setUnsaved(true);
}

void BoardWindow::finishSending() const
{
    // Each turn handles events for at most 10 milliseconds, without user input, so nothing new is
    // drawn here while waiting. After two seconds it goes on even if echoes are outstanding, so a
    // lost connection cannot hang the window.
    const ZelGraphicsScene *scene = static_cast<ZelGraphicsView *>(m_board)->getScene();
    const QDeadlineTimer patience(2000);
    while (m_board->isOnline() && scene->isAwaitingAnyEcho() && !patience.hasExpired())
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 10);
}

/** Both sizes of a student's board have one file. */
void BoardWindow::shareFile()
{
    if (!m_place.smallBoard || !m_board->isOnline())
        return;
    finishSending(); // what was just drawn is in the file, too
    // The document first, the flag after it, so that what stays on the small board is the large
    // one's flag and not what reading the document may have left.
    restoreDocument(m_place.smallBoard, documentOf(m_board));
    m_place.smallBoard->setIsDataChanged(m_board->isDataChanged());
    m_file->setUnsaved(m_board->isDataChanged());
}

void BoardWindow::showDocument()
{
    const QString name = m_file->name();
    // Who may not save the document should know.
    const bool belongsToOthers = m_place.isXBoard && !m_board->isWbfOwner();
    const QString title = belongsToOthers ? tr("%1 (document of others)").arg(titleFor(m_place)) : titleFor(m_place);
    // Qt puts the star at [*] while the window is modified: Lesson.wbf* - Board 2.
    setWindowTitle(name.isEmpty() ? title + "[*]" : name + "[*] - " + title);
    m_frame->setPageSize({m_board->getPageWidth(), m_board->getPageHeight()});
    m_board->resetVisibleRect();
    showPage();
}

void BoardWindow::exportBoard(const QString &title, const QString &ending, const QString &filter, Export write)
{
    // A skin alone is worth saving, even with nothing drawn on it.
    if (m_board->isEmpty() && m_board->getSkinOriginImage().isNull()) {
        QMessageBox::information(this, title, tr("There is nothing on the board to save."));
        return;
    }
    const QString path = askWhereToSave(this, title, m_file->proposedPath(ending), filter);
    if (path.isEmpty())
        return;
    // Holds copies, as an export may end long after this method has returned.
    const auto tell = [this, title, path](bool isWritten) {
        if (!isWritten)
            QMessageBox::warning(this, title, tr("The file could not be written: %1").arg(path));
    };
    // Begun at once, the file dialog would stay on the screen until the first part is painted.
    QTimer::singleShot(50, this, [=] { write(m_board, path, tell); });
}

/** The board asks by itself. */
void BoardWindow::clear()
{
    const BoardToolEraser clearAll(EraserClearAll);
    if (!m_board->isEmpty())
        m_board->setBoardToolNew(&clearAll);
}

void BoardWindow::forgetDocument()
{
    // Called when the board is cleared: the other windows each have a BoardFile of their own,
    // whose path and name would outlive the lesson's document.
    m_file->forget();
    for (const BoardWindow *window : otherSharedWindows())
        window->m_file->forget();
}

/** Those that show the same lesson. */
QList<BoardWindow *> BoardWindow::otherSharedWindows() const
{
    QList<BoardWindow *> windows;
    for (QWidget *widget : QApplication::topLevelWidgets()) {
        auto *window = qobject_cast<BoardWindow *>(widget);
        // Membership works both ways: a window that is offline is on nobody's list and gets an
        // empty one itself. So windows drawn on alone are left out.
        const bool isInClass = window && window->m_place.type == BoardClassroom && window->m_board->isOnline();
        if (isInClass && window != this && m_place.type == BoardClassroom && m_board->isOnline())
            windows.append(window);
    }
    return windows;
}

/** The class's records of a document arrive after its pages. */
void BoardWindow::shareDocument()
{
    showDocument();
    if (m_place.smallBoard)
        takeDocument(m_place.smallBoard, documentOf(m_board));
    // The others only update their title and page; calling shareDocument() there would send the
    // document back here, without end.
    for (BoardWindow *window : otherSharedWindows()) {
        takeDocument(window->m_board, documentOf(m_board));
        window->showDocument();
    }
}

void BoardWindow::joinDocument()
{
    // The opposite way to shareDocument(): a window that is new or comes back online takes over
    // what the others have. Offline the list of others is empty.
    if (m_place.smallBoard) {
        restoreDocument(m_board, documentOf(m_place.smallBoard));
        // An empty small board has nothing to lose, whatever its flag says.
        m_file->setUnsaved(m_place.smallBoard->isDataChanged() && !m_place.smallBoard->isEmpty());
    }
    for (const BoardWindow *window : otherSharedWindows())
        takeDocument(m_board, documentOf(window->m_board));
    showDocument();
}

void BoardWindow::turnPage(int step)
{
    if (m_slides) {
        // A document that was just opened belongs to the slide that is about to go.
        ZelXDataMgr *documents = static_cast<ZelGraphicsView *>(m_board)->getScene()->getDataMgr();
        // The document's calls first, since handling them may queue more for this window, such as
        // the one made at endLoadWbf; then the window's own. Afterwards nothing queued for the old
        // slide is left to arrive on the new one.
        QCoreApplication::sendPostedEvents(documents, QEvent::MetaCall);
        QCoreApplication::sendPostedEvents(this, QEvent::MetaCall);
        m_slides->show(m_slides->current() + step);
    } else if (step < 0)
        goPrevPage(m_board);
    else
        goNextPage(m_board);
}

void BoardWindow::showPage()
{
    if (m_slides) {
        m_pageLabel->setText(tr("Slide %1 of %2").arg(m_slides->current()).arg(Slides::Count));
        return;
    }
    // The index counts from 0 and may have a fraction: 1.4 is shown as page 2, 1.6 as page 3.
    const int page = qRound(m_board->getCurrentPageIndex()) + 1;
    m_pageLabel->setText(tr("%1 of %2").arg(page).arg(m_board->getPageNum()));
}

void BoardWindow::showHistory()
{
    // For homework, undo and redo are locked together, even if the board offers both.
    const bool mayUndo = !m_place.homework || mayUndoHomework(m_board);
    m_undo->setEnabled(mayUndo && m_canUndo);
    m_redo->setEnabled(mayUndo && m_canRedo);
}

void BoardWindow::showTool()
{
    if (const BoardToolBase *tool = m_board->getBoardToolNewSelected())
        m_palette->showTool(*tool);
}
