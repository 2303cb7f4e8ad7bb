/*
 * Decodes pictures in batches on a pool thread and hands their pixels over on the GUI thread.
 * Windows come in through request and decodeNext, exports through prepare and prepareNext; both
 * call decodeSome with a callback that calls them again until it finds nothing to decode. Before a
 * picture joins a batch, findSize chooses its size from the tally of held pixels, and makeRoom may
 * take pixels from others. The job queue has no lock, so it must be used on the GUI thread alone;
 * just the decode function of a job runs elsewhere.
 */
#include "zelx/picturedecoder.h"

#include "zel_guard/picturefile.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/zelxpixmap.h"

#include <QCoreApplication>
#include <QThreadPool>
#include <QTimer>

#include <algorithm>
#include <cmath>
#include <deque>
#include <memory>
#include <utility>
#include <vector>

namespace {

/** From here on the board's pictures are only decoded as large as they are shown. */
const qint64 manyPixels = 50000000;
// The bound for all pictures of a board together. At four bytes a pixel, as in the formats that
// decode returns, this is 400 MB.
const qint64 mostPixels = 100000000;
/** Several times the files of a full lesson. A document can't hold more than 2 GB. */
const qint64 mostBytes = 500 * 1024 * 1024;
/** As many as a screen has. */
const qint64 quickPicture = 1920 * 1200;
// How long decoding may hold up the GUI thread in one turn of the event loop before isQuick
// refuses.
const qint64 unnoticedMsec = 30;

// The context tells whether the job is still wanted. It is looked at before the job starts and
// again before its result is taken.
struct Job
{
    QPointer<QObject> context;
    std::function<PictureDecoder::Result()> decode;
    std::function<void(const PictureDecoder::Result &)> take;
};

/** Of all boards. The next job starts when the last result was taken, or results would pile up. */
struct Jobs
{
    std::deque<Job> waiting;
    bool isRunning = false;
};

Jobs &jobs()
{
    static Jobs all;
    return all;
}

void startNextJob()
{
    Jobs &all = jobs();
    // Jobs whose context has gone are dropped undecoded once they reach the front.
    while (!all.waiting.empty() && !all.waiting.front().context)
        all.waiting.pop_front();
    if (all.isRunning || all.waiting.empty())
        return;
    all.isRunning = true;
    const Job job = std::move(all.waiting.front());
    all.waiting.pop_front();
    QThreadPool::globalInstance()->start([job] {
        // The capture runs the decoding here, on the pool thread; the body runs later on the GUI
        // thread.
        const auto deliver = [job, result = job.decode()] {
            // Cleared before the result is taken, because take may ask for another job, which can
            // then start at once. The call at the end finds it running and does nothing.
            jobs().isRunning = false;
            if (job.context)
                job.take(result);
            startNextJob();
        };
        QMetaObject::invokeMethod(qApp, deliver, Qt::QueuedConnection); // the application waits for its threads
    });
}

} // namespace

PictureDecoder::PictureDecoder(ZelGraphicsScene *scene, QObject *parent)
    : QObject(parent)
    , m_scene(scene)
{}

QImage PictureDecoder::decode(const QByteArray &file, QSize max, bool applyOrientation)
{
    const QImage picture = PictureFile::imageFromData(file, max, applyOrientation);
    return picture.convertToFormat(picture.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied
                                                             : QImage::Format_RGB32);
}

void PictureDecoder::decodeAside(QObject *context, const std::function<Result()> &decode,
                                 const std::function<void(const Result &)> &take)
{
    jobs().waiting.push_back({context, decode, take});
    startNextJob();
}

// Room

void PictureDecoder::Tally::set(ZelXPixmap *picture, qint64 amount)
{
    // The total moves by the difference: from 300 to 100 it loses 200, and an unknown picture
    // counts as 0 before. The keys are plain pointers that makeRoom follows, so a picture must be
    // set to 0 before it is deleted.
    total += amount - amounts.value(picture);
    if (amount > 0)
        amounts.insert(picture, amount);
    else
        amounts.remove(picture);
}

