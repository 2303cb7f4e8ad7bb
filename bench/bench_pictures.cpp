#include "ZelPainterBaseInterface/zelxwebproxyhalvion.h"
#include "imagehandler.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"
#include "zelx/zelxdatamgr.h"

#include <benchmark/benchmark.h>

#include <QBuffer>
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QPainter>
#include <QThreadPool>

namespace {

/** A cut-out with alpha takes long to encode, and is small enough to travel whole. */
QPixmap cutOut(QSize size = QSize(600, 300))
{
    QImage image(size, QImage::Format_ARGB32);
    uint seed = 1;
    for (int y = 0; y < image.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            seed = seed * 1664525 + 1013904223;
            line[x] = qRgba(x / 3, y / 2, int(seed >> 27), 128 + int(seed >> 26));
        }
    }
    return QPixmap::fromImage(image);
}

qint64 encodingTime(const QPixmap &picture)
{
    QElapsedTimer timer;
    timer.start();
    QByteArray bytes;
    QBuffer buffer(&bytes);
    picture.save(&buffer, "PNG");
    return timer.nsecsElapsed();
}

/** How many times the picture could have been encoded meanwhile. Much below 1 means never, and below 2 once. */
void pictureIsEncodedOnce(benchmark::State &state)
{
    QPixmap picture = cutOut();
    const qint64 once = encodingTime(picture);
    QByteArray document;
    double inserting = 0, opening = 0;
    for (auto _ : state) {
        QElapsedTimer timer;
        timer.start();
        {
            ZelPainter board(nullptr, 1280, 590, 50, ResizeFit, false, 1);
            ZelXPixmap *item = nullptr;
            board.getScene()->getImageHandler()->insertPixmap(picture, item, 0, QString(), true);
            QCoreApplication::processEvents(); // its records come back
            for (int save = 0; save < 3; ++save)
                board.getScene()->getDataMgr()->writeToBytes(document, Board::SaveShownSize);
        }
        inserting = double(timer.restart()) * 1e6 / once;
        {
            ZelPainter board(nullptr, 1280, 590, 50, ResizeFit, false, 1);
            board.getScene()->getDataMgr()->load(document);
            QCoreApplication::processEvents();
            board.getScene()->getDataMgr()->writeToBytes(document, Board::SaveShownSize);
        }
        opening = double(timer.elapsed()) * 1e6 / once;
    }
    state.counters["insert and save"] = inserting;
    state.counters["open and save"] = opening;
}
BENCHMARK(pictureIsEncodedOnce)->Name("pictures: encodings of a cut-out")->Unit(benchmark::kMillisecond)->Iterations(5);

/** What the start of an upload costs the GUI thread, against the encoding that it brings about. */
void uploadStarts(benchmark::State &state)
{
    const QPixmap picture = cutOut({1920, 1080});
    const qint64 encoding = encodingTime(picture);
    qint64 starting = 0;
    int uploads = 0;
    for (auto _ : state) {
        ZelXWebProxyHalvion proxy;
        QElapsedTimer timer;
        timer.start();
        proxy.startUploadPix2Cos(QString::number(++uploads), picture);
        starting += timer.nsecsElapsed();
    }
    QThreadPool::globalInstance()->waitForDone();
    state.counters["of an encoding"] = double(starting) / uploads / encoding;
}
BENCHMARK(uploadStarts)->Name("pictures: start of an upload on an X board")->Iterations(5);

} // namespace
