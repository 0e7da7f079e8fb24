// What the binder promises to every script class, on two small classes without a page.
#include <gtest/gtest.h>

#include "html/js/engine/JScript.h"
#include "html/js/engine/ScriptClass.h"

namespace {

using enum ScriptProperty::Access;

struct Shape : Object {
    static inline int alive = 0;
    static const ScriptClass shapeClass;
    Shape() { alive++; }
    ~Shape() override { alive--; }
    JRef<String*> label = new String;
};
struct Circle : Shape {
    static const ScriptClass circleClass;
    int radius = 3;
};

const ScriptClass Shape::shapeClass{
    .name = "Shape",
    .illegal = "shape",
    .properties = {{"label", 0, Enumerable, [](Shape& shape) { return shape.label; },
                    [](Shape& shape, ScriptArgument text) { shape.label = text.text(); }},
                   {"onclick", 1, Enumerable},
                   {"oncreate",
                    2,
                    Enumerable,
                    {},
                    [](Shape& shape, ScriptArgument text) { shape.label = text.text(); }},
                   {"Twin|twin", 3, Once, [](Shape&) { return shapeClass.of(new Shape); }}},
    .methods = {{"isSame(shape)",
                 [](Shape& shape, ScriptCall& call) { return call[0].native<Shape>() == &shape; }}},
};
const ScriptClass Circle::circleClass{
    .name = "Circle",
    .base = &Shape::shapeClass,
    .hasOneObject = true,
    .properties = {{"radius", 0, ReadOnly, [](Circle& circle) { return circle.radius; }}},
    .methods = {{"grow(step?)",
                 [](Circle& circle, ScriptCall& call) { circle.radius += call[0].integer(1); }}},
};

}  // namespace

TEST(Binder, rowsBecomeAClass) {
    const JRef<JScript*> script = new JScript(nullptr);
    const JRef<Circle*> circle = new Circle;
    const struct {
        const char* expression;
        const char* result;
    } cases[] = {
        {"c.label = 5, c.label + typeof c.label", "5string"},
        {"s[0] = 'by number', s.label + (0 in s)", "by numbertrue"},
        {"c.radius = 9, c[0] + c.radius", "6"},
        {"c.grow(), c.grow('4'), c.grow({}), c.radius", "9"},
        {"c.onclick = 'kept', s.onclick + c.onclick", "undefinedkept"},
        {"c.oncreate = 'both', c.oncreate + c.label + s.oncreate", "bothbothundefined"},
        {"s.twin === s.Twin && s.twin === s.twin && s.twin !== c.twin", "true"},
        {"(function(names) { for (var n in s) names.push(n); return names })([])", "label,onclick,oncreate"},
        {"c.isSame(c) + ',' + c.isSame(s) + ',' + c.isSame({}) + ',' + c.isSame()", "true,false,false,false"},
        {"c.grow.call(s), s.label", "by number"},
        {"(function() { try { s.isSame.call({}) } catch (e) { return e.message } })()",
         "Illegal operation on NativeObject shape"},
        {"s.expando = 1, s.expando + c", "1[object Circle]"},
    };
    script->parseScript(newString("var c, s; function take(a, b) { c = a; s = b }"));
    script->callJSFunction(newString("take"),
                           {Circle::circleClass.of(circle), Shape::shapeClass.of(new Shape)});
    const ScriptObject eval = script->globalFunction(newString("eval"));
    for (const auto& [expression, result] : cases) {
        ScriptValue value;
        EXPECT_TRUE(eval.call({"String((" + std::string(expression) + "))"}, &value)) << expression;
        EXPECT_EQ(value.text(), result) << expression;
    }
}

TEST(Binder, objectsLiveAsLongAsTheirScriptObjects) {
    JRef<JScript*> script = new JScript(nullptr);
    JRef<Circle*> circle = new Circle;
    const ScriptObject same = script->globalFunction(newString("Object"));
    script->parseScript(
        newString("var kept; function keep(a) { kept = a } function isKept(a) { return a === kept }"));
    script->callJSFunction(newString("keep"), {Circle::circleClass.of(circle)});
    JScript::collectGarbage();
    ScriptValue value;
    script->callJSFunction(newString("isKept"), {Circle::circleClass.of(circle)}, &value);
    EXPECT_TRUE(std::get<bool>(value.variant()));
    circle = nullptr;
    EXPECT_EQ(Shape::alive, 1);
    script->callJSFunction(newString("keep"), {Shape::shapeClass.of(new Shape)});
    JScript::collectGarbage();
    EXPECT_EQ(Shape::alive, 1);
    script = nullptr;
    JScript::collectGarbage();
    EXPECT_EQ(Shape::alive, 0);
    EXPECT_FALSE(same);
}
