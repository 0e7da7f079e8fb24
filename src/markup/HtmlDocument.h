// A parsed page, or a piece of markup that a view or a script adds to one.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "os/base/JRef.h"
#include "os/base/String.h"

class Element;

class HtmlDocument : public Object {
  public:
    /// The page that it is for, or null.
    explicit HtmlDocument(WeakRef<Object> owner);
    ~HtmlDocument() override;

    /// False when the markup has a fault: getErrorStr tells which line, and the old tree stays.
    bool loadXHtml(const JRef<String*>& markup);
    /// What the user is told about the last fault; never null.
    JRef<String*> getErrorStr();
    const JRef<String*>& getText() const { return text_; }
    /// Null until a load succeeds.
    const JRef<Element*>& getRootElement() const { return root_; }

    WeakRef<Object> page;

    // What authors may have got wrong, for whoever tells them: a few of each kind.
    static constexpr size_t MostSuspects = 20;
    std::vector<std::pair<JRef<Element*>, std::string>> strangeAttributes;  // with names that nobody knows
    std::vector<JRef<Element*>> styledElements;  // the first with each text of a "style"

  private:
    JRef<String*> text_;
    JRef<Element*> root_;
    JRef<String*> error_;
};
