// What sizes mean in the pages of one app. Several apps are open and theirs differ: while a page works its
// own units hold, otherwise those of the app in front.
#pragma once

struct AppUnits {
    bool isNewApp = false;     // made for clients from version 4 on: font sizes come from the list
    bool defaultDp = false;    // bare numbers are density-independent
    bool useIos6Font = false;  // font sizes come from the table of the older system

    static const AppUnits& inForce();
    /// Tells them apart, for who keeps what was read under them.
    unsigned code() const { return (isNewApp ? 1U : 0) | (defaultDp ? 2U : 0) | (useIos6Font ? 4U : 0); }
    /// Of the app in front, or none; for the window manager alone. Not owned.
    static void setFront(const AppUnits* units) { front_ = units; }

    class Use;

  private:
    inline static const AppUnits* front_ = nullptr;
    inline static const AppUnits* used_ = nullptr;
};

/// Holds the units of a page in force for as long as it lives.
class AppUnits::Use {
  public:
    explicit Use(const AppUnits& units) : units_(units), before_(used_) { used_ = &units_; }
    ~Use() { used_ = before_; }
    Use(const Use&) = delete;
    Use& operator=(const Use&) = delete;

  private:
    const AppUnits units_;
    const AppUnits* before_;
};

inline const AppUnits& AppUnits::inForce() {
    static constexpr AppUnits none;
    return used_ ? *used_ : front_ ? *front_ : none;
}
