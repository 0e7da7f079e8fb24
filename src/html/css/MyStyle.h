// The style sheet of a page. Rules are found by the tag, class and id of an element, never by walking the
// sheet, and elements that meet the same rules share one result.
#pragma once

#include <memory>

#include "html/css/StyleRule.h"
#include "os/base/Object.h"

class Element;

class MyStyle : public Object {
  public:
    MyStyle();
    ~MyStyle() override;

    /// Adds the rules of a style text, and what has no effect in it to the faults.
    void loadCSS(const JRef<String*>& text, StyleFaults* faults = nullptr);
    /// Appends the rules of another sheet; they count as later than the own ones.
    void add(const MyStyle* sheet);
    void clear();

    /// What the rules give an element: by tag, then attribute, class and id, the later rule winning within
    /// a group.
    StyleMap match(const Element& element) const;
    /// What the class rules alone give an element that also had these classes (in landscape).
    StyleMap matchClasses(const Element& element, const JRef<String*>& classNames) const;
    /// All properties of the rules for a class, written with its dot: ".name".
    StyleMap getPropertyFromClass(const JRef<String*>& selector) const;

    /// The declarations of an inline style ("color:red; margin:4dp"). Equal texts are read once.
    static StyleMap parseDeclarations(const JRef<String*>& text);
    /// One map laid over another. The same two give the same shared result again.
    static StyleMap layered(const StyleMap& below, const StyleMap& above);

  private:
    struct Sheet;
    std::unique_ptr<Sheet> sheet_;
};
