#include <gtest/gtest.h>

#include "os/net/Address.h"
#include "os/net/UrlUtil.h"
#include "support/StorageRoot.h"

namespace {
class Links : public StorageRoot {};
}  // namespace

TEST_F(Links, nameTheirKindAndWhatItsHandlerNeeds) {
    const std::string absolute = file("page/a.xhtml");
    const struct {
        const char* link;
        int kind;
        std::string target;
    } cases[] = {
        {"HTTP://Host/A", LinkNetwork, "HTTP://Host/A"},
        {"cache@Key", LinkNetwork, "cache@Key"},
        {"Script:Close", LinkCommand, "Close"},
        {"tel:1", LinkCommand, "1"},
        {"signpreview:D", LinkSignPreview, "D"},
        {"signature:D", LinkSignature, "D"},
        {"signatureD", LinkSignature, "D"},
        {"download@a.TXT", LinkDownload, "a.TXT"},
        {"res:A", LinkResource, "A"},
        {"Show(1)", LinkScript, "Show(1)"},
        {"(1)", LinkLocal, "kept"},
        {"a.xhtml", LinkLocal, "kept"},
        {"", LinkLocal, "kept"},
        {"/Page/a.xhtml", LinkLocal, absolute},
        {"\\page\\a.xhtml", LinkLocal, absolute},
    };
    for (const auto& each : cases) {
        JRef<String*> target = newString("kept");
        EXPECT_EQ(UrlUtil::parseUrl(newString(each.link), target), each.kind) << each.link;
        EXPECT_EQ(target->str(), each.target) << each.link;
    }
}

TEST_F(Links, areMergedWithTheAddressThatTheyStandOn) {
    const std::string page = "http://h:8001/a/b/list.jsp?p=1/2#top";
    const std::pair<const char*, const char*> cases[] = {
        {"c.jsp", "http://h:8001/a/b/c.jsp"},
        {"./c?u=../x//y", "http://h:8001/a/b/c?u=../x//y"},
        {"?p=2", "http://h:8001/a/b/list.jsp?p=2"},
        {"#end", "http://h:8001/a/b/list.jsp?p=1/2#end"},
        {"/c", "http://h:8001/c"},
        {"//other.test/x.png", "http://other.test/x.png"},
        {"https://other.test/x", "https://other.test/x"},
        {"../c", "http://h:8001/a/c"},
        {"../../../../c/./d/..", "http://h:8001/c/"},
        {"..", "http://h:8001/a/"},
        {"d//e/", "http://h:8001/a/b/d//e/"},
        {"12:30.html", "http://h:8001/a/b/12:30.html"},
        {"", "http://h:8001/a/b/list.jsp?p=1/2"},
    };
    for (const auto& [link, merged] : cases) EXPECT_EQ(UrlUtil::merged(page, link), merged) << link;
    EXPECT_EQ(UrlUtil::merged("http://h", "a"), "http://h/a");
    EXPECT_EQ(UrlUtil::merged("http://h?q", "?r"), "http://h?r");
}

TEST_F(Links, becomeAddressesThatMeanTheSame) {
    const auto address = [](const char* text) {
        const auto url = webAddress(std::string(text));
        return url ? url->absoluteString() : "none";
    };
    EXPECT_EQ(address("http://a/b c?x=1%262&y=50%"), "http://a/b%20c?x=1%262&y=50%25");
    EXPECT_EQ(address("https://a/李"), "https://a/%E6%9D%8E");
    for (const char* text : {"", "a.xhtml", "file:///etc/passwd", "javascript:alert(1)", "http://"})
        EXPECT_EQ(address(text), "none") << text;
}
