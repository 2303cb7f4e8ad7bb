/*
 * Owns the open measuring tools, keyed by an id that all participants share, and keeps them in
 * step with the others. Tools open locally through createRulerGaugeAsTool or remotely through the
 * first record with a new id; an empty record means that the tool was closed. m_closedIds
 * remembers closed tools so that a late record cannot bring them back. m_zCounter holds the
 * greatest height given out or received, from which the next raised tool goes one higher. The
 * scene also finds the board beneath a tool and notes whether the hand holds a pen there.
 */
#include "RulerGaugeTool/rulergaugetoolscene.h"

#include "LinkEngine/model.h"
#include "LinkEngine/rulergaugetoolmoledata.h"
#include "RulerGaugeTool/rulergaugetoolbaseitem.h"
#include "RulerGaugeTool/rulergaugetoolcompasses.h"
#include "RulerGaugeTool/rulergaugetoolprotractor.h"
#include "RulerGaugeTool/rulergaugetoolwidget.h"
#include "RulerGaugeTool/rulertoolitem.h"
#include "RulerGaugeTool/triangletoolitem.h"
#include "ZelCoreEngine/coreengine.h"
#include "ZelPainterBase/boardtools.h"
#include "ZelPainterBase/painterinterface.h"
#include "ZelUtils/aisignals.h"
#include "ZelUtils/classroomconfig.h"
#include "ZelUtils/zeltrack.h"
#include "ZelWidgets/simplemessagepopup.h"
#include "boardname.h"
#include "zelpainterlog.h"

#include <QDateTime>

#include <algorithm>
#include <iterator>

// Checked when a tool is opened here. Tools opened by others count towards it but are not turned
// away by it.
static constexpr int MostTools = 5;

RulerGaugeToolScene::RulerGaugeToolScene(RulerGaugeToolWidget *parent)
    : QGraphicsScene(parent)
    , m_view(parent)
    , m_channel(RulerGaugeToolMoleData::getInstance())
    , m_userId(ZelEngine::CoreEngine::instance()->userId())
{
    // Without a channel the tools still work, and nothing is sent or received.
    if (m_channel) {
        connect(m_channel, &RulerGaugeToolMoleData::signalRulerGaugeToolData, this,
                &RulerGaugeToolScene::onReceiveRulerGaugeToolData);
    }
    // Makes a shortcut handler out of a member function of the board. The board is looked up when
    // the keys are pressed, so it is the one under the tool that is topmost then.
    const auto onTopBoard = [this](void (ZelPainterBase::ZelPainter::*step)()) {
        return [this, step] {
            if (ZelPainterBase::ZelPainter *board = topBoard())
                (board->*step)();
        };
    };
    parent->registerShortcut(Qt::CTRL + Qt::Key_Z, onTopBoard(&ZelPainterBase::ZelPainter::slotUndo));
    parent->registerShortcut(Qt::CTRL + Qt::Key_Y, onTopBoard(&ZelPainterBase::ZelPainter::slotRedo));
    parent->setShortcutEnabled(false);

    const AISignals *voice = AISignals::instance();
    connect(voice, &AISignals::controlRuler, this, &RulerGaugeToolScene::onControlRuler);
    connect(voice, &AISignals::controlTriRuler, this, &RulerGaugeToolScene::onControlTriRuler);
    connect(voice, &AISignals::controlIsoTriRuler, this, &RulerGaugeToolScene::onControlIsoTriRuler);
    connect(voice, &AISignals::controlProactor, this, &RulerGaugeToolScene::onControlProactor);
    connect(voice, &AISignals::controlCompass, this, &RulerGaugeToolScene::onControlCompass);
}

/** The tools send through the scene until their end, so they go first. */
RulerGaugeToolScene::~RulerGaugeToolScene()
{
    // Left to the base class, the tools would be deleted after the members of this class are gone.
    clearTools();
}

// Opening and closing

