// Where a line of text may end.
#pragma once

/// Whether one line may end with the first character and the next begin with the second: after a blank or a
/// hyphen (not before a digit), and between Chinese characters, but not before a mark that closes something.
bool canLineEndBetween(char32_t before, char32_t after);
/// Where a word breaks that no line has room for, the next one begins with none of its marks.
bool canBeginLine(char32_t letter);
