#include "shapekit/skcatalogue.h"

bool isRotatableShapeType(std::uint32_t type)
{
    return (type >= SKTriangle && type <= SKIsoscelesTrapezoid) || type == SKEllipse;
}

bool isShapeKitType(std::uint32_t type)
{
    switch (type) {
    case SKArrow:
    case SKLine:
    case SKCircle:
    case SKSector:
    case SKEllipse:
        return true;
    case SKUnnamedTriangle:
        return false;
    default:
        // From 2500 on there are codes that the catalogue knows and no class draws.
        return (type >= SKTriangle && type <= SKIsoscelesTrapezoid) || (type >= 2500 && type <= 2518);
    }
}
