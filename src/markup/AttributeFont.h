// How the tags around a run of text ("b", "font", "a" ...) say that it looks. Runs under the same tags share
// one such state.
#pragma once

#include <cstdint>

#include "os/base/ArrayList.h"
#include "os/base/JRef.h"
#include "os/base/String.h"

class AttributeFont : public Object {
  public:
    enum StyleFlag : uint8_t { Bold = 1, Italic = 2, Underline = 4 };
    enum DecorationFlag : uint8_t { StrikeThrough = 0x20, Superscript = 0x40 };
    static constexpr uint8_t DefaultSize = 14;
    static constexpr uint8_t NoAlign = 255;

    /// For the state inside one more tag: the list of tags is the copy's own, and the texts of height, class
    /// and id, which only mean the tag that they stand on, start anew.
    JRef<AttributeFont*> clone() const;

    uint8_t style = 0;  // StyleFlags
    uint8_t size = DefaultSize;
    uint8_t decoration = 0;                     // DecorationFlags
    uint8_t align = NoAlign;                    // as AttributeSet::parseAlign gives it
    bool sizeGiven = false;                     // a "size" attribute was written
    unsigned color = 0;                         // 0: not set
    JRef<ArrayList*> tagIds = new ArrayList();  // Integers, the outermost tag first

    // Attributes as written; those that start empty are null until set.
    JRef<String*> sizeText = String::nullString();
    JRef<String*> colorText = String::nullString();
    JRef<String*> fileName = String::nullString();
    JRef<String*> urlType = String::nullString();
    JRef<String*> width;
    JRef<String*> height;
    JRef<String*> styleText;
    JRef<String*> landStyle;
    JRef<String*> className;
    JRef<String*> landClass;
    JRef<String*> id;
};
