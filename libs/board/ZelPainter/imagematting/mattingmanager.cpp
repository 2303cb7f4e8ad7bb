/*
 * Takes one removal at a time through a chain of callbacks: an address for the picture, the
 * server's answer, the download of the result, and the exchange on the board. The waiting steps
 * use m_removal as their context object, so endMatting cuts them off by destroying it. The state
 * in ImageMattingPrivate and the weak pointers to both pictures decide whether an answer still
 * counts. A failure goes through mattingFailed, which shows a tip for a moment where it can, while
 * a success calls endMatting first and then exchanges the pictures.
 */
#include "imagematting/mattingmanager.h"

#include "ZelPainterBaseInterface/zelwebproxy.h"
#include "commands/newcommands/commandfactory.h"
#include "imagematting/backgroundremoval.h"
#include "imagematting/imagemattingfailwidget.h"
#include "imagematting/imagemattingprogresswidget.h"
#include "multioperate/selectedmanager.h"
#include "multioperate/zelgraphicscontextmenu.h"
#include "multioperate/zelscenecontrol.h"
#include "statistics/buriedpointmanager.h"
#include "zel_guard/networkaccess.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"
#include "zelpainterlog.h"
#include "zelx/pixmapprivate.h"
#include "zelx/zelxpixmap.h"

#include <QGraphicsProxyWidget>
#include <QTime>
#include <QUrl>
#include <QUuid>

#include <algorithm>
#include <chrono>

using namespace std::chrono_literals;

namespace {

constexpr auto TipTime = 3s;
/** Smaller pictures have room for the percentage only. */
const QSizeF smallestForText(160, 40);
const int barMargin = 64;
const int widestBar = 800;

/** The text has places for an address and the time. */
void logStep(const QString &text, const QString &address)
{
    qCInfo(logBoard).noquote() << text.arg(NetworkAccess::loggable(QUrl(address)),
                                           QTime::currentTime().toString(QStringLiteral("hh:mm:ss.zzz")));
}

} // namespace

/** A widget that lies on a picture, upright however that is turned. Pens, fingers and files reach what is below it. */
class MattingProxyWidget : public QGraphicsProxyWidget
{
public:
    MattingProxyWidget(QWidget *widget, ZelXPixmap *picture)
        : QGraphicsProxyWidget(picture)
    {
        setWidget(widget);
        setAcceptedMouseButtons(Qt::NoButton);
        setAcceptHoverEvents(false);
        setAcceptDrops(false);
        setFocusPolicy(Qt::NoFocus);
    }

    /** In the upright coordinates around the centre of the picture. */
    void place(const QRect &rect)
    {
        // Widget and proxy both get the size as minimum and maximum, so that no size hint of the
        // content can stretch them.
        widget()->setFixedSize(rect.size());
        setMinimumSize(rect.size());
        setMaximumSize(rect.size());
        resize(rect.size());
        setPos(rect.topLeft());
        // This is the picture's origin seen from the proxy. For a rectangle at (-50, -15) it is
        // (50, 15), and turning back around that point keeps the proxy centred: a picture at 90
        // degrees gets a proxy at -90.
        setTransformOriginPoint(-rect.topLeft());
        setRotation(-parentItem()->rotation());
    }
};

MattingManager::MattingManager(ZelSceneControl *parent, ZelGraphicsScene *scene)
    : QObject(parent)
    , m_control(parent)
    , m_scene(scene)
    , d(new ImageMattingPrivate(this))
    , m_tipTime(this)
{
    m_tipTime.setSingleShot(true);
    m_tipTime.setInterval(TipTime);
    connect(&m_tipTime, &QTimer::timeout, this, &MattingManager::endMatting);
}

MattingManager::~MattingManager()
{
    hideMattingWidgets();
    // A result that is still being fetched has no other owner. After an exchange the pointer is
    // empty, and nothing is deleted.
    delete m_newPixmap;
}

ZelXPixmap *MattingManager::getPixmap() const
{
    return m_pixmap;
}

void MattingManager::setPixmap(ZelXPixmap *picture)
{
    // Has to come before the assignment, because endMatting takes the matting mark off the picture
    // that m_pixmap still names.
    endMatting();
    m_pixmap = picture;
}

// A removal: first the picture needs an address, then the server answers with the one of the result

