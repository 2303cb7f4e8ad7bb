/*
 * Measures what pictures cost a board in processor time and memory: inserting, saving, opening,
 * uploading, removing a background and leafing through pages of photos. Times are divided by that
 * of one PNG encoding of the same picture, taken beforehand, so the counters are ratios that
 * depend little on the speed of the machine. Boards are built within the measured parts or before
 * them, depending on whether their own cost should count. The background removal talks to a local
 * WebServer, which has to be set as the base address before the board asks for anything.
 */
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBaseInterface/zelxwebproxyhalvion.h"
#include "imagehandler.h"
#include "multioperate/zelscenecontrol.h"
#include "webserver.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"
#include "zelx/zelxpixmap.h"

#include <benchmark/benchmark.h>

#include <QBuffer>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFile>
#include <QPainter>
#include <QThreadPool>

#include <ctime>

namespace {

/** A cut-out with alpha takes long to encode, and is small enough to travel whole. */
QPixmap cutOut(QSize size = QSize(600, 300))
{
    QImage image(size, QImage::Format_ARGB32);
    uint seed = 1;
    for (int y = 0; y < image.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            // The unsigned product wraps around, which is well defined. With a fixed start value
            // the picture is the same in every run.
            seed = seed * 1664525 + 1013904223;
            // The upper bits of the seed give blue from 0 to 31 and alpha from 128 to 191, so
            // neighbouring pixels differ irregularly and compress badly.
            line[x] = qRgba(x / 3, y / 2, int(seed >> 27), 128 + int(seed >> 26));
        }
    }
    return QPixmap::fromImage(image);
}

/** Of this program alone, in seconds. */
double processorTime()
{
    // Adds up all threads, so encoding on a worker counts too, while sleeping costs nothing.
    return double(std::clock()) / CLOCKS_PER_SEC;
}

double encodingTime(const QPixmap &picture)
{
    const double start = processorTime();
    QByteArray bytes;
    QBuffer buffer(&bytes);
    picture.save(&buffer, "PNG");
    return processorTime() - start;
}

/** How many times the picture could have been encoded meanwhile. Much below 1 means never, and below 2 once. */
void pictureIsEncodedOnce(benchmark::State &state)
{
    QPixmap picture = cutOut();
    const double once = encodingTime(picture);
    QByteArray document;
    double inserting = 0, opening = 0;
    for (auto _ : state) {
        double start = processorTime();
        {
            ZelPainter board(nullptr, 1280, 590, 50, ResizeFit, false, 1);
            ZelXPixmap *item = nullptr;
            board.getScene()->getImageHandler()->insertPixmap(picture, item, 0, QString(), true);
            QCoreApplication::processEvents(); // its records come back
            // Three saves, so that encoding anew for each of them would push the result to 3 or
            // more.
            for (int save = 0; save < 3; ++save)
                board.getScene()->getDataMgr()->writeToBytes(document, Board::SaveShownSize);
        }
        // Overwritten by each iteration: the counter shows the last one. The board's construction
        // and destruction are included.
        inserting = (processorTime() - start) / once;
        start = processorTime();
        {
            // A second board knows the picture only from the document, so this shows whether
            // saving encodes again what was just loaded.
            ZelPainter board(nullptr, 1280, 590, 50, ResizeFit, false, 1);
            board.getScene()->getDataMgr()->load(document);
            QCoreApplication::processEvents();
            board.getScene()->getDataMgr()->writeToBytes(document, Board::SaveShownSize);
        }
        opening = (processorTime() - start) / once;
    }
    state.counters["insert and save"] = inserting;
    state.counters["open and save"] = opening;
}
BENCHMARK(pictureIsEncodedOnce)->Name("pictures: encodings of a cut-out")->Unit(benchmark::kMillisecond)->Iterations(5);

/** What the start of an upload costs the GUI thread, against the encoding that it brings about. */
void uploadStarts(benchmark::State &state)
{
    const QPixmap picture = cutOut({1920, 1080});
    const double encoding = encodingTime(picture);
    qint64 starting = 0;
    int uploads = 0;
    for (auto _ : state) {
        ZelXWebProxyHalvion proxy;
        QElapsedTimer timer;
        timer.start();
        proxy.startUploadPix2Cos(QString::number(++uploads), picture);
        // Adds the time of the call alone, without the proxy's construction.
        starting += timer.nsecsElapsed();
    }
    // Encodings may still be running on the pool. They must end here, or they would slow down the
    // next benchmark.
    QThreadPool::globalInstance()->waitForDone();
    // Nanoseconds to seconds, per upload, per encoding: 5 starts of 10 ms together against an
    // encoding of 0.2 s give 0.01.
    state.counters["of an encoding"] = double(starting) / 1e9 / uploads / encoding;
}
BENCHMARK(uploadStarts)->Name("pictures: start of an upload on an X board")->Iterations(5);

