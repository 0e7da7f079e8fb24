#include "html/js/engine/ScriptEngine.h"

#include <js/ErrorReport.h>
#include <js/Exception.h>
#include <js/GCAPI.h>
#include <js/GlobalObject.h>
#include <js/Initialization.h>
#include <js/Object.h>
#include <js/Realm.h>
#include <js/SavedFrameAPI.h>
#include <jsfriendapi.h>

#include "html/HtmlPage.h"
#include "html/js/engine/ScriptBinder.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/js/engine/ScriptLists.h"
#include "platform/device/ProcessMemory.h"
#include "platform/loop/RunLoop.h"

namespace {

/// All pages together; a script that needs more gets the error alert. Some 600,000 small objects.
constexpr uint32_t HeapLimit = 64 * 1024 * 1024;
/// From this size on garbage is collected while scripts run, in MiB: ordinary pages never grow beyond it.
constexpr uint32_t FirstCollection = 4;
/// Leaves room on the main thread's stack for what native functions need.
constexpr size_t StackLimit = 1024 * 1024;

/// A text of a stack frame; empty when it has none.
std::string read(JSContext* context, JS::SavedFrameResult result, JS::HandleString text) {
    JS::UniqueChars bytes;
    if (result == JS::SavedFrameResult::Ok && text) bytes = JS_EncodeStringToUTF8(context, text);
    return bytes ? bytes.get() : "";
}

/// Where in the page's sources an error happened.
void findPlace(JSContext* context, JS::HandleObject stack, ScriptError& error) {
    JS::RootedObject frame(context, stack), parent(context);
    JS::RootedString text(context);
    for (; frame; frame = parent) {
        if (error.function.empty()) {
            const auto result = JS::GetSavedFrameFunctionDisplayName(context, nullptr, frame, &text);
            error.function = read(context, result, text);
        }
        const auto result = JS::GetSavedFrameSource(context, nullptr, frame, &text);
        uint32_t line = 0;
        const JScript* owner = ScriptEngine::scriptOfSource(read(context, result, text));
        if (owner && JS::GetSavedFrameLine(context, nullptr, frame, &line) == JS::SavedFrameResult::Ok) {
            error.line = static_cast<int>(line) - 1;
            error.page = owner->getPage();
            return;
        }
        if (JS::GetSavedFrameParent(context, nullptr, frame, &parent) != JS::SavedFrameResult::Ok) return;
    }
}

ScriptError takeError(JSContext* context) {
    ScriptError error;
    // What the script has piled up is garbage by now; a report needs some room itself.
    if (JS_IsThrowingOutOfMemory(context)) JS_GC(context);
    JS::ExceptionStack exception(context);
    JS::ErrorReportBuilder builder(context);
    if (!JS_IsExceptionPending(context) || !JS::StealPendingExceptionStack(context, &exception) ||
        !builder.init(context, exception, JS::ErrorReportBuilder::NoSideEffects)) {
        JS_ClearPendingException(context);
        error.message = "out of memory";
        return error;
    }
    error.message = builder.toStringResult().c_str();
    const JSErrorReport* report = builder.report();
    if (exception.stack()) findPlace(context, exception.stack(), error);
    // An error of the grammar has no frames of its own.
    if (error.line < 0 && report->filename && ScriptEngine::scriptOfSource(report->filename)) {
        error.line = static_cast<int>(report->lineno) - 1;
    }
    JS_ClearPendingException(context);
    return error;
}

/// With the place where a script is now, if one runs.
ScriptError faultHere(const std::string& message) {
    JSContext* context = ScriptEngine::get().context();
    ScriptError error{message};
    JS::RootedObject stack(context);
    if (JS::CurrentGlobalOrNull(context) && JS::CaptureCurrentStack(context, &stack) && stack)
        findPlace(context, stack, error);
    return error;
}

}  // namespace

