// What scripts do to the content of a page: reading, replacing and adding markup.
#include <gtest/gtest.h>

#include "html/view/core/BodyView.h"
#include "html/view/core/DivView.h"
#include "support/ShownPage.h"

namespace {

class InnerHtml : public PageTest {
  protected:
    ShownPage shown{
        "<html><head><title show='false'/></head><body id='body'><div id='a'>x <b id='b'>y</b></div><div "
        "id='c'>z</div>"
        "</body></html>"};
    DivView& div(const char* id) { return *static_cast<DivView*>(shown.view(id).get()); }
    bool exists(const char* id) { return bool(shown.page().getElementById(newString(id))); }
};

TEST_F(InnerHtml, IsReadAsWritten) {
    EXPECT_EQ(div("a").toinnerXml()->str(), "x <b id='b'>y</b>");
}

TEST_F(InnerHtml, ReplacesTheChildren) {
    const JRef<View*> old = shown.view("b");
    div("a").setInnerHtml(newString("<p id='p'>one</p><p>two</p>"));
    EXPECT_EQ(shown.frames("a p c"), "a 0 0 320 40; p 0 0 320 20; c 0 40 320 20");
    EXPECT_FALSE(exists("b"));
    EXPECT_EQ(old->toXml()->str(), "y") << "a script may still hold it";
    div("a").setInnerHtml(newString("<div id='p'>one</div><div>two</div>"));
    EXPECT_EQ(shown.frames("a p c"), "a 0 0 320 40; p 0 0 320 20; c 0 40 320 20");
    div("a").setInnerHtml(newString("<p>broken"));
    EXPECT_EQ(shown.frames("a c"), "a 0 0 320 40; c 0 40 320 20") << "it stays as it was";
}

TEST_F(InnerHtml, IsAddedAtBothEnds) {
    EXPECT_TRUE(div("a").appendHTML(newString("<p id='e'>end</p>"), DivView::appendTail));
    EXPECT_TRUE(div("a").appendHTML(newString("<p id='h'>1</p><p id='i'>2</p>"), DivView::appendHead));
    EXPECT_EQ(shown.frames("h i e c"), "h 0 0 320 20; i 0 20 320 20; e 0 60 320 20; c 0 80 320 20");
    EXPECT_FALSE(div("a").appendHTML(newString(""), DivView::appendTail));
    auto& body = *static_cast<BodyView*>(shown.view("body").get());
    EXPECT_TRUE(body.appendHTML(newString("<div id='n'>new</div>"), BodyView::appendHead));
    EXPECT_EQ(shown.frames("n a"), "n 0 0 320 20; a 0 20 320 80");
}

}  // namespace
