// Documents previewed through the stand-in server: what is asked for, kept and shown.
#include "html/preview/PreviewCtrlInfo.h"
#include "html/preview/PreviewManager.h"
#include "logic/LogicClient.h"
#include "support/FullDisk.h"

namespace {

class Previews : public LogicClient {
  protected:
    void SetUp() override {
        install("docs@acme", {{"index", "<body>home</body>"}});
        startConnected();
        open("docs@acme", "index");
    }
    static HtmlPage& page() { return *WinManagerModule::instance()->getActivePage(); }
    void follow(const std::string& link) {
        page().handleLinkOpen(new AttributeLink(newString(link), LinkTargetBlank), nullptr, false);
        settle();
    }
    /// "document#page" of each request since the last call.
    std::string fetched(const char* cmd = "PREVIEW") {
        std::string all;
        for (const standin::Request& request : server.requests(cmd))
            all += request.field("url") + "#" + request.field("pagenum") + " ";
        server.reset();
        return all;
    }
    /// The server's answer for a page, as the connection layer hands it over.
    static JRef<PreviewDataInfo*> receive(const char* url, const char* number, const char* header,
                                          const std::string& content, const char* app = "") {
        const JRef<PreviewDataInfo*> answer = new PreviewDataInfo(newString(url), newString(number));
        answer->appId = newString(app);
        answer->headers->put("Filepreview", header);
        answer->readHeader();
        answer->pageData = NSData(content);
        answer->isReadahead = true;
        PreviewManager::getInstance()->processPreviewResponse(answer);
        return answer;
    }
    static std::string contentOf(const JRef<PreviewDataInfo*>& kept) {
        return std::string(NSFileManager::readFile(kept->previewFile->str()).view());
    }
};

}  // namespace

TEST_F(Previews, ofAFormAreThoseOfItsValues) {
    for (const auto& [document, entry, pages] :
         {std::tuple("recipes.txt", "", "12"), {"autumn.zip", "prices.csv", "11"}}) {
        install("form@acme",
                {{"index", std::string("<body><form id='f' urltype='preview' action='http://h/") + document +
                               "'><input type='hidden' id='m' name='month'/></form></body>"}});
        open("form@acme", "index");
        for (const std::string month : {"may", "june"}) {
            script("document.getElementById('m').value = '" + month +
                   "'; document.getElementById('f').submit()");
            settle();
            if (*entry) tap(entry);
            settle();
            std::string asked;
            for (const standin::Request& request : server.requests("PREVIEW"))
                asked += request.field("#month") + request.field("pagenum") + " ";
            server.reset();
            EXPECT_EQ(asked, month + pages[0] + " " + month + pages[1] + " ") << document;
            open("form@acme", "index");
        }
    }
}

TEST_F(Previews, pagesAreFetchedOnceAndTheNextOneAhead) {
    follow("preview:http://h/sales.csv");
    EXPECT_EQ(fetched(), "http://h/sales.csv#1 http://h/sales.csv#2 ");
    EXPECT_NE(texts().find("Dragon Well"), std::string::npos) << texts();
    EXPECT_EQ(page().params->size(), 2);

    send("script:clearallcacheandclosepage");
    EXPECT_NE(page().pageId->str(), "previewpagecolseidentifier");
    follow("preview:http://h/recipes.txt?a&amp;b");
    EXPECT_EQ(fetched(), "http://h/recipes.txt?a&b#1 http://h/recipes.txt?a&b#2 ");
    follow("preview:http://h/recipes.txt?a&amp;b");
    EXPECT_EQ(fetched(), "");
    EXPECT_EQ(page().pageId->str(), "previewpagecolseidentifier");

    follow("signature:http://h/recipes.txt");
    follow("signpreview:http://h/recipes.txt");
    EXPECT_EQ(fetched("SIGNATURE"), "http://h/recipes.txt#1 http://h/recipes.txt#1 ");
    EXPECT_EQ(standin::readFolder(file("data/previewcache/text")).size(), 3u);
}

