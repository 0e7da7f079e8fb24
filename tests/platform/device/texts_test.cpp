#include <gtest/gtest.h>

#include "platform/device/NSRegularExpression.h"
#include "platform/device/NSString.h"
#include "platform/device/NSURL.h"

TEST(NSString, CountsAndCutsInUtf16Units) {
    const std::string text = "a中😀z";  // 1 + 1 + 2 + 1 units
    EXPECT_EQ(NSString::length(text), 5);
    EXPECT_EQ(NSString::substring(text, 1, 3), "中😀");
    EXPECT_EQ(NSString::substring(text, 4), "z");
    EXPECT_EQ(NSString::substring(text, 9), "");
}

TEST(NSString, ReadsTheNumberThatATextBeginsWith) {
    EXPECT_EQ(NSString::intValue("  42px"), 42);
    EXPECT_EQ(NSString::intValue("px"), 0);
    EXPECT_EQ(NSString::intValue("99999999999"), 2147483647);
    EXPECT_EQ(NSString::doubleValue("-1.5e2 m"), -150);
    EXPECT_EQ(NSString::doubleValue("nan"), 0);
}

TEST(NSString, PercentEscapesGoBothWays) {
    EXPECT_EQ(NSString::addPercentEscapes("http://h/a b?c=中#1%"), "http://h/a%20b?c=%E4%B8%AD%231%25");
    EXPECT_EQ(NSString::addPercentEscapes("中&", NSString::Gb18030, "&"), "%D6%D0%26");
    EXPECT_EQ(NSString::removePercentEscapes("a%20%E4%B8%AD+b"), "a 中+b");
    EXPECT_EQ(NSString::removePercentEscapes("100%"), std::nullopt);
    EXPECT_EQ(NSString::removePercentEscapes("%D6%D0"), std::nullopt);
}

TEST(NSString, FormatsTextsWithTheirArguments) {
    EXPECT_EQ(NSString::format("%@ of %@: 100%%", {"1", "%@"}), "1 of %@: 100%");
    EXPECT_EQ(NSString::format("%2$@/%1$@", {"a", "b"}), "b/a");
}

TEST(NSURL, TakesAddressesApart) {
    const struct {
        const char *text, *scheme, *host, *path, *query;
        int port;
    } cases[] = {
        {"HTTP://user:pw@host.cn:8080/a%20b/c?x=1&y#top", "http", "host.cn", "/a b/c", "x=1&y", 8080},
        {"https://[::1]:81?q", "https", "::1", "", "q", 81},
        {"tel:10086", "tel", "", "10086", "", 0},
        {"res/page.xhtml?a=http://x", "", "", "res/page.xhtml", "a=http://x", 0},
    };
    for (const auto& row : cases) {
        const auto url = NSURL::URLWithString(row.text);
        ASSERT_TRUE(url) << row.text;
        EXPECT_EQ(url->scheme(), row.scheme);
        EXPECT_EQ(url->host(), row.host);
        EXPECT_EQ(url->path(), row.path) << row.text;
        EXPECT_EQ(url->query(), row.query);
        EXPECT_EQ(url->port(), row.port);
    }
    for (const char* wrong : {"", "http://h/a b", "http://h/中", "http://h/%zz", "a#b#c"})
        EXPECT_FALSE(NSURL::URLWithString(wrong)) << wrong;
    const std::string odd = "/tmp/a b?#%中";
    EXPECT_EQ(NSURL::fileURLWithPath(odd).path(), odd);
    EXPECT_EQ(NSURL::URLWithString("../x?y", *NSURL::URLWithString("http://h/a/b/c"))->absoluteString(),
              "http://h/a/x?y");
}

TEST(NSURL, LoginsDontStayInWhatIsTold) {
    const struct {
        const char *text, *told;
    } cases[] = {{"http://ann:Secret9@h:81/a", "http://h:81/a"},
                 {"no \"ftp://ann:a@b@h\", but https://ann@h?to=b@c", "no \"ftp://h\", but https://h?to=b@c"},
                 {"http://h/w?url=http://ann:Secret9@i", "http://h/w?url=http://i"},
                 {"at http://h: ann@c", "at http://h: ann@c"},
                 {"mailto:ann@h", "mailto:ann@h"}};
    for (const auto& c : cases) EXPECT_EQ(NSURL::withoutLogins(c.text), c.told);
}

TEST(NSRegularExpression, FindsGroupsAtBytePositions) {
    const auto expression = NSRegularExpression::create("<(b|i)>(.+?)</\\1>(?=!)");
    const auto matches = expression->matches("中<b>粗</b>! <i>x</i> <i>y</i>!");
    ASSERT_EQ(matches.size(), 2u);
    EXPECT_EQ(matches[0].position, 3u);
    EXPECT_EQ(matches[0].groups, (std::vector<std::string>{"<b>粗</b>", "b", "粗"}));
    EXPECT_EQ(NSRegularExpression::create("(\\d)")->replace("a1", "[$1]"), "a[1]");
    EXPECT_FALSE(NSRegularExpression::create("("));
    EXPECT_TRUE(matchesWhole("a.b", "a|a\\.b"));
    EXPECT_FALSE(matchesWhole("xab", "ab"));
}
