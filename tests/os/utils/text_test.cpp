#include "os/utils/Text.h"

#include <gtest/gtest.h>

#include "os/utils/Animations.h"
#include "os/utils/Colours.h"
#include "os/utils/ContentTypes.h"
#include "os/utils/Dates.h"
#include "os/utils/Encodings.h"
#include "platform/base/Unicode.h"
#include "platform/device/DeviceRecord.h"
#include "platform/graphics/UIColor.h"

namespace {
JRef<String*> s(const char* text) {
    return text ? newString(text) : nullptr;
}
std::string joined(const JRef<ArrayList*>& pieces) {
    return std::to_string(pieces->length()) + ":" + pieces->toString()->str();
}
}  // namespace

TEST(Text, splitsInFourWays) {
    EXPECT_EQ(joined(Utils::splitStr(s("a${b}c"), "${")), "2:a,{b}c");
    EXPECT_EQ(joined(Utils::splitStr(s("a|b|"), "|")), "3:a,b,");
    EXPECT_EQ(joined(Utils::splitStr(nullptr, "|")), "0:");
    EXPECT_EQ(joined(Utils::splitStr(s("abc"), "|")), "1:abc");
    EXPECT_EQ(joined(Utils::splitString(s("a||b|"), "||")), "2:a,b|");
    EXPECT_EQ(joined(Utils::splitString(s("a||b|"), "|")), "3:a,,b");
    const JRef<ArrayList*> bytes = new ArrayList(), lines = new ArrayList();
    Utils::splitTextWithchar(s("|a||b|"), '|', *bytes);
    EXPECT_EQ(joined(bytes), "4:,a,,b");
    Utils::splitTextLines(s("a\tb\r\n\nc\n"), *lines);
    Utils::splitTextLines(s("a\tb"), *lines);
    EXPECT_EQ(joined(lines), "4:a    b,,c,a\tb");
    EXPECT_EQ(Utils::getMiddleString(s("?id=app&version=2"), "?id=", "&version=", "-")->str(), "app");
    EXPECT_EQ(Utils::getMiddleString(s("?id=app"), "?id=", "&", "-")->str(), "-");
}

TEST(Text, readsNumbersAndVersions) {
    const std::pair<const char*, int> integers[] = {{"42", 42},        {"3.7", 3}, {".5", 5},
                                                    {"4a", 5},         {"", 5},    {"-7", -7},
                                                    {"3000000000", 5}, {"1-2", 1}, {nullptr, 5}};
    for (const auto& [text, value] : integers)
        EXPECT_EQ(Utils::parseToInt(s(text), 5), value) << (text ? text : "");
    const std::pair<const char*, int> digits[] = {
        {"ff", 255}, {"FFFFFFFF", -1}, {"g1", 1}, {"0x1F", 31}, {"", 0}};
    for (const auto& [text, value] : digits) EXPECT_EQ(Utils::hexToInt32(s(text)), value) << text;
    EXPECT_TRUE(Utils::IsNumber(s(""), false) && !Utils::IsNumber(s("1.5"), false) &&
                Utils::isNumber(s("1..5")));
    const std::pair<int64_t, const char*> sizes[] = {
        {1023, "1023Byte"}, {1536, "1.5KB"}, {1048576, "1.0MB"}, {5368709120, "5120.0MB"}};
    for (const auto& [size, text] : sizes) EXPECT_EQ(Utils::parseFileSizeToString(size)->str(), text);
    const std::tuple<const char*, const char*, int> versions[] = {{"1.2", "1.10", -1},
                                                                  {"1.0", "1.0.0", -1},
                                                                  {"2.20241227002", "2.20241227001", 1},
                                                                  {"1.99999999999999999999", "1.2", 1},
                                                                  {"2.007", "2.7", 0},
                                                                  {"2.a", "2.0", 0},
                                                                  {"V1.9", "v2.0", -1},
                                                                  {"V2", "2", 0},
                                                                  {"NULL", "0", 0},
                                                                  {"3", "2.9", 1}};
    for (const auto& [a, b, order] : versions) {
        JRef<String*> first = s(a), second = s(b);
        EXPECT_EQ(Utils::compareVersion(first, second), order) << a << " " << b;
    }
    for (int i = 0; i < 50; ++i) {
        const int value = Utils::random(3, -2);
        EXPECT_TRUE(value >= -2 && value <= 3);
    }
}

