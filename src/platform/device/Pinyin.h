// How Chinese names are sorted and searched: by the way they are spoken.
#pragma once

#include <string>
#include <string_view>

/// One lower-case letter for each character: that with which a Chinese one is spoken, a Latin letter itself,
/// "#" for all others. Main thread.
std::string pinyinInitials(std::string_view text);

/// Below 0 when the first name comes before the other in a list, whatever the case of Latin letters.
int compareNames(std::string_view one, std::string_view other);
