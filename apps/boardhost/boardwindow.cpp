#include "boardwindow.h"

#include "makeboard.h"
#include "pageframe.h"
#include "toolpalette.h"

#include <QFileDialog>
#include <QLabel>
#include <QMessageBox>
#include <QScreen>
#include <QToolBar>

BoardWindow::BoardWindow()
    : m_frame(new PageFrame(this))
    , m_board(makeBoard(m_frame))
    , m_palette(new ToolPalette(this))
    , m_pageLabel(new QLabel(this))
{
    setWindowTitle(tr("Board"));
    setCentralWidget(m_frame);
    m_frame->setBoard(m_board);
    addToolBar(Qt::LeftToolBarArea, m_palette);
    addActions();

    connect(m_palette, &ToolPalette::toolChosen, m_board,
            [this](const BoardToolBase &tool) { m_board->setBoardToolNew(&tool); });
    const BoardToolPen pen = m_palette->pen();
    m_board->setBoardToolNew(&pen);

    connect(m_board, &ZelPainterBase::ZelPainter::currentPageChanged, this, &BoardWindow::showPage);
    showPage();
    resize(sizeHint().boundedTo(screen()->availableSize()));
}

BoardWindow::~BoardWindow() = default;

QImage BoardWindow::picture() const
{
    QPixmap pixmap(PageFrame::PageSize);
    pixmap.fill(QColor(0x2E, 0x30, 0x37));
    m_board->savePngFile(pixmap);
    return pixmap.toImage();
}

void BoardWindow::addActions()
{
    QToolBar *bar = addToolBar(tr("Board"));
    bar->setMovable(false);
    bar->addAction(QIcon(":/host/icons/clear.svg"), tr("Clear the page"), m_board,
                   &ZelPainterBase::ZelPainter::clearRequested);
    bar->addAction(QIcon(":/host/icons/picture.svg"), tr("Save as picture"), this, &BoardWindow::savePicture);
    auto *space = new QWidget(bar);
    space->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
    bar->addWidget(space);
    bar->addWidget(m_pageLabel);
}

void BoardWindow::savePicture()
{
    QString path = QFileDialog::getSaveFileName(this, tr("Save as picture"), "board.png", tr("Pictures (*.png)"));
    if (path.isEmpty())
        return;
    if (!picture().save(path, "PNG"))
        QMessageBox::warning(this, tr("Save as picture"), tr("The picture could not be written to %1.").arg(path));
}

void BoardWindow::showPage()
{
    m_pageLabel->setText(
        tr("Page %1 of %2 ").arg(qRound(m_board->getCurrentPageIndex()) + 1).arg(std::max(1, m_board->getPageNum())));
}
