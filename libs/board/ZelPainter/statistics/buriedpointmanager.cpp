#include "statistics/buriedpointmanager.h"

#include "ZelBaseSupport/classroominformationmanager.h"
#include "ZelPainterBase/boardtools.h"
#include "statistics/buriedpointtexts.h"
#include "zelgraphicsview.h"

using namespace BuriedPointTexts;

namespace {

QString operationName(int operation, int itemType, const QMap<QString, QVariant> &extra)
{
    switch (operation) {
    case BuriedPointManager::EditColor:
        return itemType == ShapeText ? QStringLiteral("修改字体颜色") : QStringLiteral("修改线条颜色");
    case BuriedPointManager::EditRotate:
        return extra.contains(QStringLiteral("degrees"))
                   ? QStringLiteral("旋转%1°").arg(extra.value(QStringLiteral("degrees")).toString())
                   : QStringLiteral("旋转");
    default:
        break;
    }
    static const QHash<int, QString> names{{BuriedPointManager::EditFillColor, QStringLiteral("修改填充颜色")},
                                           {BuriedPointManager::EditMatting, QStringLiteral("抠图")},
                                           {BuriedPointManager::EditLock, QStringLiteral("锁定")},
                                           {BuriedPointManager::EditUnlock, QStringLiteral("解除锁定")},
                                           {BuriedPointManager::EditLockSize, QStringLiteral("锁定大小")},
                                           {BuriedPointManager::EditUnlockSize, QStringLiteral("解除锁定大小")},
                                           {BuriedPointManager::EditCopy, QStringLiteral("复制")},
                                           {BuriedPointManager::EditDelete, QStringLiteral("删除")},
                                           {BuriedPointManager::EditScaleByCorner, QStringLiteral("拖动顶点缩放")},
                                           {BuriedPointManager::EditScaleByGesture, QStringLiteral("手势缩放")},
                                           {BuriedPointManager::EditDragAnchor, QStringLiteral("拖拽锚点")},
                                           {BuriedPointManager::EditUnfold, QStringLiteral("展开")},
                                           {BuriedPointManager::EditFold, QStringLiteral("收起")},
                                           {BuriedPointManager::EditLineStyle, QStringLiteral("修改线型")},
                                           {BuriedPointManager::EditLineWidth, QStringLiteral("修改线宽")},
                                           {BuriedPointManager::EditFontSize, QStringLiteral("修改字号")},
                                           {BuriedPointManager::EditBringToFront, QStringLiteral("置于顶层")},
                                           {BuriedPointManager::EditSendToBack, QStringLiteral("置于底层")}};
    return names.value(operation);
}

/** Operations by hand, for which the device and the lesson matter. */
bool isGesture(int operation)
{
    return operation == BuriedPointManager::EditScaleByCorner || operation == BuriedPointManager::EditScaleByGesture ||
           operation == BuriedPointManager::EditDragAnchor;
}

} // namespace

BuriedPointManager::BuriedPointManager(ZelGraphicsView *owner)
    : m_owner(owner)
{}

void BuriedPointManager::addClassroomInfo(QMap<QString, QVariant> &params) const
{
    if (const QPointer<ClassroomInformationManager> info =
            m_owner ? m_owner->getClassroomInformationManager() : nullptr)
        BuriedPointTexts::addClassroomInfo(params, *info);
}

quint32 BuriedPointManager::takeEraseType()
{
    return std::exchange(m_eraseType, ErasingByTool);
}

int BuriedPointManager::takeItemType(int itemType)
{
    if (!m_recognisedShape)
        return itemType;
    const int recognised = int(m_recognisedItemType);
    m_recognisedItemType = ShapeSeveral;
    return recognised;
}

void BuriedPointManager::trackBlackboardDrawing(QMap<QString, QVariant> params)
{
    addCommon(params);
    params.insert(QStringLiteral("is_auto_rec_shape"), m_recognisedShape);
    addInputDevice(params);
    const BoardToolBase *tool = m_owner ? m_owner->getBoardToolNew() : nullptr;
    if (const BoardToolPen *pen = tool ? tool->toBoardToolPen() : nullptr) {
        params.insert(QStringLiteral("line_shape"), lineStyleName(pen->getLineStyle()));
        params.insert(QStringLiteral("line_colour"), pen->getToolColor().name());
        params.insert(QStringLiteral("write_content"), itemTypeName(takeItemType(pen->getShapeType()), -1));
        params.insert(QStringLiteral("line_width"), pen->getToolSize());
        m_recognisedShape = false;
    }
    addClassroomInfo(params);
    send("BlackboardDrawing", params);
}

void BuriedPointManager::trackUseEraser()
{
    QMap<QString, QVariant> params;
    addCommon(params);
    const quint32 type = takeEraseType();
    params.insert(QStringLiteral("erase_type"), eraseTypeName(type));
    if (type != ErasingWholeBoard && m_eraseSize <= 2)
        params.insert(QStringLiteral("erase_size"), QStringLiteral("%1号").arg(m_eraseSize + 1));
    params.insert(QStringLiteral("erase_duration"), quint32(m_elapsed.isValid() ? m_elapsed.elapsed() : 0));
    addClassroomInfo(params);
    send("UseEraser", params);
}

void BuriedPointManager::trackTextToUse(QMap<QString, QVariant> params)
{
    addCommon(params);
    addInputDevice(params);
    addClassroomInfo(params);
    send("TextToUse", params);
}

void BuriedPointManager::trackTwoFingersSelect(int itemType, quint16 shapeCode)
{
    QMap<QString, QVariant> params;
    addCommon(params);
    params.insert(QStringLiteral("select_type"), itemTypeName(itemType, shapeCode));
    send("TwoFingersSelect", params);
}

void BuriedPointManager::trackUseSecondEditTool(int itemType, int operation, const QMap<QString, QVariant> &extra,
                                                quint16 shapeCode)
{
    QMap<QString, QVariant> params = extra;
    addCommon(params);
    params.insert(QStringLiteral("select_type"), itemTypeName(takeItemType(itemType), shapeCode));
    params.insert(QStringLiteral("operation_type"), operationName(operation, itemType, extra));
    if (isGesture(operation)) {
        addInputDevice(params);
        params.insert(QStringLiteral("lesson_type"), lessonType());
        addClassroomInfo(params);
    }
    send("UseSecondEditTool", params);
}

void BuriedPointManager::trackUseClick()
{
    QMap<QString, QVariant> params;
    addCommon(params);
    addClassroomInfo(params);
    send("UseClick", params);
}

void BuriedPointManager::trackUseSelect(int chooseType)
{
    QMap<QString, QVariant> params;
    addCommon(params);
    addClassroomInfo(params);
    params.insert(QStringLiteral("choose_type"), chooseTypeName(chooseType));
    send("UseSelect", params);
}

void BuriedPointManager::trackRemovePictureBackground(QMap<QString, QVariant> params)
{
    addCommon(params);
    send("RemovePictureBackground", params);
}

void BuriedPointManager::trackDeleteReturnPicture(QMap<QString, QVariant> params)
{
    addCommon(params);
    params.insert(QStringLiteral("lesson_type"), lessonType());
    send("DeleteReturnPicture", params);
}

void BuriedPointManager::trackImageUploadOperation(const QString &imageScene, int imageNumber)
{
    QMap<QString, QVariant> params;
    addCommon(params);
    params.insert(QStringLiteral("image_scene"), imageScene);
    params.insert(QStringLiteral("image_number"), imageNumber);
    send("ImageUploadOperation", params);
}
