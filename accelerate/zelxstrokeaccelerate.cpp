/*
 * Answers questions about a view for stroke acceleration: its pen, its place on the screen, the
 * frame rate and the settings. The values are read afresh on each call, and a missing view or
 * screen gives a neutral value such as 0 or a null rectangle. The areas come from the static
 * helpers of StrokeAccelerate, so they follow the same rules there and here. Changes of the
 * setting and of the processor load are passed on as signals.
 */
#include "accelerate/zelxstrokeaccelerate.h"

#include "ZelUtils/classroominterface.h"
#include "ZelUtils/iclassroommgr.h"
#include "ZelUtils/systemstatus.h"
#include "ZelUtils/zelsettings.h"
#include "ZelUtils/zelutils.h"
#include "accelerate/strokeaccelerate.h"
#include "modulebus/extension.h"

#include <QScreen>

namespace {

ClassroomInterface *findClassroom()
{
    IClassRoomMgr *manager = nullptr;
    {
        // Held while the shared list is read. The first object that is a manager ends the search.
        const QReadLocker locker(Extension::instance()->listLock());
        const QList<QObject *> objects = Extension::instance()->allObjects();
        for (QObject *object : objects) {
            manager = qobject_cast<IClassRoomMgr *>(object);
            if (manager)
                break;
        }
    }
    return manager ? qobject_cast<ClassroomInterface *>(manager->classroomInterface()) : nullptr;
}

} // namespace

ZelXStrokeAccelerate::ZelXStrokeAccelerate(QPointer<ZelPainterBase::ZelGraphicsViewBase> view)
    : ZelStrokeAccelerate(view)
{
    connect(ZelSettings::instance(), &ZelSettings::zazivozovoCurveAcceChangeSignal, this,
            &ZelXStrokeAccelerate::zazivozovoCurveAcceChangeSignal);
    connect(SystemStatus::instance(), &SystemStatus::sysCpuUsePercentageChangeSignal, this,
            &ZelXStrokeAccelerate::sysCpuUsePercentageChangeSignal);
}

ZelXStrokeAccelerate::~ZelXStrokeAccelerate() = default;

QScreen *ZelXStrokeAccelerate::boardScreen() const
{
    // A screen implies a view, so the methods below that test the screen need no second test.
    return m_view ? m_view->screen() : nullptr;
}

int ZelXStrokeAccelerate::getFps()
{
    // The nearest classroom above the view decides; without one, or without a view, the rate is
    // 60.
    for (QWidget *widget = m_view ? m_view->parentWidget() : nullptr; widget; widget = widget->parentWidget()) {
        if (auto *classroom = qobject_cast<ClassroomInterface *>(widget))
            return classroom->frameRate();
    }
    return 60;
}

double ZelXStrokeAccelerate::getCpuUsageThreshold()
{
    // Same key and default as in StrokeAccelerate, where a threshold of 0 lets no load count as
    // low.
    return ZelSettings::instance()->getBackgroundConfig(QStringLiteral("CurveAcceCpuUsageThreshold"), 0.0).toDouble();
}

bool ZelXStrokeAccelerate::isWin64()
{
    return ZelUtils::isWin64();
}

int ZelXStrokeAccelerate::getPenWidth()
{
    const QScreen *glass = boardScreen();
    // Cut to whole pixels: 2.5 at scale 1 and ratio 1.5 gives 3.
    return glass ? int(m_view->getLineParam().lineWidth() * m_view->getXScale() * glass->devicePixelRatio()) : 0;
}

QColor ZelXStrokeAccelerate::getPenColor()
{
    return m_view ? m_view->getLineParam().lineColor() : QColor();
}

int ZelXStrokeAccelerate::getPenStyle()
{
    return m_view ? m_view->getLineParam().lineStyle() : 0;
}

QRect ZelXStrokeAccelerate::getExcludeRect()
{
    const QScreen *glass = boardScreen();
    // Found through the registered manager, not among the view's parents as in getFps().
    ClassroomInterface *classroom = glass ? findClassroom() : nullptr;
    ExcludeArea *area = classroom ? classroom->excludeAreaObject() : nullptr;
    return area ? StrokeAccelerate::partOnScreen(area->excludeAreaRect(), *glass) : QRect();
}

QRect ZelXStrokeAccelerate::getScreenRect()
{
    const QScreen *glass = boardScreen();
    // The corner stays logical and only the size is in pixels: 1920 x 1080 at a ratio of 1.5 gives
    // 2880 x 1620.
    return glass ? QRect(glass->geometry().topLeft(), glass->size() * glass->devicePixelRatio()) : QRect();
}

QRect ZelXStrokeAccelerate::getDesktopRect()
{
    const QScreen *glass = boardScreen();
    // The visible part of the board, not the desktop, in pixels from the screen's corner.
    return glass ? StrokeAccelerate::partOnScreen(StrokeAccelerate::boardArea(m_view), *glass) : QRect();
}

bool ZelXStrokeAccelerate::isAccelerateOnlyIn847()
{
    // Counts as true while the setting is absent.
    return ZelSettings::instance()->getSetting(QStringLiteral("Blackboard/AccelerateOnlyIn847"), true).toBool();
}

bool ZelXStrokeAccelerate::isSupportDistancePressLine()
{
    return m_view && m_view->isSupportDistancePressLine();
}