void MattingManager::matting(ZelXShape *shape)
{
    // Null and shapes of other kinds both give null here and leave a running removal alone.
    auto *picture = dynamic_cast<ZelXPixmap *>(shape);
    if (!picture)
        return;
    // Comes before the branches, since they need m_removal as context and mattingFailed needs
    // m_pixmap for its tip.
    startMatting(picture);
    const QString address = picture->getPixmapUrl();
    if (!address.isEmpty()) {
        matting(picture->getItemId().toString(), address);
    } else if (picture->getPictureSize().isEmpty()) {
        mattingFailed();
    } else {
        // Connected before the upload starts, so that a result reported at once is not missed.
        connect(picture, &ZelXPixmap::uploadFinish, m_removal.get(), [this](bool isStored) {
            // One upload result is enough; a further uploadFinish would otherwise send a second
            // request.
            m_pixmap->disconnect(m_removal.get());
            onUploadFinished(isStored);
        });
        picture->startUpload(false);
    }
}

void MattingManager::startMatting(ZelXPixmap *picture)
{
    setPixmap(picture);
    // A new context for this removal. The one before, if it was still running, has been ended by
    // setPixmap.
    m_removal = std::make_unique<QObject>();
    m_pixmap->getPixmapPrivate()->setMatting(true);
    d->setState(ImageMattingPrivate::Running);
    m_control->setMattingBtnEnabled(false);
    showProgressWidget();
}

void MattingManager::onUploadFinished(bool isStored)
{
    if (isStored) {
        matting(QUuid::createUuid().toString(), m_pixmap->getPixmapUrl());
        return;
    }
    qCInfo(logBoard) << "Failed to upload the image.";
    mattingFailed();
}

/** The one place where a request leaves. */
void MattingManager::matting(const QString &uuid, const QString &src)
{
    logStep(QStringLiteral("【抠图】请求抠图开始,url[%1],当前时间%2"), src);
    const ZelGraphicsView *view = m_scene->getFirstView();
    if (ZelPainterBase::ZelWebProxy *proxy = view ? view->getWebProxy() : nullptr) {
        // An answer to an earlier request for the same picture must not count.
        const QString request = QUuid::createUuid().toString();
        // The proxy announces answers by a signal that carries an id, so the slot picks out its
        // own by comparing. The connection is made before the request is handed over.
        connect(proxy, &ZelPainterBase::ZelWebProxy::signalFinishMattingFinished, m_removal.get(),
                [this, request](const QString &id, bool isDone, const QString &result) {
                    if (id == request)
                        onMattingFinished(isDone, result);
                });
        proxy->mattingPixmap(request, src);
        return;
    }
    BackgroundRemoval::request(uuid, src, m_removal.get(),
                               [this](const QString &result) { onMattingFinished(!result.isEmpty(), result); });
}

void MattingManager::onMattingFinished(bool status, const QString &newImageUrl)
{
    // Drops an answer after a failure or an end, and also a second answer while the result of the
    // first is being downloaded, which is what a set m_newPixmap means.
    if (d->getState() != ImageMattingPrivate::Running || m_newPixmap)
        return;
    if (!m_pixmap) {
        endMatting();
        return;
    }
    // The proxy may report success without a usable web address. That counts as a failure, and the
    // tracker then gets an empty return_url.
    const bool isUsable = status && NetworkAccess::isWebAddress(QUrl(newImageUrl));
    m_newImageUrl = isUsable ? newImageUrl : QString();
    logStep(isUsable ? QStringLiteral("【抠图】服务端抠图成功,url[%1],当前时间%2")
                     : QStringLiteral("【抠图】服务端抠图失败,url[%1],当前时间%2"),
            newImageUrl);
    if (BuriedPointManager *tracker = m_scene->getBuriedPointManager())
        tracker->trackRemovePictureBackground(
            {{QStringLiteral("img_url"), m_pixmap->getPixmapUrl()}, {QStringLiteral("return_url"), m_newImageUrl}});
    if (!isUsable) {
        mattingFailed();
        return;
    }
    // The veil may have been hidden while the removal went on.
    if (m_progressWidget)
        m_progressWidget->onResultArrived();
    replaceOldImage();
}

