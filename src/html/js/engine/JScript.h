// The script context of one page: its global object with all script classes, and every way in which native
// code runs scripts. Errors of scripts are shown to the user with file, line and function; they never come
// out of here as anything but a 0.
#pragma once

#include <functional>

#include "html/js/engine/ScriptValue.h"
#include "os/base/Object.h"
#include "platform/base/WeakRef.h"

class HtmlPage;
class JSObject;
class JSWindowValue;
struct JSContext;
struct ScriptError;

class JScript : public Object {
  public:
    /// Who has started a script: the user, with what he does or opens; a single timer that such a script has
    /// set; or any other timer, which may come again and again.
    enum class Start { ByUser, Later, Again };

    /// The page may be null: a context without a page, as tests use it.
    explicit JScript(HtmlPage* page);
    /// Functions that native code still keeps of this page are empty from now on.
    ~JScript() override;
    /// Makes the script engine, which the first page would have to wait for.
    static void prepare();

    /// Runs the joined text of all scripts of the page. 1 when it ran to its end (or is empty), 0 after an
    /// error.
    int parseScript(const JRef<String*>& text);
    /// Runs the text of an event handler ("onclick" and the like), with the same answers.
    int callFunction(const JRef<String*>& handler);
    /// Runs a call text such as "save(1,'x y')": every argument reaches the function as a text, just as it is
    /// written. A call of a method, and one with values such as 2.5 or item.id, is run as script.
    int callFunction(const JRef<String*>& callText, ScriptValue& result);
    /// Calls a function without arguments. Always 1.
    int callFunction(const ScriptObject& function);
    int CallJSFunction(const ScriptObject& function) { return callFunction(function); }
    /// Calls a function with arguments. Always 1.
    int CallJSFunction(const ScriptObject& function, const std::vector<ScriptValue>& arguments,
                       ScriptValue* result = nullptr);
    /// Calls the page's global function of that name. Always 1.
    int callJSFunction(const JRef<String*>& name, const std::vector<ScriptValue>& arguments,
                       ScriptValue* result = nullptr);
    /// Runs what a timer, or the answer to its request, has started. False after an error that is new there:
    /// the same one again is only logged, and so is everything after a few, or the user would never get rid
    /// of the alerts.
    bool repeat(const std::function<bool()>& call, Start start);
    /// Who has started what runs now.
    Start start() const;
    /// "repeat" with what a timer calls: a text or a function.
    bool callTimer(const JRef<String*>& code, const ScriptObject& function, Start start);
    /// Calls a function or an object of a script that waits for this: who has started the script has started
    /// the call.
    static void callBack(const ScriptObject& waiting, Start start, const std::function<bool()>& call);
    /// The page's global function of that name, to be kept; empty when there is none.
    ScriptObject globalFunction(const JRef<String*>& name);
    /// The same for a name that an author has written: the log tells when it is wrong.
    ScriptObject namedFunction(const JRef<String*>& name);

    HtmlPage* getPage() const { return page_.get(); }
    /// Whether a script of any page runs, or waits for an answer.
    static bool isRunning();
    /// Of the script that the user or an event has started, with all that it calls. Where none runs each call
    /// answers a new one.
    static int runNumber();
    /// Whoever has called the scripts that run now may go on with this when they end.
    static void keepForCallers(const JRef<Object*>& used);
    /// What the running script has begun and would end itself is undone so when an error ends that script, or
    /// one that has called it.
    static void undoAfterError(std::function<void()> undo);
    /// It may be there a little longer, while its picture slides away.
    bool hasPageClosed() const;
    /// The running script has opened another page.
    static void pageOpened();
    /// Whether the user has gone on to another page, whose scripts haven't called this one either, or have
    /// opened the next one before.
    bool isLeftBehind() const;
    JSWindowValue* getWindowValue() const;
    /// Frees what scripts no longer use, in all pages. A page asks for it when it closes. While a script
    /// runs, native objects wait for its end: `orphaned` may take from them what the client is short of.
    static void collectGarbage(void (*orphaned)(Object& native) = nullptr);

    // For the script classes alone: others need neither.
    JSContext* getContext() const;
    JSObject* getGlobalObj() const;

  private:
    friend class ScriptEngine;
    void tellError(const ScriptError& error);
    /// For a script that has failed: it may have been about to show what it has changed, or to take its box
    /// away.
    void letUserGoOn();
    /// Whether the engine can read it.
    bool isScript(const std::string& call);
    struct Realm;
    WeakRef<HtmlPage> page_;
    std::unique_ptr<Realm> realm_;
};
