#pragma once

#include "FormSense/ink.h"

#include <optional>

namespace FormSensing {

/** How well an outline explains the ink: the smaller the better. Nothing when it doesn't. */
using Misfit = std::optional<double>;

/** The sides are laid through the ink; unit is the size that all tolerances refer to. */
struct RectangleFit
{
    QVector<QPointF> corners;
    Misfit misfit;

    RectangleFit(const Ink &ink, const TurnedBox &box, double unit);
};

struct TriangleFit
{
    QVector<QPointF> corners;
    Misfit misfit;

    TriangleFit(const Ink &ink, double unit);
};

struct EllipseFit
{
    QPointF middle;
    /** Of length 1, along the longer axis. */
    QPointF direction;
    /** Half of the axes. */
    double longRadius = 0;
    double shortRadius = 0;
    Misfit misfit;

    EllipseFit(const Ink &ink, double unit);

private:
    bool hasCorners(const Ink &ink) const;
};

} // namespace FormSensing
