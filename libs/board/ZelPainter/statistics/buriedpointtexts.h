#pragma once

#include "ZelPainterBase/painttypes.h"

#include <QMap>
#include <QString>
#include <QVariant>

class ClassroomInformationManager;

/**
 * The display texts of the usage events. The evaluation on the other side knows them letter by letter, so they are
 * never translated.
 */
namespace BuriedPointTexts {

enum ErasingType : quint32 { ErasingByTool = 0, ErasingByHand = 1, ErasingWholeBoard = 2 };

/** Empty for types without a text. The shape code counts for items of the shape catalogue only. */
QString itemTypeName(int itemType, int shapeCode);
QString shapeCodeName(int shapeCode);
/** 0 solid, 1 dashed. */
QString lineStyleName(int lineStyle);
QString eraseTypeName(quint32 type);
/** An eraser in the tool bar. */
QString eraserMenuName(EraserType type);
/** 0 selection tool, 1 for the moment, 2 two fingers. */
QString chooseTypeName(int type);
QString lessonType();
QString toolbarPattern();
/** Adds the device with which the user last pointed, when it has a name. */
void addInputDevice(QMap<QString, QVariant> &params);
/** What every event begins with. */
void addCommon(QMap<QString, QVariant> &params);
void addClassroomInfo(QMap<QString, QVariant> &params, const ClassroomInformationManager &info);
void send(const char *event, const QMap<QString, QVariant> &params);

} // namespace BuriedPointTexts
