// The store of native apps: its lists, made from the descriptions of the packages in a folder.
#pragma once

#include <map>
#include <string>

namespace standin {

/// App id -> its config.xml.
using Descriptions = std::map<std::string, std::string>;

/// The JSON that answers one of the store's three commands with this body.
std::string storeList(const std::string& cmd, const std::string& body, const Descriptions& apps);

}  // namespace standin