void reportScriptError(HtmlPage* page, const std::string& message) {
    JSContext* context = ScriptEngine::get().context();
    if (!JS::CurrentGlobalOrNull(context)) return showScriptError(page, {message, "", -1, page});
    JS_ReportErrorUTF8(context, "%s", message.c_str());
    showScriptError(page, takeError(context));
}

void noteScriptFault(const std::string& message) {
    JSObject* global = JS::CurrentGlobalOrNull(ScriptEngine::get().context());
    if (const JScript* script = global ? ScriptEngine::scriptOf(global) : nullptr)
        ScriptEngine::tellFault(*script, message);
}

void noteScriptFaultIf(const std::string& message, std::function<bool()> lasts) {
    JSObject* global = JS::CurrentGlobalOrNull(ScriptEngine::get().context());
    const JScript* running = global ? ScriptEngine::scriptOf(global) : nullptr;
    const ScriptError error = faultHere(message);
    HtmlPage* page = error.page || !running ? error.page : running->getPage();
    if (!page) return;
    RunLoop::main().callAfter(0, page, [page, error, lasts = std::move(lasts)] {
        const JRef<JScript*> script = page->script;
        if (script && lasts() && ScriptEngine::isNews(*script, error.message)) logScriptError(page, error);
    });
}

bool ScriptEngine::isNews(const JScript& script, const std::string& message) {
    constexpr size_t Most = 100;  // for one page
    std::set<std::string>& told = script.realm_->faults;
    return told.size() < Most && told.insert(message).second;
}

void ScriptEngine::tellFault(const JScript& script, const std::string& message) {
    if (isNews(script, message)) logScriptError(script.getPage(), faultHere(message));
}

ScriptEngine& ScriptEngine::get() {
    // Never deleted: objects of other parts may keep script objects to the very end of the process.
    static ScriptEngine* engine = new ScriptEngine;
    return *engine;
}

ScriptEngine::ScriptEngine() {
    JS_Init();
    std::atexit([] { get().shutDown(); });
    context_ = JS_NewContext(HeapLimit);
    // A full heap is always cleaned before a script is told that there is no memory.
    JS_SetGCParameter(context_, JSGC_MIN_LAST_DITCH_GC_PERIOD, 0);
    // Otherwise the last tenth would be collected anew for each few objects: a runaway script would hold the
    // client for a minute before it fails.
    JS_SetGCParameter(context_, JSGC_LARGE_HEAP_INCREMENTAL_LIMIT, 100);
    JS_SetGCParameter(context_, JSGC_ALLOCATION_THRESHOLD, FirstCollection);
    JS_SetNativeStackQuota(context_, StackLimit);
    js::UseInternalJobQueues(context_);
    JS::SetPromiseRejectionTrackerCallback(context_, noteRejection, this);
    JS::InitSelfHostedCode(context_);
    JS_AddExtraGCRootsTracer(context_, traceHeld, this);
    JS_AddWeakPointerZonesCallback(context_, sweep, this);
    static const JSClass anchorClass = {
        "anchor", JSCLASS_GLOBAL_FLAGS, &JS::DefaultGlobalClassOps, nullptr, nullptr, nullptr};
    anchor_.init(context_, JS_NewGlobalObject(context_, &anchorClass, nullptr, JS::FireOnNewGlobalHook,
                                              JS::RealmOptions()));
}

void ScriptEngine::shutDown() {
    for (auto* held = held_; held; held = held->next) {
        held->script = nullptr;
        held->object = nullptr;
    }
    onlyObjects_.clear();
    anchor_.reset();
    JS_DestroyContext(context_);
    context_ = nullptr;
    releaseNatives();
    JS_ShutDown();
}