TEST_F(Previews, ofARowThatIsReplacedMeanwhileDoesntOpen) {
    install("rows@acme", {{"index",
                           "<body><div id='box'><listitem type='oneline' id='row' ispreview='true' "
                           "caption='recipes.txt' path='http://h/recipes.txt'/></div></body>"}});
    open("rows@acme", "index");
    standin::Rule slow;
    slow.delay = 500;
    server.addRule(slow);
    tap("recipes.txt");
    script("var kept = document.getElementById('row'); document.getElementById('box').innerHTML = 'renewed'");
    settle();
    EXPECT_EQ(texts(), "renewed");
}

TEST_F(Previews, aPageThatTheDiskHasNoRoomForIsToldAndComesLater) {
    for (const std::string scheme : {"preview", "signature"}) {
        {
            const FullDisk full;
            follow(scheme + ":http://h/recipes.txt");
        }
        EXPECT_NE(texts().find("enough space"), std::string::npos) << texts();
        tap("OK");
        EXPECT_EQ(texts(), "home");
        follow(scheme + ":http://h/recipes.txt");
        EXPECT_EQ(page().pageId->str(), "previewpagecolseidentifier");
        follow("script:close");
    }
}

TEST_F(Previews, aPageThatCantBeReadIsToldAndAskedForAgain) {
    for (const std::string document : {"http://h/landscape.png", "http://h/sales.csv"}) {
        server.addRule({.when = {{"cmd", "PREVIEW"}}, .times = 1, .body = ""});
        follow("preview:" + document);
        EXPECT_NE(texts().find("could not be shown"), std::string::npos) << texts();
        tap("OK");
        EXPECT_EQ(texts(), "home");
        follow("preview:" + document);
        EXPECT_EQ(page().pageId->str(), "previewpagecolseidentifier");
        follow("script:close");
    }
}

TEST_F(Previews, aPageOfAnEarlierDaySaysSoForAsLongAsItTakesToRead) {
    follow("preview:http://h/recipes.txt");
    follow("script:close");
    const auto request = PreviewManager::requestFor(page(), newString("http://h/recipes.txt"), 0);
    ASSERT_TRUE(PreviewManager::getInstance()->showKept(request));
    command(R"({"do":"wait","ms":1500})");  // the page has long come in
    EXPECT_NE(texts().find("Each recipe"), std::string::npos) << texts();
    EXPECT_NE(texts().find("last fetched"), std::string::npos) << texts();
}

TEST_F(Previews, theStatusBarNamesAPageOnlyUntilItHasCome) {
    const auto request = PreviewManager::requestFor(page(), newString("http://h/recipes.txt"), 0);
    request->isReadahead = request->showLoading = true;
    PreviewManager::getInstance()->processPreviewRequest(request);
    EXPECT_NE(texts().find("Loading page 1"), std::string::npos) << texts();
    command(R"({"do":"settle","ms":120000})");
    EXPECT_EQ(texts(), "home");
}

TEST_F(Previews, anArchiveListsItsEntriesAndIsFetchedAnewEachTime) {
    for (const std::string style : {"", "", "(margin:4)", "(margin:4)"}) {
        open("docs@acme", "index");
        follow("preview:" + style + "http://h/autumn.zip");
        tap("prices.csv");
        settle();
        EXPECT_NE(texts().find("Keemun"), std::string::npos) << texts();
        EXPECT_EQ(fetched(), "http://h/autumn.zip#1 prices.csv#1 ");
        for (const char* below : {"notes.txt", "home"}) {
            command(R"({"do":"tap","x":20,"y":42})");  // the arrow
            settle();
            EXPECT_NE(paintedTexts().find(below), std::string::npos) << paintedTexts();
        }
    }
}

TEST_F(Previews, anArchiveStaysUntilItsServerSendsItAnew) {
    const standin::Rule document{.when = {{"cmd", "PREVIEW"}},
                                 .headers = {{"Filepreview", "totalpage=1;type=0"}},
                                 .body = "a single one"};
    server.addRule(document);
    follow("preview:http://h/autumn.zip");
    follow("script:close");
    server.reset();
    RunLoop::main().setDate(RunLoop::main().date() + 86400);
    follow("preview:http://h/autumn.zip");
    tap("prices.csv");
    settle();
    open("docs@acme", "index");
    server.addRule({.when = {{"cmd", "PREVIEW"}}, .status = 503});
    follow("preview:http://h/autumn.zip");
    wait(3000);  // the toast lies over the row
    tap("prices.csv");
    settle();
    EXPECT_NE(texts().find("Keemun"), std::string::npos) << texts();
    follow("script:close");
    server.reset();
    tap("notes.txt");
    settle();
    EXPECT_EQ(server.requests("PREVIEW").at(0).field("srcfileurl"), "http://h/autumn.zip");

    // One file is left, and the address gives that now.
    open("docs@acme", "index");
    server.addRule(document);
    follow("preview:http://h/autumn.zip");
    follow("script:close");
    server.addRule({.when = {{"cmd", "PREVIEW"}}, .status = 503});
    follow("preview:http://h/autumn.zip");
    EXPECT_NE(texts().find("a single one"), std::string::npos) << texts();
}

