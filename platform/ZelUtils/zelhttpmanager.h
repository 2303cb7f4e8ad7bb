#pragma once

#include <QString>

/** The classroom's web services by name. */
class ZelHttpManager
{
public:
    /** The address in front of the course-file service. Empty until the host sets one. */
    static QString getDynamicCdn();
    static void setDynamicCdn(const QString &address);
};
