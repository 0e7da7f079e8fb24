// Where a line of text may end.
#pragma once

/// Whether one line may end with the first character and the next begin with the second: after a blank or a
/// hyphen (not before a digit), and between Chinese characters, but not before a mark that closes something.
bool canLineEndBetween(char32_t before, char32_t after);
/// A word that no line has room for breaks behind one of these: "08:00–|16:45".
bool joinsWords(char32_t letter);
/// If it has none, the next line still begins with no mark that closes something.
bool canBeginLine(char32_t letter);
