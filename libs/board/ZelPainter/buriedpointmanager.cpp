/*
 * Takes reports about drawing, erasing, texts, selections and pictures and drops them, since each
 * body is empty. The constructor keeps no pointer to the view, so the object doesn't depend on how
 * long the view lives.
 */
#include "buriedpointmanager.h"

BuriedPointManager::BuriedPointManager(ZelGraphicsView *) {}
void BuriedPointManager::trackBlackboardDrawing(QMap<QString, QVariant>) {}
void BuriedPointManager::trackUseEraser() {}
void BuriedPointManager::trackTextToUse(QMap<QString, QVariant>) {}
void BuriedPointManager::trackTwoFingersSelect(int, quint16) {}
void BuriedPointManager::trackUseSecondEditTool(int, int, const QMap<QString, QVariant> &, quint16) {}
void BuriedPointManager::trackUseClick() {}
void BuriedPointManager::trackUseSelect(int) {}
void BuriedPointManager::trackRemovePictureBackground(QMap<QString, QVariant>) {}
void BuriedPointManager::trackDeleteReturnPicture(QMap<QString, QVariant>) {}
void BuriedPointManager::trackImageUploadOperation(const QString &, int) {}
