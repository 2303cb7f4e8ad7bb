#include "zelx/picturedecoder.h"

#include "ZelUtils/zelutils.h"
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

namespace {

/** From here on the board's pictures are only decoded as large as they are shown. */
const qint64 manyPixels = 50000000;
const qint64 mostPixels = 100000000;
/** As many as a screen has. */
const qint64 quickPicture = 1920 * 1200;
const qint64 unnoticedMsec = 30;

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
    while (!all.waiting.empty() && !all.waiting.front().context)
        all.waiting.pop_front();
    if (all.isRunning || all.waiting.empty())
        return;
    all.isRunning = true;
    const Job job = std::move(all.waiting.front());
    all.waiting.pop_front();
    QThreadPool::globalInstance()->start([job] {
        const auto deliver = [job, result = job.decode()] {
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

void PictureDecoder::decodeAside(QObject *context, const std::function<Result()> &decode,
                                 const std::function<void(const Result &)> &take)
{
    jobs().waiting.push_back({context, decode, take});
    startNextJob();
}

// Room

void PictureDecoder::setHeld(ZelXPixmap *picture, qint64 pixels)
{
    m_held += pixels - m_pixels.value(picture);
    if (pixels > 0)
        m_pixels.insert(picture, pixels);
    else
        m_pixels.remove(picture);
}

QSize PictureDecoder::findSize(ZelXPixmap *picture, QSize shown)
{
    QSize size = picture->getPictureSize();
    const qint64 others = m_held - m_pixels.value(picture);
    if (pixelsIn(size) > LargePicture || others >= manyPixels) {
        size = size.scaled(shown.boundedTo(size), Qt::KeepAspectRatio);
        // Much of it lies outside the window then.
        if (pixelsIn(size) > LargePicture)
            size *= std::sqrt(double(LargePicture) / pixelsIn(size));
        size = size.expandedTo(QSize(1, 1));
    }
    return makeRoom(pixelsIn(size), picture) ? size : QSize();
}

/** Takes the pixels of what is off the page, longest unseen first. */
bool PictureDecoder::makeRoom(qint64 pixels, ZelXPixmap *forPicture)
{
    qint64 missing = m_held - m_pixels.value(forPicture) + pixels - mostPixels;
    if (missing <= 0)
        return true;
    ZelGraphicsView *view = m_scene->getFirstView();
    const QRectF page = view ? view->getVisibleSceneRect() : QRectF();
    QList<ZelXPixmap *> unseen;
    for (auto it = m_pixels.cbegin(); it != m_pixels.cend(); ++it) {
        if (it.key() != forPicture && it.key()->canDropPixels() && !it.key()->getSceneRect().intersects(page))
            unseen.append(it.key());
    }
    std::sort(unseen.begin(), unseen.end(),
              [](const ZelXPixmap *a, const ZelXPixmap *b) { return a->getLastSeen() < b->getLastSeen(); });
    for (ZelXPixmap *picture : qAsConst(unseen)) {
        missing -= m_pixels.value(picture);
        picture->dropPixels();
        if (missing <= 0)
            return true;
    }
    return false;
}

// Requests of windows

void PictureDecoder::request(ZelXPixmap *picture, QSize shown)
{
    const auto isSame = [picture](const Request &request) { return request.picture == picture; };
    const auto known = std::find_if(m_requests.begin(), m_requests.end(), isSame);
    if (known != m_requests.end()) {
        known->shown = shown;
        return;
    }
    m_requests.append({picture, shown});
    // Others lose their pixels for it, and not while they are painted.
    if (m_requests.size() == 1 && !m_isDecoding)
        QMetaObject::invokeMethod(this, &PictureDecoder::decodeNext, Qt::QueuedConnection);
}

void PictureDecoder::decodeNext()
{
    while (!m_isDecoding && !m_requests.isEmpty()) {
        const Request request = m_requests.takeFirst();
        const QPointer<ZelXPixmap> picture = request.picture;
        // The page may have been turned meanwhile. Whoever is painted again asks again.
        ZelGraphicsView *view = m_scene->getFirstView();
        if (!picture || !picture->scene() || !picture->lacksPixels(request.shown) || !view ||
            !picture->getSceneRect().intersects(view->getVisibleSceneRect()))
            continue;
        const QSize size = findSize(picture, request.shown);
        if (size.isEmpty()) {
            qCInfo(logBoard) << "no room for the pixels of" << picture->getItemId().toString();
            continue;
        }
        m_isDecoding = true;
        const QByteArray file = picture->getFile();
        decodeAside(
            this,
            [file, size]() -> Result {
                return {ZelUtils::imageFromData(file, size, false), {}};
            },
            [this, picture, file, shown = request.shown](const Result &result) {
                m_isDecoding = false;
                if (picture && picture->scene()) {
                    if (picture->getFile() == file)
                        picture->takePixels(QPixmap::fromImage(result.image), shown);
                    picture->update(); // one that has another file by now asks again
                }
                decodeNext();
            });
    }
}

// What is decoded on the GUI thread

bool PictureDecoder::isQuick(QSize size) const
{
    return pixelsIn(size) <= quickPicture && m_spent < unnoticedMsec;
}

void PictureDecoder::addSpent(qint64 msec)
{
    if (m_spent == 0)
        QTimer::singleShot(0, this, [this] { m_spent = 0; });
    m_spent += msec + 1;
}
