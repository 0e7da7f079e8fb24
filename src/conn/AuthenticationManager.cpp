#include "conn/AuthenticationManager.h"

#include "conn/ConnectDelegate.h"
#include "event/AppEvents.h"
#include "event/EventManager.h"
#include "os/global/Global.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"

AuthenticationManager* AuthenticationManager::getInstance() {
    static AuthenticationManager manager;
    return &manager;
}

void AuthenticationManager::setAppIdAndDefaultPath(const JRef<String*>& appId, const JRef<String*>& path) {
    if (!appId || appId_->equalsIgnoreCase(appId)) return;
    rules_.clear();
    appId_ = appId;
    path_ = path ? path : String::nullString();
    parseConfigPath();
}

void AuthenticationManager::parseConfigPath() {
    if (appId_->length() == 0) return;
    const JRef<DomElement*> root = DomParser::parseXmlFile(Utils::getAppStoreFilePath(appId_, path_));
    const JRef<ArrayList*> faults =
        root ? root->selectChildNodes("fault") : JRef<ArrayList*>(new ArrayList());
    for (int i = 0; i < faults->length(); ++i) {
        const JRef<DomElement*> fault = faults->at<DomElement*>(i);
        const JRef<FaultAttribute*> rule = new FaultAttribute();
        if (const JRef<DomElement*> code = fault->selectChildNode("code"))
            rule->code = code->getText()->trim()->parseToInt(0);
        if (const JRef<DomElement*> text = fault->selectChildNode("description"))
            rule->description = text->getText();
        if (const JRef<DomElement*> action = fault->selectChildNode("nextaction"))
            rule->nextAction = Utils::getAbsolutionPathByappid(action->getText()->trim(), appId_);
        rules_.push_back(rule);
    }
}

void AuthenticationManager::exitApp() {
    appId_ = new String();
}

JRef<FaultAttribute*> AuthenticationManager::getAttributeFromCode(int code) {
    if (appId_->length() > 0)
        for (const JRef<FaultAttribute*>& rule : rules_)
            if (rule->code == code) return rule;
    return nullptr;
}

bool AuthenticationManager::excuseFun(HtmlPage* page, const RegistrationAnswer& answer,
                                      const WeakRef<Object>& caller) {
    auto* script = dynamic_cast<RegistrationCaller*>(caller.get());
    if (script && script->registrationAnswered(answer)) return true;
    const bool isDone = answer.status == 0;
    if (page && !caller.isGone() && (isDone || !ConnectDelegate::current()->hasScript(page)))
        EventManager::getInstance()->postEvent(
            ModuleWindows, new ReloadApplicationEvent(Global::getGlobal()->getCurrentAppId()));
    return isDone;
}
