#include "html/js/engine/JsCallBack.h"

#include "event/CallBackManager.h"

JsCallBack::~JsCallBack() {
    CallBackManager::getInstance()->remove(this);
}

JRef<String*> JsCallBack::targetPath() {
    auto* path = dynamic_cast<String*>(payload.get());
    return path ? JRef<String*>(path) : String::nullString();
}

bool JsCallBack::downloadFinished(bool success, const JRef<String*>& path) {
    return (success ? okFunction : cancelFunction).call({path});
}
