/*
 * Clears the plain surroundings of a picture: cutOut() decodes the bytes into ARGB pixels, starts
 * clearFrom() at the pixels along the four edges and packs what is left as PNG. The pixels
 * themselves are the shared state, as a cleared one has alpha 0 and is near to nothing, which
 * marks it as done and makes later starts on it end at once.
 */
#include "cutout.h"

#include "zel_guard/picturefile.h"

#include <QBuffer>
#include <QImageReader>

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace {

/** By how much each of the three parts of a colour may differ. Photos of a plain wall need about this. */
constexpr int Tolerance = 40;

bool isNear(QRgb colour, QRgb other)
{
    // Without the alpha test, a black background would match its own cleared pixels, whose value
    // is 0, and clearFrom() would never end.
    return qAlpha(colour) != 0 && std::abs(qRed(colour) - qRed(other)) <= Tolerance &&
           std::abs(qGreen(colour) - qGreen(other)) <= Tolerance && std::abs(qBlue(colour) - qBlue(other)) <= Tolerance;
}

QRgb *line(QImage &picture, int y)
{
    return reinterpret_cast<QRgb *>(picture.scanLine(y));
}

/** Clears the area around the point that has its colour, line piece by line piece. */
void clearFrom(QImage &picture, QPoint start)
{
    // Kept by value, since this pixel is cleared too. Comparing with the start, not with the
    // neighbour, keeps a gradient from creeping on: a red of 200 takes in 160 to 240.
    const QRgb colour = line(picture, start.y())[start.x()];
    std::vector<QPoint> next{start};
    while (!next.empty()) {
        const QPoint at = next.back();
        next.pop_back();
        QRgb *pixels = line(picture, at.y());
        if (!isNear(pixels[at.x()], colour))
            continue;
        int left = at.x();
        int right = at.x() + 1;
        while (left > 0 && isNear(pixels[left - 1], colour))
            --left;
        while (right < picture.width() && isNear(pixels[right], colour))
            ++right;
        std::fill(pixels + left, pixels + right, 0);
        for (const int y : {at.y() - 1, at.y() + 1}) {
            if (y < 0 || y >= picture.height())
                continue;
            const QRgb *neighbours = line(picture, y);
            for (int x = left; x < right; ++x) {
                // One point for each run of near pixels will do, as it is widened to both sides
                // when its turn comes.
                if (isNear(neighbours[x], colour) && (x == left || !isNear(neighbours[x - 1], colour)))
                    next.push_back({x, y});
            }
        }
    }
}

} // namespace

QByteArray cutOut(const QByteArray &bytes)
{
    QBuffer source;
    source.setData(PictureFile::withoutTexts(bytes));
    QImageReader reader(&source);
    reader.setAutoTransform(true);
    if (reader.format().startsWith("svg") || PictureFile::hasTooManyPixels(reader))
        return QByteArray();
    QImage picture = reader.read().convertToFormat(QImage::Format_ARGB32);
    if (picture.isNull())
        return QByteArray();

    for (int x = 0; x < picture.width(); ++x) {
        clearFrom(picture, {x, 0});
        clearFrom(picture, {x, picture.height() - 1});
    }
    for (int y = 0; y < picture.height(); ++y) {
        clearFrom(picture, {0, y});
        clearFrom(picture, {picture.width() - 1, y});
    }
    QBuffer result;
    picture.save(&result, "PNG");
    return result.data();
}