TEST(Text, checksWhatWasTyped) {
    const std::pair<const char*, bool> emails[] = {{"a_b@c.de", true}, {"", true},        {"a@b", false},
                                                   {"@b.c", false},    {"a@.b.c", false}, {"a@b.c.", false},
                                                   {"a@b@c.d", false}, {"a b@c.d", false}};
    for (const auto& [text, valid] : emails) EXPECT_EQ(Utils::IsValidateEmail(s(text)), valid) << text;
    const std::pair<const char*, bool> hosts[] = {
        {"at 10.0.0.1 now", true}, {"999.1.1.1", true}, {"my-host.example.com", true},
        {"localhost", false},      {"1.2.3", false},    {"", false}};
    for (const auto& [text, valid] : hosts) EXPECT_EQ(Utils::isTrueIp(s(text)), valid) << text;
    EXPECT_TRUE(Utils::IsValidatePhoneNumber(s("+86-10")) && !Utils::IsValidatePhoneNumber(s("10 20")));
    EXPECT_TRUE(Utils::isContainSpecialCharacter(new ByteStream("a%b"), "&%"));
    EXPECT_EQ(Utils::nsstringToBool("TRUE", false), false);
}

TEST(Colours, areReadAsWritten) {
    const std::pair<const char*, unsigned> cases[] = {{"#ff0000", 0xFFFF0000},
                                                      {"#FFF", 7},
                                                      {"#80FF0000", 7},
                                                      {"0x80FF0000", 0xFFFF0000},
                                                      {"0xZZ", 0xFF000000},
                                                      {"red", 0xFFFF0000},
                                                      {"Red", 7},
                                                      {"yellow", 0xFFE1FF00},
                                                      {"transparentish", 0},
                                                      {"halftrans", 0x50000000},
                                                      {"rgb(255,0,0)", 0xFFFF0000},
                                                      {"rgb(255, 0, 0)", 0},
                                                      {"rgb(1,2,3", 0xFF010203},
                                                      {"rgba(1,2,3,4)", 0},
                                                      {"rgb(300,0,0)", 0xFF2C0000},
                                                      {"rgb", 0},
                                                      {"", 7}};
    for (const auto& [text, color] : cases) EXPECT_EQ(Utils::parseColorStr(s(text), 7), color) << text;
    EXPECT_EQ(Utils::getRGBString(UIColor(0.5, 1, 0))->str(), "#7fff00");
    EXPECT_EQ(Utils::getColorWithHexValue("ff8000").argb(), 0xFFFF8000);
}

TEST(Dates, areChecked) {
    const std::tuple<const char*, const char*, bool> times[] = {
        {"23:59:59", "hh:mm:ss", true}, {"24:00:00", "hh:mm:ss", false}, {"12:60:00", "HH:MM:SS", false},
        {"12:00", "hh:mm:ss", false},   {"07:05", "hh:mm", true},        {"07:05:00", "hh:mm", false}};
    for (const auto& [value, format, valid] : times)
        EXPECT_EQ(Utils::validateTimeFormat(s(value), s(format)), valid) << value;
    const std::tuple<const char*, const char*, bool> dates[] = {
        {"2012-02-29", "YYYY-MM-DD", true},  {"2013-02-29", "YYYY-MM-DD", false},
        {"1900-02-29", "yyyy-mm-dd", false}, {"2013-13-01", "YYYY-MM-DD", false},
        {"2013-00-10", "YYYY-MM-DD", false}, {"2013/01/01", "YYYY-MM-DD", false},
        {"2013/01/01", "YYYY/MM", true},     {"2013-05", "YYYY-MM-DD", true},
        {"13-05-2013", "YYYY-MM-DD", false}, {"2013-04-31", "YYYY-MM-DD", false},
        {"01.01.2013", "DD.MM.YYYY", false}};
    for (const auto& [value, format, valid] : dates)
        EXPECT_EQ(Utils::validateDateFormat(s(value), s(format)), valid) << value;
    const std::tuple<const char*, const char*, const char*, const char*> converted[] = {
        {"2013/05/06", "YYYY-MM-DD", "date", "2013-05-06"},
        {"08:30", "hh:mm:ss", "time", "08:30:00"},
        {"08:30:15", "hh:mm", "time", "08:30"},
        {"09:30 AM", "hh:mm", "time", "09:30"},
        {"02:30 PM", "hh:mm", "time", "02:30 PM"},
        {"8:30", "hh:mm:ss", "time", "8:30"}};
    for (const auto& [value, format, kind, result] : converted) {
        EXPECT_EQ(Utils::convertDateTimeFormat(s(value), s(format), s(kind))->str(), result);
    }
    const std::pair<const char*, int64_t> stamps[] = {
        {"1970-01-01 08:00:01", 1}, {"2013-12-31 00:00:00:500", 1388419200},
        {"2013-12-31", 1388419200}, {"2013-12-31 10", 0},
        {"not a date", 0},          {"", 0}};
    for (const auto& [stamp, seconds] : stamps)
        EXPECT_EQ(Utils::gettimeTimeInterval(s(stamp)), seconds) << stamp;
}

