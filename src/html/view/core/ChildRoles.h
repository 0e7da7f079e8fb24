// What a block asks of some of its children without knowing their classes. A view that plays such a role
// derives from it beside View.
#pragma once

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
