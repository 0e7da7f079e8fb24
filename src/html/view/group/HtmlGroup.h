// A page made of pages: a main page, and a narrower one on either side that the main page uncovers when it
// slides away. To its window the group is one page; what is meant for the active page reaches the one on top.
//
// HtmlGroup.cpp loads the pages and leads them through their life, HtmlGroupSliding.cpp moves them.
#pragma once

#include <array>

#include "conn/RequestOwners.h"
#include "html/HtmlPage.h"

class AttributeLength;

enum GroupPageKind { GroupMainPage = 1, GroupLeftPage = 2, GroupRightPage = 3 };

class HtmlGroup : public HtmlPage, public GroupedPages {
  public:
    explicit HtmlGroup(const JRef<String*>& app);
    ~HtmlGroup() override;

    /// Slides the main page aside, or back; nothing happens when that page is on top or missing.
    void showLeftPage() { showSidePage(GroupLeftPage); }
    void showRightPage() { showSidePage(GroupRightPage); }
    void showMainPage();

    /// Loads one of the pages anew from a file or a server. False when the file doesn't exist.
    bool refreshPage(GroupPageKind kind, const JRef<String*>& address);
    /// The same from markup. When it can't be read the user is told and the old page stays.
    void refreshPageByData(GroupPageKind kind, const JRef<String*>& markup);
    /// The page has a new number for each request: an answer that a later one has overtaken isn't taken.
    void pagecallback(int number, const JRef<String*>& markup) override;

    bool loadFromHtmlDom(const JRef<HtmlDocument*>& parsed, bool onlyIfDeclared) override;
    void setHostWindow(BaseViewController* host) override;
    void onLoad() override;
    void onStop() override;
    void onResume() override;
    void onResume(bool wasStopped) override;
    void onactivate() override;
    void oninactivate() override;
    void onDestory() override;
    void resetPageSize(int width, int height, bool landscape) override;

    /// The group itself while it has no page to show.
    HtmlPage* gettoppage() override;
    HtmlPage* findMember(const std::function<bool(const HtmlPage&)>& condition) override;
    void showMember(HtmlPage* page) override;

    int handleUIEvent(EventObj& event) override;
    int horizontalScroll(int attributeId) override;
    int horizontalScrollIfNeed() override;
    void setHorizontalScrollContainer(const JRef<View*>& view) override;
    void setHorizontalScrollContainer(CGPoint point) override;

  private:
    struct Member {
        JRef<HtmlPage*> page;
        JRef<AttributeLength*> width;
        JRef<String*> address;
        JRef<HashMap*> params;  // of its own address; the others share the group's
        int awaited = 0;        // the number that the server's answer will name; 0: none is to come
    };
    Member& member(GroupPageKind kind) { return members_[kind - GroupMainPage]; }
    /// Null while it isn't loaded.
    JRef<HtmlPage*> pageOf(GroupPageKind kind) { return member(kind).page; }
    int widthOf(GroupPageKind kind);
    /// Starts the page on top when the group itself is awake.
    void startTop();

    void requestpagebytype(GroupPageKind kind, const JRef<String*>& address);
    /// For a page of the server's that hasn't come, and isn't on its way.
    void askAgainFor(GroupPageKind kind);
    /// The markup is what the page's address has led to, or is given in its place.
    void replacePage(GroupPageKind kind, const JRef<String*>& markup, bool isGiven);
    JRef<HtmlPage*> loadpagebydata(GroupPageKind kind, const JRef<String*>& markup, bool isGiven);

    void showSidePage(GroupPageKind side);
    /// The same end at once.
    void turnToSidePage(GroupPageKind side);
    /// Stops the side page that is on top, when there is one, and counts the main page as on top.
    void putSidePageAway();
    /// Moves the main page to where it belongs now; the side page lies below it meanwhile.
    void slide(GroupPageKind side, std::function<void()> afterwards);
    /// Does now what waits for the end of a slide.
    void finishSlide();
    /// Puts the native views in their places and order for the page that is on top.
    void arrange();
    void place(GroupPageKind kind);

    std::array<Member, 3> members_;
    GroupPageKind top_ = GroupMainPage;
    std::shared_ptr<SysblockView> coverView_;  // over the main page beside a side page: a tap slides it back
    std::function<void()> afterSlide_;
    unsigned slideNumber_ = 0;
    int requests_ = 0;
};
