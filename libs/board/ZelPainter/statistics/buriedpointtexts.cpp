/*
 * Turns item types, shape codes, erasers and ways of selecting into the fixed texts of the usage
 * events, and fills in parameters that several events share. A caller builds a parameter map, lets
 * the add functions put their entries into it and hands it to send(), which passes it to the
 * tracking singleton. The lookup tables are built at their first use and only read afterwards.
 * Lesson type, tool bar pattern and pointing device are asked for anew at each call, so an event
 * tells the state at the time it is made.
 */
#include "statistics/buriedpointtexts.h"

#include "LinkEngine/model.h"
#include "ZelBaseSupport/classroominformationmanager.h"
#include "ZelTouchSupport/zeltouch.h"
#include "ZelUtils/zeltrack.h"

#include <QHash>

namespace BuriedPointTexts {

QString itemTypeName(int itemType, int shapeCode)
{
    // Only here does the shape code count. A group whose code is not in the catalogue table is
    // named "未知", not left empty.
    if (itemType == ShapeGroup)
        return shapeCodeName(shapeCode);
    static const QHash<int, QString> names{{ShapeStroke, QStringLiteral("曲线")},
                                           {ShapeRectangle, QStringLiteral("矩形")},
                                           {ShapeCircle, QStringLiteral("圆形")},
                                           {ShapeText, QStringLiteral("文本")},
                                           {ShapePicture, QStringLiteral("图片")},
                                           {ShapeEllipse, QStringLiteral("椭圆")},
                                           {ShapeLine, QStringLiteral("直线")},
                                           {ShapeTriangle, QStringLiteral("三角形")},
                                           {ShapePressureStroke, QStringLiteral("压感线")},
                                           {ShapePolygon, QStringLiteral("多边形")},
                                           {ShapeSeveral, QStringLiteral("多选")}};
    // ShapeHighlighter has no entry and yields an empty text, so a caller that wants it named as
    // ink must map it to ShapeStroke first.
    return names.value(itemType);
}

QString shapeCodeName(int shapeCode)
{
    static const QHash<int, QString> names{
        {1003, QStringLiteral("箭头")},       {2201, QStringLiteral("直线")},
        {2300, QStringLiteral("三角形")},     {2301, QStringLiteral("直角三角形")},
        {2302, QStringLiteral("等腰三角形")}, {2303, QStringLiteral("等腰直角三角形")},
        {2304, QStringLiteral("等边三角形")}, {2306, QStringLiteral("四边形")},
        {2307, QStringLiteral("矩形")},       {2308, QStringLiteral("正方形")},
        {2309, QStringLiteral("菱形")},       {2310, QStringLiteral("平行四边形")},
        {2311, QStringLiteral("梯形")},       {2312, QStringLiteral("直角梯形")},
        {2313, QStringLiteral("等腰梯形")},   {2315, QStringLiteral("圆形")},
        {2316, QStringLiteral("扇形")},       {2317, QStringLiteral("椭圆")}};
    // Unlike itemTypeName() this never returns an empty text: 2308 gives "正方形", while 2305 or -1
    // gives "未知".
    return names.value(shapeCode, QStringLiteral("未知"));
}

QString lineStyleName(int lineStyle)
{
    switch (lineStyle) {
    case LineSolid:
        return QStringLiteral("实线");
    case LineDashed:
        return QStringLiteral("虚线");
    default:
        return QString();
    }
}

QString eraseTypeName(quint32 type)
{
    switch (type) {
    case ErasingByTool:
        return QStringLiteral("点击橡皮擦");
    case ErasingByHand:
        return QStringLiteral("手背橡皮擦");
    case ErasingWholeBoard:
        return QStringLiteral("清屏");
    default:
        return QString();
    }
}

QString eraserMenuName(EraserType type)
{
    // Without a default label a compiler can warn when an enumerator has no text. A number cast to
    // EraserType that matches none of them ends at the empty return below.
    switch (type) {
    case EraserSmall:
        return QStringLiteral("1号大小");
    case EraserMiddle:
        return QStringLiteral("2号大小");
    case EraserLarge:
        return QStringLiteral("3号大小");
    case EraserClearAll:
        return QStringLiteral("清屏");
    }
    return {};
}

QString chooseTypeName(int type)
{
    switch (type) {
    case 0:
        return QStringLiteral("选择工具");
    case 1:
        return QStringLiteral("临时选中");
    case 2:
        return QStringLiteral("二指选择");
    default:
        return QStringLiteral("none");
    }
}

QString lessonType()
{
    const QPointer<Model> model = Model::getInstance();
    return model ? model->getType() : QStringLiteral("wbf编辑器");
}

QString toolbarPattern()
{
    const QPointer<Model> model = Model::getInstance();
    // The && binds before the ?:, so a missing model also gives the standard pattern.
    return model && model->isTabletClass() ? QStringLiteral("圆盘") : QStringLiteral("标准");
}

void addInputDevice(QMap<QString, QVariant> &params)
{
    static const QHash<int, QString> names{{ZelTouch::Mouse, QStringLiteral("鼠标")},
                                           {ZelTouch::TouchScreen, QStringLiteral("触屏")},
                                           {ZelTouch::TouchPad, QStringLiteral("笔记本触控板")},
                                           {ZelTouch::Tablet, QStringLiteral("手写板或手写笔")}};
    const QString name = names.value(ZelTouch::deviceType());
    // A device without a text leaves the key out instead of sending it empty.
    if (!name.isEmpty())
        params.insert(QStringLiteral("input_device_type"), name);
}

void addCommon(QMap<QString, QVariant> &params)
{
    // Without a model nothing is added, not even the pattern. The pattern goes in last, so it wins
    // over an entry of the same name.
    if (const QPointer<Model> model = Model::getInstance()) {
        model->getCommonTrackParams(params);
        params.insert(QStringLiteral("toolbar_pattern"), toolbarPattern());
    }
}

void addClassroomInfo(QMap<QString, QVariant> &params, const ClassroomInformationManager &info)
{
    // Each key is added only with a value; an entry that the caller has already put in stays when
    // the information is empty.
    if (!info.getFileId().isEmpty())
        params.insert(QStringLiteral("user_file_id"), info.getFileId());
    if (!info.getBbScene().isEmpty())
        params.insert(QStringLiteral("bb_scene"), info.getBbScene());
}

void send(const char *event, const QMap<QString, QVariant> &params)
{
    ZelTrack::instance()->track(QString::fromLatin1(event), params);
}

} // namespace BuriedPointTexts
