// Waits for the answer to a submitted form, on behalf of its page: the form may be replaced meanwhile, and
// the page may close.
#pragma once

#include "conn/RequestOwners.h"
#include "html/js/engine/JScript.h"

class AttributeSet;
class FormView;

class FormAnswer : public Object, public SubmittingForm {
  public:
    explicit FormAnswer(FormView& form);
    Hearer callResultFunction(int status, const JRef<ByteStream*>& answer,
                              const std::string& contentType) override;
    bool mistakesLoginPages() const override;

  private:
    /// The form's script object, on which a script may have set functions.
    ScriptObject formObject() const;
    bool wantsToHearOfSuccess() const;

    const WeakRef<FormView> form_;
    const ScriptObject object_;  // spared by the garbage collector
    const WeakRef<JScript> script_;
    const JRef<AttributeSet*> attributes_;
    const bool wantsSuccess_;  // when it was sent
    const bool asksForPassword_;
};