TEST_F(Previews, anEntryKeepsTheBracketsOfItsNameOnLaterPages) {
    const JRef<PreviewDataInfo*> entry = new PreviewDataInfo();
    entry->url = newString("(1)notes.txt");
    entry->pageNum = newString("1");
    entry->totalPage = newString("4");
    entry->previewType = newString(PreviewType::Text);
    PreviewManager::getInstance()->processPreviewResponse(entry);
    settle();
    EXPECT_EQ(fetched(), "(1)notes.txt#2 ");
    command(R"({"do":"tap","x":247,"y":448})");  // the last page
    settle();
    EXPECT_EQ(fetched(), "(1)notes.txt#4 ");
}

TEST_F(Previews, anItemAsksForAFileByItsPathAndForAFolderByItsAddress) {
    install("docs@acme", {{"rows",
                           "<body><item ispreview='true' caption='a.csv' path='http://h/sales.csv' url='x'/>"
                           "<item ispreview='true' caption='folder' url='http://h/autumn.zip'/></body>"}});
    open("docs@acme", "rows");
    for (const auto& [caption, shown] : {std::pair("a.csv", "Dragon Well"), {"folder", "prices.csv"}}) {
        tap(caption);
        settle();
        EXPECT_NE(paintedTexts().find(shown), std::string::npos) << paintedTexts();
        follow("script:close");  // back to the rows
    }
}

TEST_F(Previews, whoseTypeTheServerDoesNotNameShowWhatTheyAre) {
    for (const std::string header : {"totalpage=2", "totalpage=1;type=9"}) {
        server.addRule({.when = {{"cmd", "PREVIEW"}}, .headers = {{"Filepreview", header}}});
        follow("preview:http://h/recipes.txt");
        EXPECT_NE(texts().find("Each recipe"), std::string::npos) << header << texts();
        follow("script:close");
        follow("preview:http://h/sales.csv");
        EXPECT_NE(texts().find("could not be shown"), std::string::npos) << header << texts();
        tap("OK");
        EXPECT_EQ(texts(), "home") << "a page of nothing has no way back";
        send("script:clearallcacheandclosepage");
    }
}

TEST_F(Previews, pagesWithOneKeyStayApart) {
    const auto twelfth = receive("http://h/d?id=1", "12", "type=0", "of the first");
    const auto second = receive("http://h/d?id=11", "2", "type=0", "of the eleventh");
    ASSERT_STREQ(twelfth->cacheKey->c_str(), second->cacheKey->c_str());
    EXPECT_EQ(contentOf(PreviewManager::getInstance()->getPreviewCacheDataInfo(*second)), "of the eleventh");
    EXPECT_EQ(contentOf(receive("http://h/d?id=1", "12", "type=0", "again")), "of the first");
    EXPECT_EQ(receive("http://h/d", "/../../../x", "type=0", "astray")->previewFile->str(), "");
}

TEST_F(Previews, ofAnAddressThatGivesAnotherDocumentEachDayTheLastOneIsKept) {
    for (const char* type : {PreviewType::Text, PreviewType::Image, PreviewType::Text}) {
        const auto page = receive("http://h/d?order=7", "1", (std::string("type=") + type).c_str(), type);
        page->previewType = new String();  // as a link asks for it
        EXPECT_EQ(contentOf(PreviewManager::getInstance()->getPreviewCacheDataInfo(*page)), type);
        RunLoop::main().setDate(RunLoop::main().date() + 86400);
    }
}

