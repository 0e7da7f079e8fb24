// What the running app says about server faults (its fault configuration), and the outcome of the last
// request that the server answered for this user, with the functions that a page's script gave for it.
#pragma once

#include <functional>
#include <vector>

#include "os/base/String.h"

class HtmlPage;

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

    /// Loads the rules of an app that wasn't the running one. The path is as the app's configuration names
    /// it.
    void setAppIdAndDefaultPath(const JRef<String*>& appId, const JRef<String*>& path);
    /// Forgets the running app: no rule is found, the functions are dropped.
    void exitApp();
    /// The first rule for the code, or none.
    JRef<FaultAttribute*> getAttributeFromCode(int code);

    /// What tells a page's script of the outcome; the script reads it from here.
    using Function = std::function<void()>;
    void setSuccessFun(Function function) { successFun_ = std::move(function); }
    void setFailFun(Function function) { failFun_ = std::move(function); }
    bool isFailFunAvailable() const { return bool(failFun_); }
    void setResponseText(const JRef<String*>& text) { responseText_ = text; }
    JRef<String*> getResponseText() const { return responseText_; }
    void setStatus(int status) { status_ = status; }
    int getStatus() const { return status_; }

    /// Tells the page's script of the outcome; false when the caller must show the fault itself.
    bool excuseFun(HtmlPage* page, bool success);

  private:
    void parseConfigPath();

    JRef<String*> path_ = new String();
    JRef<String*> appId_ = new String();
    std::vector<JRef<FaultAttribute*>> rules_;
    Function successFun_;
    Function failFun_;
    JRef<String*> responseText_ = new String();
    int status_ = 0;
};
