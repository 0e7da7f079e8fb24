#include "html/view/form/text/Validation.h"

#include <algorithm>

#include "html/MarkupNotes.h"
#include "os/utils/Text.h"

namespace {

ValidateKind kindOf(const String& word) {
    if (word == "required") return ValidateRequired;
    if (word == "email") return ValidateEmail;
    if (word == "tel") return ValidateTel;
    if (word == "num") return ValidateNum;
    return word == "english" ? ValidateEnglish : ValidateNone;
}

bool fits(ValidateKind kind, JRef<String*>& text) {
    switch (kind) {
        case ValidateRequired:
            text = text->trim();
            return !isEmpty(text);
        case ValidateEmail:
            return Utils::IsValidateEmail(text);
        case ValidateTel:
            return Utils::IsValidatePhoneNumber(text);
        case ValidateNum:
            return Utils::IsValidateNumber(text);
        case ValidateEnglish:
            return Utils::IsValidateEnglish(text);
        default:
            return true;
    }
}

}  // namespace

Validation::Validation(const JRef<String*>& words, const Element* of) {
    if (isEmpty(words)) return;
    const JRef<ArrayList*> list = Utils::splitStr(words->toLowerCase(), "&");
    for (int i = 0; i < list->length(); ++i) {
        const String& word = *list->at<String*>(i);
        kinds_.push_back(kindOf(word));
        if (of && kinds_.back() == ValidateNone)
            MarkupNotes::add(*of, "there is no validate=\"" + word.str() + "\"");
    }
}

bool Validation::passes(JRef<String*>& text) const {
    return std::ranges::all_of(kinds_, [&text](ValidateKind kind) { return fits(kind, text); });
}

bool Validation::asksForNumbers() const {
    return std::ranges::any_of(kinds_,
                               [](ValidateKind kind) { return kind == ValidateTel || kind == ValidateNum; });
}
