// The small events that open, close and refresh apps and pages. Each is posted to the window module.
#pragma once

#include "event/EventObj.h"
#include "event/EventTypeId.h"
#include "os/base/HashMap.h"
#include "os/base/String.h"

/// Sent once to every module when the client starts.
class InitEvent : public EventObj {
  public:
    InitEvent() : EventObj(EventInit) {}
};

/// Opens an installed app at its home page.
class OpenAppEvent : public EventObj {
  public:
    explicit OpenAppEvent(const JRef<String*>& id)
        : EventObj(EventOpenApp), appId(id ? newString(id->str()) : newString("")) {}
    JRef<String*> appId;
};

/// Closes an app with all its pages.
class CloseApplicationEvent : public EventObj {
  public:
    explicit CloseApplicationEvent(const JRef<String*>& id, bool onlyEmpty = false)
        : EventObj(EventCloseApplication), appId(id), onlyWithoutPages(onlyEmpty) {}
    JRef<String*> appId;
    bool onlyWithoutPages;    // its last page has gone; one that was opened meanwhile keeps the app
    bool hasBeenOpen = true;  // false: what has led here was never seen, and the user may wait for its page
};

/// Empties an app's window and opens the app anew, with its settings and theme read again.
class ReloadApplicationEvent : public EventObj {
  public:
    explicit ReloadApplicationEvent(const JRef<String*>& id) : EventObj(EventReloadApplication), appId(id) {}
    JRef<String*> appId;
    JRef<HashMap*> sessions;  // texts that its pages find
};

/// Closes the page with that id, or the page on top when the id is empty.
class ClosePageEvent : public EventObj {
  public:
    ClosePageEvent() : EventObj(EventClosePage) {}
    JRef<String*> appId = newString("");
    JRef<String*> pageId = newString("");  // a page's uniqueId
    int sysPageIndex = -1;                 // a built-in page instead of an app's
    bool keepsPageBelowAsleep = false;     // the page that comes forward isn't started, no push list is shown
};

/// Closes the pages that a push message opened.
class ClosePushEvent : public EventObj {
  public:
    explicit ClosePushEvent(int64_t id = -1) : EventObj(EventClosePush), pushId(id) {}
    int64_t pushId;
    JRef<String*> text = newString("");
};

/// Refreshes a page.
class RefreshEvent : public EventObj {
  public:
    static constexpr int CurrentPage = -1;
    static constexpr int HomePage = 0;
    explicit RefreshEvent(int index, const JRef<String*>& app = nullptr, const JRef<String*>& page = nullptr)
        : EventObj(EventRefresh), pageIndex(index), appId(app), pageId(page) {}
    int pageIndex;
    JRef<String*> appId;   // whose current page; none: that of the app opened last
    JRef<String*> pageId;  // that asks
};

/// The device was shaken.
class ShakeEvent : public EventObj {
  public:
    ShakeEvent() : EventObj(EventShake) {}
    int value = 0;
};
