// A "page": one of several of which a body or side container shows one at a time. It is as large as its
// container and scrolls by itself, starts and stops as it comes and goes, and may fetch its content from a
// file or a server.
#pragma once

#include "conn/RequestOwners.h"
#include "html/view/core/DivView.h"

class TopLevelContainerView;

class PageControlView : public DivView, public AjaxView {
  public:
    explicit PageControlView(Element* element);

    SizeExt setSize(int availableWidth, int availableHeight, int styleWidth, int styleHeight) override;
    void createSysView() override;
    std::shared_ptr<UIView> parentSysView() override;
    void moveToNewPosition(RectExt to) override;
    using DivView::moveToNewPosition;
    bool canScroll() const override { return true; }

    /// Its container shows it or brings it to the front.
    bool getIsShow() const;
    /// Its container shows another page. One among other things is a plain block.
    bool isTurnedAway() const;
    /// Brings the page to the front with its container's animation. It starts when that has ended.
    void show();
    /// It starts once its content is there. While its container sleeps, or another page comes in, nothing
    /// happens.
    void onStart();
    /// It makes room for another page, or else is covered with its whole page.
    void onStop(bool makesRoom);
    /// It hasn't started since it has come to the front.
    bool isNew() const { return life_ == Life::New; }
    /// The bars mark its entry.
    void tellBars();
    /// Whether it holds a map or browser, which needs sideways drags for itself.
    bool isContainViewsWhitchCanNotBeenDrag() const;
    /// Its fields aren't there yet.
    bool awaitsFile() const { return !isLoaded_ && !isEmpty(url_); }
    /// Whether that is the markup of its file, which came with the app.
    bool isFileOfApp(const HtmlDocument* document) const;
    /// Whether it waits for its content.
    bool isLoading() const { return sessionId >= 0; }

    bool keepsContent = false;  // at its next start: a field in it waits for what the user chooses elsewhere

    /// Loads the content from the "url" again.
    void refresh();

    void processAjaxResponse(int status, const JRef<String*>& text) override;
    void processAjaxInterrupt() override;

  private:
    /// Awake: its "onstart" has run, and its "onstop" not since.
    enum class Life { New, Asleep, Awake };
    bool mayRun() const;
    /// Runs the handler alone.
    void doJSOnStart();
    /// None unless this is one of a container's pages.
    TopLevelContainerView* container() const;
    /// In full.
    JRef<String*> address() const;
    bool isOnServer() const;
    void loadFile();
    /// The contents: what stands in the body, when a whole page has come. False when they can't be read.
    bool take(const std::string& text);
    /// Who only comes back to the whole page hasn't asked for it, and hears of a failure once.
    void request(bool comesBack);
    void allowPaging();
    bool isMoving() const;

    JRef<String*> url_;
    WeakRef<HtmlDocument> file_;
    Life life_ = Life::New;
    bool isLoaded_ = false;
};
