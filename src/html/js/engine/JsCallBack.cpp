#include "html/js/engine/JsCallBack.h"

#include "event/CallBackManager.h"

JsCallBack::~JsCallBack() {
    CallBackManager::getInstance()->remove(this);
}

JRef<String*> JsCallBack::targetPath() {
    auto* path = dynamic_cast<String*>(payload.get());
    return path ? JRef<String*>(path) : String::nullString();
}

Hearer JsCallBack::downloadFinished(bool success, const JRef<String*>& path) {
    const ScriptObject& function = success ? okFunction : cancelFunction;
    if (function.hasGone()) return Hearer::Gone;
    return function.call({path}) ? Hearer::Script : Hearer::Client;
}