TEST(Encodings, escapeAndUnescape) {
    const std::pair<const char*, const char*> escaped[] = {{"a<b & c", "a&lt;b &amp; c"},
                                                           {"x&amp;y", "x&amp;y"},
                                                           {"x&lt;y", "x&amp;lt;y"},
                                                           {"x&nbsp;y'\"", "x&nbsp;y&apos;&quot;"},
                                                           {"&#x20;&#13;&", "&#x20;&amp;#13;&amp;"},
                                                           {"", ""}};
    for (const auto& [text, expected] : escaped)
        EXPECT_EQ(Utils::escapexml(s(text))->str(), expected) << text;
    const std::pair<const char*, const char*> plain[] = {{"a&lt;b&#x41;&nbsp;c", "a<bA c"},
                                                         {"AT&T", "AT&T"},
                                                         {"a\tb", "a b"},
                                                         {"&#20013;&#25991;", "中文"},
                                                         {"&#0;&#xD800;&#x;", "&#0;&#xD800;&#x;"}};
    for (const auto& [text, expected] : plain)
        EXPECT_EQ(Utils::unescapeXml(s(text))->str(), expected) << text;
    EXPECT_EQ(Utils::urlEncoding(new ByteStream("a b.cé"))->str(), "a+b%2Ec%C3%A9");
    EXPECT_EQ(Utils::URLDecodedString("a%20b+c"), "a b+c");
    EXPECT_STREQ(Utils::md5(s(""))->c_str(), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Utils::base64Decode(s("QQBC"))->str(), "A");
    EXPECT_EQ(Utils::base64DecodeByte(s("QQBC"))->getLength(), 3);
    EXPECT_EQ(Utils::base64DecodeByte(s("QQé"))->getLength(), 0);
}

