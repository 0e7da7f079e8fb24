// A page with markup of its own, whose scripts a test runs.
#pragma once

#include "html/HtmlPage.h"
#include "html/js/engine/JScript.h"
#include "support/StorageRoot.h"

class ScriptPage : public StorageRoot {
  public:
    ~ScriptPage() override {
        page = nullptr;
        JScript::collectGarbage();
    }

    void load(const std::string& body, const std::string& script = "var loaded = true;") {
        page = new HtmlPage(newString("demo@kest"));
        const std::string markup = "<html id=\"first\"><head><title>Demo</title><script>" + script +
                                   "</script></head><body>" + body + "</body></html>";
        ASSERT_TRUE(page->loadFromXhtml(newString(markup), false));
    }

    /// The value of an expression as the script's own text; "failed" after an error.
    std::string run(const std::string& expression) {
        if (!page) load("");
        ScriptValue value;
        const ScriptObject eval = page->script->globalFunction(newString("eval"));
        return eval.call({"String(" + expression + ")"}, &value) ? value.text() : "failed";
    }

    struct Expected {
        const char* expression;
        const char* result;
    };
    void expectAll(std::initializer_list<Expected> all) {
        for (const Expected& one : all) EXPECT_EQ(run(one.expression), one.result) << one.expression;
    }

    JRef<HtmlPage*> page;
};
