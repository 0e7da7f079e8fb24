// "SettingInfo" for page scripts: the settings of the app's server. util.getSetting() shows the client's own
// record, `new` makes a copy; either reaches the settings file with util.saveSetting().
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "os/global/Global.h"
#include "os/net/TriedSettings.h"

class HtmlPage;

class JSSettingInfoValue : public Object {
  public:
    explicit JSSettingInfoValue(const JRef<OaSetInfo*>& settings) : settings_(settings) {}

    OaSetInfo& settings() { return *settings_; }
    /// The client's record of the server that the page's app belongs to, whichever is in force.
    static JRef<OaSetInfo*> recordFor(const HtmlPage* page);
    /// For this run, until somebody saves it.
    template <class Value>
    void set(Value OaSetInfo::*field, const Value& value) {
        settings_.get()->*field = value;
        if (isLive()) TriedSettings::note(field);
    }

    static const ScriptClass settingInfoClass_;

    // ---- Rows for the fields of the settings, also for other classes that show some of them.

    using Text = JRef<String*> OaSetInfo::*;
    static constexpr int DefaultVpnPort = 443;

    template <Text Field>
    static ScriptProperty textRow(const char* name, int id) {
        return {name, id, ScriptProperty::Enumerable, readText<Field>,
                [](JSSettingInfoValue& info, ScriptArgument value) { info.set(Field, value.text()); }};
    }
    template <Text Field>
    static ScriptProperty addressRow(const char* name, int id) {
        return {name, id, ScriptProperty::Enumerable, readText<Field>,
                [](JSSettingInfoValue& info, ScriptArgument value) { info.setAddress(Field, value.text()); }};
    }
    /// The fallback is taken for a text that is no number.
    template <int OaSetInfo::*Field, int Fallback>
    static ScriptProperty portRow(const char* name, int id) {
        return {name, id, ScriptProperty::Enumerable,
                [](JSSettingInfoValue& info) { return std::to_string(info.settings().*Field); },
                [](JSSettingInfoValue& info, ScriptArgument value) {
                    info.setPort(Field, value.text(), Fallback);
                }};
    }
    template <Text Field>
    static JRef<String*> readText(JSSettingInfoValue& info) {
        return info.settings().*Field;
    }

  private:
    /// No copy.
    bool isLive() const {
        return settings_ == Global::getGlobal()->getOaSetInfo() ||
               settings_ == Global::getGlobal()->getOaSetInfo(true);
    }
    /// An address that can't be one is ignored.
    void setAddress(Text field, const JRef<String*>& written);
    void setPort(int OaSetInfo::*field, const JRef<String*>& text, int fallback);

    const JRef<OaSetInfo*> settings_;
};
