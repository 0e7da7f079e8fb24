// What a text has to look like before its form is sent, as the "validate" attribute of its control says:
// words joined by "&", such as "required&email".
#pragma once

#include <vector>

#include "os/base/String.h"

class Element;

enum ValidateKind {
    ValidateNone,
    ValidateRequired,
    ValidateEmail,
    ValidateTel,
    ValidateNum,
    ValidateEnglish
};

class Validation {
  public:
    /// Unknown words check nothing, which the log tells of the control's element.
    explicit Validation(const JRef<String*>& words, const Element* of = nullptr);

    /// Only "required" refuses an empty text. It also trims the text, for the checks after it and for the
    /// caller.
    bool passes(JRef<String*>& text) const;
    /// Whether a keyboard of numbers serves best.
    bool asksForNumbers() const;

  private:
    std::vector<ValidateKind> kinds_;
};
