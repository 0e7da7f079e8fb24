// The native screens that the engine opens without knowing them. Each screen's own folder adds it to the
// table in Classes/Screens.cpp; a screen that isn't there answers as none.
#pragma once

#include <memory>
#include <string>

class UIViewController;
class View;

/// The pattern lock, as far as others need it.
class PatternLockScreen {
  public:
    virtual void show(bool settings) = 0;
    virtual void closeself() = 0;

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

namespace Screens {

struct Row {
    const char* name;
    /// A new screen or, for a singleton, the one that there is.
    std::shared_ptr<UIViewController> (*make)(const std::string& nibName);
    /// Whether a screen is of this class.
    bool (*isOne)(const UIViewController& screen);
};

/// Called once at start-up. The table ends with an empty row.
void install(const Row* table);
/// The screen of that class, or none when the client has no such screen.
std::shared_ptr<UIViewController> make(const std::string& name, const std::string& nibName = {});
/// Whether this is a screen of that class; false also for none.
bool isScreen(const UIViewController* screen, const std::string& name);

/// The pattern lock, which is a singleton, or none.
PatternLockScreen* patternLock();
/// Closes the pattern lock when it shows.
void closePatternLock();

}  // namespace Screens