bool PictureDecoder::hasRoomFor(ZelXPixmap *picture, qint64 bytes) const
{
    // The new file replaces the present one, which therefore doesn't count.
    return m_bytes.total - m_bytes.amounts.value(picture) + bytes <= mostBytes;
}

QSize PictureDecoder::findSize(ZelXPixmap *picture, QSize shown)
{
    QSize size = picture->getPictureSize();
    const qint64 others = m_pixels.total - m_pixels.amounts.value(picture);
    // A picture of 6000 x 4000 has 24 million pixels and is too large to be decoded whole. Shown
    // at 3000 x 2000 it gets that size; shown in full it is reduced by the root of 12/24 to 4243 x
    // 2828.
    if (pixelsIn(size) > LargePicture || others >= manyPixels) {
        size = size.scaled(shown.boundedTo(size), Qt::KeepAspectRatio);
        // Much of it lies outside the window then.
        if (pixelsIn(size) > LargePicture)
            size *= std::sqrt(double(LargePicture) / pixelsIn(size));
        // A very thin picture may have been rounded to a side of 0, and an empty size would mean
        // that there is no room.
        size = size.expandedTo(QSize(1, 1));
    }
    return makeRoom(pixelsIn(size), picture) ? size : QSize();
}

/** Takes the pixels of what is off the page, longest unseen first. */
bool PictureDecoder::makeRoom(qint64 pixels, ZelXPixmap *forPicture)
{
    // If the others hold 95 million and this one needs 12, then 7 million must go.
    qint64 missing = m_pixels.total - m_pixels.amounts.value(forPicture) + pixels - mostPixels;
    if (missing <= 0)
        return true;
    ZelGraphicsView *view = m_scene->getFirstView();
    // Without a view the page is empty and intersects nothing, so every picture that can drop its
    // pixels may lose them.
    const QRectF page = view ? view->getVisibleSceneRect() : QRectF();
    // Collected first, since setHeld changes the hash and nothing may do that while the iterator
    // runs.
    QList<ZelXPixmap *> unseen;
    for (auto it = m_pixels.amounts.cbegin(); it != m_pixels.amounts.cend(); ++it) {
        if (it.key() != forPicture && it.key()->canDropPixels() && !it.key()->getSceneRect().intersects(page))
            unseen.append(it.key());
    }
    std::sort(unseen.begin(), unseen.end(),
              [](const ZelXPixmap *a, const ZelXPixmap *b) { return a->getLastSeen() < b->getLastSeen(); });
    for (ZelXPixmap *picture : qAsConst(unseen)) {
        // Read before the pixels are dropped, as the entry may be gone afterwards.
        missing -= m_pixels.amounts.value(picture);
        picture->dropPixels();
        if (missing <= 0)
            return true;
    }
    // What was dropped on the way stays dropped, even though it wasn't enough.
    return false;
}

// Requests of windows

void PictureDecoder::request(ZelXPixmap *picture, QSize shown)
{
    const auto isSame = [picture](const Request &request) { return request.picture == picture; };
    const auto known = std::find_if(m_requests.begin(), m_requests.end(), isSame);
    // A picture that asks again keeps its place and just changes its size.
    if (known != m_requests.end()) {
        known->shown = shown;
        return;
    }
    // A request that finds others waiting needs no call of its own: the one already posted, or the
    // callback of the running batch, gets to it.
    m_requests.append({picture, shown});
    // Others lose their pixels for it, and not while they are painted.
    if (m_requests.size() == 1 && !m_isDecoding)
        QMetaObject::invokeMethod(this, &PictureDecoder::decodeNext, Qt::QueuedConnection);
}

void PictureDecoder::decodeNext()
{
    if (m_isDecoding)
        return;
    dropUnseenRequests();
    // True while a batch is on its way. The callback comes through the event loop and not from
    // within decodeSome, so this assignment can't overwrite the false that it sets.
    m_isDecoding = decodeSome(m_requests, [this] {
        m_isDecoding = false;
        decodeNext();
    });
}

