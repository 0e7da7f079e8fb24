#include "html/js/sharing/JSMailValue.h"

#include <filesystem>

#include "html/js/FieldRows.h"
#include "html/js/engine/ScriptArrays.h"
#include "html/js/util/UtilTables.h"
#include "view/device/sharing/MailManager.h"
#include "view/screens/HandedDocuments.h"
#include "view/screens/ScreenUtils.h"
#include "view/screens/Screens.h"

namespace {

void attach(MailManager& mail, ScriptCall& call, ScriptArgument link, const std::string& type,
            const std::string& name) {
    const std::string given = cText(link.text());
    mail.attachmentArray.push_back({call.page() ? readablePath(*call.page(), link) : "", type, name, given});
}

void addAttachment(MailManager& mail, ScriptCall& call) {
    attach(mail, call, call[0], cText(call[1].text()), cText(call[2].text()));
}

void setAttachments(MailManager& mail, ScriptCall& call) {
    visitElements(call, 0, [&](ScriptArgument link) {
        if (link.isNull()) return true;
        const std::string given = cText(link.text());
        const std::filesystem::path name = given.substr(given.find_last_of("/:") + 1);
        const std::string ending = name.extension();
        attach(mail, call, link, ending.empty() ? "" : ending.substr(1), name.stem());
        return true;
    });
}

ScriptValue getAttachments(MailManager& mail) {
    ScriptValue::List links;
    for (const MailManager::Attachment& file : mail.attachmentArray) links.push_back(file.originalPath);
    return links;
}

void show(MailManager& mail, ScriptCall& call) {
    if (!mail.attachmentArray.empty()) HandedDocuments::keepChanged();
    const JRef<MailManager*> kept = &mail;
    Utils::showInFront(call.page(),
                       [kept] { Screens::showUnlocked([kept] { kept->displayComposerSheet(); }); });
}

}  // namespace

const ScriptClass JSMailValue::mailClass_{
    .name = "MailObject",
    .construct = [](ScriptCall&) { return new MailManager; },
    .properties = {FieldRows::text<&MailManager::to>(
                       "to // several addresses with semicolons between them, as in cc and bcc", 0),
                   FieldRows::text<&MailManager::cc>("cc", 1), FieldRows::text<&MailManager::bcc>("bcc", 2),
                   FieldRows::text<&MailManager::subject>("subject", 3),
                   FieldRows::text<&MailManager::body>("body", 4)},
    .methods = {{"show() // opens the mail for the user to send", show},
                {"addAttachment(path, type, name) // mail.addAttachment('sys:data/plan.pdf', "
                 "'application/pdf', 'plan.pdf'). It stays: make a new MailObject for each mail",
                 addAttachment},
                {"setAttachments(paths[]) // adds them to those that are there", setAttachments},
                {"getAttachments() -> text[]", getAttachments}},
};
