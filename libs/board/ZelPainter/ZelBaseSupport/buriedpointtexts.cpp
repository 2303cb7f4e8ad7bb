#include "ZelBaseSupport/buriedpointtexts.h"

#include "LinkEngine/model.h"
#include "ZelPainterBase/painttypes.h"
#include "ZelTouchSupport/zeltouch.h"

#include <QHash>

namespace BuriedPointTexts {

QString itemTypeName(int itemType, int shapeCode)
{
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

QString lessonType()
{
    const QPointer<Model> model = Model::getInstance();
    return model ? model->getType() : QStringLiteral("wbf编辑器");
}

QString toolbarPattern()
{
    const QPointer<Model> model = Model::getInstance();
    return model && model->isTabletClass() ? QStringLiteral("圆盘") : QStringLiteral("标准");
}

void addInputDevice(QMap<QString, QVariant> &params)
{
    static const QHash<int, QString> names{{ZelTouch::Mouse, QStringLiteral("鼠标")},
                                           {ZelTouch::TouchScreen, QStringLiteral("触屏")},
                                           {ZelTouch::TouchPad, QStringLiteral("笔记本触控板")},
                                           {ZelTouch::Tablet, QStringLiteral("手写板或手写笔")}};
    const QString name = names.value(ZelTouch::deviceType());
    if (!name.isEmpty())
        params.insert(QStringLiteral("input_device_type"), name);
}

} // namespace BuriedPointTexts