/** Fetches the result. Until it is here nothing changes on the board. */
void MattingManager::replaceOldImage()
{
    // From here on m_newPixmap also blocks further answers in onMattingFinished.
    m_newPixmap = ZelXPixmap::create(m_scene);
    if (!m_newPixmap) {
        mattingFailed();
        return;
    }
    PixmapPrivate *about = m_newPixmap->getPixmapPrivate();
    about->setReplacedPicture(m_pixmap);
    about->setMattingResult(true);
    // Has to be in place before setRemotePixmap below, or an early end of the download would go
    // unnoticed.
    connect(about, &PixmapPrivate::imageDownloadFinished, m_removal.get(),
            [this](bool isShown) { onResultDownloaded(isShown); });
    // Its place is that of the picture when the exchange comes.
    m_newPixmap->setRemotePixmap(QSize(1, 1), QPointF(), 1, m_newImageUrl, true);
}

void MattingManager::onResultDownloaded(bool isShown)
{
    if (!isShown) {
        logStep(QStringLiteral("【抠图】下载抠图失败,url[%1],当前时间%2"), m_newImageUrl);
        mattingFailed();
        return;
    }
    logStep(QStringLiteral("【抠图】下载抠图成功,url[%1],当前时间%2"), m_newImageUrl);
    // After a reconnect another object may stand for the picture.
    auto *source = m_pixmap ? dynamic_cast<ZelXPixmap *>(m_scene->findShape(m_pixmap->getItemId())) : nullptr;
    // With the picture gone there is nothing to exchange and no place for a tip, so the removal
    // ends without one.
    if (!source) {
        logStep(QStringLiteral("【抠图】原图已经被删除，抠图失败,url[%1],当前时间%2"),
                m_pixmap ? m_pixmap->getItemId().toString() : QString());
        endMatting();
        return;
    }
    ZelXPixmap *result = m_newPixmap;
    // endMatting deletes whatever m_newPixmap names, so the result is taken out of it first.
    m_newPixmap.clear();
    endMatting();
    exchange(source, result);
}

// Gives the result the source's geometry, position, angle, layer and size lock, swaps the two with
// a single command, and then puts the selection back with the result in the source's place. The
// caller has already ended the removal and handed over the result.
void MattingManager::exchange(ZelXPixmap *source, ZelXPixmap *result)
{
    const bool isSelected = m_control->isSelected(source);
    // A drag ends here, as a step of its own.
    if (isSelected)
        m_control->stopOperation();
    result->setGeometryData(source->getShownGeometry(), false);
    result->setPosAndRotation(source->getX(), source->getY(), source->getRotation());
    result->ZelXShape::setZValue(source->getZValue());
    // An item that is locked altogether could not be taken off the board by an undo.
    if (source->isLockSize() && !source->isLockAll())
        result->setLockSize(true);

    // Taken before the command, while the source is still on the board. A selection of A, source,
    // B becomes A, result, B; if the source is not in it, the list stays as it was and is not used
    // below.
    QList<ZelXShape *> selection = m_control->getSelectedData();
    std::replace(selection.begin(), selection.end(), static_cast<ZelXShape *>(source),
                 static_cast<ZelXShape *>(result));
    // Without a selection a tool that only rests would be back in hand.
    const QPointer<SelectedManager> selected = m_control->getSelectedManager();
    const bool isTemporary = selected->isSelectionPending();
    if (isSelected)
        selected->setSelectionPending(false);
    Board::deleteItemsByCommand({source}, {result}, m_scene, true);
    // The command may have cost the selection manager its life, so the weak pointer is asked
    // again, and once more after the selection is set.
    if (!selected || !isSelected)
        return;
    m_control->setSelectedData(selection, false);
    if (selected)
        selected->setSelectionPending(isTemporary);
}

void MattingManager::mattingFailed()
{
    hideMattingWidgets();
    // A picture that is deleted or off the board cannot carry a tip, so the removal ends at once.
    if (!m_pixmap || !m_pixmap->scene()) {
        endMatting();
        return;
    }
    // While the tip is up this state turns away late answers. The timer then calls endMatting,
    // which gives the menu button back.
    d->setState(ImageMattingPrivate::Failed);
    showFailWidget();
    m_tipTime.start();
}

