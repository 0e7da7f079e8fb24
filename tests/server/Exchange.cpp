#include "Exchange.h"

#include <strings.h>

namespace standin {

std::string header(const Headers& headers, const std::string& name) {
    for (const auto& [key, value] : headers)
        if (strcasecmp(key.c_str(), name.c_str()) == 0) return value;
    return {};
}

// A file's entry says its length ("@name.data=SIZE"), since its bytes may hold zeros.
Headers Request::fields() const {
    Headers found;
    size_t at = 0;
    while (at < body.size()) {
        const size_t colon = body.find(':', at);
        if (colon == std::string::npos) break;
        const std::string key = body.substr(at, colon - at);
        size_t end = body.find('\0', colon);
        const size_t data = key.find(".data=");
        if (data != std::string::npos) {
            const size_t size = strtoul(key.c_str() + data + 6, nullptr, 10);
            if (colon + 1 + size <= body.size()) end = colon + 1 + size;
        }
        if (end == std::string::npos) end = body.size();
        found.emplace_back(key, body.substr(colon + 1, end - colon - 1));
        at = end + 1;
    }
    return found;
}

}  // namespace standin
