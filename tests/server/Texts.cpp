#include "Texts.h"

#include <cstring>
#include <sstream>

namespace standin {
namespace {

void replaceAll(std::string& text, const std::string& what, const std::string& with) {
    for (size_t at = text.find(what); at != std::string::npos; at = text.find(what, at + with.size()))
        text.replace(at, what.size(), with);
}

std::string decoded(const std::string& text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '%' && i + 2 < text.size()) {
            plain += static_cast<char>(strtoul(text.substr(i + 1, 2).c_str(), nullptr, 16));
            i += 2;
        } else {
            plain += text[i] == '+' ? ' ' : text[i];
        }
    }
    return plain;
}

std::string between(const std::string& text, const std::string& start, char end) {
    const size_t at = text.find(start);
    if (at == std::string::npos) return "";
    return text.substr(at + start.size(), text.find(end, at + start.size()) - at - start.size());
}

}  // namespace

bool wantsChinese(const Request& request) {
    if (request.path.starts_with("/zh/")) return true;
    return !request.path.starts_with("/en/") && request["Accept-Language"].starts_with("zh");
}

std::string withoutLanguage(const std::string& path) {
    return path.starts_with("/zh/") || path.starts_with("/en/") ? path.substr(3) : path;
}

std::string prepared(const std::string& content, const std::string& table, const Request& request) {
    std::string text = content;
    const bool chinese = wantsChinese(request);
    replaceAll(text, "${server}", "http://" + request["Host"] + (chinese ? "/zh" : "/en"));
    if (!chinese) return text;
    std::istringstream lines(table);
    for (std::string line; std::getline(lines, line);) {
        const size_t equals = line.find(" = ");
        if (equals == std::string::npos) continue;
        for (const char* marks : {"><", "\"\"", "''", ",,", ",\r"})
            replaceAll(text, marks[0] + line.substr(0, equals) + marks[1],
                       marks[0] + line.substr(equals + 3) + marks[1]);
    }
    return text;
}

std::string sizeOf(const std::string& content, const Request& request) {
    return std::to_string(content.size()) + (wantsChinese(request) ? " 字节" : " bytes");
}

Headers sentFields(const Request& request) {
    Headers fields;
    const std::string type = request["Content-Type"];
    const size_t boundary = type.find("boundary=");
    if (boundary == std::string::npos) {
        std::istringstream pairs(request.body);
        for (std::string pair; std::getline(pairs, pair, '&');) {
            const size_t equals = pair.find('=');
            if (equals != std::string::npos)
                fields.emplace_back(decoded(pair.substr(0, equals)), decoded(pair.substr(equals + 1)));
        }
        return fields;
    }
    const std::string mark = "--" + type.substr(boundary + 9);
    size_t at = request.body.find(mark);
    while (at != std::string::npos) {
        const size_t next = request.body.find(mark, at + mark.size());
        const size_t start = request.body.find("\r\n\r\n", at);
        if (next == std::string::npos || start == std::string::npos || start > next) break;
        const std::string head = request.body.substr(at, start - at);
        const std::string value = request.body.substr(start + 4, next - start - 6);
        const bool isFile = head.find("filename=") != std::string::npos;
        fields.emplace_back(between(head, " name=\"", '"'), isFile ? sizeOf(value, request) : value);
        at = next;
    }
    return fields;
}

std::string escaped(const std::string& text) {
    std::string safe;
    for (char c : text) {
        if (c == '&')
            safe += "&amp;";
        else if (c == '<')
            safe += "&lt;";
        else if (c == '>')
            safe += "&gt;";
        else if (c == '"')
            safe += "&quot;";
        else
            safe += c;
    }
    return safe;
}

}  // namespace standin
