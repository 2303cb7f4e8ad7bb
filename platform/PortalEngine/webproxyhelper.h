#pragma once

#include <QMap>
#include <QString>

namespace ZelEngine {

/** How this program signs its requests to the classroom's web services. */
class WebProxyHelper
{
public:
    static QString getSource();
    /** Of the parameters in their order, under the key in the setting "Cloud/SignKey". */
    static QString getSignKey(const QMap<QString, QString> &params);
};

} // namespace ZelEngine
