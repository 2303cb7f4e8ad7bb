/*
 * Sorts type codes by range, with single exceptions, into those that can be turned, drawn or
 * belong to the kit at all.
 */
#include "shapekit/skcatalogue.h"

bool isRotatableShapeType(std::uint32_t type)
{
    return (type >= SKTriangle && type <= SKIsoscelesTrapezoid) || type == SKEllipse;
}

bool isShapeKitType(std::uint32_t type)
{
    // The codes from 2500 to 2518 belong to the kit, though isDrawnShapeType() refuses them.
    return isDrawnShapeType(type) || (type >= 2500 && type <= 2518);
}

bool isDrawnShapeType(std::uint32_t type)
{
    switch (type) {
    case SKArrow:
    case SKLine:
    case SKCircle:
    case SKSector:
    case SKEllipse:
        return true;
    // Lies inside the range below, so it has to be ruled out first.
    case SKUnnamedTriangle:
        return false;
    default:
        return type >= SKTriangle && type <= SKIsoscelesTrapezoid;
    }
}
