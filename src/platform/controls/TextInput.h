// What text fields and text areas have in common: while one holds the keyboard a real editor sits over it,
// with caret, selection, clipboard, undo and input methods; otherwise it draws itself. Ranges count UTF-16
// units.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "platform/base/CGGeometry.h"

struct NSRange {
    int location = 0;
    int length = 0;
    bool operator==(const NSRange&) const = default;
};

/// For a keyboard on the screen, of which there is none here. But a field that asks for numbers or an address
/// takes the wide letters of Chinese input methods for the usual ones.
enum class UIKeyboardType { Default = 0, NumbersAndPunctuation = 2, URL = 3, NumberPad = 4 };
enum class UIReturnKeyType { Default = 0, Go = 1, Next = 4, Search = 6, Send = 7, Done = 9 };

namespace UITextInputMode {
/// The user is composing letters that the text doesn't have yet, and that stand where it begins.
bool isComposing();
/// Where the user types; no place while nothing is edited.
struct Caret {
    std::string text;  // as it is seen: of a password the dots
    std::optional<int> place;
    int selectedFrom = 0;  // the other end of what is selected; else the same place
    CGPoint scrolled;      // of an area
};
Caret caret();
/// An edit that has begun again goes on there, unless the text is another one by now.
void goOnAt(const Caret& caret);
/// The height of the on-screen keyboard that notices tell; 0, as there is none here. Tests set 216.
void setKeyboardHeight(double height);
}  // namespace UITextInputMode
