#include "conn/request/BodyFields.h"

std::string BodyFields::escapedKey(const JRef<ByteStream*>& key) {
    std::string text;
    for (int i = 0; key && i < key->getLength(); ++i) {
        const char c = key->charAt(i);
        if (c == '$')
            text += "$dollar";
        else if (c == ':')
            text += "$colon";
        else
            text += c;
    }
    return text;
}

void BodyFields::append(ByteStream& body, const std::string& key, const JRef<ByteStream*>& value) {
    body.append(key.data(), int(key.size())).append(':');
    if (value) body.append(value->c_str(), value->getLength());
    body.appendzero(1);
}

void BodyFields::append(ByteStream& body, const std::string& key, const std::string& value) {
    body.append(key.data(), int(key.size()))
        .append(':')
        .append(value.data(), int(value.size()))
        .appendzero(1);
}

bool BodyFields::isFile(const std::string& escapedKey) {
    // By its end: the name of a field may hold anything, ".data" too.
    const size_t size = escapedKey.find_last_not_of("0123456789") + 1;
    return std::string_view(escapedKey).substr(0, size).ends_with(".data=");
}
