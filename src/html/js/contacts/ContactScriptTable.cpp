// What scripts know of contacts. They read and store them through "util".
#include "html/js/ScriptTable.h"
#include "html/js/contacts/JSVcardValue.h"

ScriptTable contactScripts() {
    return {.classes = {&JSVcardValue::vcardClass_, &JSVcardValue::phoneInfoClass_,
                        &JSVcardValue::emailInfoClass_, &JSVcardValue::groupInfoClass_}};
}
