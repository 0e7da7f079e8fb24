// What the client tells the server about itself and its user.
#pragma once

#include "os/base/String.h"
#include "platform/base/WeakRef.h"
#include "platform/device/PropertyList.h"

class HtmlPage;

namespace Utils {

/// Settings as they may leave the device: passwords, tokens and keys are blanked.
PropertyList withoutSecrets(const PropertyList& settings);
/// A JSON report on the device, the client and the running app. Kind 0: a crash, with its text; 1: usage.
JRef<String*> getErrorlog(int kind, const JRef<String*>& crashText);
/// Registers the user with the data of the settings in force. With success the app of that page starts anew
/// as after an update, unless a RegistrationCaller hears of it. The other apps do so too where the device is
/// handed on to another user.
void submitUserInfo(const WeakRef<HtmlPage>& page = nullptr, const WeakRef<Object>& caller = nullptr,
                    bool isHandedOn = false, bool background = false);
/// Reports the first start of an app in this run to the usage analytics.
void upLoadInfo(const JRef<String*>& appId);

}  // namespace Utils
