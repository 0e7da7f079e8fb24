// A "dragrefresh": the strip that comes into view when its container is pulled beyond the top or bottom of
// its content. Letting go there opens its link, and it stays until the page ends the refresh or its time is
// up. The container follows the finger and sets the states.
#pragma once

#include <array>

#include "html/view/containers/refresh/DragStateView.h"
#include "html/view/core/ChildRoles.h"
#include "html/view/core/View.h"
#include "platform/loop/RunLoop.h"

class DragRefreshView : public View, public PullStripRole {
  public:
    explicit DragRefreshView(Element* element);

    /// It takes no room.
    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    void moveToNewPosition(RectExt) override { createSysView(); }
    void initCssProperties() override { areStateViewsStale_ = true; }
    void getParagraphPostParams(const JRef<LinkerHashMap*>&) override {}

    bool isAtTop() const override;
    DragPullRefreshState pullViewState() const override { return state_; }
    void setPullViewState(DragPullRefreshState state) override;
    void onscroll() override;
    /// With false a refresh ends, and the time is noted.
    void setPullViewShow(bool isShown);

  private:
    void readyPullStateViews();
    DragStateView::Content contentFor(DragPullRefreshState state);
    void showStateView();
    double timeOutSeconds() const;
    void onTimeOut();

    DragPullRefreshState state_ = DragHidden;
    std::array<std::shared_ptr<DragStateView>, 3> stateViews_;  // pull, release, refreshing
    bool areStateViewsStale_ = true;
    int stripWidth_ = 0;
    int stripHeight_ = 0;  // of the highest state view
    Moment lastUpdate_;
    RunLoop::CallId timeOutCall_ = 0;
};
