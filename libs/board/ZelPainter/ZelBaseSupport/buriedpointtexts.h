#pragma once

#include <QMap>
#include <QString>
#include <QVariant>

/**
 * The display texts of the usage events. The evaluation on the other side knows them letter by letter, so they are
 * never translated.
 */
namespace BuriedPointTexts {

/** Empty for types without a text. The shape code counts for items of the shape catalogue only. */
QString itemTypeName(int itemType, int shapeCode);
QString shapeCodeName(int shapeCode);
/** 0 solid, 1 dashed. */
QString lineStyleName(int lineStyle);
QString lessonType();
QString toolbarPattern();
/** Adds the device with which the user last pointed, when it has a name. */
void addInputDevice(QMap<QString, QVariant> &params);

} // namespace BuriedPointTexts
