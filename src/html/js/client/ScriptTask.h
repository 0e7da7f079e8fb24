// One kind of work that scripts start through a manager object and hear of later, and its rows.
#pragma once

#include "html/js/FieldRows.h"

struct ScriptTask {
    ScriptFunction callback = {};
    bool showsProgress = false;
    bool succeeded = false;  // the last one, once it has ended

    void finish(bool success, const std::vector<ScriptValue>& arguments = {}) {
        succeeded = success;
        // A copy: the function may set another in its place, or close the page.
        const ScriptFunction function = callback;
        function.call(arguments);
    }
};

namespace TaskRows {

using FieldRows::Owner;

template <auto Task>
ScriptProperty callback(const char* line, int number) {
    using Manager = Owner<Task>;
    return {line, number, ScriptProperty::Enumerable, {}, [](Manager& manager, ScriptArgument value) {
                if (const ScriptFunction function = value.function()) (manager.*Task).callback = function;
            }};
}

template <auto Task>
ScriptProperty progress(const char* line, int number) {
    using Manager = Owner<Task>;
    return {
        line, number, ScriptProperty::Enumerable,
        [](Manager& manager) { return (manager.*Task).showsProgress; },
        [](Manager& manager, ScriptArgument value) { (manager.*Task).showsProgress = value.boolean(false); }};
}

template <auto Task>
bool hasSucceeded(Owner<Task>& manager) {
    return (manager.*Task).succeeded;
}

}  // namespace TaskRows
