// "Vcard", "PhoneInfo", "EmailInfo" and "GroupInfo": the records of VcardInfo.h as scripts see them.
#pragma once

#include "html/js/engine/ScriptClass.h"

struct JSVcardValue {
    static const ScriptClass vcardClass_, phoneInfoClass_, emailInfoClass_, groupInfoClass_;

    /// A new array with an object of the class for each record.
    template <class Record>
    static ScriptValue arrayOf(const ScriptClass& scriptClass, const std::vector<JRef<Record*>>& records) {
        ScriptValue::List objects;
        for (const JRef<Record*>& record : records) objects.push_back(scriptClass.of(record.get()));
        return objects;
    }
};