/** The same for a removed background. Old picture and result are equally large, and only a small copy is made. */
void removalEncodesNothing(benchmark::State &state)
{
    QPixmap picture = cutOut({1200, 600});
    const double once = encodingTime(picture);
    WebServer cloud;
    // Writes straight into the server's table of files, so the result can be fetched under this
    // path.
    QBuffer result(&cloud.files["/result.png"]);
    picture.save(&result, "PNG");
    // Answers the removal request with the address of the prepared result. For other paths the
    // reply stays as the server passed it in.
    cloud.onRequest = [&cloud](const WebServer::Request &request, WebServer::Reply &reply) {
        const QByteArray answer = R"({"status": "SUCCESS", "dst": "%1/result.png"})";
        if (request.path == "/ai/rmbg")
            reply = {200, QByteArray(answer).replace("%1", cloud.address().toLatin1()), ""};
    };
    ZelEngine::CoreEngine::instance()->setWebApiBase(cloud.address());
    double removing = 0;
    for (auto _ : state) {
        ZelPainter board(nullptr, 1280, 590, 50, ResizeFit, false, 1);
        ZelXPixmap *item = nullptr;
        board.getScene()->getImageHandler()->insertPixmap(picture, item, 0, QString(), true);
        // The upload has to be over before the clock is read, or its encoding would be counted as
        // part of the removal.
        while (!item->isUploadFinished())
            QCoreApplication::processEvents();
        const double start = processorTime();
        board.getSceneCtl()->onClickMatting();
        // The old item leaves its scene when the removal is done. Waiting for events sleeps, so it
        // adds next to nothing to the processor time.
        while (item->scene())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        QCoreApplication::processEvents();
        removing = (processorTime() - start) / once;
    }
    // The setting is global and would otherwise still point to this server after it is gone.
    ZelEngine::CoreEngine::instance()->setWebApiBase(QString());
    state.counters["encodings"] = removing;
}
BENCHMARK(removalEncodesNothing)
    ->Name("pictures: encodings when a background is removed")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(5);

qint64 residentBytes()
{
    QFile statistics(QStringLiteral("/proc/self/statm"));
    // The second field of statm is the resident size in pages, here taken as 4096 bytes: 1200
    // pages give 4915200. Without the file the result is 0.
    return statistics.open(QIODevice::ReadOnly) ? statistics.readAll().split(' ').value(1).toLongLong() * 4096 : 0;
}

/** Of a board whose pages have all been looked at, four photos of 2 megapixels on each. */
qint64 memoryOfPhotos(int count)
{
    const QImage picture = cutOut({480, 270}).toImage().convertToFormat(QImage::Format_RGB32);
    const QPixmap photo =
        QPixmap::fromImage(picture.scaled(1920, 1080, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
    QByteArray document;
    {
        // This board only produces the document. It is gone before the first reading, so the
        // difference covers the board that loads it.
        ZelPainter board(nullptr, 1280, 590, 50, ResizeFit, false, 1);
        for (int i = 0; i < count; ++i) {
            ZelXPixmap *item = ZelXPixmap::create(board.getScene());
            // Two columns and rows 295 apart put four photos on a page of 590: photo 5 lies at
            // (640, 590), at the top of the second page. 200 photos fill all 50 pages.
            item->setPixmapInfo(photo, {i % 2 * 640.0, i / 2 * 295.0}, 0.25, QString(), true);
            board.getScene()->userAddShape(item, true);
        }
        board.getScene()->getDataMgr()->writeToBytes(document, Board::SaveFullSize);
    }
    QCoreApplication::processEvents();
    const qint64 before = residentBytes();
    ZelPainter board(nullptr, 1280, 590, 50, ResizeFit, false, 1);
    board.resize(1280, 590);
    board.getScene()->getDataMgr()->load(document);
    for (int page = 0; page < 50; ++page) {
        board.turnToPage(page, false, false);
        // Painting the page into a picture makes the board show its photos without a window on the
        // screen.
        board.grab();
    }
    return residentBytes() - before;
}

/** Each photo holds 8 MB once it is decoded. */
void memoryIsBounded(benchmark::State &state)
{
    double ratio = 0;
    for (auto _ : state) {
        const double few = double(memoryOfPhotos(20));
        // Ten times the photos: a ratio near 10 would mean that memory grows along with their
        // number.
        ratio = memoryOfPhotos(200) / few;
    }
    state.counters["against 20"] = ratio;
}
BENCHMARK(memoryIsBounded)->Name("pictures: memory of 200 photos")->Unit(benchmark::kMillisecond)->Iterations(1);

} // namespace
