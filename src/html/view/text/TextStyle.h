// How text looks where nothing closer says otherwise: the text properties of a view, with those of the blocks
// above for what it doesn't set itself. Equal ones are one object, so views only keep a pointer.
#pragma once

#include "os/base/JRef.h"
#include "os/global/AppUnits.h"

class CSSTable;
class Font;

struct TextStyle {
    int fontSize = 0;     // points; 0: not set
    unsigned color = 0;   // 0: not set
    int bold = -1;        // 1 bold, 0 normal, -1: not set
    int italic = -1;      // 2 italic, 0 normal, -1: not set
    int decoration = -1;  // flags of Font; -1: not set
    int lineSpacing = 0;  // pixels added to each line
    bool operator==(const TextStyle&) const = default;

    /// What reaches a view with this style below a block with that text style.
    static const TextStyle* below(const TextStyle* above, const CSSTable& style);
    static const TextStyle* none();

    /// Texts that look alike share their font.
    static JRef<Font*> sharedFont(int flags, int size, int lineSpacing);
    static constexpr unsigned DefaultColor = 0xFF333333;

    /// Differs after each change of styles, and between units: what was found under another number has to be
    /// looked up again.
    static unsigned changes() { return changes_ << 3U | AppUnits::inForce().code(); }
    static void stylesHaveChanged() { ++changes_; }

  private:
    inline static unsigned changes_ = 1;
};
