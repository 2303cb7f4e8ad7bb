#pragma once

/**
 * How strokes are smoothed and when they end in a tapered tail. The first stroke item of the process installs the
 * board's settings; they hold until the process ends.
 */
struct CurveGeneratorConfig
{
    /** Smoothing of strokes with straight pieces: 1 keeps the points, 2 smooths little, anything else more. */
    int curveAlgorithm = 0;
    /** Longer strokes may have a tail. */
    int minPointsWhenHasStroke = 6;
    /** The most points in a tail. */
    int maxStrokePoints = 8;
    /** Width at the end of a tail as a part of the pen width, for pens below 4 and for the others. */
    double minStrokeWidthRatio = 0.25;
    double minStrokeWidthRatioLarge = 0.5;
    /** The pen moves fast where one of the last pointCountForJudgeHasStroke - 1 pieces is longer than this. */
    double pointSpaceForJudgeHasStroke = 2.0;
    int pointCountForJudgeHasStroke = 4;
};

/** Only the first call in the process has an effect. */
void installCurveGeneratorConfig(const CurveGeneratorConfig &config);
const CurveGeneratorConfig &curveGeneratorConfig();
