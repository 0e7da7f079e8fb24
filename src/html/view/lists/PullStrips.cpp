#include "html/view/lists/PullStrips.h"

#include "event/ViewEvents.h"
#include "html/view/lists/ListTableViewDelegate.h"
#include "markup/HtmlIds.h"

namespace {
constexpr CGFloat LeastOverPull = 1.5;  // beyond the top strip, before it counts as pulled out
}

// ---- One strip

void PullStrip::setState(PullRefreshState state) {
    state_ = state;
    for (size_t i = 0; i < faces.size(); ++i) {
        if (faces[i] && faces[i]->sysView) faces[i]->sysView->setHidden(state != static_cast<int>(i) + 1);
    }
}

int PullStrip::height() const {
    int highest = 0;
    for (const JRef<ListRow*>& face : faces) {
        if (face) highest = std::max(highest, face->rect.height);
    }
    return highest;
}

std::shared_ptr<UIView> PullStrip::nativeView(int width) {
    if (!container_) container_ = std::make_shared<UIView>();
    for (const JRef<ListRow*>& face : faces) {
        if (!face) continue;
        face->prepare(width);
        if (face->sysView->superview() != container_.get()) container_->addSubview(face->sysView);
    }
    container_->setFrame(CGRect(0, 0, width, height()));
    setState(state_);
    return container_;
}

// ---- Both

JRef<ListRow*>* PullStrips::faceFor(std::string_view role) {
    constexpr std::string_view topRoles[] = {"listtopdrag", "listtoprelease", "listtoprefresh"};
    constexpr std::string_view bottomRoles[] = {"listbottomdrag", "listbottomrelease", "listbottomrefresh"};
    for (size_t i = 0; i < top.faces.size(); ++i) {
        if (role == topRoles[i]) return &top.faces[i];
        if (role == bottomRoles[i]) return &bottom.faces[i];
    }
    return nullptr;
}

UITableView& PullStrips::table() const {
    return *rows_.tableView();
}

CGFloat PullStrips::beyondEnd() const {
    return table().bounds().bottom() - table().contentSize().height;
}

bool PullStrips::follow(const ScrollEvent& event) {
    if (isReshaping_ || isRefreshing()) return true;
    const CGFloat scrolled = table().contentOffset().y - (top.isShown() ? top.height() : 0);
    if (scrolled <= 0) {
        if (bottom.isShown()) finish(true);
        onscrollToTop(event);
        return true;
    }
    // Who takes a pull back doesn't want what lies below, which few rows have before them at once.
    if (!top.isShown() && beyondEnd() + (bottom.isShown() ? bottom.height() : 0) >= 0) {
        onscrollTobottom(event);
        return true;
    }
    if (event.dragEnded) pulled_ = nullptr;
    if (event.atRest && (top.isShown() || bottom.isShown())) finish(true);
    return false;
}

void PullStrips::onscrollToTop(const ScrollEvent& event) {
    if (isEmpty(top.script)) return;
    if (!event.dragEnded && !top.isShown() && table().contentOffset().y < 0) show(top, PullRefreshPull);
    const bool isPulledOut = top.isShown() && table().contentOffset().y <= -LeastOverPull;
    if (event.dragEnded) return fingerLifted(top, isPulledOut, event.atRest);
    pulled_ = &top;
    if (top.isShown()) top.setState(isPulledOut ? PullRefreshRelease : PullRefreshPull);
}

void PullStrips::onscrollTobottom(const ScrollEvent& event) {
    if (isEmpty(bottom.script)) return;
    if (event.dragEnded) return fingerLifted(bottom, beyondEnd() >= 0, event.atRest);
    pulled_ = &bottom;
    show(bottom, PullRefreshPull);
    if (beyondEnd() > 0) bottom.setState(PullRefreshRelease);
}

void PullStrips::fingerLifted(PullStrip& strip, bool isFarEnough, bool atRest) {
    // A run after the finger may go further, but that is no pull.
    const bool wasPulled = std::exchange(pulled_, nullptr) == &strip;
    if (wasPulled && isFarEnough) {
        refresh(strip);
    } else if (atRest && strip.isShown()) {
        finish(true);
    }
}

void PullStrips::wheelHasStopped() {
    if (isEmpty(bottom.script) || isRefreshing() || beyondEnd() < 0) return;
    refresh(bottom);
    if (bottom.isShown()) table().scrollRectToVisible({0, table().contentSize().height - 1, 1, 1}, true);
}

void PullStrips::refresh(PullStrip& strip) {
    hasFinished_ = false;
    const bool hasRun = list_.openLink(strip.script, list_.getAttribute(AttrTarget));
    if (hasFinished_) return;  // the script had its data at hand
    if (!hasRun) return finish(true);
    show(strip, PullRefreshing);
    timeoutCall_ = RunLoop::main().callAfter(timeout, this, [this] { finish(); });
}

void PullStrips::show(PullStrip& strip, PullRefreshState state) {
    const bool wasShown = strip.isShown();
    strip.setState(state);
    if (wasShown) return;
    // Also above few rows it has to be pulled out by the whole of its height.
    const CGFloat free = table().bounds().size.height - table().contentSize().height;
    if (&strip == &top) table().setContentInset({0, 0, std::max(0.0, free), 0});
    reshape(&strip == &top ? top.height() : 0, false);
}

void PullStrips::finish(bool animated) {
    hasFinished_ = true;
    RunLoop::main().cancel(std::exchange(timeoutCall_, 0));
    const int above = top.isShown() ? top.height() : 0;
    top.setState(PullRefreshNone);
    bottom.setState(PullRefreshNone);
    reshape(-above, animated);
    table().setContentInset({});
}

void PullStrips::reshape(int growthAbove, bool animated) {
    isReshaping_ = true;
    const CGFloat wanted = table().contentOffset().y + growthAbove;
    const bool slidesBack = animated && wanted < 0 && !table().isDragging() && !table().isDecelerating();
    rows_.reload(growthAbove);
    if (slidesBack) {
        table().setContentOffset({0, wanted});
        table().setContentOffset({0, 0}, true);
    }
    isReshaping_ = false;
}
