// What kind of file a name's extension tells.
#pragma once

#include <string>
#include <string_view>

#include "os/base/JRef.h"
#include "os/base/String.h"

namespace Utils {

/// For icons, by the extension in lower case: "doc", "txt", "pdf", "xls", "ppt", "pic", "audio", "video" or
/// "zip"; empty for others.
std::string_view getFileKind(std::string_view extension);
/// By the extension in the path of an address.
std::string_view getFileKindOfAddress(std::string_view address);
/// The type that a file is uploaded under; "unkown" for all that are not in the table.
JRef<String*> getContentTypeByFileName(const JRef<String*>& fileName);
/// With the extension of that type where the name has none, or that of the program that has made the file.
std::string nameOfType(const std::string& name, std::string_view type);

}  // namespace Utils
