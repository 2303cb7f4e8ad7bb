#pragma once

#include <QColor>
#include <QImage>

#include <functional>

class QGraphicsScene;
class QPixmap;
class QRectF;
class QString;
class QStringList;
class ZelGraphicsView;

/**
 * Boards as pictures and PDFs, for the view's exports and for small boards that are put into files. All but
 * `paintInSteps` run at once and leave the board as it was. What fails leaves an old file as it was.
 */
namespace BoardPictures {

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
/** A name without the ending of a picture format gets PNG data. Any thread may call it. */
bool write(const QString &file, QImage picture);

// Sheets of paper (boardpictures_sheets.cpp)
bool savePdf(ZelGraphicsView &view, const QString &file);
/** Gets each sheet of the PDF, one at a time. False when the board is too large. */
bool paintSheets(ZelGraphicsView &view, const std::function<void(const QImage &)> &take);

/** No export paints more. */
constexpr double MostPixels = 60e6;
/** Paints the source, a part of the board, over the target, a part of the picture. */
void paintScene(QGraphicsScene *scene, QImage &picture, const QRectF &target, const QRectF &source);

} // namespace BoardPictures
