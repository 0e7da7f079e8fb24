#include "html/js/controls/files/JSFileChoiceValue.h"

#include "html/HtmlPage.h"
#include "html/PageLinks.h"
#include "html/js/engine/JScript.h"
#include "html/view/files/FileBrowserSelectView.h"
#include "html/view/files/OpenFileView.h"

using enum ScriptProperty::Access;

namespace {

/// The chooser's page holds it too, so the answer comes although the script has dropped its object.
class FileChoiceValueInfo : public Object, public FileChoiceRole {
  public:
    void fileChosen(const JRef<String*>& path) override {
        value = path;
        const ScriptObject function = callback;  // the call may set another one
        if (const JRef<JScript*> script = caller.get() ? caller.get()->script : nullptr; script && function)
            script->CallJSFunction(function, {path});
    }

    JRef<String*> defaultPath = newString("/");
    JRef<String*> filter = new String;
    JRef<String*> value = new String;
    JRef<String*> callbackText = new String;
    ScriptObject callback;
    WeakRef<HtmlPage> caller;
};

void setCallback(FileChoiceValueInfo& choice, ScriptArgument value) {
    if (!value.function()) return;
    choice.callback = value.function();
    choice.callbackText = value.text();
}

void start(FileChoiceValueInfo& choice, ScriptCall& call) {
    HtmlPage* page = call.page();
    if (!page) return;
    choice.caller = page;
    const JRef<String*> folder = newString(cText(Utils::getAbsolutionPath(choice.defaultPath, page)));
    OpenFileView::open(*page, OpenFileView::getPageXml(folder, choice.filter, page), nullptr, &choice);
}

}  // namespace

const ScriptClass JSFileChoiceValue::fileChoiceClass_{
    .name = "FileChoice",
    .construct = [](ScriptCall&) -> Object* { return new FileChoiceValueInfo; },
    .properties = {{"objName", 0, ReadOnly, "filechoice"},
                   {"id", 1, Enumerable},
                   {"filter // 'png|jpg'", 2, Enumerable,
                    [](FileChoiceValueInfo& choice) { return choice.filter; },
                    [](FileChoiceValueInfo& choice, ScriptArgument value) { choice.filter = value.text(); }},
                   {"defaultPath // where the choice starts: 'sys:data/download' has what the user has "
                    "downloaded. Without it the page's own folder",
                    3, Enumerable, [](FileChoiceValueInfo& choice) { return choice.defaultPath; },
                    [](FileChoiceValueInfo& choice, ScriptArgument value) {
                        choice.defaultPath = value.text();
                    }},
                   {"value // the file's path", 4, Enumerable,
                    [](FileChoiceValueInfo& choice) { return choice.value; }},
                   {"onCallback -> function(path)", 5, Enumerable,
                    [](FileChoiceValueInfo& choice) { return choice.callbackText; }, setCallback}},
    .methods = {{"start()", start}},
};
