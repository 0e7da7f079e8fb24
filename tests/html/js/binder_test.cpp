#include <gtest/gtest.h>

#include "html/js/JScript.h"
#include "html/js/ScriptClass.h"

namespace {
struct Counter : Object {
    int value = 0;
    JRef<String*> label = new String;
};
using enum ScriptProperty::Access;
const ScriptClass counterClass{
    .name = "Counter",
    .illegal = "counter",
    .properties = {{"objName", 0, ReadOnly, "counter"},
                   {"label", 3, Enumerable, [](Counter& c) { return c.label; },
                    [](Counter& c, ScriptArgument v) { c.label = v.text(); }}},
    .methods = {{"add", 1, [](Counter& c, ScriptCall& call) { return c.value += call[0].integer(0); }}},
};
}  // namespace

TEST(Binder, basics) {
    JRef<JScript*> script = new JScript(nullptr);
    EXPECT_EQ(script->parseScript(newString("var x = 1; function f(c) { x = c.add(5); c.label = 'hi'; c[3] "
                                            "+= '!'; return c.label + x + c.objName + [1,2].join('-'); }")),
              1);
    JRef<Counter*> counter = new Counter;
    ScriptValue result;
    script->callJSFunction(newString("f"), {counterClass.of(counter)}, &result);
    EXPECT_EQ(result.text(), "hi!5counter1-2");
    script = nullptr;
    JScript::collectGarbage();
}
