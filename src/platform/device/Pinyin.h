// How Chinese names are sorted and searched: by the way they are spoken.
#pragma once

#include <string>
#include <string_view>

/// One lower-case letter for each character: that with which a Chinese one is spoken, a Latin letter itself,
/// "#" for all others. Main thread.
std::string pinyinInitials(std::string_view text);
