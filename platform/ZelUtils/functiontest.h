#pragma once

#include <QJsonObject>
#include <QPointer>
#include <QString>

#include <functional>

using FunctionTestHandler = std::function<QString(QString command, QJsonObject params, QPointer<QObject> target)>;

/** Makes a module reachable for automated tests of the whole program. A second handler replaces the first. */
void RegisterModuleForFunctionTest(const QString &module, FunctionTestHandler handler);
/** Runs a command of a module on one of its objects. Empty when nobody registered the module. */
QString RunFunctionTest(const QString &module, const QString &command, const QJsonObject &params, QObject *target);
