#pragma once

#include <QtGlobal>

/** The class in which this program takes part. Any thread may ask. */
namespace PresentClass {

/** False without a classroom, and in one that nobody else sees: nothing is sent there. */
bool exists();
/** The local user's group; 0 without a classroom. */
quint8 group();

} // namespace PresentClass
