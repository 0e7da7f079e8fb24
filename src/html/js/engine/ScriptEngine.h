// The one script engine of the client, as the few files see it that speak to the engine itself. It makes the
// global object of each page, runs and calls, reports errors, and holds what native code keeps of the
// scripts' objects.
#pragma once

#include <js/CallAndConstruct.h>
#include <js/Promise.h>
#include <js/RootingAPI.h>
#include <jsapi.h>

#include <set>
#include <unordered_map>
#include <vector>

#include "html/js/engine/JScript.h"
#include "html/js/engine/ScriptClass.h"
#include "html/view/core/PendingLayout.h"
#include "os/global/AppUnits.h"

/// A script object that native code keeps, shared by all copies of its ScriptObject.
struct ScriptObject::Held {
    Held(JSObject* kept, JScript* owner);
    ~Held();
    Held(const Held&) = delete;
    Held& operator=(const Held&) = delete;

    JS::Heap<JSObject*> object;      // null once the page has gone
    JScript* script;                 // of the object's page; null likewise
    std::function<bool()> isNeeded;  // see ScriptObject::keepWhile
    Held* previous;                  // in the engine's list of all
    Held* next;
};

struct JScript::Realm {
    ScriptObject global;
    JRef<JSWindowValue*> window;
    std::set<std::string> faults;          // the log has told them
    Start start = Start::ByUser;           // of what runs now
    std::set<std::string> repeatedErrors;  // of such scripts; the user has been told
};

class ScriptEngine {
  public:
    static ScriptEngine& get();
    JSContext* context() const { return context_; }
    /// An empty global object that no page reaches; all pages share its compartment.
    JSObject* anchor() const { return anchor_; }

    /// A new global object in a realm of its own.
    JSObject* makeGlobal(JScript& script);
    /// See JScript.
    void collectGarbage(void (*orphaned)(Object& native));
    /// The context of the page that an object belongs to; null when that page has gone.
    static JScript* scriptOf(JSObject* object);
    /// The name under which the engine knows a page's joined scripts. Handler texts have another one, so that
    /// their lines aren't taken for lines of the page.
    static std::string sourceOf(const JScript& script);
    /// The context whose joined scripts have that name, or null.
    static JScript* scriptOfSource(std::string_view source);
    /// Keeps an object for native code; empty for null.
    static ScriptObject hold(JSObject* object);

    /// Tells the author in the log, once in each page, what a script does wrongly without being stopped, and
    /// where.
    static void tellFault(const JScript& script, const std::string& message);
    /// Whether the log of that page hasn't told it yet, and has room for it. From now on it has.
    static bool isNews(const JScript& script, const std::string& message);

    /// A page has gone: what native code kept of its objects is empty from now on.
    void forget(JScript& script);

    bool isRunning() const { return depth_ > 0; }
    /// Of the page whose script the user or an event has started, with all that it calls and all that waits
    /// for it behind an "await"; null when none runs.
    const JScript* starter() const { return starter_; }
    bool hasOpenedPage = false;  // that script, or one that it has called
    /// See JScript.
    int runNumber() { return isRunning() ? runs_ : ++runs_; }

    /// A script object has died: its native one is released as soon as no script runs, because its end may
    /// need the engine again.
    void releaseLater(Object* native) { released_.push_back(native); }
    /// See JScript. A script may wait for an answer while the run loop goes on: its caller does so after it.
    void keepForCallers(const JRef<Object*>& used) {
        if (depth_ > 0) keptForCallers_.push_back(used);
    }
    /// See JScript.
    void undoAfterError(std::function<void()> undo) {
        if (depth_ > 0) begun_.push_back(std::move(undo));
    }

    /// The script object of a native one that has a single one, see ScriptClass::hasOneObject; or null.
    JSObject* onlyObjectOf(Object* native);
    void setOnlyObject(Object* native, JSObject* object);

    /// Everything that runs script stands inside one of these. The script may close its own page: that stays
    /// whole until the script has ended.
    class Run {
      public:
        explicit Run(JScript& script);
        /// Ends with `ok` false: shows the script's error to the user, unless it ended silently.
        bool finish(bool ok);
        ~Run();

      private:
        JRef<HtmlPage*> page_;
        JRef<JScript*> script_;
        AppUnits::Use units_;
        PendingLayout::Hold changes_;
        JSAutoRealm realm_;
        size_t begunBefore_;
        bool hasFailed_ = false;
    };

  private:
    ScriptEngine();
    /// At the end of the process: script objects that are still kept are empty from now on.
    void shutDown();
    static void traceHeld(JSTracer* tracer, void* engine);
    static void sweep(JSTracer* tracer, void* engine);
    static void noteRejection(JSContext* context, bool unused, JS::HandleObject promise,
                              JS::PromiseRejectionHandlingState state, void* engine);
    void tellRejections();
    /// What scripts have begun, but for the first ones.
    void undo(size_t first);
    void releaseNatives();
    /// The engine doesn't count what script objects hold outside it, such as documents and answers. A page
    /// that asks a server all day would fill the machine.
    void collectIfGrown();
    friend struct ScriptObject::Held;

    JSContext* context_;
    JS::PersistentRootedObject anchor_;
    ScriptObject::Held* held_ = nullptr;
    std::unordered_map<Object*, JS::Heap<JSObject*>> onlyObjects_;
    std::vector<Object*> released_;
    std::vector<ScriptObject> rejected_;  // promises that nobody has caught yet
    std::vector<JRef<Object*>> keptForCallers_;
    std::vector<std::function<void()>> begun_;  // how it is undone
    int depth_ = 0;
    const JScript* starter_ = nullptr;
    int runs_ = 0;
    size_t leftByCollection_ = SIZE_MAX;  // bytes that the client still took after the last one
};
