// What each app says about server faults (its fault configuration), and who hears what the server says
// of a registration.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "conn/RequestOwners.h"

/// One rule: what to tell the user about a fault code, and where to go next.
class FaultAttribute : public Object {
  public:
    int code = 0;
    JRef<String*> description;  // missing or empty: nothing is told, the next action runs at once
    JRef<String*> nextAction;   // a link or an absolute path
};

class AuthenticationManager : public Object {
  public:
    static AuthenticationManager* getInstance();

    /// Loads the rules of an app unless they are known. The path is as the app's configuration names it.
    void setAppIdAndDefaultPath(const JRef<String*>& appId, const JRef<String*>& path);
    /// They may be other ones when the app is opened again.
    void exitApp(const JRef<String*>& appId);
    /// The app's first rule for the code, or none.
    JRef<FaultAttribute*> getAttributeFromCode(const JRef<String*>& appId, int code) const;

    /// Tells the caller of the outcome; false when he has no function for it.
    static bool excuseFun(const RegistrationAnswer& answer, const WeakRef<Object>& caller);

  private:
    std::map<std::string, std::vector<JRef<FaultAttribute*>>> rules_;  // by the app's id in lower case
};
