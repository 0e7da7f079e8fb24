// Said by a text field or area that takes the keyboard.
#pragma once

void postKeyboardWillShow();
