// The attribute values of one element, stored under the numbers of their names and already converted: texts,
// whole numbers (also colours, alignments and booleans) and lengths. All views read their properties here.
#pragma once

#include <cstdint>
#include <forward_list>
#include <utility>
#include <vector>

#include "markup/AttributeFont.h"
#include "markup/HtmlIds.h"
#include "os/base/JRef.h"
#include "os/base/String.h"

/// A length: a number of pixels, or a percentage of what the container offers.
class AttributeLength : public Object {
  public:
    AttributeLength(int number, bool isPercent) : percent(isPercent), value(static_cast<int16_t>(number)) {}
    bool percent;
    int16_t value;  // SizeFillRest: what is left of the line
};

class AttributeSet : public Object {
  public:
    /// The stored value, or a null reference.
    JRef<Object*> getAttribute(int id) const { return find(id); }
    bool containsAttribute(int id) const { return find(id) != nullptr; }
    /// Replaces an earlier value; a null value changes nothing.
    void setAttribute(int id, const JRef<Object*>& value);
    void removeAttribute(int id);

    /// The default when nothing usable is stored.
    int getAttribute_Int(int id, int defaultValue) const;
    unsigned getAttribute_Color(int id, unsigned defaultValue) const;
    bool getAttribute_Bool(int id, bool defaultValue) const;
    /// Never null. Numbers in decimal; "@{%key%}@" gives the text of that key in the user's language.
    JRef<String*> getAttribute_Str(int id, const char* defaultValue) const;
    JRef<AttributeLength*> getAttribute_Length(int id) const;
    JRef<AttributeFont*> getAttribute_Font() const;

    /// The kind of value that an attribute has, made from its text in the markup. A missing text stands for
    /// an attribute that was not written.
    static JRef<Object*> parseAttribute(int id, const JRef<String*>& text);
    /// 1 left, 2 center, 4 right, else 0.
    static int parseAlign(const JRef<String*>& text);
    /// 8 top, 16 bottom, else 32 (middle).
    static int parseVAlign(const JRef<String*>& text);

  private:
    Object* find(int id) const;
    /// Where the value of that id is kept; null when there is none.
    JRef<Object*>* placeOf(int id);

    // Most elements have no more than two, and few have many: a search beats a table.
    static constexpr int Near = 2;
    int16_t nearIds_[Near] = {};
    JRef<Object*> nearValues_[Near];  // null: the place is free
    std::forward_list<std::pair<int, JRef<Object*>>> others_;
};