// Everyday words of Chinese pass for UTF-8, whole or but for a few letters.
TEST(Encodings, ofShortChineseAnswersAreGuessed) {
    const std::pair<const char*, const char*> answers[] = {
        {"\xCD\xA8\xD6\xAA", "通知"},
        {"\xD4\xB1\xB9\xA4\xCD\xA8\xD1\xB6\xC2\xBC.xls", "员工通讯录.xls"},
        {"{\"msg\":\"\xD0\xDE\xB8\xC4\xB3\xC9\xB9\xA6\"}", "{\"msg\":\"修改成功\"}"},
        {"\xCD\xA8\xD6\xAA\xA3\xA8\x32\xC4\xEA\xA3\xA9", "通知（2年）"},
        {"\xD0\xC2\xB0\xE6\xB1\xBE", "新版本"},
        {"\xD0\xBB\xD0\xBB", "谢谢"}};
    const char* others[] = {"süß, Φ 20, été",
                            "kɪt, /bɪɡ/, α÷β",
                            "Phương",
                            "Oʻzbekiston",
                            "25 мм",
                            "[\"é中\"]",
                            "Phượng, Trượng",
                            "Lương tháng 12",
                            "۱۲۵۰",
                            "Franc\u0327ais",
                            "Re\u0328ka",
                            "дом",
                            "αβγ",
                            "دار",
                            "¥12 · 20°C",
                            "Łódź",
                            "ığdır",
                            "預"};
    for (const char* language : {"zh-Hans", "en"}) {
        DeviceRecord::current().languages = {language};
        const bool isChinese = std::string(language) != "en";
        for (const auto& [bytes, text] : answers) {
            EXPECT_EQ(Utils::inUtf8(s(bytes), "text/plain")->equals(text), isChinese) << text;
            EXPECT_TRUE(!isChinese || isValidUtf8(bytes) || Utils::inUtf8(s(bytes))->equals(text)) << text;
            EXPECT_STREQ(Utils::inUtf8(s(bytes), "text/plain; charset=GBK")->c_str(), text);
        }
        EXPECT_STREQ(Utils::inUtf8(s("Jos\xE9 Pe\xF1"
                                     "a, K\xF6ln, s\xFC\xDF"),
                                   "text/plain")
                         ->c_str(),
                     "José Peña, Köln, süß");
        for (const char* type : {"", "text/html"})
            EXPECT_STREQ(Utils::inUtf8(s("// \xA9 2009 J. Smith"), type)->c_str(), "// © 2009 J. Smith");
        for (const char* text : others) EXPECT_STREQ(Utils::inUtf8(s(text), "text/plain")->c_str(), text);
    }
    DeviceRecord::current().languages.clear();
    EXPECT_STREQ(Utils::inUtf8(s("<?xml encoding='GBK'?>12\xD4\xAA"), "text/xml")->c_str(),
                 "<?xml encoding='GBK'?>12元");
}

