#include <gtest/gtest.h>

#include "os/base/Texts.h"
#include "os/json/JsonArray.h"
#include "os/json/JsonObject.h"
#include "os/xml/DomParser.h"

TEST(Json, readsObjectsOnly) {
    const std::pair<std::string, const char*> cases[] = {
        {"{}", "{}"},
        {" {\"a\" : [1 , 2,]}\r\n ", "{\"a\":[1,2]}"},
        {"{\"a\":-0.5e+3,\"b\":{\"c\":[[],{}]},\"a\":null}",
         "{\"a\":-0.5e+3,\"b\":{\"c\":[[],{}]},\"a\":null}"},
        {"{\"a\":\"x\\u00e9\\n\",\"b\":true}", "{\"a\":\"x\\u00e9\\n\",\"b\":true}"},
        {"", ""},
        {"[]", ""},
        {"\"a\"", ""},
        {"{\"a\":1,}", ""},
        {"{\"a\":01}", ""},
        {"{\"a\":1.}", ""},
        {"{\"a\":1", ""},
        {"{\"a\":\"x\ny\"}", ""},
        {"{\"a\":\"\\x\"}", ""},
        {"{} x", ""},
        {"{\"a\":tru}", ""},
        {"{\"a\":" + std::string(5000, '['), ""},
    };
    for (const auto& [text, expected] : cases) {
        JsonObject object;
        EXPECT_EQ(object.parse(text.c_str()), *expected != 0) << text;
        EXPECT_EQ(object.toString()->str(), expected) << text;
    }
}

TEST(Json, tellsWhatItsValuesSay) {
    const auto node =
        JsonNode::parse(R"({"t":"x\u00e9\n","n":-2.5,"y":true,"f":false,"0":null,"o":{},"a":[1]})");
    std::string said;
    for (const char* name : {"t", "n", "y", "f", "0", "o", "a", "missing"}) said += node->textOf(name) + "|";
    EXPECT_EQ(said, "xé\n|-2.5|true|false|||||");
}

TEST(Json, buildsDocuments) {
    JsonObject inner, object;
    inner.put(newString("c"), newString(escapeJson("\"x\"\n")));
    EXPECT_TRUE(object.put(newString("a"), 5));
    EXPECT_TRUE(object.put(newString("a"), newString("later")));
    EXPECT_TRUE(object.put(newString("b"), inner));
    EXPECT_EQ(object.toString()->str(), R"({"a":"5","a":"later","b":{"c":"\"x\"\n"}})");
    EXPECT_EQ(object.getStr("a")->str(), "5");
    EXPECT_EQ(jrefCast<String*>(object.getAllData()->get("a"))->str(), "later");
    EXPECT_EQ(object.keys()->toString()->str(), "a,a,b");
    EXPECT_EQ(unescapeJson(object.getJsonObject("b")->getStr("c")->str()), "\"x\"\n");
    EXPECT_EQ(unescapeJson("\\u4e2d\\ud83d\\ude00\\/"), "中😀/");
    EXPECT_FALSE(object.getJsonObject("x"));
    JsonArray array;
    EXPECT_TRUE(array.put(&inner) && array.put(&inner));
    EXPECT_EQ(array.toString()->str(), R"([{"c":"\"x\"\n"},{"c":"\"x\"\n"}])");
    EXPECT_FALSE(object.put(newString("d"), array));
    inner.put(newString("bad"), newString("a\"b"));
    EXPECT_FALSE(object.put(newString("d"), inner));
}

TEST(DomElement, whatItWritesCanBeReadAgain) {
    for (const auto& [text, read] :
         std::map<std::string, std::string>{{"Belt & co; 5 < 6", "Belt & co; 5 < 6"},
                                            {"\"&", "\"&"},
                                            {"stored as &lt;b&gt;", "stored as <b>"}}) {
        const JRef<DomElement*> root = DomParser::parseXmlText(newString("<r/>"));
        root->text = newString(text);
        root->setAttribute("x", text.c_str());
        const JRef<DomElement*> again = DomParser::parseXmlText(root->toXml());
        ASSERT_TRUE(again) << root->toXml()->str();
        EXPECT_EQ(again->getText()->str(), read);
        EXPECT_EQ(again->getAttribute("x")->str(), read);
    }
    // Strict readers, as on servers, take a line break in an attribute for a blank, and refuse "]]>" and
    // control characters.
    const JRef<DomElement*> note = DomParser::parseXmlText(newString("<r/>"));
    note->text = newString("a[b[0]]>1");
    note->attributes.put("x", "milk\n\ttea");
    const JRef<DomElement*> slide = DomParser::parseXmlText(newString("<r/>"));
    for (const std::string text : {"1\v2", "<b>1\v2</b>"}) {
        slide->text = newString(text);
        slide->attributes.put("x", "3\x01\x1F");
        EXPECT_EQ(slide->toXml()->str(), "<r x=\"3  \" >" + replaced(text, "\v", " ") + "</r>\r\n");
    }
    EXPECT_EQ(note->toXml()->str(), "<r x=\"milk&#10;&#9;tea\" >a[b[0]]&gt;1</r>\r\n");
    EXPECT_EQ(DomParser::parseXmlText(note->toXml())->getAttribute("x")->str(), "milk\n\ttea");
    // Whole elements and CDATA sections are written as they are held, but for what strict readers refuse.
    for (const auto& [text, written] : {std::pair<std::string, std::string>("<b>5</b>", "<b>5</b>"),
                                        {"<![CDATA[5 < 6 & 7]]>", "<![CDATA[5 < 6 & 7]]>"},
                                        {"<b>R&D &lt;</b>", "<b>R&amp;D &lt;</b>"},
                                        {"a&nbsp;b", "a&#32;b"}}) {
        const JRef<DomElement*> root = DomParser::parseXmlText(newString("<r/>"));
        root->text = newString(text);
        EXPECT_EQ(root->toXml()->str(), "<r >" + written + "</r>\r\n");
    }
}

