// Breaks a text into lines where its language allows it. Fonts measure and draw character by character.
#pragma once

#include <limits>
#include <string>
#include <string_view>

#include "os/base/String.h"

class Font;

/// What stays in one line. Each of these gives way to the next if that makes everything fit; numbers are the
/// last to break.
enum class Whole {
    Texts,
    Words,       // Chinese has no blanks: four signs count as a word,
    ShortWords,  // or two
    Signs,       // Chinese breaks anywhere
    Figures,     // only numbers stay whole
};

struct WrappedText {
    std::u16string text;  // with a line feed where each line ends
    int lineCount = 0;
    int firstWidth = 0, lastWidth = 0;  // of the first and the last line, in pixels

    /// The first line has a width of its own, since it may go on from another text. There are no lines when
    /// not even a first word fits there, though it would in those below. After mostLines the rest is left
    /// out. What must stay behind the text takes roomAfter of the last line.
    static WrappedText of(Font& font, std::u16string_view text, int firstWidth, int width,
                          int mostLines = std::numeric_limits<int>::max(), int roomAfter = 0);
    /// For drawing into a box, or measuring what it needs. Words break only where the box would else be too
    /// low for the text.
    static JRef<String*> within(Font& font, const JRef<String*>& text, int width,
                                int height = std::numeric_limits<int>::max());
    /// The end of the word, with its marks, that begins there.
    static size_t wordEnd(std::u16string_view text, size_t start);
    static int widthOfLongestWord(Font& font, std::u16string_view text, Whole whole = Whole::Words);
};
