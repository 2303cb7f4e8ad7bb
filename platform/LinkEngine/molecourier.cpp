/*
 * Says yes to each request for a path's units, whichever path is asked about.
 */
#include "LinkEngine/molecourier.h"

bool MoleCourier::registerFootPath(std::string, bool)
{
    return true;
}
