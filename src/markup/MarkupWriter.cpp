#include "markup/MarkupWriter.h"

#include <cassert>

#include "os/utils/Encodings.h"

MarkupWriter& MarkupWriter::open(std::string_view tag) {
    endStartTag();
    markup_.append("<").append(tag);
    openTags_.emplace_back(tag);
    inStartTag_ = true;
    return *this;
}

MarkupWriter& MarkupWriter::attribute(std::string_view name, const JRef<String*>& value) {
    assert(inStartTag_);
    markup_.append(" ").append(name).append("=\"").append(Utils::escapexml(value)->str()).append("\"");
    return *this;
}

MarkupWriter& MarkupWriter::attribute(std::string_view name, const std::string& value) {
    return attribute(name, newString(value));
}

MarkupWriter& MarkupWriter::attribute(std::string_view name, const char* value) {
    return attribute(name, newString(value));
}

MarkupWriter& MarkupWriter::attribute(std::string_view name, int value) {
    return attribute(name, std::to_string(value));
}

MarkupWriter& MarkupWriter::optionalAttribute(std::string_view name, const JRef<String*>& value) {
    return isEmpty(value) ? *this : attribute(name, value);
}

MarkupWriter& MarkupWriter::flag(std::string_view name, bool isSet) {
    return isSet ? attribute(name, "true") : *this;
}

MarkupWriter& MarkupWriter::text(const JRef<String*>& content) {
    endStartTag();
    markup_.append(Utils::escapexml(content)->str());
    return *this;
}

MarkupWriter& MarkupWriter::close() {
    assert(!openTags_.empty());
    endStartTag();
    markup_.append("</").append(openTags_.back()).append(">");
    openTags_.pop_back();
    return *this;
}

JRef<String*> MarkupWriter::finish() {
    while (!openTags_.empty()) close();
    return newString(markup_);
}

void MarkupWriter::endStartTag() {
    if (inStartTag_) markup_.append(">");
    inStartTag_ = false;
}
