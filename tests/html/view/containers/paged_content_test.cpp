// Containers that show one of several pages, and what lies hidden beyond the edges of the body.
#include <gtest/gtest.h>

#include "event/ViewEvents.h"
#include "html/view/core/BodyView.h"
#include "html/view/core/ChildRoles.h"
#include "html/view/core/DivView.h"
#include "markup/Element.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/Display.h"
#include "support/ShownPage.h"

namespace {

JRef<Element*> elementOf(HtmlPage& page, int tag) {
    const JRef<Element*> element = new Element(page.getDocument(), nullptr, 0, 0);
    element->tagId = tag;
    return element;
}

class TestPage : public DivView, public PagedRole {
  public:
    TestPage(HtmlPage& page, bool shown) : DivView(elementOf(page, TagPage).get()), isShown(shown) {}
    SizeExt setSize(int width, int, int, int) override {
        rect.width = width;
        rect.height = parent->rect.height;
        return {rect.width, rect.height};
    }
    bool getIsShow() override { return isShown; }
    void setIsShow(bool shown, bool) override { isShown = shown; }
    void setIndex(int place) override { index = place; }
    void onStart() override { life += "start "; }
    void onStop() override { life += "stop "; }
    void doJSOnStart() override {}
    bool isContainViewsWhitchCanNotBeenDrag() override { return false; }
    bool isShown;
    int index = -1;
    std::string life;
};

class TestStrip : public View, public PullStripRole {
  public:
    explicit TestStrip(HtmlPage& page) : View(elementOf(page, TagDragrefresh).get()) {}
    void createSysView() override {
        rect = {0, -50, 320, 50};
        View::createSysView();
        rect = {};
    }
    bool isAtTop() const override { return true; }
    DragPullRefreshState pullViewState() const override { return state; }
    void setPullViewState(DragPullRefreshState next) override { state = next; }
    void onscroll() override { ++refreshes; }
    DragPullRefreshState state = DragHidden;
    int refreshes = 0;
};

class PagedContent : public testing::Test {
  protected:
    ShownPage shown{"<html><head><title show='false'/></head><body id='body'/></html>"};
    BodyView& body = *static_cast<BodyView*>(shown.view("body").get());

    template <class V>
    V& add(V* view) {
        body.addChild(view, false);
        return *view;
    }
    void finish() {
        static_cast<BlockView&>(body).childrenChanged();
        shown.page().layout(true);
        shown.draw();
    }
};

TEST_F(PagedContent, ShowsOnePageAndStartsItWithTheWholePage) {
    TestPage& first = add(new TestPage(shown.page(), false));
    TestPage& second = add(new TestPage(shown.page(), true));
    TestPage& third = add(new TestPage(shown.page(), true));
    finish();
    EXPECT_TRUE(body.isPageControlOnly());
    EXPECT_EQ(body.getPageViewShowIndex(), 1);
    EXPECT_FALSE(third.isShown) << "the first one marked is shown";
    EXPECT_EQ(first.rect, RectExt(0, 0, 320, 480));
    EXPECT_EQ(third.rect, RectExt(640, 0, 320, 480));
    EXPECT_EQ(third.index, 2);
    EXPECT_EQ(body.pagingView->contentOffset().x, 320);

    body.onResume();
    body.setPageViewShowIndex(2, true);
    body.setPageViewShowIndex(7, true);
    EXPECT_EQ(second.life, "start stop ");
    EXPECT_EQ(third.life, "start ");
    body.onStop();
    EXPECT_EQ(third.life, "start stop ");
}

TEST_F(PagedContent, PullingBeyondTheStripRefreshesOnce) {
    TestStrip& strip = add(new TestStrip(shown.page()));
    finish();
    auto& scroll = static_cast<UIScrollView&>(*body.sysView);
    const auto pull = [&](double to, bool ended) {
        scroll.setContentOffset({0, -to});
        ScrollEvent event(&scroll, ended, ended);
        body.handleEvent(event);
        return strip.state;
    };
    EXPECT_EQ(pull(30, false), DragPull);
    EXPECT_EQ(pull(60, false), DragRelease);
    EXPECT_EQ(pull(60, true), DragRefreshing);
    EXPECT_EQ(pull(60, true), DragRefreshing);
    EXPECT_EQ(strip.refreshes, 1);
    EXPECT_EQ(scroll.contentInset().top, 50) << "the strip stays in view";
    strip.state = DragHidden;
    body.onDragViewLoadingFinished(true);
    EXPECT_EQ(scroll.contentInset().top, 0);
}

}  // namespace
