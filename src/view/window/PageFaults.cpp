#include "view/window/PageFaults.h"

#include <algorithm>
#include <set>

#include "event/Alerts.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "markup/HtmlDocument.h"
#include "os/base/Logger.h"
#include "os/global/ResMng.h"
#include "os/xml/MarkupFault.h"

namespace {

constexpr size_t MostWarnings = 10;  // for one page

void findUnknownTags(const Element& element, const std::string& markup, const JRef<String*>& address,
                     std::set<std::string>& told) {
    if (element.tagId >= 0) {
        // The parent of an inline element lists its children too; some have names of their own for theirs.
        const TagKind kind = HtmlConst::kindOf(element.tagId);
        if (kind == TagKind::Inline || kind == TagKind::Reader || kind == TagKind::Silent) return;
        for (int i = 0; i < element.getElementCount(); i++)
            findUnknownTags(*element.getElement(i), markup, address, told);
    } else if (told.size() < MostWarnings && told.insert(cText(element.name)).second) {
        const long line = 1 + std::count(markup.begin(), markup.begin() + element.startOffset, '\n');
        KEST_LOG(LogWarn, "%s, line %ld: the tag <%s> is unknown", Utils::nameForAuthors(address).c_str(),
                 line, cText(element.name));
    }
}

}  // namespace

void reportBrokenPage(HtmlDocument& document, const JRef<String*>& address) {
    Utils::logMarkupFault(address, document.getText());
    std::string message = document.getErrorStr()->str();
    if (!isEmpty(address))
        message +=
            "\r\n" + ResMng::getResVal("common.jserrorfilename")->str() + Utils::nameForAuthors(address);
    Utils::showAlert(AlertError, ResMng::getResVal("common.tip"), newString(message));
}

void logUnknownTags(const HtmlDocument& document, const JRef<String*>& address) {
    std::set<std::string> told;
    if (document.getRootElement())
        findUnknownTags(*document.getRootElement(), document.getText()->str(), address, told);
}
