// Pictures, as the host's tool bar and dialogs ask for them.

#include "ZelTouchSupport/zeltouch.h"
#include "ZelUtils/zeltrack.h"
#include "imagehandler.h"
#include "zelgraphicsscene.h"
#include "zelpainter.h"

namespace {

QString emojiName(int code)
{
    static const QString names[] = {QStringLiteral("花心"), QStringLiteral("大哭"), QStringLiteral("破涕为笑"),
                                    QStringLiteral("笑脸"), QStringLiteral("晕"),   QStringLiteral("酷"),
                                    QStringLiteral("指针"), QStringLiteral("心"),   QStringLiteral("星")};
    // Codes 101 to 109 map to the nine names: 101 gives index 0, 109 gives index 8. With 100 the
    // index is -1 and with 110 it is 9, so both yield a null string instead of reading past the
    // table.
    const int index = code - 101;
    return index >= 0 && index < int(std::size(names)) ? names[index] : QString();
}

} // namespace

/** An insertion may show a box, and the host may close the board under it. */
void ZelPainter::endInsertion(const QPointer<ZelPainter> &board, bool emitSignal)
{
    // The pointer is null once the board is destroyed, so nothing is emitted for a board that has
    // gone.
    if (board && emitSignal)
        emit board->cutPictureFinished();
}

// False means that the handler reported Inserted. Every other result gives true, and so does a
// missing handler.
bool ZelPainter::imageRequested(QString filename, bool emitSignal)
{
    if (!imageHandler())
        return true;
    getScene()->clearSelectionZelx();
    return imageHandler()->insertImageFile(filename, emitSignal) != ImageHandler::Inserted;
}

// The result is true in every case. A null pixmap or a missing handler skips the insertion, but
// the signal still goes out when it is asked for.
bool ZelPainter::imageRequested(QPixmap *pixmap, bool emitSignal, QString url, bool isFullUrl)
{
    // Taken before the insertion, because afterwards this object may be gone; from then on only
    // the guarded pointer is used.
    const QPointer<ZelPainter> self(this);
    if (pixmap && imageHandler()) {
        QPixmap copy = *pixmap;
        ZelXPixmap *item = nullptr;
        imageHandler()->insertPixmap(copy, item, PixmapSourceDefault, url, isFullUrl);
    }
    endInsertion(self, emitSignal);
    return true;
}

bool ZelPainter::imageRequested(QPixmap &pixmap, QPointF &point, double virtualScale, QString url, bool isFullUrl)
{
    ZelXPixmap *item = nullptr;
    // Here a missing handler gives false, unlike in the overloads by file name and by source.
    return imageHandler() && imageHandler()->insertZelPixmap(pixmap, point, virtualScale, item, url, isFullUrl);
}

bool ZelPainter::imageRequested(QPixmap &pixmap, PixmapSource source, QString url, bool isFullUrl)
{
    ZelXPixmap *item = nullptr;
    return !imageHandler() ||
           imageHandler()->insertPixmapBySource(pixmap, item, source, url, isFullUrl) != ImageHandler::Inserted;
}

bool ZelPainter::imageRequested(std::vector<std::pair<QString, QSize>> images)
{
    if (!imageHandler())
        return false;
    const QPointer<ZelPainter> self(this);
    QList<ZelXShape *> inserted;
    const bool result = imageHandler()->insertImages(images, inserted);
    // Counting needs a living board. The result is a local by now, so returning it touches no
    // member.
    if (self)
        trackInsertedPictures(inserted.size());
    return result;
}

bool ZelPainter::imageCameraRequested(QPixmap &pixmap, bool emitSignal)
{
    const QPointer<ZelPainter> self(this);
    if (imageHandler())
        imageHandler()->insertCameraPixmap(pixmap);
    endInsertion(self, emitSignal);
    return true;
}

void ZelPainter::emojiRequested(short code)
{
    // Whatever is not a touch screen is reported as a mouse. The event is tracked before the
    // insertion, and also when there is no handler to insert anything.
    const bool isTouch = ZelTouch::deviceType() == ZelTouch::TouchScreen;
    ZelTrack::instance()->track(
        QStringLiteral("BBDrawingToolbarMenuItemSelection"),
        {{QStringLiteral("bb_scene"), QStringLiteral("图片编辑器")},
         {QStringLiteral("tool_name"), QStringLiteral("表情")},
         {QStringLiteral("toolbar_pattern"), QStringLiteral("标准")},
         {QStringLiteral("menuitem_name"), emojiName(code)},
         {QStringLiteral("input_device_type"), isTouch ? QStringLiteral("触屏") : QStringLiteral("鼠标")}});
    if (imageHandler())
        imageHandler()->insertEmoji(code);
}
