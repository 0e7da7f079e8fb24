// What a script passes to native code: how much of it, and arrays of script objects.
#pragma once

#include "html/js/engine/ScriptClass.h"

/// How many arguments the call has, also those at its end that are undefined.
int passedCount(ScriptCall& call);

/// Visits the elements in their order, as long as the visitor answers true.
void visitElements(ScriptCall& call, int argument, const std::function<bool(ScriptArgument)>& visit);

/// The native objects behind the elements, in their order. Elements without one are left out.
std::vector<JRef<Object*>> nativesInArray(ScriptCall& call, int argument);

/// Those among them that are of one class.
template <class T>
std::vector<JRef<T*>> nativesInArray(ScriptCall& call, int argument) {
    std::vector<JRef<T*>> found;
    for (const JRef<Object*>& native : nativesInArray(call, argument))
        if (T* wanted = dynamic_cast<T*>(native.get())) found.emplace_back(wanted);
    return found;
}