TEST(Encodings, ofMarkupAreTheOnesThatItNames) {
    const std::string head = "<html>" + std::string(200, ' ') + "<META charset=windows-1250>";
    const std::string page = head + "\xBF\xF3\xB3w", utf8Page = head + "żółw";
    const struct {
        const char *bytes, *contentType, *text;
    } cases[] = {
        {"M\xC3\xBC 中", "text/html;charset=gb2312", "Mü 中"},
        {page.c_str(), "text/html", utf8Page.c_str()},
        {"M\xC3\xBC", "text/html;charset=ISO-8859-1", "Mü"},
        {"{\"sex\":\"\xC5\xAE\"}", "application/json;charset=GBK", "{\"sex\":\"女\"}"},
        {"<a>\xD6\xD0\xCE\xC4</a>", "", "<a>中文</a>"},
        {"<?xml version='1.0' encoding='Big5'?>\xA4\xA4", "", "<?xml version='1.0' encoding='Big5'?>中"},
        {"K\xF6ln", "text/html; Charset=\"ISO-8859-1\"", "Köln"},
        {"K\xF6ln", "text/html; charset=utf-8", "Köln"},
        {"12 \x80 \x96 d\x92une", "text/html; charset=iso-8859-1", "12 € – d’une"},
        {"\xB0\xA2\xA1\xA4\xC0\xEE \xA1\xAA \x96\x7C", "text/html; charset=GB2312", "阿·李 — 東"},
        {"Gr\374\337e", "", "Grüße"},
        {"Name;Ort\r\nM\xFCller;M\xFCnchen\r\n", "", "Name;Ort\r\nMüller;München\r\n"},
        {"\xD6\xEC\xE9\x46\xBB\xF9", "", "朱镕基"},
        {"90\xA9O", "", "90㎡"},
        // A title that was cut in the middle of a letter.
        {"<a>\xB8\xF7\xB2\xBF\xC3\xC5\xA3\xBA\xCD</a>", "text/html; charset=gb2312", "<a>各部门：\uFFFD</a>"},
        {"Gef\xE4\xDF,H\xF6he\r\nGef\xE4\xDF 1,12\r\n", "", "Gefäß,Höhe\r\nGefäß 1,12\r\n"},
        {"s\xFC\xDF", "", "süß"},
        {"\xB2\xE8,5\x80\r\n", "", "茶,5€\r\n"},
        {"St\xFC"
         "ck;K\xE4se;12,50\xA0\x80;3,80\xA0\x80;4,20\xA0\x80",
         "", "Stück;Käse;12,50\u00A0€;3,80\u00A0€;4,20\u00A0€"},
        {"T [\xB0\x43],p\r\n20,1.5\r\n", "", "T [°C],p\r\n20,1.5\r\n"},
        {"d\x92une,l\x92\xE9t\xE9,cr\xE9\xE9", "", "d’une,l’été,créé"},
        {"Cat\xE1logo,A\xF1o,ling\xFC\xEDstica", "", "Catálogo,Año,lingüística"},
        {"A\xC7\xC3O,posi\xE7\xE3o,informa\xE7\xF5"
         "es",
         "", "AÇÃO,posição,informações"},
        {"\xE9\xE9n,hyv\xE4\xE4,p\xE5", "", "één,hyvää,på"},
        {"a\xBA\xCD"
         "b",
         "", "a和b"},
        {"A\xD6\xC1"
         "B,5\xB8\xF6,kg\xD6\xD8",
         "", "A至B,5个,kg重"},
        {"id,\xD0\xD4\xB1\xF0\n1,\xC4\xD0\n2,\xC5\xAE\n", "", "id,性别\n1,男\n2,女\n"},
        {"1,\xAB\x68,20\n2,\xCD\xF5\x86\xB4,30\n", "", "1,玥,20\n2,王喆,30\n"},
        {"Ma\xDF", "text/html; charset=unknown", "Maß"},
        {"\xEF\xBB\xBF<a>M\xC3\xBC</a>", "text/xml; charset=gb2312", "<a>Mü</a>"},
        {"\r\n\r\n\xEF\xBB\xBF{\"a\":1}", "", "{\"a\":1}"},
        {"\xFF\xFE\x2D\x4E\x87\x65", "text/xml", "中文"},
        {"<a>中文</a><b>预\xE7\xAE</b>", "text/html; charset=utf-8", "<a>中文</a><b>预\uFFFD</b>"}};
    for (const auto& [bytes, contentType, text] : cases)
        EXPECT_EQ(Utils::inUtf8(s(bytes), contentType)->str(), text) << bytes;
    const std::string photo("\xFF\xD8\0\x10JFIF", 8);
    EXPECT_EQ(Utils::inUtf8(newString(photo), "image/jpeg")->str(), photo);
}

TEST(ContentTypes, followTheExtension) {
    const std::pair<const char*, const char*> cases[] = {{"a/report.JPG", "image/jpeg"},
                                                         {"data.xml", "application/xhtml+xml"},
                                                         {"readme", "unkown"},
                                                         {"movie.mp4", "unkown"}};
    for (const auto& [name, type] : cases)
        EXPECT_EQ(Utils::getContentTypeByFileName(s(name))->str(), type) << name;
    for (const auto& [name, type, whole] :
         {std::tuple("Sheet.aspx", "application/pdf; charset=utf-8", "Sheet.pdf"),
          {"Report no. 7", "application/vnd.ms-excel", "Report no. 7.xls"},
          {"a.b", "application/pdf", "a.b"},
          {"export.php", "text/csv", "export.csv"},
          {"index.php", "text/plain", "index.php"},
          {"list.do", "application/octet-stream", "list.do"}})
        EXPECT_EQ(Utils::nameOfType(name, type), whole);
}

TEST(Animations, comeBackByTheirName) {
    for (unsigned number = 1; number <= 20; ++number) {
        EXPECT_EQ(Utils::parserAnimation(Utils::getAnimationStr(number << 20), 0), number << 20);
    }
    EXPECT_EQ(Utils::parserAnimation(s("slideleft"), 0), AnimationSlideLeft);
    EXPECT_EQ(Utils::parserAnimation(s("flipfromleft"), 3), 3u);
    EXPECT_EQ(Utils::parserAnimation(s("none"), 3), 0u);
    for (const unsigned code : {5u, 21u << 20}) EXPECT_EQ(Utils::getAnimationStr(code)->str(), "none");
}
