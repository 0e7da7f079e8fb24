// Finds where a web page's text names addresses, whatever else stands in it. Anybody may have written the
// text, so no part of it is looked at twice: the time grows with its length alone.
#pragma once

#include <string_view>
#include <vector>

struct WebAddress {
    size_t position = 0, length = 0;
    char quote = 0;  // before it, if there is one
};

namespace WebAddresses {

/// Of "base" tags, but not those in a script's texts.
std::vector<WebAddress> bases(std::string_view page);
/// Of pictures, style sheets and scripts.
std::vector<WebAddress> resources(std::string_view page);
/// Of backgrounds in styles.
std::vector<WebAddress> backgrounds(std::string_view page);
/// The texts of "onclick" and "ontouchstart" that may be an address: no script with quotes.
std::vector<WebAddress> handlers(std::string_view page);

}  // namespace WebAddresses
