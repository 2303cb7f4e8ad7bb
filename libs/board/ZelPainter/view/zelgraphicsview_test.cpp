/*
 * Lets a test tool drive a board by named commands with JSON parameters. SetModeAndType sets the
 * tool mode directly, while the pointer commands become pen contacts that go through
 * drawGeometry(). A stroke needs a press, then moves, then a release, because only a press starts
 * a new contact. The answer is an empty string in every case, so a caller cannot tell success from
 * an unknown command.
 */
#include "zelgraphicsview.h"

#include "ZelTouchSupport/zelxgesturepoint.h"
#include "ZelUtils/functiontest.h"
#include "input/inputmngr.h"

#include <QJsonObject>

namespace {

/** Anything but a whole number counts as 0. */
int intParam(const QJsonObject &params, const QString &key, int missing)
{
    // The default is for an absent key only: a mode given as the text "3" becomes 0, not ModePen.
    return params.contains(key) ? params.value(key).toInt() : missing;
}

} // namespace

/** The host's test tool may name any board, also one that is gone by now, so the handler belongs to no view. */
void ZelGraphicsView::registerForFunctionTest()
{
    RegisterModuleForFunctionTest(
        "ZelPainterModule", [](const QString &command, const QJsonObject &params, const QPointer<QObject> &target) {
            // A target that is gone or is no such view gives null, and the command is dropped.
            auto *view = qobject_cast<ZelGraphicsView *>(target);
            return view ? view->functionTest(command, params) : QString();
        });
}

QString ZelGraphicsView::functionTest(QString command, QJsonObject params)
{
    if (command == QLatin1String("SetModeAndType")) {
        setModeAndType(Board::PaintMode(intParam(params, "mode", ZelPainterBase::ModePen)),
                       ShapeType(intParam(params, "type", ShapeStroke)));
        return {};
    }

    static const QMap<QString, PointStatus> pointerCommands = {
        {"MousePress", PointPress}, {"MouseMove", PointMove}, {"MouseRelease", PointRelease}};
    const auto status = pointerCommands.find(command);
    // Unknown commands end here, before the contact number is touched.
    if (status == pointerCommands.end() || !m_inputMngr)
        return {};
    // Shared by all views, so presses on two boards get different numbers. Moves and the release
    // reuse the number of the last press.
    static quint64 contactId = 0;
    if (*status == PointPress)
        ++contactId;
    // Positions are global screen coordinates, and the view's own are worked out from them.
    const QPoint global(intParam(params, "pos_x", 0), intParam(params, "pos_y", 0));
    drawGeometry(ZelXGesturePoint(contactId, mapFromGlobal(global), global, 0.0, GesturePen, *status, PriorityNone));
    return {};
}
