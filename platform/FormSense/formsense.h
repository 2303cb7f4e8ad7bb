#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace FormSensing {

enum ShapeType { Line = 0, Rectangle = 1, Ellipse = 2, Triangle = 3 };

/** In the coordinates of the picture's offset. Angles are degrees, clockwise on the screen, of the width. */
union ShapeRecoResult {
    struct
    {
        int32_t x1, y1, x2, y2;
    } line;
    struct
    {
        int32_t x, y;
        double width, height, angle;
    } rectangle, ellipse;
    struct
    {
        int32_t x1, y1, x2, y2, x3, y3;
    } triangle;
};

/** Gives the stroke drawn in white on black, three bytes to a pixel. */
using ImageProvider =
    std::shared_ptr<std::function<bool(uint32_t strokeWidth, uint32_t &height, uint32_t &width, uint8_t *&bits,
                                       uint32_t &bytesPerLine, int32_t &left, int32_t &top, bool &closed)>>;
using ImageRelease = std::shared_ptr<std::function<void(uint8_t *&bits)>>;
using Log = std::shared_ptr<std::function<void(const std::string &text)>>;

/**
 * Tells whether a picture of one pen stroke shows a line, a rectangle, an ellipse or a triangle. It sees only the ink,
 * neither the order nor the speed of the pen, and asks for it and answers within recognizeShape.
 */
class FormSense
{
public:
    void setProvider(ImageProvider provider, ImageRelease release, Log log);
    /** False, and both arguments untouched, for anything else. */
    bool recognizeShape(ShapeType &type, ShapeRecoResult &result);

private:
    ImageProvider m_provider;
    ImageRelease m_release;
    Log m_log;
};

} // namespace FormSensing
