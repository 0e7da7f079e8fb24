// Every change of the server's settings, whoever makes it: a screen, a page, a script, a program around the
// client. One function checks them, writes them to their file and puts them in force; when that fails nothing
// has changed. A client that turns to another server forgets what the old one has told and asks the new one.
#pragma once

#include <map>
#include <string>

#include "os/net/OaSetInfo.h"

namespace ServerSettings {

/// Texts by the names under which settings are typed. What isn't among them stays as it is. A switch that is
/// off is empty.
using Values = std::map<std::string, std::string>;
Values shown(const OaSetInfo& settings);

struct Outcome {
    std::string fault = {};  // in the user's language; empty when the settings are in force
    std::string field = {};  // whose value is wrong; empty when the settings can't be written
    bool isOtherServer = false;
};
/// The asker is the app whose page or script wants them, if any: see mayChange.
Outcome apply(const Values& typed, const JRef<String*>& asker = nullptr);
Outcome apply(const JRef<OaSetInfo*>& wanted, const JRef<String*>& asker = nullptr);

/// Whether the settings and the registration in force are those of the app's own server. Nothing of the
/// company's goes into the demo centre that the user looks into, nor back. In demo mode nothing is a
/// company's.
bool mayChange(const JRef<String*>& appId);

/// Leaves the server that requests have gone to, and starts with the one whose settings are in force. One
/// that is only turned to again keeps what it has told, such as where its platform is: it may be away now.
void changeConnect(bool isOther = true);

}  // namespace ServerSettings
