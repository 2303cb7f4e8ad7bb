/*
 * Fills a hidden painter with records, watches until its pictures have come and emits it as
 * images. show(), paint() and noteSilent() just queue their work to the object's own thread, where
 * it runs in the order of the calls. There load() resets the board and starts a timer, whose ticks
 * let updateBusy() work out the flag that isBusy() reads from other threads. A caller shows a
 * board, waits until it is no longer busy and then paints.
 */
#include "ZelBaseSupport/offscreenboard.h"

#include "LinkEngine/commandgroup.h"
#include "LinkEngine/model.h"
#include "sync/boardplayer.h"
#include "view/boardpictures.h"
#include "zelgraphicsscene.h"
#include "zelx/zelxpixmap.h"
#include "zelxpainter.h"

#include <QCoreApplication>

#include <algorithm>
#include <chrono>

using namespace std::chrono_literals;

namespace {

const QColor background(0x21, 0x21, 0x21);
constexpr auto WatchInterval = 100ms;
constexpr auto RestOfTheSilent = 10min;
/** An address that was silent may have come back. */
const qint64 secondChanceMsec = 2000;

} // namespace

OffscreenBoard::OffscreenBoard()
{
    connect(&m_watch, &QTimer::timeout, this, &OffscreenBoard::updateBusy);
    // The constructor may run on another thread. The timer is a child of this object and moves
    // along with it.
    moveToThread(QCoreApplication::instance()->thread());
}

OffscreenBoard::~OffscreenBoard() = default;

void OffscreenBoard::show(const QByteArrayList &records, const BoardPages &pages)
{
    // Set before the work is queued. Otherwise isBusy() right after show() could still answer for
    // the board before.
    m_isBusy = true;
    QMetaObject::invokeMethod(
        this, [=] { load(records, pages); }, Qt::QueuedConnection);
}

void OffscreenBoard::paint()
{
    QMetaObject::invokeMethod(
        this,
        [this] {
            // load() makes the board, so a show() must have been queued before the first paint().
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
}

void OffscreenBoard::load(const QByteArrayList &records, const BoardPages &pages)
{
    if (!m_board)
        makeBoard();
    // Cleared before the records go in. Until afterHistory() sets it, the board counts as busy
    // even if no picture is awaited.
    m_isPlayed = false;
    m_isBusy = true; // a picture of the board before may just have come
    m_shown.start();
    m_watch.start(WatchInterval);
    ZelGraphicsScene *scene = m_board->getScene();
    m_board->clearAll(false);
    // The background is no item, and the scene would keep the old one.
    const std::unique_ptr<ZelXPixmap> oldBackground(scene->getSkin());
    // The unique_ptr deletes the old background when load() returns, after the scene was told to
    // clear it.
    scene->clearSkin();
    // A board with something on it keeps its size.
    m_board->changeTotalPageCount(pages.size.width(), pages.size.height(), pages.count);
    m_board->setRemoteData(records, false);
    scene->getBoardPlayer()->afterHistory([this] { m_isPlayed = true; });
}

void OffscreenBoard::updateBusy()
{
    const QStringList addresses = awaited();
    m_isBusy = !m_isPlayed || std::any_of(addresses.cbegin(), addresses.cend(),
                                          [this](const QString &address) { return isWorthWaiting(address); });
    // After this only the next load() starts the timer again.
    if (!m_isBusy)
        m_watch.stop();
}

QStringList OffscreenBoard::awaited() const
{
    QList<ZelXShape *> items = m_board->getScene()->getAllShapes();
    // The background is appended by hand because it is no item. It may be null, which the
    // dynamic_cast below passes on as null.
    items.append(m_board->getScene()->getSkin());
    QStringList addresses;
    for (ZelXShape *item : qAsConst(items)) {
        const auto *picture = dynamic_cast<ZelXPixmap *>(item);
        if (picture && !picture->getAwaited().isEmpty())
            addresses.append(picture->getAwaited());
    }
    return addresses;
}

bool OffscreenBoard::isWorthWaiting(const QString &address) const
{
    // An unknown address gives a default QDeadlineTimer, which has expired, so it is waited for.
    // One noted as silent four minutes ago is waited for during the first 2000 ms after load(),
    // then no longer, and without limit again once its ten minutes are over.
    return m_silent.value(address).hasExpired() || m_shown.elapsed() < secondChanceMsec;
}

void OffscreenBoard::noteSilent()
{
    QMetaObject::invokeMethod(
        this,
        [this] {
            const QStringList addresses = awaited();
            for (const QString &address : addresses)
                m_silent.insert(address, QDeadlineTimer(RestOfTheSilent));
        },
        Qt::QueuedConnection);
}
