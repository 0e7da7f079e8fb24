#include "conn/AuthenticationManager.h"

#include "os/global/ServiceInfo.h"
#include "os/utils/Apps.h"
#include "os/utils/Paths.h"
#include "os/xml/DomParser.h"
#include "os/xml/MarkupFault.h"

AuthenticationManager* AuthenticationManager::getInstance() {
    static AuthenticationManager manager;
    return &manager;
}

static std::vector<JRef<FaultAttribute*>> readRules(const JRef<String*>& appId, const JRef<String*>& path) {
    std::vector<JRef<FaultAttribute*>> rules;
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
        rules.push_back(rule);
    }
    return rules;
}

/// Of an installed app that no window shows, as when a message leads to its page on a server.
static std::vector<JRef<FaultAttribute*>> rulesOfClosed(const JRef<String*>& appId) {
    if (!Utils::isSingleName(appId)) return {};
    const std::string config = "apps/" + appId->str() + "/config.xml";
    JRef<ServiceInfo*> app;
    Utils::getServiceInfoFromXml(DomParser::parseXmlFile(Utils::getSysFilePath(newString(config))), app);
    return isEmpty(app->faultConfig) ? std::vector<JRef<FaultAttribute*>>()
                                     : readRules(appId, app->faultConfig);
}

void AuthenticationManager::setAppIdAndDefaultPath(const JRef<String*>& appId, const JRef<String*>& path) {
    if (isEmpty(appId)) return;
    const auto [place, isNew] = rules_.try_emplace(appId->toLowerCase()->str());
    if (isNew) place->second = readRules(appId, path);
}

void AuthenticationManager::exitApp(const JRef<String*>& appId) {
    if (appId) rules_.erase(appId->toLowerCase()->str());
}

JRef<FaultAttribute*> AuthenticationManager::getAttributeFromCode(const JRef<String*>& appId,
                                                                  int code) const {
    const auto app = rules_.find(appId ? appId->toLowerCase()->str() : std::string());
    const auto rules = app == rules_.end() ? rulesOfClosed(appId) : app->second;
    const auto rule = std::ranges::find(rules, code, [](const auto& one) { return one->code; });
    return rule == rules.end() ? nullptr : *rule;
}

bool AuthenticationManager::excuseFun(const RegistrationAnswer& answer, const WeakRef<Object>& caller) {
    auto* script = dynamic_cast<RegistrationCaller*>(caller.get());
    return script && script->registrationAnswered(answer);
}
