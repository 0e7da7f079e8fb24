#include "html/view/form/FormAnswer.h"

#include "html/HtmlPage.h"
#include "html/js/engine/ScriptClass.h"
#include "html/js/net/JSFormCallBackValue.h"
#include "html/view/core/ViewTree.h"
#include "html/view/form/FormView.h"
#include "markup/AttributeSet.h"
#include "markup/ControlType.h"
#include "os/utils/Encodings.h"
#include "view/progress/ProgressManager.h"

/// Whether the page logs in, or changes a password: a refusal shows it again.
static bool asksForPassword(const HtmlPage* page) {
    if (!page || !page->rootView) return false;
    bool asks = page->isLogin;
    visitViews(*page->rootView, [&asks](const View& view) {
        asks |=
            view.getTagType() == TagInput && controlTypeOf(TagInput, *view.attributes)->equals("password");
    });
    return asks;
}

FormAnswer::FormAnswer(FormView& form)
    : form_(&form),
      object_(ScriptClass::objectOf(&form)),
      script_(form.getPage() ? form.getPage()->script.get() : nullptr),
      attributes_(form.attributes),
      wantsSuccess_(wantsToHearOfSuccess()),
      asksForPassword_(asksForPassword(form.getPage())) {}

ScriptObject FormAnswer::formObject() const {
    return object_ || !form_ ? object_ : ScriptClass::objectOf(form_.get());
}

bool FormAnswer::wantsToHearOfSuccess() const {
    return script_ &&
           (object_.function("success") || !isEmpty(attributes_->getAttribute_Str(AttrSuccess, "")));
}

bool FormAnswer::mistakesLoginPages() const {
    const JRef<JScript*> script = script_.get();
    const bool isHeardByAny = script && !formObject() && script->globalFunction(newString("success"));
    return !asksForPassword_ && (wantsSuccess_ || wantsToHearOfSuccess() || isHeardByAny);
}

Hearer FormAnswer::callResultFunction(int status, const JRef<ByteStream*>& answer,
                                      const std::string& contentType) {
    const bool isSuccess = status == 200;
    const JRef<JScript*> script = script_.get();
    // Who has left the page takes for done what he has sent, also without a function or a box for it.
    if (!script || script->hasPageClosed())
        return !isSuccess || wantsSuccess_ ? Hearer::Gone : Hearer::Client;
    const JRef<FormValueInfo*> result = new FormValueInfo();
    result->status = status;
    result->responseBody = answer;
    result->responseText = Utils::inUtf8(answer->toString(), contentType);
    result->page = script->getPage();
    const JRef<String*> named = attributes_->getAttribute_Str(isSuccess ? AttrSuccess : AttrFail, "");
    const bool isCalled = JSFormCallBackValue::callHandler(*script, formObject(), isSuccess, named, result);
    if (isCalled) return Hearer::Script;
    ProgressManager::getInstance()->letUserLeave();
    return Hearer::Client;
}
