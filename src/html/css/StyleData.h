// What a StyleMap shares: the properties, and the lengths of the layout read from them once for all views
// that share them.
#pragma once

#include <string_view>
#include <vector>

#include "os/base/JRef.h"
#include "os/base/String.h"
#include "os/global/AppUnits.h"
#include "os/graphics/Geometry.h"

/// A length as it was written, to be turned into pixels when its base is known.
struct StyleLength {
    enum Kind : signed char { Unset, Pixels, Percent };
    int value = SizeNotSet;
    Kind kind = Unset;

    int resolve(int base, int whenUnset) const {
        if (kind == Pixels) return value;
        return kind == Percent ? limitedLength(static_cast<double>(base) * value / 100) : whenUnset;
    }
};

/// The properties that every layout and every block reads.
struct BoxStyle {
    StyleLength width;
    StyleLength height;
    StyleLength margin[4];  // top right bottom left
    StyleLength padding[4];
    signed char display = -1;  // -1: not set
    signed char visibility = -1;
    bool hasPercentPadding = false;
    bool setsText = false;  // has a property that texts below inherit
    // An Alignment each; 0: not set.
    signed char textAlign = 0;
    signed char align = 0;
    signed char verticalAlign = 0;
    unsigned backgroundColor = 0;
    unsigned borderColor = 0xFFAAAAAA;
    int borderSize = 0;
    int borderSides[4] = {};  // top right bottom left
    int borderRadius = 0;
};

struct StyleEntry {
    std::string_view key;  // the text of name
    JRef<String*> name;
    JRef<String*> value;
};

/// Without the white space at both ends.
std::string_view trimmedStyleText(std::string_view text);
/// A value without the "!important" at its end, which changes nothing here.
std::string_view withoutImportance(std::string_view value);

/// One length of the layout: pixels, dp, bare number, em, percentage or "fill_parent".
StyleLength readStyleLength(std::string_view written);
StyleLength readStyleLength(const JRef<String*>& text);

struct TextStyle;

struct StyleData : Object {
    std::vector<StyleEntry> entries;

    /// Kept for TextStyle: what it made of these properties last.
    struct LastText {
        const TextStyle* above = nullptr;
        const TextStyle* result = nullptr;
        unsigned change = 0;
    };
    mutable LastText lastText;

    const StyleEntry* find(std::string_view name) const {
        for (const StyleEntry& entry : entries) {
            if (entry.key == name) return &entry;
        }
        return nullptr;
    }
    const BoxStyle& box() const {
        const unsigned rules = lengthRules_ << 3U | AppUnits::inForce().code();
        return boxRules_ == rules ? box_ : readBox(rules);
    }

    /// To be called when the density has changed.
    static void forgetLengths() { ++lengthRules_; }

  private:
    friend class StyleMap;
    const BoxStyle& readBox(unsigned rules) const;

    mutable BoxStyle box_;
    mutable unsigned boxRules_ = 0;  // the lengthRules_ and units that box_ was read under; 0: not read
    inline static unsigned lengthRules_ = 1;
};

/// One to four values of a shorthand, and over them the properties of single sides ("margin-left").
void readSideLengths(const StyleData& data, std::string_view name, StyleLength (&sides)[4]);
