// Writes the markup of pages that the client makes itself, such as pop-up lists. Values and texts are
// escaped, so that nothing a script or a server has supplied can add elements or links.
//
//     MarkupWriter page;
//     page.open("menuitem").attribute("caption", caption).flag("disabled", isDisabled).close();
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "os/base/String.h"

class MarkupWriter {
  public:
    /// Begins an element; its attributes follow before anything else.
    MarkupWriter& open(std::string_view tag);
    MarkupWriter& attribute(std::string_view name, const JRef<String*>& value);
    MarkupWriter& attribute(std::string_view name, const std::string& value);
    MarkupWriter& attribute(std::string_view name, const char* value);
    MarkupWriter& attribute(std::string_view name, int value);
    /// Left out when the value is empty.
    MarkupWriter& optionalAttribute(std::string_view name, const JRef<String*>& value);
    /// name="true", or nothing.
    MarkupWriter& flag(std::string_view name, bool isSet);
    MarkupWriter& text(const JRef<String*>& content);
    /// Ends the element that was opened last.
    MarkupWriter& close();
    /// Ends all that are open and answers the markup.
    JRef<String*> finish();

  private:
    void endStartTag();

    std::string markup_;
    std::vector<std::string> openTags_;
    bool inStartTag_ = false;
};
