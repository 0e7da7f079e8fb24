// Font sizes as pages write them, and the room that texts take.
#pragma once

#include <string>

#include "os/base/String.h"
#include "os/graphics/Font.h"

namespace Utils {

/// 1 em is 14 points, or what the font size list gives for 20 dp.
int getFontSizeByEm(double em, bool useList);
/// A number, dp, em or size word; the default stands for texts that are none.
int getFontSizeByValue(const JRef<String*>& text, int defaultValue, bool defaultIsPoints);

/// The room of a text in so wide a block; the gap between its lines in dp.
CGSize getTextRcSizeByWidth(const JRef<Font*>& font, const JRef<String*>& text, int maxWidth, int lineGap);
int getSingleLineStringHeight(const JRef<String*>& text, const UIFont& font);

/// The factor that "large", "normal", "small" or a number of "em" stands for; 0, and the flag as it was, for
/// other texts.
double parseLengthForFont(const JRef<String*>& text, bool& isFactor);

}  // namespace Utils
