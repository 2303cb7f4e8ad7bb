#include "phonephoto.h"

#include "buttonbar.h"

#include "LinkEngine/model.h"
#include "ZelCoreEngine/coreengine.h"
#include "imageuploader.h"

#include <QEvent>

PhonePhoto::PhonePhoto(ButtonBar *bar, ZelPainterBase::ZelPainter *board, const BoardPlace &place, QWidget *window)
    : QObject(window)
    , m_window(window)
    , m_boardName(place.name)
    , m_userId(place.userId)
{
    bar->add(PlacePhonePhoto, "phone", tr("Photo from the phone"), {}, this, &PhonePhoto::ask);
    connect(ImageUploader::instance(), &ImageUploader::acceptUploadImage, board, [this, board] {
        if (isWantedHere())
            board->imageRequested(ImageUploader::instance()->pixmap());
    });
    window->installEventFilter(this);
}

bool PhonePhoto::isWantedHere() const
{
    return ImageUploader::instance()->whiteboardName() == m_boardName;
}

void PhonePhoto::ask()
{
    ImageUploader *uploader = ImageUploader::instance();
    if (!isWantedHere())
        uploader->cleanContainer(); // another window may have it
    uploader->initContainer(m_window);
    // The photo is signed with it.
    ZelEngine::CoreEngine::instance()->setAccountName(Model::getInstance()->getUserName(m_userId));
    uploader->uploadByQRCode(m_boardName);
}

bool PhonePhoto::eventFilter(QObject *, QEvent *event)
{
    // The code's window would stay on the screen. Minimising hides a window, too, but by an event of the system.
    if (event->type() == QEvent::Hide && !event->spontaneous() && isWantedHere())
        ImageUploader::instance()->cleanContainer();
    return false;
}