std::tuple<bool, QString> RulerGaugeToolScene::createRulerGaugeAsTool(int type)
{
    if (m_tools.size() >= MostTools)
        return {false, qtTrId("ID_RulerGaugeToolScene_UpProportionToolsCanOpend").arg(MostTools)};
    RulerGaugeToolBaseItem *tool = createTool(type);
    // An unknown type fails without a reason, which openByVoice allows for.
    if (!tool)
        return {false, QString()};
    const QString id = createUniqueId();
    qCInfo(logBoard) << "measuring tool" << type << "opens as" << id;
    tool->setUniqueId(id);
    addItem(tool);
    tool->setZValue(++m_zCounter);

    // Puts half of the spare room on each side: a tool of 684 by 360 in a scene of 1920 by 1080
    // goes to (618, 360).
    const QSizeF room = sceneRect().size() - tool->boundingRect().size();
    tool->setPos(room.width() / 2, room.height() / 2);
    // The new tool is not in m_tools yet, or it would find its own place taken forever.
    const auto isTaken = [this, tool] {
        return std::any_of(m_tools.begin(), m_tools.end(),
                           [tool](const RulerGaugeToolBaseItem *other) { return other->pos() == tool->pos(); });
    };
    // Steps aside until no other tool has exactly this position, so a third tool of the same size
    // opens 40 right of and below the first.
    while (isTaken())
        tool->moveBy(20, 20);
    m_tools.insert(id, tool);
    tool->sendState();
    trackToolOperation(id, type, QStringLiteral("打开"));
    return {true, QString()};
}

// Returns null for an unknown type, before the view is shown. The tool is neither in the scene nor
// in m_tools yet; the callers add it.
RulerGaugeToolBaseItem *RulerGaugeToolScene::createTool(int type)
{
    const auto make = [this, type]() -> RulerGaugeToolBaseItem * {
        switch (type) {
        case RulerTool:
            return new RulerToolItem(this);
        case SetSquare30Tool:
            return new RightTriangleToolItem(this);
        case SetSquare45Tool:
            return new IsoscelesRightTriangleToolItem(this);
        case ProtractorTool:
            return new RulerGaugeToolProtractor(this);
        case CompassesTool:
            return new RulerGaugeToolCompasses(this);
        default:
            return nullptr;
        }
    };
    RulerGaugeToolBaseItem *tool = make();
    if (!tool)
        return nullptr;
    if (m_view && m_view->isHidden())
        m_view->setVisible(true);
    tool->setAuthority(m_authority);
    return tool;
}

/** Never twice the same, not even for tools that open within a millisecond. */
QString RulerGaugeToolScene::createUniqueId() const
{
    static qint64 lastNumber = 0;
    // Takes the clock unless that would repeat a number: two calls in millisecond 1000 give 1000
    // and 1001. It also keeps counting up when the clock is set back. The user id in front keeps
    // participants apart.
    lastNumber = qMax(lastNumber + 1, QDateTime::currentMSecsSinceEpoch());
    return QStringLiteral("%1.%2").arg(m_userId).arg(lastNumber);
}

// The id is taken by value, so it outlives the tool even if the tool handed in its own.
void RulerGaugeToolScene::closeTool(QString id)
{
    const RulerGaugeToolBaseItem *tool = m_tools.value(id);
    if (!tool)
        return;
    // Read now, because removeTool deletes the tool and the tracking below still needs the type.
    const int type = tool->toolType();
    removeTool(id);
    // True marks a tool that was closed here; those closed by others are entered as false.
    m_closedIds.insert(id, true);
    tellClosed(id);
    trackToolOperation(id, type, QStringLiteral("关闭"));
}

void RulerGaugeToolScene::tellClosed(const QString &id)
{
    if (m_channel)
        m_channel->sendRulerGaugeToolData(id, QByteArray());
}

void RulerGaugeToolScene::clearTools()
{
    // keys() is a copy, so removeTool may change the map during the loop.
    for (const QString &id : m_tools.keys())
        removeTool(id);
}

// The id must be in m_tools, since the tool is used without a check. A running stroke is finished
// while the tool still exists. removeItem hands ownership back to the caller, hence the delete.
void RulerGaugeToolScene::removeTool(const QString &id)
{
    RulerGaugeToolBaseItem *tool = m_tools.take(id);
    tool->finishDrawing();
    removeItem(tool);
    delete tool;
}

void RulerGaugeToolScene::openByVoice(int type, const char *failure, bool &suc, QString &errorMsg)
{
    std::tie(suc, errorMsg) = createRulerGaugeAsTool(type);
    if (suc)
        return;
    // The general failure text comes first, followed by a comma and the reason if there is one.
    const QString reason = errorMsg.isEmpty() ? QString() : qtTrId("ID_comma1") + errorMsg;
    errorMsg = qtTrId(failure) + reason;
}

// The tools themselves hear when they are to close.

