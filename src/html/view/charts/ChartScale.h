// The marks of a chart's vertical axis, and how high a value stands on it.
#pragma once

#include <string>

enum class ScaleRule {
    Rounded,           // from 0 in round steps
    RoundedFromLeast,  // from just below the least value, in round steps
    Tight,             // from 0 to just above the greatest value
    TightFromLeast     // from just below the least value
};

struct ChartScale {
    /// As many steps of that many pixels as the height holds; together they cover the greatest value.
    static ChartScale getMarkInfo(ScaleRule rule, double least, double greatest, int height, int stepHeight);

    double start = 0;  // a whole number, as the step is; data may go far beyond an int
    double step = 1;
    int count = 0;
    int stepHeight = 0;

    /// Pixels above the base line; negative for values below the start.
    int heightOf(double value) const;
    std::string textOf(int mark) const;
};