/** The page may have been turned meanwhile. Whoever is painted again asks again. */
void PictureDecoder::dropUnseenRequests()
{
    ZelGraphicsView *view = m_scene->getFirstView();
    const QRectF page = view ? view->getVisibleSceneRect() : QRectF();
    const auto isUnseen = [&page](const Request &request) {
        return !request.picture || !request.picture->getSceneRect().intersects(page);
    };
    m_requests.erase(std::remove_if(m_requests.begin(), m_requests.end(), isUnseen), m_requests.end());
}

// Exports

void PictureDecoder::prepare(const QRectF &part, double scale, QObject *context, const std::function<void()> &then)
{
    QList<Request> missing;
    const auto add = [&missing, scale](ZelXPixmap *picture) {
        const QSize shown = picture ? picture->getShownSize(scale) : QSize();
        if (picture && picture->lacksPixels(shown))
            missing.append({picture, shown});
    };
    add(m_scene->getSkin());
    // The cast gives null for shapes that aren't pictures, and add passes over null.
    for (ZelXShape *shape : m_scene->getShapesIn(part))
        add(dynamic_cast<ZelXPixmap *>(shape));
    prepareNext(missing, context, then);
}

void PictureDecoder::prepareNext(QList<Request> missing, const QPointer<QObject> &context,
                                 const std::function<void()> &then)
{
    if (!context)
        return;
    // The callback outlives this call, so it shares the list. decodeSome takes entries out of it,
    // and the next round finds what is left.
    const auto rest = std::make_shared<QList<Request>>(std::move(missing));
    if (!decodeSome(*rest, [=] { prepareNext(*rest, context, then); }))
        then();
}

/** The next ones, as many as make up a screen: small ones go together. False when nothing is left to decode. */
bool PictureDecoder::decodeSome(QList<Request> &requests, const std::function<void()> &done)
{
    struct Order
    {
        Request request;
        QByteArray file;
        QSize size;
        QImage image;
    };
    const auto orders = std::make_shared<std::vector<Order>>();
    qint64 pixels = 0;
    while (!requests.isEmpty() && pixels < quickPicture) {
        const Request request = requests.takeFirst();
        ZelXPixmap *picture = request.picture;
        // Checked now and not when it was asked for: the picture may have been deleted, taken off
        // the board or given its pixels meanwhile.
        if (!picture || !picture->scene() || !picture->lacksPixels(request.shown))
            continue;
        const QSize size = findSize(picture, request.shown);
        if (size.isEmpty()) {
            qCInfo(logBoard) << "no room for the pixels of" << picture->getItemId().toString();
            continue;
        }
        orders->push_back({request, picture->getFile(), size, QImage()});
        // Counts the whole picture, not the size it is decoded to. Of pictures with a million
        // pixels three go together, since two are still below 2,304,000.
        pixels += pixelsIn(picture->getPictureSize());
    }
    // The callback isn't called in this case; the caller has to finish by itself.
    if (orders->empty())
        return false;
    // The pool thread works on the copies of file and size in the orders and leaves the pictures
    // alone. The images come back in the orders too, so the result stays empty.
    decodeAside(
        this,
        [orders]() -> Result {
            for (Order &order : *orders)
                order.image = decode(order.file, order.size, false);
            return {};
        },
        [orders, done](const Result &) {
            for (const Order &order : *orders) {
                ZelXPixmap *picture = order.request.picture;
                if (!picture || !picture->scene())
                    continue;
                // An image of a file that was replaced during the decoding is thrown away.
                if (picture->getFile() == order.file)
                    picture->takePixels(QPixmap::fromImage(order.image), order.request.shown);
                picture->update(); // one that has another file by now asks again
            }
            done();
        });
    return true;
}

// What is decoded on the GUI thread

bool PictureDecoder::isQuick(QSize size) const
{
    return pixelsIn(size) <= quickPicture && m_spent < unnoticedMsec;
}

void PictureDecoder::addSpent(qint64 msec)
{
    // The first decoding of a turn sets a timer that clears the sum when the event loop runs
    // again.
    if (m_spent == 0)
        QTimer::singleShot(0, this, [this] { m_spent = 0; });
    // The extra millisecond keeps the sum above 0, so that short decodings count and no second
    // timer starts. Three of 9 ms make 30, and isQuick then refuses.
    m_spent += msec + 1;
}
