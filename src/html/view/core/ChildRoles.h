// What a block asks of some of its children without knowing their classes. A view that plays such a role
// derives from it beside View.
#pragma once

/// A "page" element: one of several of which its container shows one at a time.
class PagedRole {
  public:
    virtual bool getIsShow() const = 0;
    /// With hidesView the native view disappears too; pages that lie side by side only move out of sight.
    virtual void setIsShow(bool isShown, bool hidesView) = 0;
    /// Its place among the pages.
    virtual void setIndex(int index) = 0;
    virtual void onStart() = 0;
    virtual void onStop() = 0;
    /// Whether it holds a map or browser, which needs sideways drags for itself.
    virtual bool isContainViewsWhitchCanNotBeenDrag() = 0;
    /// Whether it waits for its content.
    virtual bool isLoading() const = 0;

    bool isStarted = false;
    bool keepsContent = false;  // at its next start: a field in it waits for what the user chooses elsewhere

  protected:
    ~PagedRole() = default;
};

/// What a strip for pulling to refresh shows.
enum DragPullRefreshState { DragHidden = 0, DragPull = 1, DragRelease = 2, DragRefreshing = 3 };

/// A strip beyond the top or bottom edge of the content; letting it go refreshes the page.
class PullStripRole {
  public:
    virtual bool isAtTop() const = 0;
    virtual DragPullRefreshState pullViewState() const = 0;
    virtual void setPullViewState(DragPullRefreshState state) = 0;
    virtual void onscroll() = 0;

  protected:
    ~PullStripRole() = default;
};

/// A panel that the body hides above or below its visible content.
class PanelRole {
  public:
    /// 1: above the content.
    virtual int getType() const = 0;
    /// Runs the panel's action.
    virtual void onSrcoll() = 0;

  protected:
    ~PanelRole() = default;
};
