#include "view/window/PageFaults.h"

#include <algorithm>
#include <set>

#include "event/Alerts.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"
#include "markup/HtmlIds.h"
#include "os/base/Logger.h"
#include "os/global/ResMng.h"
#include "os/xml/MarkupFault.h"

namespace {

constexpr size_t MostWarnings = 10;  // for one page
/// These read what they hold themselves, by names of their own or whatever it is called.
constexpr int ReadersOfChildren[] = {TagAlbum,    TagAnimationmenu, TagBaidumap, TagContextmenu,
                                     TagGaodemap, TagHtmlgroup,     TagIndexbar, TagJiugong,
                                     TagMenu,     TagMenubar,       TagMenuitem, TagNativecomponent,
                                     TagReport,   TagTabbar,        TagTree};

void findUnknownTags(const Element& element, const std::string& markup, const JRef<String*>& address,
                     std::set<std::string>& told) {
    if (element.tagId == TagFont) return;  // its parent lists its children too
    if (std::ranges::count(ReadersOfChildren, element.tagId) > 0) return;
    if (element.tagId >= 0) {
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
