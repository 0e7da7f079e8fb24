// "MailObject": a mail that a script prepares for the user. Its native object is a MailManager.
#pragma once

#include "html/js/engine/ScriptClass.h"

struct JSMailValue {
    static const ScriptClass mailClass_;
};
