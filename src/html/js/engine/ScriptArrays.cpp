#include "html/js/engine/ScriptArrays.h"

#include <js/Array.h>

#include "html/js/engine/ScriptBinder.h"
#include "html/js/engine/ScriptErrors.h"

namespace {
/// An array may claim any length without holding anything.
constexpr uint32_t MostElements = 100'000;
}  // namespace

int passedCount(ScriptCall& call) {
    return static_cast<int>(call.frame().arguments.length());
}

void visitElements(ScriptCall& call, int argument, const std::function<bool(ScriptArgument)>& visit) {
    JSContext* context = call.frame().context;
    const ScriptArgument list = call[argument];
    JS::RootedObject array(context, list.isObject() ? &call.frame().arguments[argument].toObject() : nullptr);
    uint32_t length = 0;
    bool isReadable = array && JS::GetArrayLength(context, array, &length);

    JS::RootedValue element(context);
    for (uint32_t i = 0; isReadable && i < std::min(length, MostElements); ++i) {
        isReadable = JS_GetElement(context, array, i, &element);
        if (isReadable && !visit(ScriptArgument(context, element.address()))) return;
    }
    if (!isReadable) JS_ClearPendingException(context);
    if (length == 0 && list.truth() && !list.isList())
        noteScriptFault("A list is needed: write [option], not option");
}
