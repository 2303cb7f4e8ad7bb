#pragma once

#include "ZelUtils/organization.h"

/** What a school has booked. */
class BizUtils
{
public:
    /** Whether its files may not stay in the classroom's storage. */
    static bool isStorageInfoLimited(const SchoolInfoBrief &) { return false; }
};
