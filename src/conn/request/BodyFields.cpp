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
    const size_t mark = escapedKey.find(".data");
    return mark != std::string::npos && mark > 0;
}
