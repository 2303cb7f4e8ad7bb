/*
 * Maps module names to handlers and runs the one that a command asks for.
 */
#include "ZelUtils/functiontest.h"

#include <QHash>

namespace {

QHash<QString, FunctionTestHandler> &handlers()
{
    // Made at first use, so that modules can register even while static objects are still being
    // initialised.
    static QHash<QString, FunctionTestHandler> byModule;
    return byModule;
}

} // namespace

void RegisterModuleForFunctionTest(const QString &module, FunctionTestHandler handler)
{
    handlers().insert(module, std::move(handler));
}

QString RunFunctionTest(const QString &module, const QString &command, const QJsonObject &params, QObject *target)
{
    // An unknown module yields an empty function, which must not be called.
    const FunctionTestHandler handler = handlers().value(module);
    return handler ? handler(command, params, target) : QString();
}
