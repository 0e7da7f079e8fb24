// The control that had the keyboard when something came over its screen. It gets the keyboard back, and
// typing goes on where it was.
#pragma once

#include "platform/base/WeakRef.h"
#include "platform/controls/TextInput.h"

class UIResponder;
class View;

struct TypedInto {
    WeakRef<View> control;
    UITextInputMode::Caret caret;
    WeakRef<UIResponder> field = {};  // of one of the client's own screens; a page's is made for each edit
};
