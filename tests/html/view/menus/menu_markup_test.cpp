// The pop-up page that a view with options writes.
#include <gtest/gtest.h>

#include "html/view/core/Option.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"
#include "support/ShownPage.h"

namespace {

TEST(MenuMarkup, IsAPageWithAnItemForEachOption) {
    ShownPage shown(
        "<html><head><title show='false'/></head><body><p id='m' title='Pick &lt;one&gt;'><option value='1' "
        "onclick=\"go('a&amp;b')\">A &lt;b&gt;</option><option caption='B' disabled='true'><option "
        "caption='C'/></option>"
        "</p></body></html>");
    const JRef<View*> view = shown.view("m");
    ArrayList options;
    view->parseMenuData(options);
    ASSERT_EQ(options.length(), 2);
    const JRef<HtmlDocument*> menu = new HtmlDocument(nullptr);
    ASSERT_TRUE(menu->loadXHtml(view->getPopMenuXml(view->element, options))) << menu->getErrorStr()->str();

    const Element& root = *menu->getRootElement();
    const auto text = [](const Element* element, int id) {
        return element->getAttributes()->getAttribute_Str(id, "")->str();
    };
    const Element* title = root.getElement(1)->getElement(0)->getElement(0);
    EXPECT_EQ(text(title, AttrValue), "Pick <one>");
    const Element* body = root.getElement(2);
    ASSERT_EQ(body->getElementCount(), 2);
    EXPECT_EQ(text(body->getElement(0), AttrCaption), "A <b>");
    EXPECT_EQ(text(body->getElement(0), AttrOnclick), "go('a&b')");
    EXPECT_EQ(text(body->getElement(1), AttrDisabled), "1");
    EXPECT_EQ(text(body->getElement(1), AttrTarget), "_self") << "it opens the next level";
    EXPECT_EQ(text(body->getElement(1)->getElement(0), AttrCaption), "C");
}

}  // namespace