TEST_F(Previews, aSheetMayBeInAnOldEncoding) {
    const auto sheet = receive(
        "http://h/a", "1", "totalpage=1;type=3",
        "<?xml version=\"1.0\" encoding=\"GBK\"?><book><sheets><sheet><name>\xC8\xFD\xD4\xC2"
        "</name><pagenum>1</pagenum></sheet></sheets><table><tr><td>\xB2\xE8</td></tr></table></book>");
    HashMap sheets;
    const std::string markup = PreviewCtrlInfo::getInstance()->getHtmlPageXhtml(*sheet, sheets)->str();
    for (const char* text : {"三月", "<td>茶</td>"})
        EXPECT_NE(markup.find(text), std::string::npos) << markup;
}

// Whoever has written it is a stranger to the app, in whose page it stands.
TEST_F(Previews, aSheetBringsItsCellsAndTheirLooksAlone) {
    constexpr std::pair<const char*, const char*> cells[] = {
        {"<b>Tea</b>&nbsp;&lt;5 <Font color=\"red\" onclick=\"run()\">out</Font>",
         "<b>Tea</b>&nbsp;&lt;5 <font color=\"red\">out</font>"},
        {"<a href=\"HTTPS://x/?a&amp;b\" target=\"_self\">web</a>",
         "<a href=\"browser:HTTPS://x/?a&amp;b\">web</a>"},
        {"<a href=\"javascript:run('http://x')\" onclick=\"run()\">run</a>", "<a>run</a>"},
        {"<div id=\"a\" href=\"res:a.xhtml\" "
         "style=\"color:red;background-image:url(http://x);width:9\">in</div>",
         "<div style=\"color:red;width:9;\">in</div>"},
        {"<form action=\"http://x\"><input type=\"submit\"/>sent</form><img src=\"http://x\"/>", "sent"},
        {"<script>run()</script><style>td{}</style><object type=\"x\">left</object>", "left"},
        {"<![CDATA[<script>run()</script>]]><!-- <a> -->", "&lt;script&gt;run()&lt;/script&gt;"},
        {"<table><tr><td>inner</td></tr></table>", "<table><tr><td>inner</td></tr></table>"},
        {"Tea & cakes", "Tea &amp; cakes"}};
    std::string given, expected;
    for (const auto& [written, shown] : cells) {
        given.append("<td colspan=\"2\">").append(written).append("</td>");
        expected.append("<td colspan=\"2\">").append(shown).append("</td>");
    }
    const auto sheet = receive("http://h/a", "1", "totalpage=1;type=3",
                               "<book><sheets/><table border=\"1\"><tr>" + given + "</tr></table></book>");
    HashMap sheets;
    const std::string markup = PreviewCtrlInfo::getInstance()->getHtmlPageXhtml(*sheet, sheets)->str();
    EXPECT_NE(markup.find("<table border=\"1\"><tr>" + expected + "</tr></table>"), std::string::npos)
        << markup;
}

TEST_F(Previews, aRenderedSheetFindsItsPicturesAndValuesStayValues) {
    settings().usessl_ = true;
    const auto sheet =
        receive("http://h/a?x='1'&y=\"<", "1", "totalpage=12; type=3;odd;switch=\"/><b;datatype=1",
                "<html><head></head><img/></html>");
    EXPECT_EQ(contentOf(sheet), "<html><base href=\"https://127.0.0.1:8443/process/pageimage/" +
                                    sheet->urlMd5->str() + "/\" /><head></head><img/></html>");
    HashMap sheets;
    const std::string markup = PreviewCtrlInfo::getInstance()->getHtmlPageXhtml(*sheet, sheets)->str();
    EXPECT_NE(
        markup.find("&amp;y=&quot;&lt;\" curpage=\"1\" totalpage=\"12\" switchtype=\"&quot;/&gt;&lt;b\""),
        std::string::npos)
        << markup;

    // They lie on the app's server, whichever the client has turned to.
    write("apps/notes/config.xml", "<config/>");
    Global::getGlobal()->setNetWorkSettingType(NetWorkSettingDemoCentre);
    EXPECT_NE(contentOf(receive("http://h/b", "1", "type=3;datatype=1", "<html><head></head><img/></html>",
                                "notes"))
                  .find("https://127.0.0.1:8443/"),
              std::string::npos);
}
