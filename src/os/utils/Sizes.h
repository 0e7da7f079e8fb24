// Sizes as pages write them (dp, px, per cent, em, bare numbers) to pixels of the screen.
#pragma once

#include "os/base/String.h"

namespace Utils {

/// Density class 120, 160, 240 or 320 of a screen: points and inches across.
int getDPI(int width, int height, double diagonal);
/// "ldpi", "mdpi", "hdpi" or "xhdpi"; empty for other numbers.
JRef<String*> dpiToString(int density);

/// Truncated, but never 0 for a dp that isn't.
int getPixelByDp(int dp);
/// The text may end in "dp"; the default is in dp too.
int getPixelByDp(const JRef<String*>& text, int defaultDp);
/// Numbers with "px" or "dp"; bare ones are dp when isDp is set, else pixels.
int getPixelByData(const JRef<String*>& text, bool isDp, int defaultValue, bool defaultIsPixels);
/// Pixels of a size text, or -1. Per cents are of percentBase.
int getSize(const JRef<String*>& text, bool isNewApp, bool isDp, int percentBase);

/// The factor of "large", "normal", "small" or a number with "em"; 1 for any other text.
double getEmSize(const JRef<String*>& text, bool& isNoSize);

/// Numbers made for a screen 240 wide.
int getScreenWidthNum(int number);
int getScreenHeightNum(int number);
int getProportionalWidth(int width, int height, int newHeight);
int getProportionalHegiht(int width, int height, int newWidth);
/// Half a border, rounded up; 0 for one below 2.
int getBorderZoomSize(int width);

}  // namespace Utils
