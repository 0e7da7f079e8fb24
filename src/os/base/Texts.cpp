#include "os/base/Texts.h"

#include "os/base/ByteStream.h"
#include "os/base/Integer.h"

std::string textOf(const Object* object) {
    if (!object) return {};
    if (object->getClass() == ClassIdString) return static_cast<const String*>(object)->str();
    if (object->getClass() == ClassIdInteger) {
        return std::to_string(static_cast<const Integer*>(object)->intValue());
    }
    const auto* stream = dynamic_cast<const ByteStream*>(object);
    return stream ? std::string(stream->c_str(), stream->getLength()) : std::string();
}

std::string replaced(std::string text, std::string_view find, std::string_view with) {
    size_t at = text.find(find);
    if (at == text.npos) return text;
    std::string result;
    size_t copied = 0;
    for (; at != text.npos; at = text.find(find, copied)) {
        result.append(text, copied, at - copied).append(with);
        copied = at + find.size();
    }
    return result.append(text, copied);
}
