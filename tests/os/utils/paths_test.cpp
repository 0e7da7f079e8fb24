#include <gtest/gtest.h>
#include <unistd.h>

#include "os/base/HashMap.h"
#include "os/files/File.h"
#include "os/files/FileInformation.h"
#include "os/utils/Files.h"
#include "os/utils/StoredPaths.h"
#include "support/StorageRoot.h"

namespace {

struct Paths : StorageRoot {
    /// "R" at the start of an expected text stands for the storage root.
    static std::string expanded(std::string text) {
        return text.starts_with("R/") || text == "R" ? root() + text.substr(1) : text;
    }
    static JRef<String*> text(const std::string& value) { return newString(expanded(value)); }
};

TEST_F(Paths, LinksLeadWhereThePageMeansThem) {
    write("apps/demo@a/p/photos(1).png", "x");
    write("apps/demo@a/p/plan (1).xhtml", "x");
    const std::string local = "R/apps/demo@a/p/", server = "http://h:8001/p/";
    const struct {
        std::string location, link, resolved;
    } cases[] = {
        {local, "res:a\\b.png", "R/apps/demo@a/a/b.png"},
        {local, "res:{other@b}index.xhtml", "R/apps/other@b/index.xhtml"},
        {local, "sys:data/x.db", "R/data/x.db"},
        {local, "theme:a.png", "R/apps/demo@a/theme/blue/a.png"},
        {local, "", "R/apps/demo@a/p/"},
        {local, "../../x@y/a.png", "R/apps/x@y/a.png"},
        {local, "./a.png", "R/apps/demo@a/p/a.png"},
        {local, "/img/a.png", "R/apps/demo@a/p/img/a.png"},
        {local, "R/data/a.png", "R/data/a.png"},
        {local, "open('a\\b')", "open('a\\b')"},
        {local, "var o={k:1};f(o?'a\\n':0)", "var o={k:1};f(o?'a\\n':0)"},
        {local, "b.xhtml?u=http://h/../(x)\\", "R/apps/demo@a/p/b.xhtml?u=http://h/../(x)\\"},
        {local, "photos(1).png", "R/apps/demo@a/p/photos(1).png"},  // a file that exists is no call
        {local, "plan (1).xhtml?n=(2)", "R/apps/demo@a/p/plan (1).xhtml?n=(2)"},
        {local, "open('b.xhtml?n=(2)')", "open('b.xhtml?n=(2)')"},
        {local, "bundle:a.png", "bundle:a.png"},
        {local, "https://h/a", "https://h/a"},
        // A scheme may be written in capitals; a file with such a name is none.
        {local, "HTTP://H/a?B", "http://H/a?B"},
        {local, "Res:A.png", "R/apps/demo@a/A.png"},
        {local, "SYS:data/X.db", "R/data/X.db"},
        {local, "Theme:a.png", "R/apps/demo@a/theme/blue/a.png"},
        {server, "Tel:1", "tel:1"},
        {local, "Open@2x.png", "R/apps/demo@a/p/Open@2x.png"},
        {server, "/img/a.png", "http://h:8001/img/a.png"},
        {server, "a.png", "http://h:8001/p/a.png"},
        {server, "../a.png", "http://h:8001/a.png"},
        {server, "a (1).png?v=2", "http://h:8001/p/a (1).png?v=2"},
        {server, "find.do?title=Plan (2026)", "http://h:8001/p/find.do?title=Plan (2026)"},
        {server, "open(1);", "open(1);"},
        {server, "kind=='a'?f(1):g(2)", "kind=='a'?f(1):g(2)"},
        {server, "sure?f(a=1):g(2)", "sure?f(a=1):g(2)"},
        {server, "sure?a==b&&f(1):g(2)", "sure?a==b&&f(1):g(2)"},
        {server, "a.value=get('b').value", "a.value=get('b').value"},
        {server, "../../../a.png", "http://h:8001/a.png"},
        // Nothing outside the client's own places.
        {local, "../../../../../../../../../etc/passwd", ""},
        {local, "file:/etc/passwd", ""},
        {local, "tempfilepath:/etc/passwd", ""},
        {local, "file:R/../../secret", ""},
        {local, "sys:../secret", ""},
        {local, "res:../../../secret", ""},
        {local, "res:{..}x", ""},
        {local, "theme:../../../../../secret", ""},
    };
    for (const auto& c : cases) {
        const LinkBase base{newString("demo@a"), text(c.location), newString("blue")};
        EXPECT_EQ(Utils::resolveLink(text(c.link), &base)->str(), expanded(c.resolved)) << c.link;
    }
    EXPECT_EQ(Utils::getAbsolutionPathByappid(newString("images/a.png"), newString("demo@a"))->str(), "");
    EXPECT_EQ(Utils::getAbsolutionPathByappid(newString("res:a.png"), newString("../x"))->str(), "");
    EXPECT_EQ(Utils::getAbsolutionPathByappid(newString("res:a.xhtml?back=http://h//x"), newString("demo@a"))
                  ->str(),
              expanded("R/apps/demo@a/a.xhtml?back=http://h//x"));
    EXPECT_EQ(Utils::getAppStoreFilePath(newString("demo@a"), newString("res:waiting.png"))->str(),
              expanded("R/apps/demo@a/waiting.png"));
    EXPECT_EQ(Utils::getAppStoreFilePath(newString("demo@a"), newString("res:{Lib@a}faults.xml"))->str(),
              expanded("R/apps/lib@a/faults.xml"));
}

TEST_F(Paths, ABackslashInTheNameOfAFolderAboveTheRootStays) {
    NSFileManager::setDocumentsFolder(NSFileManager::documentsFolder() + "/ACME\\ann");
    const LinkBase base{newString("demo@a"), text("R/apps/demo@a/p/"), nullptr};
    for (const std::string& link :
         {root() + "/apps/demo@a/a\\b.png", "res:" + root() + "/apps/demo@a/a/b.png",
          "file:" + root() + "/apps/demo@a/a/b.png", std::string("..\\a\\b.png")})
        EXPECT_EQ(Utils::resolveLink(newString(link), &base)->str(), file("apps/demo@a/a/b.png")) << link;
}

TEST_F(Paths, OwnDataLiesBelowTheRoot) {
    for (const char* path : {"a/b", "/a/b", "./a/b", "a\\b", "a//b"}) {
        EXPECT_EQ(Utils::getFilePath(path)->str(), expanded("R/a/b")) << path;
    }
    // A folder whose name only begins like the root's is another folder.
    EXPECT_EQ(Utils::getFilePath((root() + "Evil/x").c_str())->str(), root() + root() + "Evil/x");
    EXPECT_EQ(Utils::getFilePath("../x")->str(), "");
    EXPECT_EQ(Utils::getSysFilePath("sys:data/camera/")->str(), expanded("R/data/camera/"));
    EXPECT_EQ(Utils::getSysFilePath(("sys:" + root() + "/a").c_str())->str(), expanded("R/a"));
    EXPECT_EQ(Utils::getPageLocation(newString("http://host"))->str(), "http://host");
    EXPECT_EQ(Utils::getPageLocation(newString("http://host/a/b?c"))->str(), "http://host/a/");
}

TEST_F(Paths, ServerAddressesComeApart) {
    const struct {
        const char *url, *host;
        int port;
        bool https;
        const char* path;
    } cases[] = {{"https://h/x", "h", 8443, true, "/x"},
                 {"http://host:80", "host", 80, false, "/"},
                 {"http://h:80/", "h:80", 8001, false, "/"}};
    JRef<String*> host, path;
    int port = 0;
    bool https = false;
    EXPECT_EQ(Utils::parseUrl("ftp://h/x", host, port, https, path), -1);
    for (const auto& c : cases) {
        ASSERT_EQ(Utils::parseUrl(c.url, host, port, https, path), 0);
        EXPECT_EQ(std::tuple(host->str(), port, https, path->str()),
                  std::tuple(std::string(c.host), c.port, c.https, std::string(c.path)));
    }
}

TEST_F(Paths, NoDoorOpensOutside) {
    const std::string outside = root() + "/../outside";
    ASSERT_TRUE(NSFileManager::createFolder(outside) && NSFileManager::writeFile(outside + "/secret", "s"));
    write("in.txt", "in");
    ASSERT_EQ(symlink(outside.c_str(), file("way").c_str()), 0);
    ASSERT_EQ(symlink(root().c_str(), file("loop").c_str()), 0);
    const struct {
        const char* path;
        const char* content;
    } cases[] = {{"in.txt", "in"},
                 {"loop/in.txt", "in"},
                 {"way/secret", ""},
                 {"loop/way/secret", ""},
                 {"../outside/secret", ""}};
    for (const auto& c : cases) EXPECT_EQ(Utils::readTxtFile(newString(c.path))->str(), c.content) << c.path;
    File opened;
    EXPECT_FALSE(opened.open("way/new", true, false));
    EXPECT_FALSE(Utils::writeTxtFile(newString("way/new"), newString("x")));
    EXPECT_FALSE(FileInformation("in.txt", false).copyTo(newString("way/new")));
    EXPECT_FALSE(Utils::deleteFolder("way"));
    for (const char* path : {"", "/", ".", "loop", "a/.."}) EXPECT_FALSE(Utils::deleteFolder(path)) << path;
    EXPECT_TRUE(Utils::isFileExist(newString("in.txt")));
}

TEST_F(Paths, WhatAllAppsHaveStoredStaysWhenANameIsEmpty) {
    write("apps/a@b/config.xml", "x");
    write("data/db/stock.db", "x");
    write("data/sys/kestsetting.plist", "x");
    write("data/acme/note.txt", "x");
    for (const char* path : {"data/", "data/sys", "data/acme/../db", "apps"}) {
        EXPECT_FALSE(Utils::deleteFolder(path)) << path;
        EXPECT_FALSE(FileInformation(path, true).deleteFile()) << path;
        EXPECT_FALSE(FileInformation(path, true).copyDirectoryTo(newString("moved"), true)) << path;
    }
    EXPECT_TRUE(Utils::deleteFolder("data/acme"));
    for (const char* path : {"apps/a@b/config.xml", "data/db/stock.db", "data/sys/kestsetting.plist"})
        EXPECT_EQ(read(path), "x") << path;
}

TEST_F(Paths, FilesKeepWhatIsWrittenIntoThem) {
    write("ten", "0123456789");
    File opened;
    ASSERT_TRUE(opened.open("ten", true, false));
    EXPECT_TRUE(opened.write("abc", 0, 3));
    opened.close();
    EXPECT_EQ(read("ten"), "abc3456789");  // overwritten in place, never cut
    EXPECT_FALSE(opened.open("missing", false, false));

    FileInformation note("a/b/c.txt", false);
    EXPECT_TRUE(note.createFile());
    EXPECT_FALSE(note.createFile());
    EXPECT_EQ(read("a/b/c.txt"), "\xEF\xBB\xBF");
    write("a/.hidden", "");
    write("a/z.png.~Ab12Cd", "left by a kill");
    write("a/z.png", "p");
    ArrayList names;
    EXPECT_TRUE(FileInformation("a", true).listPath(newString("*"), names, true));
    EXPECT_EQ(names.toString()->str(), file("a/b") + "," + file("a/b/c.txt") + "," + file("a/z.png"));
    names.clear();
    EXPECT_TRUE(FileInformation("a", true).listPath(newString("pn."), names, true));
    EXPECT_EQ(names.toString()->str(), file("a/z.png"));

    EXPECT_EQ(Utils::getFileName(newString("a/z.png"))->str(), file("a/(1)z.png"));
    const std::string larger = root() + "-outside";  // where the user has moved a folder to
    NSFileManager::createFolder(larger);
    NSFileManager::writeFile(larger + "/z.png", "p");
    ASSERT_EQ(symlink(larger.c_str(), file("moved").c_str()), 0);
    EXPECT_EQ(Utils::getFileName(newString(file("moved/z.png")))->str(), file("moved/(1)z.png"));
    for (const char* wanted : {"z.png", "C:\\Users\\ann\\z.png", "../z.png"}) {
        const JRef<ByteStream*> free = new ByteStream(wanted);
        Utils::getFileNameIfFileExist("sys:a", free);
        EXPECT_STREQ(free->c_str(), "(1)z.png") << wanted;
    }
    EXPECT_EQ(Utils::storableName("../orders.db-wal"), "orders.db_wal")
        << "orders.db may be another server's";
    EXPECT_EQ(Utils::storableName("/a/report.pdf;jsessionid=AB12.node1"), "report.pdf");
    EXPECT_EQ(Utils::storableName(".xlsx"), "download.xlsx") << "no list of files would show it";
    EXPECT_TRUE(FileInformation("a/z.png", false).moveTo(newString("ten")));
    EXPECT_EQ(read("ten"), "p");
    EXPECT_FALSE(Utils::isFileExist(newString("a/z.png")));
    EXPECT_FALSE(FileInformation("missing", false).copyTo(newString("ten")));
    EXPECT_EQ(read("ten"), "p");
}

TEST_F(Paths, AnOpenFileIsReadAnywhereAndAddedToAtItsEnd) {
    write("log", std::string("ab\0cd", 5));
    File opened;
    char bytes[8] = {};
    EXPECT_EQ(opened.read(bytes, 0, 1), -1);
    ASSERT_TRUE(opened.open("log", true, true));
    const JRef<ByteStream*> text = new ByteStream();
    opened.read(text, 0, 5);
    EXPECT_EQ(text->getLength(), 2) << "a text ends at a zero byte";
    opened.seek(0, SEEK_SET);
    EXPECT_TRUE(opened.write("xef", 1, 2));
    EXPECT_EQ(opened.getFileSize(), 7);
    EXPECT_GT(opened.getFileLastModifyTime(), 0);
    opened.seek(3, SEEK_SET);
    EXPECT_EQ(opened.read(bytes, 0, 7), 4);
    EXPECT_STREQ(bytes, "cdef");
}

TEST_F(Paths, MovingLosesNoFile) {
    write("a/one", "1");
    write("a/two", "2");
    EXPECT_FALSE(Utils::renameFile(newString("a/one"), newString("a/two")));
    EXPECT_FALSE(Utils::renameFile(newString("a/one"), newString("../one")));
    EXPECT_TRUE(Utils::renameFile(newString("a/one"), newString("a/first")));
    EXPECT_TRUE(Utils::copyDir(newString("a"), newString("copy"), false));
    EXPECT_TRUE(Utils::copyDir(newString("a"), newString("moved"), true));
    EXPECT_FALSE(Utils::copyDir(newString("a"), newString("moved"), true));
    EXPECT_EQ(read("copy/first") + read("moved/first") + read("moved/two") + read("moved/one"), "112");
}

TEST_F(Paths, TextsAreReadInTheirEncoding) {
    const struct {
        std::string_view bytes;
        const char* text;
    } cases[] = {{"\xEF\xBB\xBFhi", "hi"},
                 {"\xEF\xBB\xBF", "\xEF\xBB\xBF"},
                 {{"\xFF\xFE\x2D\x4E", 4}, "中"},
                 {{"\xFE\xFF\x4E\x2D", 4}, "中"},
                 {"plain", "plain"}};
    for (const auto& c : cases) {
        write("t", c.bytes);
        EXPECT_EQ(Utils::readTxtFile(newString("t"))->str(), c.text);
    }
    const struct {
        const char *path, *extension, *name, *folder;
    } names[] = {{"/x/Photo.JPG?size=2", "jpg", "Photo.JPG", "/x"},
                 {".profile", "", ".profile", ""},
                 {"/a.txt", "txt", "a.txt", ""},
                 {"x/y/\"z.txt\"", "txt\"", "z.txt", "x/y"}};
    for (const auto& n : names) {
        EXPECT_EQ(Utils::getFileExtByString(newString(n.path))->str(), n.extension);
        EXPECT_EQ(Utils::getFileShortName(newString(n.path))->str(), n.name);
        EXPECT_EQ(Utils::getFileDirectory(newString(n.path))->str(), n.folder);
    }
    EXPECT_STREQ(
        Utils::getAttribute(new ByteStream("text/html; charset=\"gb2312\"; x=1"), "charset")->c_str(),
        "gb2312");
}

TEST_F(Paths, PagesTakeParameters) {
    HashMap values;
    values.put("name", "Ann");
    EXPECT_EQ(Utils::processHtmlFile(newString("Hi ${name}, ${none}${} ${ ${name}!"), values)->str(),
              "Hi Ann, ${} ${ Ann!");
    // The first scroll element is written for a screen 240 wide; this one has 320.
    const std::pair<const char*, const char*> pages[] = {
        {R"(<p><scroll width="240" id="s" height="90">${name})",
         R"(<p><scroll width="320" height="120" >Ann)"},
        {R"(<p><scroll><img width="9" height="9">)", R"(<p><scroll><img width="9" height="9">)"}};
    for (const auto& [written, shown] : pages) {
        write("page", written);
        EXPECT_EQ(Utils::readHtmlFile(newString("page"), values)->str(), shown);
    }
    JRef<String*> address = newString("page.xhtml?&a=1&amp;new&amp;b=2&a=3");
    HashMap parameters;
    Utils::getPageParameter(address, parameters);
    EXPECT_EQ(address->str(), "page.xhtml");
    EXPECT_EQ(jrefCast<String*>(parameters.get("a"))->str(), "3");
    EXPECT_EQ(jrefCast<String*>(parameters.get("b"))->str(), "2");
    address = newString("page.xhtml?back=http://h/x?y=1");
    Utils::getPageParameter(address, parameters);
    EXPECT_EQ(address->str(), "page.xhtml");
    EXPECT_EQ(jrefCast<String*>(parameters.get("back"))->str(), "http://h/x?y=1");
}

TEST_F(Paths, StoredOnesHoldAfterTheStorageFolderHasMoved) {
    const std::pair<const char*, std::string> cases[] = {
        {"data/imagecache/a.png", file("data/imagecache/a.png")},
        {"/home/before/Vantro/data/imagecache/a.png", file("data/imagecache/a.png")},
        {"/home/before/Vantro/data/imagecache/../../a.png", ""},
        {"/home/before/Vantro/data/other/a.png", ""}};
    for (const auto& [stored, path] : cases)
        EXPECT_EQ(Utils::storedPath(newString(stored), {"data/imagecache"})->str(), path) << stored;
}

}  // namespace
