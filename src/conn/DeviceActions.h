// Work that is handed to the device: calls, messages, addresses for other programs.
#pragma once

#include <string>

#include "os/String.h"

class UIView;

/// What a page may want to use.
enum AccessType { AccessPosition = 1, AccessCamera = 2 };

namespace Utils {

/// False, after an alert, when the device can't dial.
bool makeCall(const JRef<String*>& number, UIView* host = nullptr);
/// Opens the message composer; recipients are divided by the separator.
bool sendMessage(const JRef<String*>& recipients, const JRef<String*>& body, bool flag,
                 const std::string& separator);
/// Opens the address in the browser, or in the program of its scheme. False when the system refuses.
bool browser(const JRef<String*>& address);
bool shell(const JRef<String*>& address, const JRef<String*>& unused = nullptr);
/// Whether some program takes the address. "name" and "name:" are completed to "name://" in place.
bool canOpenUrlWithUrlStr(JRef<String*>& address);
[[noreturn]] void closeMainApp();
bool isDeviceAccessDo(int accessType, const JRef<String*>& text);
JRef<String*> GetDeviceId();

}  // namespace Utils
