#include "conn/AuthenticationManager.h"

#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "os/xml/MarkupFault.h"

AuthenticationManager* AuthenticationManager::getInstance() {
    static AuthenticationManager manager;
    return &manager;
}

void AuthenticationManager::setAppIdAndDefaultPath(const JRef<String*>& appId, const JRef<String*>& path) {
    if (isEmpty(appId)) return;
    const auto [place, isNew] = rules_.try_emplace(appId->toLowerCase()->str());
    if (!isNew) return;
    const JRef<String*> file = Utils::getAppStoreFilePath(appId, path);
    const JRef<DomElement*> root = DomParser::parseXmlFile(file);
    if (!root && !isEmpty(path)) Utils::logUnreadableFile(newString(appId->str() + "/config.xml"), file);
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
            rule->nextAction = Utils::targetIn(file, action->getText()->trim(), appId);
        place->second.push_back(rule);
    }
}

void AuthenticationManager::exitApp(const JRef<String*>& appId) {
    if (appId) rules_.erase(appId->toLowerCase()->str());
}

JRef<FaultAttribute*> AuthenticationManager::getAttributeFromCode(const JRef<String*>& appId,
                                                                  int code) const {
    const auto app = rules_.find(appId ? appId->toLowerCase()->str() : std::string());
    if (app == rules_.end()) return nullptr;
    const auto rule = std::ranges::find(app->second, code, [](const auto& one) { return one->code; });
    return rule == app->second.end() ? nullptr : *rule;
}

bool AuthenticationManager::excuseFun(const RegistrationAnswer& answer, const WeakRef<Object>& caller) {
    auto* script = dynamic_cast<RegistrationCaller*>(caller.get());
    return script && script->registrationAnswered(answer);
}
