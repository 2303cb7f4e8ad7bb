// The board's place in the class, and what the class sends for it.

#include "LinkEngine/model.h"
#include "ZELServerProxy/footpath.h"
#include "zelxpainter.h"

#include <algorithm>

namespace {
/** With fewer people nobody needs to ask who draws. */
const int fewestForNames = 3;
} // namespace

void ZelXPainter::setIsOnline(bool online)
{
    m_offline = !online;
}

bool ZelXPainter::isOnline()
{
    return true;
}

void ZelXPainter::setInClassroom(bool on)
{
    setInClassRoom(on);
}

void ZelXPainter::setPainterEnable(bool value)
{
    // Losing the authority also puts the tool away. Getting it back does not restore the tool;
    // somebody has to choose one again.
    setAuthority(value);
    if (!value)
        setCurrentPaintMode(ZelPainterBase::ModeView);
}

bool ZelXPainter::getIsLeader()
{
    const QPointer<Model> model = Model::getInstance();
    return !model || model->isTeacherLike() || model->isGroupLeader();
}

void ZelXPainter::onlineStateChanged(qulonglong)
{
    const QPointer<Model> model = Model::getInstance();
    const QList<quint64> people = model ? model->getOnlinePersons() : QList<quint64>();
    // Auditors don't count: four people online of whom two are auditors make 2, so no names are
    // shown, while three others make 3 and names appear. Without a model the list is empty, so the
    // null pointer is never followed here.
    const auto takesPart = [&model](quint64 person) { return !model->isAuditor(person); };
    m_showDrawingCursor = std::count_if(people.begin(), people.end(), takesPart) >= fewestForNames;
}

void ZelXPainter::blackBoardRegist(const QString &, bool) {}

void ZelXPainter::blackBoardUnRegist(const QString &) {}

void ZelXPainter::onMoleFootpath(MessageProcessor::FootpathUnit_s *unit)
{
    if (!unit)
        return;
    const QString path = QString::fromStdString(unit->footpath.path);
    const bool isRealTimeData = unit->history == 0;
    // Deleting everything is passed on as an empty byte array, and the items of such a unit are
    // not looked at.
    if (unit->footpath.kind == FootpathDeleteAll) {
        receiveData(path, QByteArray(), isRealTimeData, unit->sourceUid);
        return;
    }
    // Records are delivered one by one in the order of the unit; items of other types are skipped.
    for (const MessageProcessor::FootpathItem_s &item : unit->footpath.items) {
        if (item.type == FootpathBoardRecord)
            receiveData(path, item.data.toByteArray(), isRealTimeData, unit->sourceUid);
    }
}

void ZelXPainter::onLocalDataFinish(QString path)
{
    // The end of loading may be told for another board's path, which must not finish the copying
    // on this one.
    if (path == m_moleName)
        onFinshCopyCommandData();
}
