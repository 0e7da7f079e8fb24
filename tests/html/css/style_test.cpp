// Which rule wins, and what property texts mean.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>

#include "html/css/CSSTable.h"
#include "html/css/MyStyle.h"
#include "html/css/SkinManager.h"
#include "html/css/StyleNames.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"
#include "support/SourceFolder.h"

namespace {

/// The value of "color" that a sheet gives the element with the id "x".
std::string colorOf(const std::string& sheet, const std::string& markup) {
    const JRef<MyStyle*> style = new MyStyle;
    style->loadCSS(newString(sheet));
    const JRef<HtmlDocument*> document = new HtmlDocument(nullptr);
    EXPECT_TRUE(document->loadXHtml(newString("<div>" + markup + "</div>")));
    return cText(style->match(*document->getRootElement()->getElement(0)).get("color"));
}

TEST(Style, TheMostTellingRuleWins) {
    const struct {
        const char* sheet;
        const char* markup;
        const char* color;
    } cases[] = {
        {"div{color:a}", "<div/>", "a"},
        {"div{color:a}div{color:b}", "<div/>", "b"},
        {"*{color:a}div{color:b}", "<div/>", "b"},
        {".c{color:a}div{color:b}", "<div class='c'/>", "a"},
        {"#i{color:a}.c{color:b}[name]{color:c}", "<div class='c' id='i' name='n'/>", "a"},
        {".c{color:a}[name=n]{color:b}", "<div class='c' name='n'/>", "a"},
        {"input[type='text']{color:a}input[type=button]{color:b}", "<input type='text'/>", "a"},
        {"div.c{color:a}p.c{color:b}", "<div class='c'/>", "a"},
        {".b{color:a}.a{color:b}", "<div class='a b'/>", "b"},
        {"p, .c ,#i{color:a}", "<div class='c'/>", "a"},
        {"div p{color:a}p>b{color:b}p:first{color:c}", "<p/>", ""},
        {"/* p{} */ P{COLOR : a ; }", "<p/>", "a"},
        {"@media print{p{color:a}} p{color:b}", "<p/>", "b"},
        {"b{color:a}text{color:b}", "plain", "b"},
        {"p{background-image:url(a;b.png);color:a}", "<p/>", "a"},
        {"li{color:a}", "<li/>", "a"},
        {"*{color:a}[value]{color:b}", "plain", ""},  // it has the colour of its block
        {"*{color:a}", "<b>bold</b>", "a"},
        {"p{color:a ! IMPORTANT;width:1px !important}", "<p/>", "a"},
        {"b{// don't;\ncolor:b;}p{color:a;font-family:\"Arial}\np{width:1px}", "<p/>", "a"},
        {"b{font-family:\"Arial;\n}p{color:a}", "<p/>", "a"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(colorOf(c.sheet, c.markup), c.color) << c.sheet << " for " << c.markup;
}

TEST(Style, ReadsLengthsColoursAndWords) {
    const CSSTable style(MyStyle::parseDeclarations(newString(
        "width:50%; height : 12px;margin:1px 2px 3px;margin-left:9px;padding:5px;color:transparent;"
        "background-color:#102030;background-opacity:1.5;display:none;background-image:url('a b.png')")));
    EXPECT_EQ(style.getStyleWidth(300), 150);
    EXPECT_EQ(style.getStyleHeight(300), 12);
    EXPECT_EQ(style.getMarginTop(0), 1);
    EXPECT_EQ(style.getMarginRight(0), 2);
    EXPECT_EQ(style.getMarginBottom(0), 3);
    EXPECT_EQ(style.getMarginLeft(0), 9);
    EXPECT_EQ(style.getPaddingLeft(0, 1), 5);
    EXPECT_EQ(style.getFontcolor(0xFF000001), 0xFF000001u);
    EXPECT_EQ(style.getBackgroundColor(0), 0xFF102030u);
    EXPECT_EQ(style.getBackgroundOpacity(0.5F), 0.5F);
    EXPECT_EQ(style.getDisplay(DisplayBlock), DisplayNone);
    EXPECT_EQ(style.getBackgroundImage()->str(), "a b.png");

    const CSSTable empty;
    EXPECT_EQ(empty.getStyleWidth(300), SizeNotSet);
    EXPECT_EQ(empty.getPaddingLeft(0, 7), 7);
    EXPECT_EQ(empty.getVisibility(VisibilityVisible), VisibilityVisible);
    EXPECT_EQ(empty.getBackgroundImage()->str(), "");
}

TEST(Style, WhatCannotBeReadLeavesTheValueBefore) {
    const std::pair<const char*, const char*> cases[] = {
        {"color:red;color:rgba(1,2,3,0.5)", "red"},
        {"color:red;color:#eee", "red"},
        {"color:red;color:rgba(0, 0, 0, 0)", "rgba(0, 0, 0, 0)"},  // transparent
        {"color:red;color:inherit", "inherit"},
        {"width:90%;width:calc(100% - 20px)", "90%"},
        {"width:90%;width:auto", "auto"},
        {"margin:9px;margin:0 auto", "0 auto"},
        {"color:#fff", "#fff"},  // over what other rules say
        {"display:none;display:flex", "flex"},
        {"font-weight:bold;font-weight:400", "400"},
    };
    for (const auto& [declarations, value] : cases) {
        const StyleMap style = MyStyle::parseDeclarations(newString(declarations));
        ASSERT_EQ(style.size(), 1) << declarations;
        EXPECT_EQ(style.valueAt(0)->str(), value) << declarations;
    }
}

TEST(Style, ALaterShorthandReplacesEarlierSides) {
    CSSTable style(MyStyle::parseDeclarations(newString("margin-left:9px")));
    const CSSTable shared = style;
    style.setMargin(newString("4px"));
    EXPECT_EQ(style.getMarginLeft(0), 4);
    EXPECT_EQ(shared.getMarginLeft(0), 9) << "a copy must not change with it";
}

// A style that is read and missing in the table of names would be told to authors as unknown.
TEST(StyleNames, HoldAllThatViewsRead) {
    const std::regex reads("(?:style|Style)(?:\\.|->)\\w*\\(\"([a-z0-9-]+)\"");
    int count = 0;
    for (const auto& file : std::filesystem::recursive_directory_iterator(sourcePath("/src/html"))) {
        if (!file.is_regular_file()) continue;
        std::ifstream stream(file.path());
        const std::string text(std::istreambuf_iterator<char>(stream), {});
        for (std::sregex_iterator found(text.begin(), text.end(), reads), end; found != end; ++found, ++count)
            EXPECT_FALSE(styleFault((*found)[1].str(), "0").starts_with("there is no")) << found->str();
    }
    EXPECT_GT(count, 50);
}

}  // namespace
