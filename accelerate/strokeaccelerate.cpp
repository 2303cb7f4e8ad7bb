/*
 * Lets a panel draw growing strokes ahead of the board in two separate ways. accelerateCurve()
 * fills a Stroke with the screen, the areas and the pen and hands it to the shared
 * AccelerateManager, while applyHiteVisionSDKAccelerate() calls a library that boards share
 * through theSdk. theFronts counts the boards, so that the first one loads the library and the
 * last one frees it; neither variable has a lock. The library way also waits until the processor
 * load has been under a configured threshold.
 */
#include "accelerate/strokeaccelerate.h"

#include "ZelPainterBase/paintparam.h"
#include "ZelPainterBaseInterface/zelstrokeaccelerate.h"
#include "ZelUtils/classroominterface.h"
#include "ZelUtils/desktopinterface.h"
#include "ZelUtils/systemstatus.h"
#include "ZelUtils/zelsettings.h"
#include "accelerate/acceleratemanager.h"
#include "zelgraphicsscene.h"
#include "zelgraphicsview.h"

#include <QLibrary>
#include <QScreen>

#include <algorithm>

namespace {

constexpr size_t CpuSamples = 5;

// These numbers are handed to the manager as they stand, so they must not be renumbered.
enum MiscStatus : uint8_t { ErasingBegins = 1, ErasingEnds = 2, BoardCleared = 3 };

/** As the panel's library reads it. */
struct SdkRect
{
    qint32 x = 0;
    qint32 y = 0;
    qint32 width = 0;
    qint32 height = 0;

    // The casts cut fractions off: at a ratio of 1.5, x 101 becomes 151 and width 333 becomes 499.
    void set(const QRect &area, qreal ratio)
    {
        x = qint32(area.x() * ratio);
        y = qint32(area.y() * ratio);
        width = qint32(area.width() * ratio);
        height = qint32(area.height() * ratio);
    }
};

/** Of the panel's library, loaded while there is a board. */
struct Sdk
{
    QLibrary library;
    int (*strokeAccelerateInit)() = nullptr;
    int (*strokeAccelerateEnable)(int) = nullptr;
    int (*strokeAccelerateStart)(int, int, int, int, int, int, int, SdkRect *, int, SdkRect *) = nullptr;
    int (*strokeAccelerateRevert)(int) = nullptr;
    int (*strokeAccelerateFree)() = nullptr;

    // A name that the library lacks gives null, so every pointer is tested before it is called.
    template <typename Function>
    void resolve(Function &function, const char *name)
    {
        function = reinterpret_cast<Function>(library.resolve(name));
    }
};

int theFronts = 0;
Sdk *theSdk = nullptr;
// The library may keep their addresses, whatever becomes of the board.
SdkRect theBoardRect;
SdkRect theExcludedRect;

bool isSupportedBoard()
{
    QLibrary api(QStringLiteral("app_api.dll"));
    if (!api.load())
        return false;
    int first = 0;
    int second = 0;
    // Must be resolved and called before unload(), as the pointer leads into the library. Only a
    // return of 0 counts; the two numbers are not looked at.
    const auto getBoardInfo = reinterpret_cast<int (*)(int *, int *, int)>(api.resolve("APPAPI_GetBoardInfo"));
    const bool isSupported = getBoardInfo && getBoardInfo(&first, &second, 0) == 0;
    api.unload();
    return isSupported;
}

/** What the nearest classroom or desktop around a board says. */
struct Surroundings
{
    explicit Surroundings(const QWidget *board)
    {
        // Starts at the parent and stops at the first match, so the nearest one wins. When a
        // desktop ends the search, classroom is null, because the cast has just failed on that
        // widget. Without either, both members stay null. The board itself must not be null:
        // callers test screen() first.
        for (QWidget *widget = board->parentWidget(); widget; widget = widget->parentWidget()) {
            classroom = qobject_cast<ClassroomInterface *>(widget);
            if (classroom) {
                excluded = classroom->excludeAreaObject();
                return;
            }
            if (auto *desktop = qobject_cast<DesktopInterface *>(widget)) {
                excluded = desktop->excludeAreaObject();
                return;
            }
        }
    }

    ClassroomInterface *classroom = nullptr;
    ExcludeArea *excluded = nullptr;
};

QPoint endOf(const QRect &area)
{
    // QRect::bottomRight() lies one pixel inside: for a width of 1920 from 0 its x is 1919, while
    // this gives 1920.
    return area.topLeft() + QPoint(area.width(), area.height());
}

void setAreas(AccelerateManager::Stroke &stroke, const QRect &board, const QRect &excluded)
{
    stroke.bbTL = board.topLeft();
    stroke.bbBR = endOf(board);
    stroke.excludeTL = excluded.topLeft();
    stroke.excludeBR = endOf(excluded);
}

void setPen(AccelerateManager::Stroke &stroke, int width, const QColor &colour, int style)
{
    // A thin pen that was scaled down to 0 is sent as 1.
    stroke.penWidth = uint8_t(std::max(width, 1));
    stroke.penColor = colour.rgb();
    stroke.penStyle = style == LineSolid ? 1 : 2;
}

} // namespace

