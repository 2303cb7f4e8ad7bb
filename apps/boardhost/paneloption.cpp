/*
 * Checks that the user may read and write a panel's device before the input code is told of it.
 * use() takes a path or the word "model", for which openModel() makes a window and returns the
 * device of its cable. Both kinds of path go through accessProblem(), and the device is set and
 * acceleration switched on only when it finds nothing.
 */
#include "paneloption.h"

#include "ZelTouchSupport/zeltouch.h"
#include "input/zelnative.h"
#include "pageframe.h"
#include "panelwindow.h"

#include <QFileInfo>
#include <QScreen>

#include <cerrno>

#include <unistd.h>

namespace {

/** Empty when the user may read and write the device. */
QString accessProblem(const QString &device)
{
    if (access(QFile::encodeName(device).constData(), R_OK | W_OK) == 0)
        return QString();
    // Kept at once, because later calls may overwrite errno.
    const int error = errno;
    const QFileInfo file(device);
    // Serial lines belong to a group, and users often don't know that they have to join it.
    if (error == EACCES && file.permission(QFile::ReadGroup | QFile::WriteGroup))
        return PanelOption::tr("%1: only members of the group %2 may use it.").arg(device, file.group());
    return device + ": " + qt_error_string(error);
}

} // namespace

PanelOption::PanelOption() = default;
PanelOption::~PanelOption() = default;

QString PanelOption::use(const QString &device)
{
    const bool isModel = device == "model";
    const QString path = isModel ? openModel() : device;
    const QString problem = accessProblem(path);
    if (!problem.isEmpty())
        return problem;
    ZelNative::setPanelDevice(path);
    ZelTouch::setHasPainterAccelerate(true);
    return QString();
}

QString PanelOption::openModel()
{
    // Owned by this object: the window stays until the object goes or another model replaces it.
    m_model = std::make_unique<PanelWindow>();
    const QRect room = m_model->screen()->availableGeometry();
    m_model->move(room.right() - m_model->width(), room.top());
    m_model->show();
    PageFrame::keepPanelsOff(m_model.get());
    return m_model->panel().cable().device();
}
