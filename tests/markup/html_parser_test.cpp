#include <gtest/gtest.h>

#include "markup/Attribute.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "markup/HtmlDocument.h"
#include "os/global/AttributeLink.h"
#include "os/global/ResMng.h"

namespace {
/// The tree as text: the tag's number, the value in quotes, the children in brackets.
std::string treeOf(Element* element) {
    std::string text = std::to_string(element->tagId);
    const JRef<String*> value = element->getAttributes()->getAttribute_Str(AttrValue, "");
    if (value->length() > 0) text += "'" + value->str() + "'";
    if (element->getElementCount() == 0) return text;
    text += "[";
    for (int i = 0; i < element->getElementCount(); ++i)
        text += (i ? " " : "") + treeOf(element->getElement(i));
    return text + "]";
}

struct Page {
    explicit Page(const char* markup) : loaded(document->loadXHtml(newString(markup))) {}
    Element* root() const { return document->getRootElement().get(); }
    /// The first run of text with these words.
    Element* run(const char* words, Element* in = nullptr) const {
        Element* element = in ? in : root();
        if (element->tagId == TagText &&
            element->getAttributes()->getAttribute_Str(AttrValue, "")->equals(words)) {
            return element;
        }
        for (int i = 0; i < element->getElementCount(); ++i) {
            if (Element* found = run(words, element->getElement(i))) return found;
        }
        return nullptr;
    }
    std::string text(const char* words, int attribute) const {
        return run(words)->getAttributes()->getAttribute_Str(attribute, "")->str();
    }
    JRef<HtmlDocument*> document = new HtmlDocument(nullptr);
    bool loaded;
};
}  // namespace

