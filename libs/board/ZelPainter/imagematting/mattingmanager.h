#pragma once

#include "imagematting/imagemattingprivate.h"
#include "zelpainterglobal.h"

#include <QObject>
#include <QPointer>
#include <QTimer>

#include <memory>

class ImageMattingProgressWidget;
class MattingProxyWidget;
class ZelGraphicsContextMenu;
class ZelGraphicsScene;
class ZelSceneControl;
class ZelXPixmap;
class ZelXShape;

/**
 * Has a server remove the background of a picture, and puts the result in the place of the picture, for everybody and
 * as one step. Meanwhile a veil lies over the picture and the menu's button is grey; nothing else waits. Made and owned
 * by the selection control. GUI thread only.
 */
class ZELPAINTER_EXPORT MattingManager : public QObject
{
    Q_OBJECT

public:
    MattingManager(ZelSceneControl *parent, ZelGraphicsScene *scene);
    ~MattingManager() override;

    /** Starts with a picture, and ignores anything else. */
    void matting(ZelXShape *shape);
    /** The picture is leaving the board. The server goes on: the result counts if the picture is back by then. */
    void abortMatting(ZelGraphicsContextMenu *menu);
    /** For a picture of the board. The veil does not come back. */
    void hideMattingWidgets();
    /** A picture was moved, scaled or turned. */
    void updateWidgetGeometry(const ZelXPixmap *picture);

    /** The picture of the latest removal, also when that has ended. */
    ZelXPixmap *getPixmap() const;
    /** Ends what is going on. */
    void setPixmap(ZelXPixmap *picture);

public slots:
    /** The server's answer for the picture, with the address of the result. */
    void onMattingFinished(bool status, const QString &newImageUrl);

private:
    void startMatting(ZelXPixmap *picture);
    void onUploadFinished(bool isStored);
    void matting(const QString &uuid, const QString &src);
    void replaceOldImage();
    void onResultDownloaded(bool isShown);
    void exchange(ZelXPixmap *source, ZelXPixmap *result);
    void mattingFailed();
    void endMatting();

    void showProgressWidget();
    void showFailWidget();
    void updateProgressGeometry();
    void updateFailGeometry();

    ZelSceneControl *m_control;
    QPointer<ZelGraphicsScene> m_scene;
    QPointer<ZelXPixmap> m_pixmap;
    /** Not on the board yet, and nobody else's. */
    QPointer<ZelXPixmap> m_newPixmap;
    QString m_newImageUrl;
    /** All that one removal waits for ends with this: upload, answer and download. */
    std::unique_ptr<QObject> m_removal;
    ImageMattingPrivate *d;
    QTimer m_tipTime;

    // They lie on the picture and go with it.
    QPointer<MattingProxyWidget> m_progressProxy;
    QPointer<MattingProxyWidget> m_failProxy;
    QPointer<ImageMattingProgressWidget> m_progressWidget;
};