StrokeAccelerate::StrokeAccelerate(ZelGraphicsView *view, ZelGraphicsScene *scene)
    : m_view(view)
    , m_scene(scene)
    , m_sbIsSupportStrokeAccelerate(isSupportedBoard())
{
    // Counted first, since openSdk() loads the library only when the count is 1.
    ++theFronts;
    if (m_sbIsSupportStrokeAccelerate)
        openSdk();
    if (theFronts == 1)
        AccelerateManager::instance()->tryStart();
}

StrokeAccelerate::~StrokeAccelerate()
{
    --theFronts;
    if (theFronts > 0 || !theSdk)
        return;
    // The function lives in the library, so it has to be called before unload().
    if (theSdk->strokeAccelerateFree)
        theSdk->strokeAccelerateFree();
    theSdk->library.unload();
    delete std::exchange(theSdk, nullptr);
}

void StrokeAccelerate::openSdk()
{
    // Later boards use what theSdk already holds and only make the connections below. If loading
    // fails, theSdk exists with null pointers and the calls are passed over.
    if (theFronts == 1) {
        theSdk = new Sdk;
        theSdk->library.setFileName(QStringLiteral("StrokeAccelerate"));
        if (theSdk->library.load()) {
            theSdk->resolve(theSdk->strokeAccelerateInit, "strokeAccelerateInit");
            theSdk->resolve(theSdk->strokeAccelerateEnable, "strokeAccelerateEnable");
            theSdk->resolve(theSdk->strokeAccelerateStart, "strokeAccelerateStart");
            theSdk->resolve(theSdk->strokeAccelerateRevert, "strokeAccelerateRevert");
            theSdk->resolve(theSdk->strokeAccelerateFree, "strokeAccelerateFree");
        }
        if (theSdk->strokeAccelerateInit)
            theSdk->strokeAccelerateInit();
        if (theSdk->strokeAccelerateEnable)
            theSdk->strokeAccelerateEnable(1);
    }
    connect(ZelSettings::instance(), &ZelSettings::zazivozovoCurveAcceChangeSignal, this,
            &StrokeAccelerate::onCurveAcceSettingChanged);
    // The signal only tells of changes, so the first value is fetched here.
    onCurveAcceSettingChanged();
    connect(SystemStatus::instance(), &SystemStatus::sysCpuUsePercentageChangeSignal, this,
            &StrokeAccelerate::onCpuUsageChanged);
}

void StrokeAccelerate::onCurveAcceSettingChanged()
{
    m_cpuThreshold =
        ZelSettings::instance()->getBackgroundConfig(QStringLiteral("CurveAcceCpuUsageThreshold"), 0.0).toDouble();
}

// Judges the last five samples. The first five reports only fill the queue; the sixth pushes out
// the oldest and decides for the first time, so m_isCpuAllowed is false until then. One sample
// below the threshold is enough: with 60, the samples 90, 85, 70, 55 and 95 allow it. With the
// default of 0, no percentage is low enough. A changed threshold takes effect with the next
// report.
void StrokeAccelerate::onCpuUsageChanged(float, float system)
{
    m_cpuSamples.push_back(double(system));
    if (m_cpuSamples.size() <= CpuSamples)
        return;
    m_cpuSamples.pop_front();
    m_isCpuAllowed = std::any_of(m_cpuSamples.begin(), m_cpuSamples.end(),
                                 [this](double sample) { return sample < m_cpuThreshold; });
}

QScreen *StrokeAccelerate::screen() const
{
    // The view is held by a QPointer, so this also turns null once the view is deleted.
    return m_view ? m_view->screen() : nullptr;
}

QRect StrokeAccelerate::boardArea(ZelGraphicsView *view)
{
    const QWidget *window = view->window();
    const QRectF visible = view->getVisibleSceneRect();
    if (window->isMinimized() || !window->isVisible() || visible.isNull())
        return QRect();
    const QRectF place = view->mapFromScene(visible).boundingRect();
    const QPoint topLeft = view->viewport()->mapToGlobal(place.topLeft().toPoint());
    const QPoint bottomRight = view->viewport()->mapToGlobal(place.bottomRight().toPoint());
    // Built from a size, because QRect(topLeft, bottomRight) would count the second corner as
    // inside and come out one pixel larger each way.
    return QRect(topLeft, QSize(bottomRight.x() - topLeft.x(), bottomRight.y() - topLeft.y()));
}

