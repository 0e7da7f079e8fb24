// A "page": one of several of which a body or side container shows one at a time. It is as large as its
// container and scrolls by itself, starts and stops as it comes and goes, and may fetch its content from a
// file or a server.
#pragma once

#include "conn/RequestOwners.h"
#include "html/view/core/ChildRoles.h"
#include "html/view/core/DivView.h"

class TopLevelContainerView;

class PageControlView : public DivView, public PagedRole, public AjaxView {
  public:
    explicit PageControlView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    std::shared_ptr<UIView> parentSysView() override;
    void moveToNewPosition(RectExt to) override;
    using DivView::moveToNewPosition;
    bool canScroll() const override { return true; }

    bool getIsShow() const override { return isShown_; }
    void setIsShow(bool isShown, bool hidesView) override;
    /// Among the pages of its container; -1 before the first layout.
    int getIndex() const { return index_; }
    void setIndex(int index) override { index_ = index; }
    void onStart() override;
    void onStop() override;
    bool isContainViewsWhitchCanNotBeenDrag() override;
    bool isLoading() const override { return sessionId >= 0; }

    /// Brings the page to the front with its container's animation. It starts when that has ended.
    void show();
    /// Loads the content from the "url" again.
    void refresh();

    void processAjaxResponse(int status, const JRef<String*>& text) override;
    void processAjaxInterrupt() override;

  private:
    /// Its container sleeps, or shows another page: it starts when it is seen.
    bool startsLater() const;
    /// Runs the handler alone.
    void doJSOnStart();
    /// None unless this is one of a container's pages.
    TopLevelContainerView* container() const;
    /// In full.
    JRef<String*> address() const;
    bool isOnServer() const;
    void loadFile();
    /// The contents: what stands in the body, when a whole page has come.
    void take(const std::string& text);
    /// Who only comes back to the whole page hasn't asked for it, and hears of a failure once.
    void request(bool comesBack);
    void allowPaging();
    /// It comes in, or makes room for one that does.
    bool isMoving() const;
    /// Puts all pages back to their places and makes this one the shown one.
    void endSwitch(bool tellsBars);
    void tellBars();

    JRef<String*> url_;
    int index_ = -1;
    int switches_ = 0;  // counts the animations: the end of an earlier one isn't that of the last one
    bool isShown_;
    bool runs_ = false;  // its "onstart" has run, and its "onstop" not since
    bool isLoaded_ = false;
    bool wasCovered_ = false;   // it stopped with its whole page
    bool isSwitching_ = false;  // on its way to the front
    bool isPassing_ = false;    // another page has been asked for while it was
};
