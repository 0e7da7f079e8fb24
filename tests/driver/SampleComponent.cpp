#include "driver/SampleComponent.h"

#include <cstdlib>

#include "platform/controls/UIButton.h"
#include "public/PluginComponent/KestPluginManager_ComponentFactory.h"
#include "public/PluginComponent/KestPlugin_Component.h"

namespace {

class Counter : public KestPlugin_Component, public Weakable {
  public:
    void set(const std::string& name, const std::string& value) override {
        properties_[name] = value;
        if (name == "caption") button_->setTitle(value);
        if (name == "value") taps_ = std::atoi(value.c_str());  // a draft's, for one: it goes on from there
    }
    std::string get(const std::string& name) override { return properties_[name]; }
    void addChildElement(const std::string& name,
                         const std::map<std::string, std::string>& attributes) override {
        note(name);
        for (const auto& [key, value] : attributes) note(key + "=" + value);
    }
    void initComponent() override {
        note("init");
        button_->addTarget(
            this, [this](UIControl&) { count(); }, UIControlEventTouchUpInside);
        helper_callJsScript(properties_["onready"]);
    }
    std::shared_ptr<UIView> getView() override { return button_; }
    void onStart() override { note("start"); }
    void onStop() override { note("stop"); }
    void didEnterBackground() override { note("background"); }
    void didBecomeActive() override { note("active"); }

    std::string call(const std::string& function, const std::vector<std::string>& parameters) override {
        if (function == "path" && !parameters.empty()) return helper_getAbsolutePath(parameters.at(0));
        std::string echo = function;
        for (const std::string& parameter : parameters) echo += "," + parameter;
        return echo;
    }

  private:
    void note(const std::string& text) { properties_["log"] += text + ";"; }
    void count() {
        helper_setValue(std::to_string(++taps_));
        helper_callJsScript(properties_["onchange"]);
        note("counted");
    }

    std::shared_ptr<UIButton> button_ = std::make_shared<UIButton>(CGRect(), UIButtonType::RoundedRect);
    std::map<std::string, std::string> properties_;
    int taps_ = 0;
};

class SampleFactory : public KestPlugin_ComponentFactory {
    std::shared_ptr<KestPlugin_Component> createComponent(const std::string& type) override {
        return type == "counter" ? std::make_shared<Counter>() : nullptr;
    }
};

}  // namespace

void registerSampleComponents() {
    KestPluginManager_ComponentFactory::registerFactory("sample", std::make_shared<SampleFactory>());
}