QRect StrokeAccelerate::partOnScreen(const QRect &area, const QScreen &screen)
{
    const QRect part = area & screen.geometry();
    if (part.isEmpty())
        return QRect();
    const QPoint corner = screen.geometry().topLeft();
    // Scales both corners, not the size, so that areas sharing an edge still share it after
    // rounding. For a screen at (1920, 0) with a ratio of 1.5, an area of 400 x 300 at (2020, 100)
    // becomes 600 x 450 at (150, 150).
    const QPoint topLeft = (part.topLeft() - corner) * screen.devicePixelRatio();
    const QPoint end = (endOf(part) - corner) * screen.devicePixelRatio();
    return QRect(topLeft, QSize(end.x() - topLeft.x(), end.y() - topLeft.y()));
}

void StrokeAccelerate::accelerateCurve(signed char on)
{
    AccelerateManager *manager = AccelerateManager::instance();
    if (!manager->isAccelerating())
        return;
    const QScreen *glass = screen();
    if (!glass || !m_scene)
        return;
    const Surroundings around(m_view);
    // Null outside a classroom, which replaces the one that an earlier stroke has set.
    manager->setClassroomInterface(around.classroom);

    AccelerateManager::Stroke stroke;
    // Values from the view's own service are used without further scaling; without a service they
    // are worked out here.
    if (ZelPainterBase::ZelStrokeAccelerate *service = m_view->getStrokeAccelerate()) {
        stroke.screen = service->getScreenRect().size();
        setAreas(stroke, service->getDesktopRect(), service->getExcludeRect());
        setPen(stroke, service->getPenWidth(), service->getPenColor(), service->getPenStyle());
    } else {
        const PaintParam &pen = *m_scene->getPaintParam();
        const int width = int(pen.getLineWidth() * m_view->getXScale() * glass->devicePixelRatio());
        stroke.screen = glass->size() * glass->devicePixelRatio();
        // With nothing excluded on this screen the null rectangle has size 0, so both its corners
        // are sent as (0, 0).
        setAreas(stroke, partOnScreen(boardArea(m_view), *glass),
                 around.excluded ? partOnScreen(around.excluded->excludeAreaRect(), *glass) : QRect());
        setPen(stroke, width, pen.getLineColor(), pen.getLineStyle());
    }
    manager->accelerate(on != 0, stroke);
}

void StrokeAccelerate::accelerateCurveMiscStatus(bool erasing, bool cleared)
{
    // Clearing outweighs erasing when both are set.
    AccelerateManager::instance()->setMiscStatus(cleared ? BoardCleared : erasing ? ErasingBegins : ErasingEnds);
}

void StrokeAccelerate::applyHiteVisionSDKAccelerate(const QPointF &point, int width, const QColor &colour)
{
    // On a board without support openSdk() never runs, so m_isCpuAllowed stays false there.
    if (!m_isCpuAllowed || !theSdk || !theSdk->strokeAccelerateStart)
        return;
    const QScreen *glass = screen();
    if (!glass)
        return;
    const qreal ratio = glass->devicePixelRatio();
    const QPoint start = m_view->viewport()->mapToGlobal(m_view->mapFromScene(point)) * ratio;
    theBoardRect.set(boardArea(m_view), ratio);
    ExcludeArea *excluded = Surroundings(m_view).excluded;
    if (excluded)
        theExcludedRect.set(excluded->excludeAreaRect(), ratio);
    // The added 1.0 keeps a thin pen from being cut to 0: width 4 at scale 1 and ratio 1.5 gives
    // 7. RGB_MASK takes off the alpha byte that rgb() sets. Without an excluded area, null goes
    // out instead of what theExcludedRect still holds from before.
    theSdk->strokeAccelerateStart(2, int(width * m_view->getXScale() * ratio + 1.0), int(colour.rgb() & RGB_MASK),
                                  start.x(), start.y(), 0, 1, &theBoardRect, excluded ? 1 : 0,
                                  excluded ? &theExcludedRect : nullptr);
}

void StrokeAccelerate::revertHiteVisionSDKAccelerate()
{
    // theSdk may have been opened by another board, so this board's own support is tested too.
    if (m_sbIsSupportStrokeAccelerate && theSdk && theSdk->strokeAccelerateRevert)
        theSdk->strokeAccelerateRevert(0);
}

void StrokeAccelerate::revertOnDrawEnd()
{
    revertHiteVisionSDKAccelerate();
}
