// The native screens that the engine, or another feature, opens without knowing them. Each folder of Classes/
// has a table of its own, and Classes/Screens.cpp joins them; a screen that is in none answers as none.
#pragma once

#include <functional>
#include <memory>
#include <span>

class ArrayList;
class ScriptObject;
class UIViewController;
class View;

enum class ScreenId {
    Start,
    Home,
    DemoCenter,
    AppManager,
    DemoAppManager,
    Downloads,
    BackgroundJobs,
    PushList,
    Settings,
    Registration,
    About,
    PatternLock,
    LibraryScanner,
    SystemScanner,
    PhotoCamera,
    PhotoPicker,
    PhotoViewer,
    HandWriting,
    Recorder,
    RecordList,
    PeoplePicker,
    ClientCode,
    NativeStore,
    NativeAppList,
    WifiTransfer,
    PadStart,
    PadDesktop,
    PadEntry,
    PadMenu,
    PadDemoMenu,
    PadPushList
};

/// The pattern lock, as far as others need it.
class PatternLockScreen {
  public:
    /// To set a new pattern, or to ask for the stored one. Nothing shows while the lock is off. After success
    /// the function is called, or without one the active page's "onpattern".
    virtual void show(bool isSet, const ScriptObject* callback) = 0;
    virtual void closeself() = 0;
    /// It asks for the stored pattern, or else sets a new one.
    virtual bool isGuarding() const = 0;
    /// For when it has been opened. Whoever gets past it without the pattern doesn't see that.
    virtual void hold(std::function<void()> show) = 0;

  protected:
    ~PatternLockScreen() = default;
};

/// A screen that records sound for a view, or the list of its records.
class RecordScreen {
  public:
    /// The other one of the two may be missing.
    virtual void prepare(View* recordView, const std::shared_ptr<UIViewController>& other) = 0;

  protected:
    ~RecordScreen() = default;
};

/// The list of native apps, as it opens outside their store.
class NativeAppListScreen {
  public:
    /// Of NApplicationInfo, as the server has named them.
    virtual void setAppDataInfoList(const ArrayList& serverApps) = 0;

  protected:
    ~NativeAppListScreen() = default;
};

namespace Screens {

struct Row {
    ScreenId id;
    /// A new screen or, for a singleton, the one that there is.
    std::shared_ptr<UIViewController> (*make)();
    /// Whether a screen is of this class.
    bool (*isOne)(const UIViewController& screen);
};
using Table = std::span<const Row>;

/// The row of a class. One that has a getInstance() is a singleton.
template <class Screen>
constexpr Row row(ScreenId id) {
    const auto make = []() -> std::shared_ptr<UIViewController> {
        if constexpr (requires { Screen::getInstance(); })
            return Screen::getInstance();
        else
            return std::make_shared<Screen>();
    };
    return {id, make,
            [](const UIViewController& screen) { return dynamic_cast<const Screen*>(&screen) != nullptr; }};
}

/// Called once at start-up.
void install(std::initializer_list<Table> tables);
bool has(ScreenId id);
/// None when the client has no such screen.
std::shared_ptr<UIViewController> make(ScreenId id);
/// Whether this is a screen of that kind; false also for none.
bool isScreen(const UIViewController* screen, ScreenId id);

/// See PatternLockScreen::show.
void showPatternLock(bool isSet, const ScriptObject* callback = nullptr);
/// Closes the pattern lock when it shows.
void closePatternLock();
/// The same only while it sets a new pattern, and so guards nothing.
void closePatternSetting();
/// At once or, while the pattern lock guards the client, when it has been opened.
void showUnlocked(std::function<void()> show);

}  // namespace Screens
