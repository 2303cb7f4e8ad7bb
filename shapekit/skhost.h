#pragma once

#include "shapekit/sktypes.h"

/**
 * What the kit asks of the program that it is linked into. Each function names the kit's own id; without a board under
 * that id there are no ids and the records go nowhere.
 */
SKBuffer skHostNewItemId(std::uint32_t viewId);
SKBuffer skHostNewActionId(std::uint32_t viewId);
void skHostLog(int level, const char *text);
void skHostSendPacket(std::uint32_t viewId, const std::uint8_t *bytes, int length);
