#pragma once

#include <cstdint>

/** Codes of the shape catalogue, as the information record carries them. */
enum SKShapeType : std::uint32_t {
    SKArrow = 1003,
    SKLine = 2201,
    SKTriangle = 2300,
    SKRightTriangle = 2301,
    SKIsoscelesTriangle = 2302,
    SKIsoscelesRightTriangle = 2303,
    SKEquilateralTriangle = 2304,
    SKUnnamedTriangle = 2305, // an object of the triangle class that draws nothing
    SKQuadrilateral = 2306,
    SKRectangle = 2307,
    SKSquare = 2308,
    SKRhombus = 2309,
    SKParallelogram = 2310,
    SKTrapezoid = 2311,
    SKRightTrapezoid = 2312,
    SKIsoscelesTrapezoid = 2313,
    SKCircle = 2315,
    SKSector = 2316,
    SKEllipse = 2317
};

bool isRotatableShapeType(std::uint32_t type);
bool isShapeKitType(std::uint32_t type);
/** The catalogue also knows codes that nothing draws. */
bool isDrawnShapeType(std::uint32_t type);
