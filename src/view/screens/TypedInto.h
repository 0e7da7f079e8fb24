// The control that had the keyboard when something came over its screen. It gets the keyboard back, and
// typing goes on where it was.
#pragma once

#include "platform/base/WeakRef.h"
#include "platform/controls/TextInput.h"

class View;

struct TypedInto {
    WeakRef<View> control;
    UITextInputMode::Caret caret;
};
