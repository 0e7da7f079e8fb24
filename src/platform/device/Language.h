// The one language that the client speaks with its user: that of the device if there are texts in it, or else
// English. A new language is a folder of texts.
#pragma once

#include <string>

namespace Language {

/// Such as "en" or "zh".
std::string spoken();
/// The same for servers and scripts: "en-us", "zh-cn".
std::string tag();
/// Of the device; on any thread.
bool isChinese();
/// The file of a picture with words in it, which has a name of its own in English and in Chinese. In German
/// "sign.png" is "sign_de.png", and the English one stands in where that is missing.
std::string picture(const std::string& english, const std::string& chinese);

}  // namespace Language
