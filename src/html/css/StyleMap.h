// Style properties by name: what a rule, an inline style, a skin or a script sets. Copies are cheap: they
// share their content until one of them changes, so a thousand equal rows hold their properties once.
#pragma once

#include <memory>
#include <string_view>

#include "os/base/JRef.h"
#include "os/base/String.h"

struct StyleData;

class StyleMap {
  public:
    StyleMap();
    StyleMap(const StyleMap& other);
    StyleMap(StyleMap&& other) noexcept;
    StyleMap& operator=(const StyleMap& other);
    StyleMap& operator=(StyleMap&& other) noexcept;
    ~StyleMap();

    /// The text of a property, or a null reference when it is not set.
    JRef<String*> get(std::string_view name) const;
    JRef<String*> get(const char* name) const { return get(std::string_view(name)); }
    JRef<String*> get(const JRef<String*>& name) const;
    bool contains(std::string_view name) const { return bool(get(name)); }
    /// Replaces an earlier value. A null value is ignored.
    void put(const JRef<String*>& name, const JRef<String*>& value);
    void put(std::string_view name, std::string_view value);
    void remove(std::string_view name);
    void remove(const JRef<String*>& name);
    void clear();

    int size() const;
    bool isEmpty() const { return size() == 0; }
    /// In the order in which the names were first put.
    JRef<String*> keyAt(int index) const;
    JRef<String*> valueAt(int index) const;

    /// Copies every property of the other map, replacing equal names.
    void add(const StyleMap& other);
    /// The same for maps that share one content, which are equal then.
    const StyleData* data() const { return data_.get(); }

  protected:
    StyleData& change();
    JRef<StyleData*> data_;  // null: empty
};
