// A running client that shows one form, and what tests do with its controls by their ids.
#pragma once

#include "html/HtmlPage.h"
#include "html/view/form/FormView.h"
#include "os/global/Global.h"
#include "platform/views/Display.h"
#include "platform/views/UIView.h"
#include "support/RunningClient.h"
#include "view/window/WinManagerModule.h"

class FormPage : public RunningClient {
  protected:
    /// The page's script has $(id), and say(text), which adds to what said() answers.
    void show(const std::string& controls, const std::string& formAttributes = "",
              const std::string& header = "") {
        const std::string name = "page" + std::to_string(++pages_);
        install("shop@acme",
                {{name, "<html><head><title show='false'/><script>var log = [];"
                        "function say(text) { log.push(text); }"
                        "function $(id) { return document.getElementById(id); }</script></head>" +
                            header + "<body><form id='form' " + formAttributes + ">" + controls +
                            "</form><div id='below' style='height:40px'/></body></html>"},
                 {"next", "<body/>"}});
        if (pages_ == 1) {
            LaunchArguments options;
            options.testFont = true;
            start(options);
            command(R"({"do":"settle","ms":120000})");
        }
        open("shop@acme", name);
        wait();
        page_ = WinManagerModule::instance()->getActivePage().get();
    }
    std::string said() { return script("log.splice(0).join(' ')"); }

    View& view(const std::string& id) { return *page_->getElementById(newString(id)); }
    /// On the screen, in the middle of the control's height. A negative x counts from the right edge.
    CGPoint placeOf(const std::string& id, int x) {
        View& control = view(id);
        const PointExt at = control.GetScreenPoint();
        const CGPoint top = page_->getSysView()->convertPointToView({0, 0}, nullptr);
        return {CGFloat(at.x + (x < 0 ? control.rect.width + x : x)),
                top.y - page_->rect.y + at.y + control.rect.height / 2};
    }
    void tapOn(const std::string& id, int x = 16) {
        const CGPoint at = placeOf(id, x);
        tapAt(int(at.x), int(at.y));
    }
    void tapAt(int x, int y) {
        command(R"({"do":"tap","x":)" + std::to_string(x) + R"(,"y":)" + std::to_string(y) + "}");
        wait();
    }
    /// Goes nowhere while no control is edited.
    void type(const std::string& text) {
        Display::main().typeText(text);
        wait(20);
    }
    void key(const std::string& name) {
        command(R"({"do":"key","name":")" + name + R"("})");
        wait(20);
    }
    bool isPainted(const std::string& text) { return paintedTexts().find(text) != std::string::npos; }

    /// "name=value " for each value of the form; "refused" when a check fails.
    std::string posted() {
        const JRef<LinkerHashMap*> values = dynamic_cast<FormView&>(view("form")).getPostParams();
        if (!Global::getGlobal()->getCanFormSubmitData()) return "refused";
        std::string text;
        for (int i = 0; i < values->size(); ++i)
            text += values->keyAt(i)->toString()->str() + "=" + values->valueAt(i)->toString()->str() + " ";
        return text;
    }

    struct Step {
        const char *code, *answer;
    };
    /// Runs the scripts one after the other.
    void expectAnswers(std::initializer_list<Step> steps) {
        for (const Step& step : steps) EXPECT_EQ(script(step.code), step.answer) << step.code;
    }

    WeakRef<HtmlPage> page_;

  private:
    int pages_ = 0;
};