JSObject* ScriptEngine::makeGlobal(JScript& script) {
    JS::RealmOptions options;
    options.creationOptions().setExistingCompartment(anchor_);
    options.creationOptions().setToSourceEnabled(true);  // older page scripts write objects so
    const JS::RootedObject global(context_, JS_NewGlobalObject(context_, &ScriptBinder::globalClass(),
                                                               nullptr, JS::FireOnNewGlobalHook, options));
    if (!global) {
        const JSAutoRealm realm(context_, anchor_);
        showScriptError(script.getPage(), takeError(context_));
        return nullptr;
    }
    JS::SetReservedSlot(global, ScriptBinder::ScriptSlot, JS::PrivateValue(&script));
    const JSAutoRealm realm(context_, global);
    ScriptBinder::nameObjects(context_, global, "window");
    return global;
}

void ScriptEngine::collectGarbage(void (*orphaned)(Object& native)) {
    if (context_) JS_GC(context_);
    releaseNatives();
    for (Object* native : released_)
        if (orphaned) orphaned(*native);
}

void ScriptEngine::collectIfGrown() {
    constexpr size_t Growth = 64 * 1024 * 1024;
    const size_t used = residentMemory();
    leftByCollection_ = std::min(leftByCollection_, used);
    if (used < leftByCollection_ + Growth) return;
    leftByCollection_ = used;
    RunLoop::main().post([this] {
        collectGarbage(nullptr);
        returnFreeMemory();
        leftByCollection_ = residentMemory();
    });
}

void ScriptEngine::releaseNatives() {
    while (depth_ == 0 && !released_.empty()) {
        std::vector<Object*> natives;
        natives.swap(released_);
        for (Object* native : natives) native->release();
    }
}

JScript* ScriptEngine::scriptOf(JSObject* object) {
    JSObject* global = JS::GetNonCCWObjectGlobal(object);
    return JS::GetMaybePtrFromReservedSlot<JScript>(global, ScriptBinder::ScriptSlot);
}

std::string ScriptEngine::sourceOf(const JScript& script) {
    return "page " + std::to_string(reinterpret_cast<uintptr_t>(&script));
}

JScript* ScriptEngine::scriptOfSource(std::string_view source) {
    // Each context keeps at least its own global object.
    for (const auto* held = get().held_; held; held = held->next)
        if (held->script && sourceOf(*held->script) == source) return held->script;
    return nullptr;
}

// ---- objects that native code keeps

ScriptObject::Held::Held(JSObject* kept, JScript* owner) : object(kept), script(owner), previous(nullptr) {
    ScriptEngine& engine = ScriptEngine::get();
    next = engine.held_;
    if (next) next->previous = this;
    engine.held_ = this;
}

ScriptObject::Held::~Held() {
    (previous ? previous->next : ScriptEngine::get().held_) = next;
    if (next) next->previous = previous;
}

ScriptObject ScriptEngine::hold(JSObject* object) {
    JScript* script = object ? scriptOf(object) : nullptr;
    if (!script) return {};
    return ScriptObject(std::make_shared<ScriptObject::Held>(object, script));
}

void ScriptEngine::forget(JScript& script) {
    for (auto* held = held_; held; held = held->next) {
        if (held->script != &script) continue;
        held->script = nullptr;
        held->object = nullptr;
    }
}

void ScriptEngine::traceHeld(JSTracer* tracer, void* engine) {
    for (auto* held = static_cast<ScriptEngine*>(engine)->held_; held; held = held->next) {
        if (held->object && (!held->isNeeded || held->isNeeded()))
            JS::TraceEdge(tracer, &held->object, "kept by native code");
    }
    // Somebody beside the script object holds the native one: its page, or who will bring its answer.
    for (auto& [native, object] : static_cast<ScriptEngine*>(engine)->onlyObjects_)
        if (native->references() > 1 && scriptOf(object.unbarrieredGet()))
            JS::TraceEdge(tracer, &object, "its native object is in use");
}

JSObject* ScriptEngine::onlyObjectOf(Object* native) {
    const auto found = onlyObjects_.find(native);
    return found == onlyObjects_.end() ? nullptr : found->second.get();
}

