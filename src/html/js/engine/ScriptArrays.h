// What a script passes to native code: how much of it, and arrays of script objects.
#pragma once

#include "html/js/engine/ScriptClass.h"

/// How many arguments the call has, also those at its end that are undefined.
int passedCount(ScriptCall& call);

/// Visits the elements in their order, as long as the visitor answers true.
void visitElements(ScriptCall& call, int argument, const std::function<bool(ScriptArgument)>& visit);

/// The native objects behind the elements, in their order. Elements without one of that class are left out.
template <class T>
std::vector<JRef<T*>> nativesInArray(ScriptCall& call, int argument) {
    std::vector<JRef<T*>> found;
    visitElements(call, argument, [&found](ScriptArgument element) {
        T* const native = element.isNull() ? nullptr : element.native<T>();
        if (native) found.emplace_back(native);
        return true;
    });
    return found;
}
