#include "view/window/PageCallBack.h"

JRef<Object*> PageCallBack::of(const AttributeLink& link) {
    const auto* carrier = dynamic_cast<const Link*>(&link);
    return carrier ? JRef<Object*>(carrier->opened_.get()) : nullptr;
}

void PageCallBack::run(const JRef<Object*>& opened) {
    if (const auto* callBack = dynamic_cast<const PageCallBack*>(opened.get())) callBack->function_();
}