TEST(HtmlParser, buildsTheTree) {
    const std::pair<const char*, const char*> cases[] = {
        // The children of an inline tag stand in it and behind it.
        {"<p>x<b>y</b>z</p>", "31[100'x' 52[100'y'] 100'y' 100'z']"},
        {"<p><b><i>y</i></b></p>", "31[52[52[100'y'] 100'y'] 52[100'y'] 100'y']"},
        {"<UIXML><Body/> \n</UIXML>", "0[3]"},
        {"<p> a \t b\n c\r </p>", "31[100'a  b\n c']"},
        {"<p><pre>l1\n\tl2</pre></p>", "31[100'l1' 102 100'    l2']"},
        {"<script><!-- code() --></script>", "104[100' code() ']"},
        {"<script> a </script>", "104[100' a ']"},
        {"<script>a='<b>x</b>';i&lt;3&amp;&amp;b</script>", "104[100'a='<b>x</b>';i<3&&b']"},
        {"<script>a='<b>x</b>';i<3&&b&c;d&lt</script>", "104[100'a='<b>x</b>';i<3&&b&c;d&lt']"},
        // What makes texts harmless for the markup of web pages does so here.
        {"<script>t.replace(/&/g,'&amp;').replace(/</g,'&lt;')</script>",
         "104[100't.replace(/&/g,'&amp;').replace(/</g,'&lt;')']"},
        {"<script>'&gt;<?a &b; &?>'</script>", "104[100''><?a &b; &?>'']"},
        {"<p><script><!-- the user's list -->\na&&b</script><!-- list --></p>", "31[104[100 100'\na&&b']]"},
        {"<p><script><![CDATA[a /* isn't\n it */]]></script><script><![CDATA[b]]></script></p>",
         "31[104[100'a /* isn't\n it */'] 104[100'b']]"},
        {"<script>u='?a=1&b=2';for(;i&lt;3&amp;&amp;j;)s+='&lt;br>'</script>",
         "104[100'u='?a=1&b=2';for(;i<3&&j;)s+='&lt;br>'']"},
        {"<script>t.replace(/</g,'&lt;')</script>", "104[100't.replace(/</g,'&lt;')']"},
        {"<script>{'<':'&lt;','>':'&gt;'}</script>", "104[100'{'<':'&lt;','>':'&gt;'}']"},
        {"<script>t.replace(/\"/g,'&quot;')&lt;'&#39;'</script>",
         "104[100't.replace(/\"/g,'&quot;')<'&#39;'']"},
        {"<script>a='1&#xD;&#10;2'</script>", "104[100'a='1\\r\\n2'']"},
        // Others' texts stay texts.
        {"<script>a=\"&quot;+hit()+&quot;\";b='it&#39;s\\&#39; &#92;'</script>",
         "104[100'a=\"\\\"+hit()+\\\"\";b='it\\'s\\' \\\\'']"},
        {"<script>alert(&quot;1&quot;)</script>", "104[100'alert(\"1\")']"},
        {"<script>a&&b // 5&quot;\n+[&quot;it's&quot;]+'&lt;'</script>",
         "104[100'a&&b // 5\"\n+[\"it's\"]+'&lt;'']"},
        {"<script>a&&[&quot;O'Brien \\&quot;&lt;&quot;,&quot;1\\/2&quot;,&quot;/a&quot;]&lt;b</script>",
         "104[100'a&&[\"O'Brien \\\"<\",\"1\\/2\",\"/a\"]<b']"},
        // And XML that a script writes is its own, in a section or not.
        {"<script>'<a><![CDATA['+t+']]></a>';/<!--.*?-->/</script>",
         "104[100''<a><![CDATA['+t+']]></a>';/<!--.*?-->/']"},
        {"<script>//<![CDATA[\n'<a><![CDATA['+t+']]></a>';a[b[0]]>1//]]>\n</script>",
         "104[100'//' 100'\n'<a><![CDATA['+t+']]></a>';a[b[0]]>1//']"},
        {"<p><script>// what's it\n<![CDATA[a<b]]> +/'/<![CDATA[<]]> "
         "3</script><script><![CDATA[b]]></script></p>",
         "31[104[100'// what's it\n' 100'a<b' 100' +/'/' 100'<' 100' 3'] 104[100'b']]"},
        {"<script>var d={&#034;a&#034;:1},s=\"x\",e='&quot;'</script>",
         "104[100'var d={\"a\":1},s=\"x\",e='&quot;'']"},
        {"<script><![CDATA[a='r]]><![CDATA[an';]]> b</script>", "104[100'a='r' 100'an';' 100' b']"},
        {"<script>f(){<![CDATA[1&&b]]>} g(){<![CDATA[b&&c]]>}</script>",
         "104[100'f(){' 100'1&&b' 100'} g(){' 100'b&&c' 100'}']"},
        {"<script>/*<![CDATA[*/'&lt;</script>'/*]]>*/</script>",
         "104[100'/*' 100'*/'&lt;</script>'/*' 100'*/']"},
        {"<p><script src='a.js'/><script> <p>template</p></script></p>", "31[104 104[31[100'template']]]"},
        {"<textarea>  a\tb  </textarea>", "101'ab'"},
        {"<p><script>a() // <script src='b.js'></script></script></p>", "31[104[100'a() // ' 104]]"},
        {"<textarea>a <![CDATA[<b>]]> <!-- no -->&amp; c</textarea>", "101'a <b> & c'"},
        {"<label> a </label>", "62'a'"},
        {"<label>I <a href='x'>agree</a> to it</label>", "62'I agree to it'[52[100'agree'] 100'agree']"},
        {"<p><pre>one\n<b>two</b></pre></p>", "31[100'one' 52[102 100'two'] 102 100'two']"},
        {"<sheet> a,b </sheet>", "118[100' a,b ' 100'a,b']"},
        {"<a href='x'></a>", "52[100'a']"},
        {"<a name='x'></a>", "52"},  // the target of a link shows nothing
        {"<p></p><div></div>", "5"},
        {"outside<p/>", "31"},
        // What a web server adds to its pages.
        {"<html><body/></html> <script>a && b</script>", "0[3]"},
        {"<html><body/></html> <p>a && b</p><html/>", "0[3]"},
        {"<br/><htmlgroup/><br/>", "1"},
        {"<html/><html><body/></html>", "0[3]"},
    };
    for (const auto& [markup, tree] : cases) {
        const Page page(markup);
        ASSERT_TRUE(page.loaded) << markup;
        EXPECT_EQ(treeOf(page.root()), tree) << markup;
    }
}

TEST(HtmlParser, givesAllThatAnElementSays) {
    const std::pair<const char*, const char*> cases[] = {
        {"<option>Fish <![CDATA[& chips]]></option>", "Fish & chips"},
        {"<option>Fish<!-- today --> and <b>chips</b>!</option>", "Fish and chips!"},
        {"<option><![CDATA[a]]><![CDATA[b]]> <i>c</i></option>", "ab c"},
        {"<msg>Order 17 is saved.<br/>Call us</msg>", "Order 17 is saved. Call us"},
        {"<option/>", ""},
    };
    for (const auto& [markup, text] : cases) EXPECT_EQ(Page(markup).root()->getText()->str(), text) << markup;
}