void RulerGaugeToolScene::onControlRuler(bool open, bool &suc, QString &errorMsg)
{
    // When the tool is to close, both results are left as they came; the same goes for the four
    // slots below.
    if (open)
        openByVoice(RulerTool, "ID_VoiceAI_RulerFail", suc, errorMsg);
}

void RulerGaugeToolScene::onControlTriRuler(bool open, bool &suc, QString &errorMsg)
{
    if (open)
        openByVoice(SetSquare30Tool, "ID_VoiceAI_TriRulerFail", suc, errorMsg);
}

void RulerGaugeToolScene::onControlIsoTriRuler(bool open, bool &suc, QString &errorMsg)
{
    if (open)
        openByVoice(SetSquare45Tool, "ID_VoiceAI_IsoTriRulerFail", suc, errorMsg);
}

void RulerGaugeToolScene::onControlProactor(bool open, bool &suc, QString &errorMsg)
{
    if (open)
        openByVoice(ProtractorTool, "ID_VoiceAI_ProcatorFail", suc, errorMsg);
}

void RulerGaugeToolScene::onControlCompass(bool open, bool &suc, QString &errorMsg)
{
    if (open)
        openByVoice(CompassesTool, "ID_VoiceAI_CompassFail", suc, errorMsg);
}

// The other participants

void RulerGaugeToolScene::sendToolData(const QString &id, const QByteArray &record)
{
    // An empty record would tell the others that the tool was closed, so it is not sent as a
    // state.
    if (m_channel && !record.isEmpty())
        m_channel->sendRulerGaugeToolData(id, record);
}

void RulerGaugeToolScene::onReceiveRulerGaugeToolData(qulonglong sourceUid, QString uniqueId, QByteArray ba)
{
    RulerGaugeToolBaseItem *tool = m_tools.value(uniqueId);
    if (ba.isEmpty()) {
        // Keeps true if the tool was closed here as well, and enters false otherwise.
        m_closedIds.insert(uniqueId, m_closedIds.value(uniqueId));
        if (tool) {
            tool->dropWaitingState();
            removeTool(uniqueId);
        }
        return;
    }
    // An id that was closed once stays closed in this scene. Only the participant who closed the
    // tool repeats the close, so that not everyone answers the same late record.
    if (m_closedIds.contains(uniqueId)) {
        // It has crossed with the close, and would open the tool for those who come late.
        if (m_closedIds.value(uniqueId))
            tellClosed(uniqueId);
        return;
    }
    if (!RulerGaugeToolBaseItem::isValidRecord(ba))
        return;
    // The first byte of a record is the type of the tool.
    const int type = ba.at(0);
    // The first record with an unknown id opens the tool. Its place and height come from hearState
    // below.
    if (!tool) {
        tool = createTool(type);
        if (!tool)
            return;
        tool->setUniqueId(uniqueId);
        m_tools.insert(uniqueId, tool);
        addItem(tool);
    } else if (tool->toolType() != type) {
        // A record of another type cannot belong to this tool and is dropped.
        return;
    }
    tool->hearState(sourceUid, ba);
    // Keeps the counter at or above every height heard of: with the counter at 3 and a tool
    // arriving at 7, the next one raised here gets 8.
    m_zCounter = qMax(m_zCounter, int(tool->zValue()));
    stackAlike();
}

/** Two participants can raise two tools at once, to the same height. */
void RulerGaugeToolScene::stackAlike()
{
    // Of two tools at the same height the one earlier in m_tools goes beneath, whichever was added
    // to this scene first.
    for (auto tool = m_tools.cbegin(); tool != m_tools.cend(); ++tool) {
        for (auto above = std::next(tool); above != m_tools.cend(); ++above) {
            if ((*tool)->zValue() == (*above)->zValue())
                (*tool)->stackBefore(*above);
        }
    }
}

bool RulerGaugeToolScene::canCloseTool() const
{
    const QPointer<Model> model = Model::getInstance();
    // Without a model closing is allowed. Teachers and group leaders may close in any case, others
    // unless the organization's configuration limits it.
    return !model || model->isTeacherLike(0) || model->isGroupLeader(0) ||
           !ClassroomConfig::limitStudentsCloseCourseWare(model->getOrganization());
}

void RulerGaugeToolScene::setAuthority(bool authority)
{
    // Stored as well as passed on, because createTool gives it to tools that open later.
    m_authority = authority;
    for (RulerGaugeToolBaseItem *tool : qAsConst(m_tools))
        tool->setAuthority(authority);
}

