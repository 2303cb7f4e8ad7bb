/*
 * Holds one set of stroke settings for the process; before an install, readers get the struct's
 * defaults.
 */
#include "zelx/curvegeneratorconfig.h"

#include <mutex>

static CurveGeneratorConfig installedConfig;

void installCurveGeneratorConfig(const CurveGeneratorConfig &config)
{
    static std::once_flag once;
    std::call_once(once, [&] { installedConfig = config; });
}

const CurveGeneratorConfig &curveGeneratorConfig()
{
    return installedConfig;
}