void ScriptEngine::setOnlyObject(Object* native, JSObject* object) {
    onlyObjects_[native] = object;
}

void ScriptEngine::sweep(JSTracer* tracer, void* engine) {
    // Of what native code no longer needed, some is gone now.
    for (auto* held = static_cast<ScriptEngine*>(engine)->held_; held; held = held->next) {
        if (held->object) JS_UpdateWeakPointerAfterGC(tracer, &held->object);
    }
    auto& objects = static_cast<ScriptEngine*>(engine)->onlyObjects_;
    for (auto entry = objects.begin(); entry != objects.end();) {
        entry = JS_UpdateWeakPointerAfterGC(tracer, &entry->second) ? std::next(entry) : objects.erase(entry);
    }
}

// ---- running

void ScriptEngine::noteRejection(JSContext*, bool, JS::HandleObject promise,
                                 JS::PromiseRejectionHandlingState state, void* engine) {
    auto& rejected = static_cast<ScriptEngine*>(engine)->rejected_;
    const ScriptObject kept = hold(promise);
    if (state == JS::PromiseRejectionHandlingState::Handled)
        std::erase(rejected, kept);
    else if (kept)
        rejected.push_back(kept);
}

/// An error in an async function ends up in its promise, where nothing else would show it.
void ScriptEngine::tellRejections() {
    for (const ScriptObject& kept : std::exchange(rejected_, {})) {
        if (!kept) continue;
        const JRef<JScript*> script = kept.script();
        const JS::RootedObject promise(context_, kept.held()->object.get());
        const JSAutoRealm realm(context_, promise);
        const JS::RootedValue reason(context_, JS::GetPromiseResult(promise));
        JS::RootedObject stack(context_, reason.isObject() ? &reason.toObject() : nullptr);
        if (stack) stack = JS::ExceptionStackOrNull(stack);
        JS::SetPendingExceptionStack(context_, JS::ExceptionStack(context_, reason, stack));
        script->tellError(takeError(context_));
        script->letUserGoOn();
    }
}

void ScriptEngine::undo(size_t first) {
    while (begun_.size() > first) {
        const std::function<void()> last = std::move(begun_.back());
        begun_.pop_back();
        last();
    }
}

/// A page that is just being destroyed can't be kept.
static HtmlPage* shared(HtmlPage* page) {
    return page && page->references() > 0 ? page : nullptr;
}

ScriptEngine::Run::Run(JScript& script)
    : page_(shared(script.getPage())),
      script_(&script),
      units_(page_ ? page_->units() : AppUnits::inForce()),
      realm_(get().context(), script.getGlobalObj()),
      begunBefore_(get().begun_.size()) {
    if (get().depth_++ > 0) return;
    get().runs_++;
    get().starter_ = &script;
    get().hasOpenedPage = false;
}

bool ScriptEngine::Run::finish(bool ok) {
    JSContext* context = get().context();
    if (!ok) hasFailed_ = true;
    if (!ok && JS_IsExceptionPending(context)) script_->tellError(takeError(context));
    if (!ok) script_->letUserGoOn();  // also where it ends without a word
    return ok;
}

ScriptEngine::Run::~Run() {
    ScriptEngine& engine = get();
    const bool isOutermost = engine.depth_ == 1;
    if (isOutermost) js::RunJobs(engine.context());
    // Only now: what stands behind an "await" may have ended it.
    if (hasFailed_ || (isOutermost && !engine.rejected_.empty())) engine.undo(begunBefore_);
    if (isOutermost) {
        engine.tellRejections();
        JS_ClearPendingException(engine.context());
    }
    engine.depth_--;
    if (isOutermost) {
        engine.starter_ = nullptr;
        ScriptLists::clear();
        engine.begun_.clear();
        if (!engine.keptForCallers_.empty())
            RunLoop::main().post([kept = std::exchange(engine.keptForCallers_, {})] {});
        engine.collectIfGrown();
    }
    engine.releaseNatives();
}
