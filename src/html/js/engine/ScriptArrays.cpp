#include "html/js/engine/ScriptArrays.h"

#include <js/Array.h>

#include "html/js/engine/ScriptBinder.h"

namespace {
/// An array may claim any length without holding anything.
constexpr uint32_t MostElements = 100'000;
}  // namespace

std::vector<JRef<Object*>> nativesInArray(ScriptCall& call, int argument) {
    JSContext* context = call.frame().context;
    if (!call[argument].isObject()) return {};
    JS::RootedObject array(context, &call.frame().arguments[argument].toObject());
    uint32_t length = 0;
    bool isReadable = JS::GetArrayLength(context, array, &length);

    std::vector<JRef<Object*>> natives;
    JS::RootedValue element(context);
    for (uint32_t i = 0; isReadable && i < std::min(length, MostElements); ++i) {
        isReadable = JS_GetElement(context, array, i, &element);
        Object* native =
            isReadable && element.isObject() ? ScriptBinder::nativeOf(&element.toObject()) : nullptr;
        if (native) natives.emplace_back(native);
    }
    if (!isReadable) JS_ClearPendingException(context);
    return natives;
}
