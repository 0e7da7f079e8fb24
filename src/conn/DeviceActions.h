// Work that is handed to the device: calls, messages, addresses for other programs.
#pragma once

#include <optional>
#include <string>

#include "os/base/String.h"

class UIView;

/// What a page may want to use.
enum AccessType { AccessPosition = 1, AccessCamera = 2, AccessMicrophone, AccessContacts, AccessAlbum };

namespace Utils {

/// What a program that calls is handed: "tel:" or "facetime:" and the number, also when a link has written it
/// with escapes.
std::string callAddress(const std::string& scheme, const JRef<String*>& number);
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
/// Ends the process at once, with status 1: that is the client's normal end.
[[noreturn]] void closeMainApp();
/// Tells the server that the client ends, and waits for its answer, a second at most.
void sayFarewell();
/// Tells the server that the user leaves, and ends the client.
void leaveClient();
/// Asks before it leaves; without a question of the caller's it is the client's own.
void askToLeaveClient(const JRef<String*>& question = nullptr);
/// Whether an app may use a service of the device (AccessType). The user is asked once for each app and kind,
/// while the client runs on; who asks meanwhile waits for the same answer. A yes is kept; after a no the
/// client asks again when it has been started anew. Nobody is asked about what the device hasn't: whoever
/// goes on to use it tells that it is missing.
bool isDeviceAccessDo(int accessType, const JRef<String*>& appId);
/// An app that comes under the id of a removed one asks anew.
void forgetDeviceAccess(const JRef<String*>& appId);
/// The answer for all apps of this run, where nobody sits before the screen; none: the user is asked.
void setDeviceAccess(std::optional<bool> granted);
JRef<String*> GetDeviceId();

}  // namespace Utils
