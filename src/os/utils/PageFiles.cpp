// Pages that are made from a text with marks, and the queries behind pages' addresses.
#include <optional>

#include "os/base/HashMap.h"
#include "os/base/Texts.h"
#include "os/global/Global.h"
#include "os/utils/Files.h"

namespace {

using std::string;

/// The number in the next attribute of that name, and where the text goes on behind it.
std::optional<int> nextNumber(const string& text, const char* attribute, size_t& position) {
    const string start = string(attribute) + "=\"";
    const size_t value = text.find(start, position);
    const size_t end = value == string::npos ? value : text.find('"', value + start.size() + 1);
    if (end == string::npos) return std::nullopt;
    position = end;
    return newString(text.substr(value + start.size(), end - value - start.size()))->parseToInt(0);
}

/// The first scroll element is written for a screen 240 wide; a page that begins with it stays as it is.
string withFittedScroll(const string& text) {
    const size_t scroll = text.find("<scroll");
    if (scroll == string::npos || scroll == 0) return text;
    size_t position = scroll;
    const auto width = nextNumber(text, "width", position);
    const auto height = width ? nextNumber(text, "height", position) : std::nullopt;
    const size_t end = text.find('>', position);
    if (!height || end == string::npos || text.find('>', scroll) < position)
        return text;  // sizes of another element
    Global& global = *Global::getGlobal();
    const int fittedWidth = static_cast<int>(*width * global.getScreenWidthNumber());
    const int fittedHeight = static_cast<int>(*height * global.getScreenHeightNumber());
    return text.substr(0, scroll) + "<scroll width=\"" + std::to_string(fittedWidth) + "\" height=\"" +
           std::to_string(fittedHeight) + "\" >" + text.substr(end + 1);
}

}  // namespace

JRef<String*> Utils::processHtmlFile(const JRef<String*>& page, const HashMap& values) {
    if (!page) return nullptr;
    const string text = withFittedScroll(page->str());
    size_t mark = text.find("${");
    if (mark == string::npos || mark == 0) return newString(text);
    string result;
    size_t copied = 0;
    for (; mark != string::npos; mark = text.find("${", mark + 2)) {
        const size_t end = text.find('}', mark);
        const size_t next = text.find("${", mark + 2);
        if (end == string::npos || end > next || end < mark + 3) continue;  // no name: it stays
        result.append(text, copied, mark - copied);
        const JRef<Object*> value = values.get(text.substr(mark + 2, end - mark - 2).c_str());
        if (value) result += jrefCast<String*>(value)->str();
        copied = end + 1;
    }
    return newString(result.append(text, copied));
}

JRef<String*> Utils::readHtmlFile(const JRef<String*>& path, const HashMap& values) {
    return processHtmlFile(readTxtFile(path), values);
}

void Utils::getPageParameter(JRef<String*>& address, HashMap& parameters) {
    if (!address || address->indexOf('?') < 0) return;
    const string text = replaced(address->str(), "&amp;", "&");
    const size_t question = text.find('?');
    address = newString(text.substr(0, question));
    for (size_t start = question + 1; start < text.size();) {
        const size_t equals = text.find('=', start);
        if (equals == string::npos) break;
        const size_t end = std::min(text.find('&', equals), text.size());
        start = std::max(start, text.rfind('&', equals) + 1);  // what stands before it has no value
        parameters.put(text.substr(start, equals - start).c_str(),
                       text.substr(equals + 1, end - equals - 1).c_str());
        start = end + 1;
    }
}
