// Pulling a list beyond its top or bottom to refresh it or to load more. A strip at that end shows how far
// the pull has come; letting go runs the page's script, and the strip stays until the data has arrived or
// the time is up. At most one strip is shown, and while it refreshes the other end takes no pull.
#pragma once

#include <array>
#include <memory>
#include <string_view>

#include "html/view/lists/ListRow.h"
#include "platform/loop/RunLoop.h"

class ListTableViewDelegate;
class ScrollEvent;
class UITableView;

enum PullRefreshState {
    PullRefreshNone = 0,
    PullRefreshPull = 1,
    PullRefreshRelease = 2,
    PullRefreshing = 3
};

class PullStrip {
  public:
    JRef<String*> script;  // empty: this end takes no pull
    /// What it shows in the states "pull", "release" and "refreshing"; any may be missing.
    std::array<JRef<ListRow*>, 3> faces;

    bool isShown() const { return state_ != PullRefreshNone; }
    PullRefreshState state() const { return state_; }
    void setState(PullRefreshState state);
    /// That of the highest face.
    int height() const;
    /// For the cell of the strip's row.
    std::shared_ptr<UIView> nativeView(int width);

  private:
    PullRefreshState state_ = PullRefreshNone;
    std::shared_ptr<UIView> container_;
};

class PullStrips : public Weakable {
  public:
    static constexpr double DefaultTimeout = 30;

    PullStrips(View& list, ListTableViewDelegate& rows) : list_(list), rows_(rows) {}

    PullStrip top;
    PullStrip bottom;
    double timeout = DefaultTimeout;  // seconds that a strip may stay refreshing

    /// The place for a child of the list with that "data-role"; null when it is none of a strip.
    JRef<ListRow*>* faceFor(std::string_view role);
    /// Follows the table. False for scrolling between the ends.
    bool follow(const ScrollEvent& event);
    /// The wheel can't pull: turning it to the end of the list asks for more.
    void wheelHasStopped();
    /// Takes the strip away, if one is shown, and has the table ask for its rows again.
    void finish(bool animated = false);

  private:
    void onscrollToTop(const ScrollEvent& event);
    void onscrollTobottom(const ScrollEvent& event);
    void fingerLifted(PullStrip& strip, bool isFarEnough, bool atRest);
    void refresh(PullStrip& strip);
    void show(PullStrip& strip, PullRefreshState state);
    /// Reloads the table; what is seen stays in place while the content above it grows or shrinks.
    void reshape(int growthAbove, bool animated);
    bool isRefreshing() const { return top.state() == PullRefreshing || bottom.state() == PullRefreshing; }
    UITableView& table() const;
    /// How far the table's lower edge lies beyond the end of its content.
    CGFloat beyondEnd() const;

    View& list_;
    ListTableViewDelegate& rows_;
    PullStrip* pulled_ = nullptr;  // where the finger is or was, until its lifting has been handled
    bool hasFinished_ = false;     // since the last script began
    bool isReshaping_ = false;
    RunLoop::CallId timeoutCall_ = 0;
};
