#include "event/RequestFields.h"

#include <sstream>

#include "os/crypto/SecretStore.h"
#include "os/global/Origin.h"

namespace {

// No text of a page has them.
constexpr char NextValue = '\x1E', BeforeValue = '\x1F';
constexpr char SealName[] = "download key";

}  // namespace

JRef<String*> RequestFields::keyOfDownload() const {
    const JRef<ByteStream*> url = params->get("url");
    std::string key = url ? url->toString()->str() : std::string();
    for (int i = 0; i < params->size(); ++i) {
        const ByteStream& name = *params->keyAt(i);
        // What the client itself adds says nothing about the document.
        if (name == "url" || name == "appid" || name == "charset" || name == "filename" || name == "range" ||
            name == "tempfilepath")
            continue;
        key += NextValue + params->keyAt(i)->toString()->str() + BeforeValue +
               params->valueAt(i)->toString()->str();
    }
    return newString(openAfterDownload ? Origin::ofApp(appId) + " " + key : key);
}

JRef<String*> RequestFields::readKeyOfDownload(const JRef<String*>& key, LinkerHashMap& values) {
    std::istringstream parts(cText(key));
    std::string address, part;
    std::getline(parts, address, NextValue);
    while (std::getline(parts, part, NextValue)) {
        const size_t end = part.find(BeforeValue);
        if (end != std::string::npos) values.put(part.substr(0, end).c_str(), part.substr(end + 1).c_str());
    }
    return newString(address);
}

JRef<String*> RequestFields::sealKeyOfDownload(const JRef<String*>& key) {
    const std::string text = cText(key);
    const size_t values = text.find(NextValue) + 1;
    if (values == 0) return key;
    return newString(text.substr(0, values) + SecretStore::seal(text.substr(values), SealName));
}

JRef<String*> RequestFields::unsealKeyOfDownload(const JRef<String*>& sealed) {
    const std::string text = cText(sealed);
    const size_t values = text.find(NextValue) + 1;
    if (values == 0) return sealed;
    const std::string opened =
        SecretStore::unseal(std::string_view(text).substr(values), SealName).value_or("");
    return opened.empty() ? nullptr : newString(text.substr(0, values) + opened);
}