TEST(HtmlParser, endsWhatALinkSaysWithTheLink) {
    const Page page("<p><a href='a' urltype='download'><img/></a> <a href='b'>next</a></p>");
    EXPECT_EQ(page.text("next", AttrUrltype), "");
    const Page labelled("<span id='s'><label id='L'>x</label></span>");
    EXPECT_EQ(labelled.root()->getElement(0)->getAttributes()->getAttribute_Str(AttrId, "")->str(), "L");
}

TEST(HtmlParser, givesALabelOneLook) {
    const struct {
        const char *markup, *style, *link;
    } cases[] = {
        {"<label style='width:90'><span style='color:red'>*</span>Name</label>", "width:90", ""},
        {"<label style='width:90'><b>*</b></label>", "width:90", ""},
        {"<label><span style='color:red'>Name</span></label>", "color:red;", ""},
        {"<label><a href='x'>Terms</a></label>", "", "x"},
        {"<label><a href='x'>Terms</a> apply</label>", "", ""},
        {"<span style='color:red'><label style='width:90'>Name</label></span>", "color:red;width:90;", ""},
    };
    for (const auto& [markup, style, href] : cases) {
        const Page page(markup);
        Element* label = page.root();
        if (label->tagId != TagLabel) label = label->getElement(0);
        const JRef<AttributeLink*> link =
            jrefCast<AttributeLink*>(label->getAttributes()->getAttribute(AttrLinkRecord));
        EXPECT_EQ(label->getAttributes()->getAttribute_Str(AttrStyle, "")->str(), style) << markup;
        EXPECT_EQ(link ? link->link->str() : "", href) << markup;
    }
    for (const char* markup : {"<label><b id='n'>0</b></label>", "<label><b id='n'>0</b> new</label>"})
        EXPECT_EQ(Page(markup).root()->getAttributes()->getAttribute_Str(AttrId, "")->str(), "n");
}

TEST(HtmlParser, givesTextsTheirFont) {
    const Page page(
        "<p><font size='large' "
        "color='#ff0000'>t</font><b><i>bi</i></b><strike><superscript>s</superscript></strike>"
        "<big>g</big><span style='a:b' class='c'>styled</span>plain</p>");
    const auto font = [&](const char* words) {
        return page.run(words)->getAttributes()->getAttribute_Font();
    };
    EXPECT_EQ(font("t")->size, 21);
    EXPECT_TRUE(font("t")->sizeGiven);
    EXPECT_EQ(font("t")->color, 0xFFFF0000);
    EXPECT_EQ(page.text("t", AttrSize), "large");
    EXPECT_EQ(page.text("t", AttrColor), "#ff0000");
    EXPECT_EQ(font("bi")->style, AttributeFont::Bold | AttributeFont::Italic);
    EXPECT_EQ(font("bi")->tagIds->length(), 2);
    EXPECT_EQ(font("s")->decoration, AttributeFont::StrikeThrough | AttributeFont::Superscript);
    EXPECT_EQ(font("g")->size, 18);
    EXPECT_EQ(page.text("styled", AttrStyle), "a:b;");
    EXPECT_EQ(page.text("styled", AttrClass), "c");
    EXPECT_EQ(font("plain")->style, 0);
    EXPECT_EQ(font("plain")->size, 14);
}

TEST(HtmlParser, givesTextsTheirLink) {
    const Page page(
        "<p><a href='x' target='_self' urltype='1' style='a:b' name='n'>go<b style='c:d'>on</b><img "
        "href='y'/></a>"
        "after</p>");
    const auto link = [&](const char* words) {
        return jrefCast<AttributeLink*>(page.run(words)->getAttributes()->getAttribute(AttrLinkRecord));
    };
    ASSERT_TRUE(link("go"));
    EXPECT_EQ(link("go"), link("on"));
    EXPECT_EQ(link("go")->link->str(), "x");
    EXPECT_EQ(link("go")->target, LinkTargetSelf);
    EXPECT_FALSE(link("after"));
    EXPECT_EQ(page.text("go", AttrUrltype), "1");
    EXPECT_EQ(page.text("on", AttrUrltype), "1");
    EXPECT_EQ(page.text("go", AttrName), "n");
    EXPECT_EQ(page.text("go", AttrStyle), "a:b;");
    EXPECT_EQ(page.text("on", AttrStyle), "c:d;a:b;");
    EXPECT_EQ(page.run("go")->getAttributes()->getAttribute_Font()->style, AttributeFont::Underline);
    // A picture in a link is followed by the link, not by itself.
    Element* link52 = page.root()->getElement(0);
    EXPECT_EQ(link52->getElement(link52->getElementCount() - 1)
                  ->getAttributes()
                  ->getAttribute_Str(AttrHref, "none")
                  ->str(),
              "none");
}

