#pragma once

#include <QColor>
#include <QImage>
#include <QRectF>
#include <QStringList>

#include <functional>

class QGraphicsScene;
class QPixmap;
class QString;
class ZelGraphicsView;

/**
 * Boards as pictures and PDFs, for the view's exports and for small boards that are put into files. All but
 * `paintInSteps` run at once and leave the board as it was. What fails leaves an old file as it was. Pictures that take
 * long to decode are only painted if `PictureDecoder::prepare` has made them ready.
 */
namespace BoardPictures {

/** A picture of the whole board while it is being painted. */
struct TallPicture
{
    /** Null when there is nothing on the board, or too much. */
    QImage picture;
    QRectF content;
    QStringList texts;
    /** So far it is painted. */
    int bottom = 0;
};
TallPicture beginTallPicture(const ZelGraphicsView &view, const QColor &background, const QStringList &texts);
/** Where on the board the next part lies. */
QRectF nextPart(const TallPicture &tall);
/** The next part. False when there is none left. */
bool paintNextPart(ZelGraphicsView &view, TallPicture &tall);

/** The board down to its lowest item, with the texts in a strip below. */
bool save(ZelGraphicsView &view, const QString &file, const QColor &background, const QStringList &texts);
/** Draws the board over a picture. */
bool saveOver(ZelGraphicsView &view, const QString &file, const QPixmap &below, Qt::AspectRatioMode mode);
void drawOver(ZelGraphicsView &view, QPixmap &pixmap);
/** The board down to its lowest item, with the caption below. */
QImage paintWithCaption(ZelGraphicsView &view, const QColor &background, const QString &caption, int minHeight);
/**
 * Paints the board down to its lowest item, a part in each pass of the event loop, so nobody may change it meanwhile.
 * Gives null when there is nothing on it.
 */
void paintInSteps(ZelGraphicsView &view, const QColor &background, const std::function<void(const QImage &)> &take);
/** In the format of the name's ending, or else PNG. Empty when that fails. Any thread may call both. */
QByteArray encode(const QString &file, QImage picture);
bool write(const QString &file, QImage picture);

// Sheets of paper (boardpictures_sheets.cpp)
bool savePdf(ZelGraphicsView &view, const QString &file);
/** The sheets of a board while they are being painted. */
struct Sheets
{
    /** On the board. */
    double top = 0;
    int number = 0;
    bool isLast = false;
};
/** Where on the board the next sheet lies, about, and how many of its pixels go to a scene unit. */
QRectF nextSheet(ZelGraphicsView &view, const Sheets &sheets);
double sheetScale(ZelGraphicsView &view);
/** Null when the board is too large. */
QImage paintNextSheet(ZelGraphicsView &view, Sheets &sheets);
/** Gets each sheet of the PDF, one at a time. False when the board is too large. */
bool paintSheets(ZelGraphicsView &view, const std::function<void(const QImage &)> &take);

/** No export paints more. */
constexpr double MostPixels = 60e6;
/** Paints the source, a part of the board, over the target, a part of the picture. */
void paintScene(QGraphicsScene *scene, QImage &picture, const QRectF &target, const QRectF &source);

} // namespace BoardPictures
