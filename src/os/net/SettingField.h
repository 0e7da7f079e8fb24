// The list of the settings: one row says where a setting stands in the record and in its file, what counts
// when it is missing, and how people type it. Files, pages and screens go by these rows.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <variant>

#include "os/net/OaSetInfo.h"
#include "platform/device/PropertyList.h"

struct SettingField {
    /// Which files and operations a setting takes part in.
    enum Use { OwnOnly = 0, InDemo = 1, Saved = 2, SavedAndInDemo = InDemo | Saved };
    enum Kind { Address, Port, Switch, Days, App };

    /// How people type it.
    struct Input {
        const char* name;  // by which forms and screens send it
        Kind kind;
        const char* captionKey;
        const char* faultKey;  // the text about a value that is none
    };

    const char* key;  // in the settings file
    std::variant<JRef<String*> OaSetInfo::*, int OaSetInfo::*, bool OaSetInfo::*> place;
    const char* missing;  // the text that counts when the file has none, or one that isn't a number or switch
    int use = SavedAndInDemo;
    std::optional<Input> input = {};

    static std::span<const SettingField> all();
    /// What a settings file says under a key, or none. Files are also written by hand, and by editors that
    /// write a switch as <true/>.
    static std::optional<std::string> textIn(const PropertyList& settings, std::string_view key);
    /// Whether the settings that come with the client open that app, rather than the user's own choice.
    static bool isStartAppOfCompany(const std::string& app);

    /// As files have it: switches are "true" and "false".
    std::string textOf(const OaSetInfo& settings) const;
    void put(const std::optional<std::string>& text, OaSetInfo& into) const;
};
