#include "html/view/containers/ContainerSupport.h"

#include <filesystem>

#include "html/HtmlPage.h"
#include "html/PageFiles.h"
#include "html/js/engine/JScript.h"
#include "html/view/core/RowsAtWork.h"
#include "os/utils/AppFiles.h"
#include "os/xml/MarkupFault.h"

void runHandlerOf(View& view, const JRef<String*>& handler) {
    const JRef<HtmlPage*> page = view.getPage();
    if (!page || isEmpty(handler)) return;
    if (!page->script) page->script = new JScript(page.get());
    const JRef<JScript*> script = page->script;  // the handler may close the page
    const RowsAtWork rows(&view);
    script->callFunction(handler);
}

std::string readableFileOf(View& view, const JRef<String*>& address) {
    HtmlPage* page = view.getPage();
    if (!page || isEmpty(address)) return "";
    const std::string allowed = cText(Utils::withoutQuery(newString(Utils::fileOfPage(*page, address))));
    std::error_code ignored;
    if (std::filesystem::is_regular_file(allowed, ignored)) return allowed;
    Utils::logUnreadableFile(page->pageUrl, address);
    return "";
}