TEST(HtmlParser, keepsWhatItDoesNotKnow) {
    const Page page("<div><x Y='1' id='2'>t</x></div>");
    Element* unknown = page.root()->getElement(0);
    EXPECT_EQ(unknown->tagId, TagUnknown);
    EXPECT_EQ(unknown->getName()->str(), "x");
    ASSERT_EQ(unknown->rawAttributes->length(), 2);
    EXPECT_EQ(unknown->rawAttributes->at<Attribute*>(0)->name->str(), "Y");
    EXPECT_EQ(unknown->toXml()->str(), "<x Y='1' id='2'>t</x>");
}

TEST(HtmlParser, suspectsSizesAndColoursThatCountForNothing) {
    const Page page(
        "<div width='100dp' height=' 100'><div width='100dp' height='50%;'/><img width='auto' height='0'/>"
        "<img width='100px' height='50%'/><img width='fill_parent' height='' width2='1dp'/><font color='Red'>"
        "a</font><font color='red'>b</font><table bordercolor='#f00'/><table "
        "bordercolor='transparent'/></div>");
    std::string told;
    for (const auto& [element, fault] : page.document->strangeAttributes)
        told += element->name->str() + " " + fault + "\n";
    EXPECT_EQ(told,
              "div width\" with the value \"100dp\ndiv height\" with the value \" 100\n"
              "div height\" with the value \"50%;\nimg width2\nfont color\" with the value \"Red\n"
              "table bordercolor\" with the value \"#f00\n");
}

TEST(HtmlParser, tellsTheLineOfAFault) {
    const Page page("<html>\n<body>&bad;</body></html>");
    EXPECT_FALSE(page.loaded);
    EXPECT_FALSE(page.root());
    EXPECT_TRUE(page.document->getErrorStr()->endsWith("2")) << page.document->getErrorStr()->c_str();
}

// A server's program that fails behind the head would leave an empty screen without a way back.
TEST(HtmlParser, refusesAPageThatHasOnlyBegun) {
    const std::pair<const char*, const char*> cases[] = {
        {"<html><head/>", ""},
        {"<html><head/>No database", ""},
        {"<html><head><title>", ""},
        {"<html><head/><html><body/></html>", ""},
        {"<html><body/></html><html><head/>", "0[3]"},
        {"<html><body>half", "0[3[100'half']]"},
        {"<html><head/></html>", "0[2]"},
        {"<div><p>", "5[31]"},
    };
    for (const auto& [markup, tree] : cases) {
        const Page page(markup);
        EXPECT_EQ(page.loaded ? treeOf(page.root()) : "", tree) << markup;
    }
}

// Views and scripts hold elements longer than their page lives.
TEST(HtmlDocument, leavesNoPointersBehind) {
    JRef<Element*> child;
    {
        const Page page("<div><p><b>x</b></p></div>");
        child = page.root()->getElement(0);
    }
    EXPECT_EQ(child->parent, nullptr);
    EXPECT_EQ(child->getElement(0)->getDocument(), nullptr);
    EXPECT_EQ(child->toXml()->length(), 0);
}

