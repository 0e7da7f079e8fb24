// What the user may register with, and the registration itself. Whether the server knows him is three
// questions: whose data are shown (Origin::setAccepted), whether the same details are worth sending again
// (isOverdue), and whether the messages that it gives out are his (isHeard).
#pragma once

#include "os/base/String.h"
#include "platform/base/WeakRef.h"

class HtmlPage;

namespace Registration {

// The key of the text that tells what is wrong with a value; null for a good one. Empty values are good.
const char* phoneFault(const JRef<String*>& phone);
const char* nameFault(const JRef<String*>& name);
const char* enterpriseCodeFault(const JRef<String*>& code);

/// The key of the text about the first of the three that is wrong, or null.
const char* findFault(const JRef<String*>& name, const JRef<String*>& phone,
                      const JRef<String*>& enterpriseCode);
/// Keeps the values in the settings; false, with nothing changed, when those can't be written.
bool keep(const JRef<String*>& name, const JRef<String*>& phone, const JRef<String*>& enterpriseCode);
/// Where they come from, unless that is a screen of the client.
struct Asker {
    JRef<String*> appId = {};
    WeakRef<HtmlPage> page = {};
    WeakRef<Object> caller = {};  // may be a RegistrationCaller of the page's script
};
/// Keeps them and sends them to the server, which has to be the asker's own.
bool submit(const JRef<String*>& name, const JRef<String*>& phone, const JRef<String*>& enterpriseCode,
            const Asker& asker = {});
/// Checks them first. The key of the text that tells what went wrong, or null. Without a code the one in
/// force stays.
const char* save(const JRef<String*>& name, const JRef<String*>& phone, const JRef<String*>& enterpriseCode,
                 const Asker& asker = {});
/// The server has taken what was sent last.
void accepted();
/// It hasn't, or has refused something else: it may not know the user, or no longer.
void doubt();
/// Whether the same values are worth sending again.
bool isOverdue();
/// The server has told this user about his messages. To its first question it may answer anybody.
void heard();
/// Whether it has, or has taken his registration, since another user had the device. Until then it may still
/// be that one's.
bool isHeard();
/// Sends it once more, quietly, if the client was closed before that.
void repeatForEarlierRun();

}  // namespace Registration
