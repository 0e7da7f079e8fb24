// Themes of apps laid over the built-in look.
#include <gtest/gtest.h>

#include "html/css/SkinManager.h"
#include "markup/HtmlIds.h"
#include "support/StorageRoot.h"

namespace {

class Skin : public StorageRoot {
  protected:
    JRef<ThemeInfo*> theme = SkinManager::getInstance()->getGlobalThemeInfo();
    std::string colorOf(int type) { return cText(theme->get(type)->style.get("background-color")); }
    void load(const char* app, const char* name) {
        SkinManager::getInstance()->loadAppTheme(newString(app), newString(name), theme, 160);
    }
};

TEST_F(Skin, AThemeFileIsLaidOverTheBuiltInLook) {
    write("apps/shop/theme/dark/cdf.xml",
          "<theme><header background-color='#000000'/><text color='#ffffff'/>"
          "<button background-color='#111111' margin='4dp' margin-top='16dp'><class name='warn' "
          "color='#ff0000'/></button>"
          "<unheardof color='#1'/><download title-color='#222222'/></theme>");
    EXPECT_EQ(colorOf(TagHeader), "#f7f7f7");
    load("shop", "none");
    load("..", "dark");
    load("shop", "../theme/dark");
    EXPECT_EQ(colorOf(TagHeader), "#f7f7f7");
    load("shop", "dark");
    EXPECT_EQ(colorOf(TagHeader), "#000000");
    EXPECT_EQ(colorOf(TagFooter), "#f7f7f7");
    EXPECT_EQ(theme->get(SkinText)->style.get("color")->str(), "#ffffff");
    EXPECT_EQ(theme->get(SkinText)->style.getPaddingLeft(0, 0), 8) << "what the theme leaves out stays";
    EXPECT_EQ(theme->get(SkinButton)->classStyles["warn"].get("color")->str(), "#ff0000");
    EXPECT_EQ(theme->get(SkinButton)->style.getMarginTop(0), 16);
    EXPECT_EQ(theme->get(SkinButton)->style.getMarginBottom(0), 4);
    EXPECT_STREQ(cText(theme->downloads.get("title-color")), "#222222");
    EXPECT_EQ(SkinManager::getInstance()->getGlobalThemeInfo()->get(TagHeader)->style.getBackgroundColor(0),
              0xFFF7F7F7u)
        << "themes change copies only";
}

TEST_F(Skin, AMenuWithItsOwnGroundHasNoneOfTheBuiltInShades) {
    const auto shadeOf = [this](const char* name) {
        return std::string(cText(theme->get(SkinPopMenu)->style.get(name)));
    };
    EXPECT_EQ(shadeOf("background-selected-color"), "#e8f0fc");
    write("apps/shop/theme/dark/cdf.xml",
          "<theme><popmenu background-color='#1f2746' color='#f3eee6' "
          "background-click-color='#333333'/></theme>");
    load("shop", "dark");
    EXPECT_EQ(shadeOf("background-selected-color"), "") << "light words on it could not be read";
    EXPECT_EQ(shadeOf("background-click-color"), "#333333");
}

}  // namespace
