/*
 * Gives the view's model service its empty constructor and destructor.
 */
#include "ZelBaseSupport/zelmodel.h"

ZelModel::ZelModel() = default;
ZelModel::~ZelModel() = default;
