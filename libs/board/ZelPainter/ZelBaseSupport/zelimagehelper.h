#pragma once

#include "zelpainterglobal.h"

#include <QObject>
#include <QPixmap>
#include <QPoint>
#include <QRect>
#include <QSize>

#include <utility>
#include <vector>

class ImageDownloader;
class ZelXPainter;

/**
 * Finds size and place for the pictures of an X board: files, pixels, pieces of the screen, addresses, the photos of a
 * phone and stickers. On a shared board each picture lies a step beside the one before, and the fourth where the first
 * one was. One per board, which is its parent. GUI thread only.
 */
class ZELPAINTER_EXPORT ZelImageHelper : public QObject
{
    Q_OBJECT

public:
    explicit ZelImageHelper(ZelXPainter *painter);

    // Each answers an ImageHandler::Result. The user has heard why a picture was refused, and the board may be gone.
    int pixRequested(const QPixmap &picture);
    /** At a point of the widget, as large on the board as the size says. */
    int pixRequested(const QPixmap &picture, QPointF point, QSize size);
    int pixRequestedPath(const QString &path);
    int pixRequestedGrabImage(const QPixmap &picture);
    int pixRequestedMaterialLibrary(const QPixmap &picture, const QString &id, bool isUrl);
    int pixRequestedThumPximapWithUrl(const QPixmap &thumbnail, const QString &url);

    void pixRequestedUrl(const QString &url);
    /** Up to six addresses without scheme, with the pictures' sizes. They share the visible part of the board. */
    void pixRequested(const std::vector<std::pair<QString, QSize>> &photos);
    void emojiRequested(short code);

    void resetEmojiPlacement() { m_emojiCount = 0; }
    /** For a board that got another name. */
    void resetInsertOffset();

private slots:
    void onDownloadImageFinished(const QImage &picture);
    void onPainterChangePage(double page);

private:
    bool useCascadePlacement() const;
    QSize availableSize() const;
    int refusal(const QPixmap &picture, bool isThumbnail) const;
    void takeNextStep(QSize &size, QPoint place);
    int insertPicture(const QPixmap &picture, QSize size, const QString &url, bool isThumbnail = false);
    ImageDownloader *downloader();
    void placeInCell(QSize size, const QString &address, const QRect &cell) const;

    ZelXPainter *const m_painter;
    /** Where the next picture goes, in pixels of the widget. */
    QPoint m_insertOffset;
    int m_step = 0;
    int m_emojiCount = 0;
    /** Made for the first address. */
    ImageDownloader *m_downloader = nullptr;
};
