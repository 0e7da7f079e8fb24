#include "os/xml/XmlParser.h"

#include <gtest/gtest.h>

namespace {
/// One letter for each event with its text: s start, e end, t text, b blank, c comment, d declaration,
/// p instruction, x broken text, ! fault. Attributes follow their tag.
std::string eventsOf(const std::string& markup) {
    XmlParser parser(newString(markup));
    std::string events;
    while (true) {
        const ParseEventType type = parser.read();
        if (type == EventEndOfDocument) return events;
        if (type == EventFault) return events + "!";
        const char* letter = type == EventStartTag                ? "s"
                             : type == EventEndTag                ? "e"
                             : type == EventText                  ? "t"
                             : type == EventBlankText             ? "b"
                             : type == EventComment               ? "c"
                             : type == EventDoctype               ? "d"
                             : type == EventProcessingInstruction ? "p"
                                                                  : "x";
        events += letter + ("(" + std::string(parser.text()) + ")");
        for (const auto& attribute : parser.attributes()) {
            events += std::string(attribute.name) + "=[" + std::string(attribute.value) + "]";
        }
        if (type == EventBrokenText) return events;
    }
}
}  // namespace

TEST(XmlParser, readsMarkup) {
    const std::pair<const char*, const char*> cases[] = {
        {"<a><b/></a>", "s(a)s(b)e(b)e(a)"},
        {"<a> \n</a>x", "s(a)b( \n)e(a)t(x)"},
        {"<a", "!"},
        {"<", "!"},
        {"<a></A>", "s(a)!"},
        {"</a>", "!"},
        {"<a x=1>", "!"},
        {"<a disabled>", "!"},
        {"<a x='<'>", "!"},
        {"<a x='1", "!"},
        {"<a / b>", "!"},
        {"<a x='1>2' y = \"a\n'b'\"z='&lt;&amp;'/>", "s(a)x=[1>2]y=[a\n'b']z=[<&]e(a)"},
        {"<a x='1&bad;'>", "!"},
        {"a &lt; b &amp;&amp; c", "t(a < b && c)"},
        {"&#10;&#x41;&#65;&nbsp;&quot;&apos;&gt;", "t(\nAA \"'>)"},
        {"&#200;&#20013;&#x1F600;", "t(\u00C8\u4E2D\U0001F600)"},
        {"a&#9;b&#xA;c&#13;&#xD;", "t(a\tb\nc\r\r)"},
        {"a&#8;b", "x(a&#8)"},
        {"&#xD800;", "x(&#xD800)"},
        {"&#;", "x(&#)"},
        {"x &copy; y", "x(x &copy)"},
        {"a &lt", "x(a &lt)"},
        {"<!-- x -- y --><!---->", "c( x -- y )c()"},
        {"<!-- a --->", "c( a -)"},
        {"<!-- a ->", "!"},
        {"<a><![CDATA[<b>&amp;</b>]]></a>", "s(a)t(<b>&amp;</b>)e(a)"},
        {"<![CDATE[x]]>", "!"},
        {"<?xml version='1.0'?>", "p(xml version='1.0')"},
        {"<!DOCTYPE x [<!ENTITY a 'b'>]><a/>", "d(DOCTYPE x [<!ENTITY a 'b'>])s(a)e(a)"},
        {"<!DOCTYPE x [<!-- < --><!-- > -->]><a/>", "d(DOCTYPE x [<!-- < --><!-- > -->])s(a)e(a)"},
        {"<!DOCTYPE x [<!-- ]><a/>", "!"},
        {"<a>", "s(a)"},
    };
    for (const auto& [markup, expected] : cases) EXPECT_EQ(eventsOf(markup), expected) << markup;
}

TEST(XmlParser, namesTheLineOfTheFirstFault) {
    const std::pair<const char*, int> cases[] = {{"line1\nline2\n&bad; more\nx", 3},
                                                 {"<a>\n<b>\n</a>\n", 3},
                                                 {"<a\nx='\n<'>", 3},
                                                 {"<a>\n\n<!-- ", 3}};
    for (const auto& [markup, line] : cases) {
        XmlParser parser(newString(markup));
        for (ParseEventType type = parser.read(); type > 0 && type != EventEndOfDocument;
             type = parser.read()) {
        }
        EXPECT_EQ(parser.lineNumber(), line) << markup;
    }
}

// Trees are freed by recursion, so what nests without end is refused before it becomes one.
TEST(XmlParser, refusesEndlessNesting) {
    const auto nested = [](size_t depth) {
        std::string markup;
        for (size_t i = 0; i < depth; ++i) markup += "<a>";
        return eventsOf(markup).back();
    };
    EXPECT_EQ(nested(XmlParser::DeepestLevel), ')');
    EXPECT_EQ(nested(XmlParser::DeepestLevel + 1), '!');
}
