#include "event/RequestFields.h"

#include "os/global/Origin.h"

JRef<String*> RequestFields::keyOfDownload() const {
    const JRef<ByteStream*> url = params->get("url");
    std::string key = url ? url->toString()->str() : std::string();
    if (!openAfterDownload) return newString(key);
    for (int i = 0; i < params->size(); ++i) {
        const ByteStream& name = *params->keyAt(i);
        // What the client itself adds says nothing about the document.
        if (name == "url" || name == "appid" || name == "charset" || name == "filename" || name == "range" ||
            name == "tempfilepath")
            continue;
        key += "\n" + params->keyAt(i)->toString()->str() + "=" + params->valueAt(i)->toString()->str();
    }
    return newString(Origin::ofApp(appId) + " " + key);
}
