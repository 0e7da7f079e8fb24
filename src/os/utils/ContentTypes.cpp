#include "os/utils/ContentTypes.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <utility>

#include "os/utils/Files.h"
#include "platform/base/Ascii.h"
#include "platform/media/PictureFile.h"

namespace {
constexpr std::pair<std::string_view, const char*> ContentTypes[] = {
    {"doc", "application/msword"},
    {"rar", "application/rar"},
    {"pdf", "application/pdf"},
    {"xls", "application/vnd.ms-excel"},
    {"ppt", "application/vnd.ms-powerpoint"},
    {"js", "application/x-javascript"},
    {"sh", "application/x-sh"},
    {"tar", "application/x-tar"},
    {"xml", "application/xhtml+xml"},
    {"zip", "application/zip"},
    {"bmp", "image/bmp"},
    {"gif", "image/gif"},
    {"ief", "image/ief"},
    {"jpg", "image/jpeg"},
    {"jpeg", "image/jpeg"},
    {"png", "image/png"},
    {"tif", "image/tiff"},
    {"ppm", "image/x-portable-pixmap"},
    {"css", "text/css"},
    {"html", "text/html"},
    {"txt", "text/plain"},
    {"docx", "application/vnd.openxmlformats-officedocument.wordprocessingml.document"},
    {"pptx", "application/vnd.openxmlformats-officedocument.presentationml.presentation"},
    {"xlsx", "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet"},
    {"wpt", "wps/doc"},
    {"dpt", "wps/ppt"},
    {"ett", "wps/excel"},
    {"sep", "application/sep"},
    {"ipa", "application/iphone-package-archive"},
    {"deb", "application/x-debian-package-archive"},
    {"apk", "application/vnd.android-package-archive"},
    {"cab", "application/vnd.cab-com-archive"},
    {"xap", "application/x-silverlight-app"},
    {"sis", "application/vnd.symbian.install-archive"},
    {"sisx", "application/vnd.symbian.epoc/x-sisx-app"},
    {"3gp", "video/3gpp"},
    {"exe", "application/octet-stream"},
};

constexpr std::pair<std::string_view, std::string_view> Kinds[] = {
    {"doc", " doc docx "},
    {"txt", " txt "},
    {"pdf", " pdf "},
    {"xls", " xls xlsx "},
    {"ppt", " ppt pptx "},
    {"pic", " jpg jpeg bmp tif png gif "},
    {"audio", " mp3 wav wave ape amr aac mid "},
    {"video", " mp4 avi rmvb rm mkv mpg 3gp vob mpeg mov flv "},
    {"zip", " rar zip "},
};
}  // namespace

std::string_view Utils::getFileKind(std::string_view extension) {
    const std::string word = " " + std::string(extension) + " ";
    for (const auto& [kind, extensions] : Kinds) {
        if (extensions.find(word) != extensions.npos) return kind;
    }
    return {};
}

std::string_view Utils::getFileKindOfAddress(std::string_view address) {
    const std::string_view path = address.substr(0, address.find_first_of("?#"));
    if (PictureFile::isPictureName(path)) return "pic";
    std::string extension(path.substr(path.rfind('.') + 1));
    std::ranges::transform(extension, extension.begin(), toLower);
    return getFileKind(extension);
}

JRef<String*> Utils::getContentTypeByFileName(const JRef<String*>& fileName) {
    const JRef<String*> extension = getFileExtByString(fileName);
    for (const auto& [known, type] : ContentTypes) {
        if (extension->str() == known) return new String(type);
    }
    return new String("unkown");
}

std::string Utils::nameOfType(const std::string& name, std::string_view type) {
    constexpr std::string_view programs[] = {"do", "action", "jsp", "asp", "aspx", "ashx", "php", "cgi"};
    constexpr std::pair<std::string_view, const char*> others[] = {
        {"csv", "text/csv"},
        {"csv", "application/csv"},
        {"zip", "application/x-zip-compressed"},
        {"ics", "text/calendar"},
        {"rtf", "application/rtf"},
        {"xml", "text/xml"},
        {"xml", "application/xml"},
        {"json", "application/json"},
        {"mp4", "video/mp4"},
        {"mp3", "audio/mpeg"},
        {"ods", "application/vnd.oasis.opendocument.spreadsheet"},
        {"odt", "application/vnd.oasis.opendocument.text"}};
    const std::string extension = getFileExtByString(newString(name))->str();
    const bool isProgram = std::ranges::find(programs, extension) != std::end(programs);
    const bool hasNone = extension.empty() || extension.find(' ') != extension.npos;  // "Report no. 7"
    if (name.empty() || (!isProgram && !hasNone)) return name;
    const auto isIt = [type = type.substr(0, type.find(';'))](const auto& row) { return row.second == type; };
    const auto* known = std::ranges::find_if(ContentTypes, isIt);
    if (known == std::end(ContentTypes)) known = std::ranges::find_if(others, isIt);
    // "index.php" as a text is the program itself.
    if (known == std::end(others) || known->first == "exe" || (isProgram && known->first == "txt"))
        return name;
    return name.substr(0, isProgram ? name.rfind('.') : name.npos) + "." + std::string(known->first);
}
