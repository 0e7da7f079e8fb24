#include "Previews.h"

#include <filesystem>
#include <fstream>
#include <sstream>

#include "Packages.h"
#include "Texts.h"

namespace standin {
namespace {

constexpr size_t LinesOnAPage = 20;

struct Pages {
    int type;  // 0 text, 1 picture, 2 the list of an archive, 3 sheet
    const char* contentType;
    std::vector<std::string> contents;
};

std::vector<std::string> split(const std::string& text, char separator) {
    std::vector<std::string> parts;
    std::istringstream stream(text);
    for (std::string part; std::getline(stream, part, separator);) parts.push_back(part);
    return parts;
}

Pages ofText(const std::string& text) {
    Pages pages{0, "text/plain; charset=UTF-8", {}};
    size_t count = 0;
    for (const std::string& line : split(text, '\n')) {
        if (count++ % LinesOnAPage == 0) pages.contents.emplace_back();
        pages.contents.back() += line + "\n";
    }
    return pages;
}

Pages ofSheets(const std::string& text) {
    Pages pages{3, "text/xml; charset=UTF-8", {}};
    std::string names;
    for (const std::string& line : split(text, '\n')) {
        if (line.starts_with("# ")) {
            pages.contents.emplace_back();
            names += "<sheet><name>" + escaped(line.substr(2)) + "</name><pagenum>" +
                     std::to_string(pages.contents.size()) + "</pagenum></sheet>";
        } else if (!pages.contents.empty()) {
            std::string& rows = pages.contents.back();
            const std::string tag = rows.empty() ? "th" : "td";
            rows += rows.empty() ? "<tr style=\"background-color:#e8f0fc\">" : "<tr>";
            for (const std::string& cell : split(line, ','))
                rows += "<" + tag + ">" + escaped(cell) + "</" + tag + ">";
            rows += "</tr>";
        }
    }
    for (std::string& rows : pages.contents)
        rows = "<workbook><sheets>" + names +
               "</sheets><table ispreview=\"true\" border=\"1\" cellpadding=\"8\" "
               "style=\"width:100%;margin:0;border-color:#e3e8ee;background-color:#ffffff\">" +
               rows + "</table></workbook>";
    return pages;
}

Pages ofArchive(const Files& entries) {
    std::string list;
    for (const auto& [path, content] : entries)
        list += "<item caption=\"" + escaped(path) + "\" path=\"" + escaped(path) + "\" type=\"" +
                escaped(path.substr(path.rfind('.') + 1)) + "\"/>";
    return {2, "text/xml; charset=UTF-8", {"<items>" + list + "</items>"}};
}

Pages ofFile(const std::string& name, const std::string& content) {
    if (name.ends_with(".png")) return {1, "image/png", {content}};
    if (name.ends_with(".jpg")) return {1, "image/jpeg", {content}};
    return name.ends_with(".csv") ? ofSheets(content) : ofText(content);
}

Pages pagesOf(const std::string& document) {
    if (std::filesystem::is_directory(document)) return ofArchive(readFolder(document));
    std::ostringstream content;
    content << std::ifstream(document, std::ios::binary).rdbuf();
    return ofFile(document, content.str());
}

}  // namespace

std::optional<Answer> previewOf(const std::string& document, const Request& request) {
    if (!std::filesystem::exists(document)) return {};
    const Pages pages = pagesOf(document);
    const size_t number = strtoul(request.field("pagenum").c_str(), nullptr, 10);
    if (number < 1 || number > pages.contents.size()) return {};
    const std::string facts = "totalpage=" + std::to_string(pages.contents.size()) +
                              ";type=" + std::to_string(pages.type) + ";switch=1";
    return Answer{
        200, {{"Content-Type", pages.contentType}, {"Filepreview", facts}}, pages.contents[number - 1]};
}

}  // namespace standin
