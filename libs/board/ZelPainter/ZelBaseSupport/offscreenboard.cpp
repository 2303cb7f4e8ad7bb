#include "ZelBaseSupport/offscreenboard.h"

#include "LinkEngine/commandgroup.h"
#include "LinkEngine/model.h"
#include "sync/boardplayer.h"
#include "view/boardpictures.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxpixmap.h"
#include "zelxpainter.h"

#include <QCoreApplication>

static const QColor background(0x21, 0x21, 0x21);

OffscreenBoard::OffscreenBoard()
{
    moveToThread(QCoreApplication::instance()->thread());
}

OffscreenBoard::~OffscreenBoard() = default;

void OffscreenBoard::show(const QByteArrayList &records, const BoardPages &pages)
{
    m_isBusy = true;
    QMetaObject::invokeMethod(
        this, [=] { load(records, pages); }, Qt::QueuedConnection);
}

void OffscreenBoard::paint()
{
    QMetaObject::invokeMethod(
        this,
        [this] {
            BoardPictures::paintInSteps(*m_board, background, [this](const QImage &picture) { emit painted(picture); });
        },
        Qt::QueuedConnection);
}

void OffscreenBoard::makeBoard()
{
    const BoardPages pages;
    m_board = std::make_unique<ZelXPainter>(nullptr, pages.size.width(), pages.size.height(), pages.count, ResizeFit,
                                            true, 0);
    // It takes no part in the class: a change of groups would empty it.
    m_board->setIsOnline(false);
    if (const QPointer<Model> model = Model::getInstance())
        disconnect(model->getCommandGroup(), nullptr, m_board.get(), nullptr);
    m_board->initName(QStringLiteral("AsyncOperatePainter"), BoardClassroom, true);
    connect(m_board.get(), &ZelXPainter::finishDownloadPixmap, this, &OffscreenBoard::updateBusy);
}

void OffscreenBoard::load(const QByteArrayList &records, const BoardPages &pages)
{
    if (!m_board)
        makeBoard();
    m_isPlayed = false;
    m_isBusy = true; // a picture of the board before may just have come
    ZelGraphicsScene *scene = m_board->getScene();
    m_board->clearAll(false);
    // The background is no item, and the scene would keep the old one.
    const std::unique_ptr<ZelXPixmap> oldBackground(scene->getSkin());
    scene->clearSkin();
    // A board with something on it keeps its size.
    m_board->changeTotalPageCount(pages.size.width(), pages.size.height(), pages.count);
    m_board->setRemoteData(records, false);
    scene->getBoardPlayer()->afterHistory([this] {
        m_isPlayed = true;
        updateBusy();
    });
}

void OffscreenBoard::updateBusy()
{
    m_isBusy = !m_isPlayed || m_board->isDownloadingPixmap();
}
