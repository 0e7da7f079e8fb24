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
    if (!call[argument].isObject()) return;
    JS::RootedObject array(context, &call.frame().arguments[argument].toObject());
    uint32_t length = 0;
    bool isReadable = JS::GetArrayLength(context, array, &length);

    JS::RootedValue element(context);
    for (uint32_t i = 0; isReadable && i < std::min(length, MostElements); ++i) {
        isReadable = JS_GetElement(context, array, i, &element);
        if (isReadable && !visit(ScriptArgument(context, element.address()))) return;
    }
    if (!isReadable) JS_ClearPendingException(context);
}

std::vector<JRef<Object*>> nativesInArray(ScriptCall& call, int argument) {
    std::vector<JRef<Object*>> natives;
    visitElements(call, argument, [&natives](ScriptArgument element) {
        if (Object* native = element.native<Object>())
            natives.emplace_back(native);
        else if (element.isObject())
            noteScriptFault(
                "A plain object is left out of a list: it needs one made by new, such as new Option()");
        return true;
    });
    return natives;
}