void RulerGaugeToolScene::trackToolOperation(const QString &id, int type, const QString &operation) const
{
    static const char *const lessonKeys[] = {"school_id",  "course_id",   "user_type",  "lesson_name", "lesson_id",
                                             "teach_mode", "lesson_type", "start_time", "set_duration"};
    // The place in the list is the number of the tool type, with nothing at 0. A number outside
    // the list gives an empty name.
    static const QStringList names = {QString(),
                                      QStringLiteral("直尺"),
                                      QStringLiteral("30-60度三角尺"),
                                      QStringLiteral("45-45度三角尺"),
                                      QStringLiteral("量角器"),
                                      QStringLiteral("圆规")};
    QMap<QString, QVariant> params;
    if (const QPointer<Model> model = Model::getInstance()) {
        QMap<QString, QVariant> lesson;
        model->getCommonTrackParams(lesson);
        for (const char *key : lessonKeys) {
            // Keys that the lesson lacks are left out instead of being sent with empty values.
            if (lesson.contains(key))
                params.insert(key, lesson.value(key));
        }
        params.insert("teacher_id", QString::number(model->getTeacherId()));
    }
    params.insert("ruler_name", names.value(type));
    params.insert("ruler_id", id);
    params.insert("ruler_operation", operation);
    ZelTrack::instance()->track("RulerToolsOperation", params);
}

// Places

bool RulerGaugeToolScene::raiseTool(RulerGaugeToolBaseItem *tool)
{
    // Equal height counts as covered, because stacking would then depend on something other than
    // the height. A tool that is already on top keeps its height, and the result tells the caller
    // whether it changed.
    const bool isCovered = std::any_of(m_tools.begin(), m_tools.end(), [tool](const RulerGaugeToolBaseItem *other) {
        return other != tool && other->zValue() >= tool->zValue();
    });
    if (isCovered)
        tool->setZValue(++m_zCounter);
    return isCovered;
}

void RulerGaugeToolScene::resetVisibleRect()
{
    const double bottom = sceneRect().bottom();
    for (RulerGaugeToolBaseItem *tool : qAsConst(m_tools)) {
        // Only tools that reach below the scene are moved, and only they are sent. With the bottom
        // at 1080 a tool 360 high at y 800 goes up to 720. The height is that of the unturned
        // rect.
        if (tool->y() + tool->rect().height() <= bottom)
            continue;
        tool->setY(bottom - tool->rect().height());
        tool->sendState();
    }
}

void RulerGaugeToolScene::showMessage(const QString &text)
{
    SimpleMessagePopup::popupSimpleMessage(text, m_view, 0);
}

QPointF RulerGaugeToolScene::sceneToGlobal(QPointF point) const
{
    return m_view ? m_view->viewport()->mapToGlobal(m_view->mapFromScene(point)) : QPointF();
}

ZelPainterBase::ZelPainter *RulerGaugeToolScene::findBoardAt(QPointF point) const
{
    if (!m_view)
        return nullptr;
    // Starts at the widget beneath the view and climbs through its parents. The first board met
    // decides: if it is not a class board the search ends with null, without looking further up.
    for (QWidget *widget = m_view->widgetBelow(sceneToGlobal(point).toPoint()); widget;
         widget = widget->parentWidget()) {
        if (auto *board = qobject_cast<ZelPainterBase::ZelPainter *>(widget))
            return BoardName::isClassBoard(board->getName()) ? board : nullptr;
    }
    return nullptr;
}

void RulerGaugeToolScene::lookAtHand(QPointF point, bool isEraser)
{
    ZelPainterBase::ZelPainter *board = findBoardAt(point);
    const BoardToolBase *tool = board ? board->getBoardToolNew() : nullptr;
    // No board, or a board without a tool, counts as holding a pen; an eraser does not. The
    // protractor offers its drawing edges by this, so it must be up to date before a press is
    // judged.
    m_hasPen = !isEraser && (!tool || tool->getPaintMode() == ZelPainterBase::ModePen);
}

ZelPainterBase::ZelPainter *RulerGaugeToolScene::topBoard() const
{
    const auto top = std::max_element(
        m_tools.begin(), m_tools.end(),
        [](const RulerGaugeToolBaseItem *a, const RulerGaugeToolBaseItem *b) { return a->zValue() < b->zValue(); });
    // Null if no tool is open, and also if the topmost tool has no board, so callers must check.
    return top == m_tools.end() ? nullptr : (*top)->board();
}
