#include "boardwindow.h"

#include "pageframe.h"
#include "toolpalette.h"

#include <QCloseEvent>
#include <QFileDialog>
#include <QLabel>
#include <QMessageBox>
#include <QScreen>
#include <QStandardPaths>
#include <QToolBar>

#include <cmath>

using Painter = ZelPainterBase::ZelPainter;

namespace {
/** A place in the user's own folder for documents. */
QString documents(const QString &name = QString())
{
    return QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) + '/' + name;
}
} // namespace

BoardWindow::BoardWindow(const BoardPlace &place)
    : m_frame(new PageFrame(this))
    , m_board(makeBoard(m_frame, place))
    , m_palette(new ToolPalette(this))
    , m_pageLabel(new QLabel(this))
{
    setWindowTitle(place.deviceCode == 1 ? tr("Board") : tr("Board %1").arg(place.deviceCode));
    setCentralWidget(m_frame);
    m_frame->setBoard(m_board);
    addToolBar(Qt::LeftToolBarArea, m_palette);
    addActions();
    connectBoard();
    m_board->setBoardToolNew(m_palette->tool().get());
    m_board->setFocus(); // shortcuts belong to the focused board
    showPage();
    resize(sizeHint().boundedTo(screen()->availableSize()));
}

BoardWindow::~BoardWindow() = default;

void BoardWindow::closeEvent(QCloseEvent *event)
{
    event->setAccepted(m_board->canClose());
}

void BoardWindow::addActions()
{
    QToolBar *bar = addToolBar(tr("Board"));
    bar->setMovable(false);
    const auto add = [bar](const char *icon, const QString &text, auto *receiver, auto slot) {
        QAction *action = bar->addAction(QIcon(QStringLiteral(":/host/icons/%1.svg").arg(icon)), text, receiver, slot);
        bar->widgetForAction(action)->setObjectName(icon);
        return action;
    };
    add("open", tr("Open"), this, &BoardWindow::open)->setShortcut(QKeySequence::Open);
    add("save", tr("Save"), this, &BoardWindow::save)->setShortcut(QKeySequence::Save);
    add("export", tr("Save as picture"), this, &BoardWindow::savePicture);
    bar->addSeparator();
    add("undo", tr("Undo"), m_board, &Painter::slotUndo);
    m_redo = add("redo", tr("Redo"), m_board, &Painter::slotRedo);
    m_redo->setEnabled(false);
    bar->addSeparator();
    add("clear", tr("Clear the board"), m_board, &Painter::clearRequested);

    auto *space = new QWidget(bar);
    space->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
    bar->addWidget(space);
    add("previous", tr("Previous page"), this, [this] { turnPages(-1); });
    bar->addWidget(m_pageLabel);
    add("next", tr("Next page"), this, [this] { turnPages(1); });
}

void BoardWindow::connectBoard()
{
    connect(m_palette, &ToolPalette::toolChosen, m_board,
            [this](const BoardToolBase &tool) { m_board->setBoardToolNew(&tool); });
    // The board changes the tool itself, for instance after it has pasted something.
    connect(m_board, &Painter::boardToolNewChanged, this, &BoardWindow::showTool);
    connect(m_board, &Painter::currentPageChanged, this, &BoardWindow::showPage);
    connect(m_board, &Painter::redoStatusChanged, m_redo, &QAction::setEnabled);

    const auto explainMissingCloud = [this] {
        QMessageBox::information(this, windowTitle(), tr("This program has no cloud and no desktop to share."));
    };
    connect(m_board, &Painter::uploadToCloudAndOpen, this, explainMissingCloud);
    connect(m_board, &Painter::openDesktopSharing, this, explainMissingCloud);
    connect(m_board, &Painter::requestHomeworkFile, this, explainMissingCloud);
}

void BoardWindow::open()
{
    const QString path = QFileDialog::getOpenFileName(this, tr("Open"), documents(), tr("Board documents (*.wbf)"));
    if (!path.isEmpty())
        m_board->openFile(path, true);
}

void BoardWindow::save()
{
    QString path =
        QFileDialog::getSaveFileName(this, tr("Save"), documents("board.wbf"), tr("Board documents (*.wbf)"));
    if (path.isEmpty())
        return;
    if (QFileInfo(path).suffix().isEmpty())
        path += ".wbf";
    // Afterwards the board counts as saved, so its copy for the next start must not be older than this file.
    m_board->autosaveWbf(false);
    if (m_board->save(path, 0u))
        return;
    m_board->setIsDataChanged(true);
    QMessageBox::warning(this, tr("Save"), tr("The board could not be written to %1.").arg(path));
}

void BoardWindow::savePicture()
{
    QString path =
        QFileDialog::getSaveFileName(this, tr("Save as picture"), documents("board.png"), tr("Pictures (*.png)"));
    if (path.isEmpty())
        return;
    if (QFileInfo(path).suffix().isEmpty())
        path += ".png";
    if (!m_board->grab().save(path))
        QMessageBox::warning(this, tr("Save as picture"), tr("The picture could not be written to %1.").arg(path));
}

void BoardWindow::turnPages(int count)
{
    m_board->turnToPage(std::round(m_board->getCurrentTargetPageIndex()) + count, true, true);
}

void BoardWindow::showPage()
{
    const int page = qRound(m_board->getCurrentPageIndex()) + 1;
    m_pageLabel->setText(tr("Page %1 of %2").arg(page).arg(m_board->getPageNum()));
}

void BoardWindow::showTool()
{
    if (const BoardToolBase *tool = m_board->getBoardToolNewSelected())
        m_palette->showTool(*tool);
}