TEST(AttributeSet, convertsTextsByTheirAttribute) {
    const auto shown = [](int id, const char* text) -> std::string {
        AttributeSet set;
        set.setAttribute(id, AttributeSet::parseAttribute(id, text ? newString(text) : nullptr));
        if (id == AttrWidth || id == AttrHeight || id == AttrSipup) {
            const JRef<AttributeLength*> length = set.getAttribute_Length(id);
            return std::to_string(length->value) + (length->percent ? "%" : "");
        }
        return set.getAttribute_Str(id, "-")->str();
    };
    const std::tuple<int, const char*, const char*> cases[] = {{AttrWidth, "50%", "50%"},
                                                               {AttrWidth, "200", "200"},
                                                               {AttrWidth, "200px", "200"},
                                                               {AttrWidth, "auto", "-1"},
                                                               {AttrWidth, "FILL_PARENT", "-108"},
                                                               {AttrWidth, nullptr, "100%"},
                                                               {AttrWidth, "0%", "0%"},
                                                               {AttrWidth, "00", "0"},
                                                               {AttrWidth, "0.5", "0"},
                                                               {AttrWidth, "abcpx", "-1"},
                                                               {AttrWidth, "", "-1"},
                                                               {AttrHeight, "auto", "0"},
                                                               {AttrHeight, nullptr, "0"},
                                                               {AttrHeight, "fill_parent", "0"},
                                                               {AttrSipup, "30%", "30%"},
                                                               {AttrColspan, "2", "2"},
                                                               {AttrDisabled, "FALSE", "0"},
                                                               {AttrDisabled, "no", "1"},
                                                               {AttrDisabled, "", "1"},
                                                               {AttrDisabled, nullptr, "1"},
                                                               {AttrChecked, nullptr, "0"},
                                                               {AttrTabindex, "5", "-1"},
                                                               {AttrPushpage, "0", "1"},
                                                               {AttrLoop, "3", "3"},
                                                               {AttrLoop, "x", "-1"},
                                                               {AttrLoop, "", "-1"},
                                                               {AttrAlign, "Center", "2"},
                                                               {AttrValign, "top", "8"},
                                                               {AttrValign, "x", "32"},
                                                               {AttrCaption, " as it is ", " as it is "},
                                                               {AttrCaption, "", "-"}};
    for (const auto& [id, text, expected] : cases) {
        EXPECT_EQ(shown(id, text), expected) << id << " " << (text ? text : "(none)");
    }
}

TEST(AttributeSet, fallsBackToDefaults) {
    AttributeSet set;
    set.setAttribute(AttrColspan, AttributeSet::parseAttribute(AttrColspan, newString("x")));
    set.setAttribute(AttrBgcolor, AttributeSet::parseAttribute(AttrBgcolor, newString("trans")));
    set.setAttribute(AttrId, newString("a"));
    set.setAttribute(AttrId, nullptr);
    EXPECT_EQ(set.getAttribute_Int(AttrColspan, 1), 1);
    EXPECT_EQ(set.getAttribute_Color(AttrBgcolor, 7), 7u);
    EXPECT_EQ(set.getAttribute_Bool(AttrDisabled, true), true);
    EXPECT_EQ(set.getAttribute_Str(AttrId, "-")->str(), "a");
    set.removeAttribute(AttrId);
    EXPECT_FALSE(set.containsAttribute(AttrId));
    set.setAttribute(AttrCaption, newString("@{%common.tip%}@"));
    EXPECT_TRUE(set.getAttribute_Str(AttrCaption, "")->equals(ResMng::getResVal("common.tip")));
    // A run of text keeps its colour as written.
    set.setAttribute(AttrColor, newString("red"));
    EXPECT_EQ(set.getAttribute_Color(AttrColor, 0), 0xFFFF0000);
}

TEST(HtmlConst, knowsNamesInAnyLetterCase) {
    const std::pair<const char*, int> tags[] = {{"DIV", 5},        {"Div", 5},       {"UIXML", 0},
                                                {"text", -1},      {"", -1},         {"cell", 149},
                                                {"textarea", 101}, {"indexbar", 156}};
    for (const auto& [name, id] : tags) EXPECT_EQ(HtmlConst::tagId(name), id) << name;
    const std::pair<const char*, int> attributes[] = {
        {"onClick", 233},   {"MAXLENGTH", 511}, {"data-role", 524}, {"appId", 343},
        {"indextext", 601}, {"name", 200},      {"unheard-of", -1}, {"", -1}};
    for (const auto& [name, id] : attributes) EXPECT_EQ(HtmlConst::attrId(name), id) << name;
    const std::pair<int, const char*> styles[] = {{5, "div"},      {26, "base"},    {98, "unknown"},
                                                  {100, "text"},   {103, "cell"},   {149, "cell"},
                                                  {-1, "unknown"}, {157, "unknown"}};
    for (const auto& [id, name] : styles) EXPECT_STREQ(HtmlConst::TagIdToName(id), name) << id;
}