/** Lets go of all that the removal has. */
void MattingManager::endMatting()
{
    hideMattingWidgets();
    // Nothing is running, so the button and the picture's mark are left alone. This makes repeated
    // calls harmless, such as the one in setPixmap.
    if (d->getState() == ImageMattingPrivate::Idle)
        return;
    d->setState(ImageMattingPrivate::Idle);
    m_tipTime.stop();
    m_removal.reset();
    // It may be the one whose signal is being handled.
    if (m_newPixmap)
        m_newPixmap->deleteLater();
    m_newPixmap.clear();
    if (m_pixmap)
        m_pixmap->getPixmapPrivate()->setMatting(false);
    m_control->setMattingBtnEnabled(true);
}

void MattingManager::abortMatting(ZelGraphicsContextMenu *menu)
{
    // Only the veil or tip goes. State, m_removal and m_pixmap stay, so the answer can still be
    // used.
    hideMattingWidgets();
    if (!m_pixmap)
        return;
    PixmapPrivate *about = m_pixmap->getPixmapPrivate();
    if (about->isMatting())
        menu->setMattingBtnEnabled(true);
    // A picture that came from a removal remembers the one it replaced. The link is cleared below,
    // so its leaving the board is reported once.
    const ZelXPixmap *replaced = about->getReplacedPicture();
    if (!about->isMattingResult() || !replaced)
        return;
    if (BuriedPointManager *tracker = m_scene->getBuriedPointManager())
        tracker->trackDeleteReturnPicture({{QStringLiteral("img_url"), replaced->getPixmapUrl()},
                                           {QStringLiteral("return_url"), m_pixmap->getPixmapUrl()}});
    about->setReplacedPicture(nullptr);
}

// Veil and tip. They are children of the picture, so that they share its place and its layer, and leave with it

void MattingManager::showProgressWidget()
{
    // Has no parent, because a proxy embeds a top-level widget; the proxy then owns it.
    m_progressWidget = new ImageMattingProgressWidget(nullptr, d);
    m_progressProxy = new MattingProxyWidget(m_progressWidget, m_pixmap);
    updateProgressGeometry();
    m_progressWidget->startProgress(ImageMattingProgressWidget::Stepping);
}

void MattingManager::showFailWidget()
{
    m_failProxy = new MattingProxyWidget(new ImageMattingFailWidget, m_pixmap);
    updateFailGeometry();
}

void MattingManager::hideMattingWidgets()
{
    // Deleting a proxy deletes the widget inside, and the weak pointers turn null, so a second
    // call does nothing.
    delete m_progressProxy;
    delete m_failProxy;
}

void MattingManager::updateWidgetGeometry(const ZelXPixmap *picture)
{
    if (picture != m_pixmap)
        return;
    if (m_progressProxy)
        updateProgressGeometry();
    if (m_failProxy)
        updateFailGeometry();
}

void MattingManager::updateProgressGeometry()
{
    // Room is judged by the picture's own size, the veil's size by the upright rectangle around it
    // in the scene. A picture of 300 by 100 turned by 90 degrees gets the full text on a veil of
    // 100 by 300.
    const QSizeF size = m_pixmap->boundingRect().size();
    const bool hasRoom = size.width() >= smallestForText.width() && size.height() >= smallestForText.height();
    m_progressWidget->setDisplayMode(hasRoom ? ImageMattingProgressWidget::Full
                                             : ImageMattingProgressWidget::PercentageOnly);
    const QSizeF area = m_pixmap->sceneBoundingRect().size();
    // A width of 200 gives a bar of 136, 1000 gives the limit of 800, and anything up to 64 gives
    // 0.
    m_progressWidget->setProgressBarWidth(qBound(0, int(area.width()) - barMargin, widestBar));
    // Over a very narrow picture the veil is as wide as the percentage and sticks out evenly on
    // both sides.
    const double width = std::max(area.width(), double(m_progressWidget->minimumTextWidth()));
    // Cut to whole units, as the picture is when it is painted.
    m_progressProxy->place(
        QRect(int(-width / 2), int(-area.height() / 2), int(width), std::max(1, int(area.height()))));
}

void MattingManager::updateFailGeometry()
{
    const QSize size = m_failProxy->widget()->size();
    // The tip keeps its own size whatever the picture's: one of 154 by 30 starts at (-77, -15).
    m_failProxy->place(QRect(QPoint(-size.width() / 2, -size.height() / 2), size));
}