TEST(DomElement, changesOnlyWhatAScriptChanges) {
    // Feeds hold the markup of web pages, in which the next reader finds "&lt;" once more.
    const JRef<DomElement*> feed =
        DomParser::parseXmlText(newString("<r x='5 &amp;lt; 6'><a><![CDATA[<p>Fish &amp; "
                                          "chips</p>]]></a><b><![CDATA[a[b[0]]]]><![CDATA[>1]]></b></r>"));
    EXPECT_EQ(feed->toXml()->str(),
              "<r x=\"5 &amp;lt; 6\" >\r\n<a >&lt;p>Fish &amp;amp; chips&lt;/p></a>\r\n<b "
              ">a[b[0]]&gt;1</b>\r\n</r>\r\n");
    const std::string texts[] = {"<r ><a >3</a></r>", "<r >one<a >3</a>two</r>", "<r ><a >3</a><b ></b></r>"};
    for (const std::string& text : texts) {
        const JRef<DomElement*> root = DomParser::parseXmlText(newString(text));
        const std::string written = root->toXml()->str();
        EXPECT_EQ(DomParser::parseXmlText(root->toXml())->toXml()->str(), written);
        root->selectChildNode("a")->setText(newString("4"));
        EXPECT_EQ(root->toXml()->str(), replaced(written, "3", "4"));
    }
    const JRef<DomElement*> root = DomParser::parseXmlText(newString(texts[1]));
    root->setText(newString("new"));
    EXPECT_EQ(root->toXml()->str(), "<r >new<a >3</a>\r\n</r>\r\n");
    const JRef<DomElement*> made = new DomElement;
    made->name = newString("m");
    made->setText(newString("text"));
    made->appendChild(root);
    EXPECT_EQ(made->toXml()->str(), "<m >text<r >new<a >3</a>\r\n</r>\r\n</m>\r\n");
}

TEST(DomElement, readsAndWrites) {
    const JRef<DomElement*> root =
        DomParser::parseXmlText(newString("<?xml version='1.0'?><r x='0' x='1'> <b>t</b>tail<c/>end</r>"));
    ASSERT_TRUE(root);
    EXPECT_EQ(root->getAttribute("x")->str(), "1");
    EXPECT_EQ(root->getText()->str(), "tailend");
    EXPECT_EQ(root->selectChildNode("b")->getText()->str(), "t");
    EXPECT_EQ(root->toXml()->str(), "<r x=\"1\" >\r\n<b >t</b>tail<c ></c>end</r>\r\n");
    EXPECT_FALSE(root->selectChildNode("x"));
    EXPECT_EQ(root->getAttribute("y")->length(), 0);
    EXPECT_EQ(root->selectNodesByName(newString("r"))->length(), 1);
    EXPECT_FALSE(root->removeChild(new DomElement()));
    const JRef<DomElement*> child = root->selectChildNode("b");
    EXPECT_TRUE(root->removeChild(child));
    child->appendChild(root);
    root->appendChild(child);  // would make an endless tree
    EXPECT_FALSE(root->selectChildNode("b"));
    for (const char* none : {"", "<!-- x -->", "<a></b>", "<a"}) {
        EXPECT_FALSE(DomParser::parseXmlText(newString(none))) << none;
    }
    EXPECT_EQ(DomParser::parseXmlText(newString("<a>AT&T &amp; &bad; x"))->getText()->str(),
              "AT&T &amp; &bad; x");
    EXPECT_EQ(DomParser::parseXmlText(newString("<a/><b/>"))->getName()->str(), "b");
}
