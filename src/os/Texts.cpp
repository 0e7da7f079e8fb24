#include "os/Texts.h"

#include "os/ByteStream.h"
#include "os/Integer.h"
#include "os/String.h"

std::string textOf(const Object* object) {
    if (!object) return {};
    if (object->getClass() == ClassIdString) return static_cast<const String*>(object)->str();
    if (object->getClass() == ClassIdInteger) {
        return std::to_string(static_cast<const Integer*>(object)->intValue());
    }
    const auto* stream = dynamic_cast<const ByteStream*>(object);
    return stream ? std::string(stream->c_str(), stream->getLength()) : std::string();
}
