#include "NativeStore.h"

#include <functional>
#include <vector>

namespace standin {
namespace {

std::string element(const std::string& xml, const std::string& name) {
    const size_t tag = xml.find("<" + name + ">");
    if (tag == xml.npos) return "";
    const size_t start = tag + name.size() + 2;
    return xml.substr(start, xml.find('<', start) - start);
}

std::string member(const std::string& key, const std::string& value) {
    return '"' + key + "\":\"" + value + '"';
}

std::string entries(const Descriptions& apps, const std::function<bool(const std::string&)>& fits) {
    std::string list;
    for (const auto& [id, xml] : apps) {
        if (!fits(xml)) continue;
        list += (list.empty() ? "{" : ",{") + member("downloadurl", id) + "," +
                member("artworkurl", id + "/icon.png");
        for (const char* key : {"appid", "appname", "version", "apptype"})
            list += "," + member(key, element(xml, key));
        list += "," + member("briefdescription", element(xml, "description")) + "," +
                member("appentryreg", element(xml, "urlscheme")) + "}";
    }
    return "[" + list + "]";
}

std::string categories(const Descriptions& apps) {
    std::map<std::string, std::vector<std::string>> members;
    for (const auto& [id, xml] : apps) members[element(xml, "category")].push_back(id);
    std::string list;
    for (const auto& [name, ids] : members)
        list += (list.empty() ? "{" : ",{") + member("appcategory", name) + "," +
                member("artworkurl", ids[0] + "/icon.png") + ",\"appnumber\":" + std::to_string(ids.size()) +
                "}";
    return "[" + list + "]";
}

}  // namespace

std::string storeList(const std::string& cmd, const std::string& body, const Descriptions& apps) {
    const std::string head = R"({"resultcode":"0","resultmessage":"",)";
    if (cmd == "GETAPPCATEGORYLIST")
        return head + "\"recommendapps\":" + entries(apps, [](const auto&) { return true; }) +
               ",\"applicationcategory\":" + categories(apps) + "}";
    // The body names a category, or a file with its ending.
    const auto isAskedFor = [&](const std::string& xml) {
        const std::string word = element(xml, cmd == "GETCATEGORYAPPLIST" ? "category" : "opens");
        return !word.empty() && body.find(word + '"') != body.npos;
    };
    return head + "\"applicationInfos\":" + entries(apps, isAskedFor) + "}";
}

}  // namespace standin
