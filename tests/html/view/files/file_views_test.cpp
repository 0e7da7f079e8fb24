// File fields, attachments and the client's file pages, driven by fingers and scripts.
#include <filesystem>

#include "conn/PreviewDataInfo.h"
#include "html/view/core/View.h"
#include "html/view/files/InputFileView.h"
#include "html/view/files/OpenFileView.h"
#include "html/view/form/FormValues.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "platform/device/NSFileManager.h"
#include "support/PageOnScreen.h"
#include "view/download/DownLoadManager.h"
#include "view/window/WinManagerModule.h"

namespace {

class FileViews : public PageOnScreen {
  protected:
    void SetUp() override {
        PageOnScreen::SetUp();
        write("data/docs/a\" b&c.PDF", "report");
        write("data/docs/notes.txt", "notes");
    }
    void tapText(const std::string& text) {
        const std::string place = placeOf(text);
        ASSERT_NE(place, "none") << text << " in " << painted();
        tapAt(std::stoi(place) + 3, std::stoi(place.substr(place.find(',') + 1)) + 5);
        wait();
    }
    /// notes.txt, on a page that saves its draft when it is left, and loads it when it is seen again.
    void chooseOnPageWithDraft() {
        show("");
        write("apps/demo@kest/page/draft.xhtml",
              "<html><body onstop=\"savePageData('d')\" onstart=\"loadPageData('d')\">"
              "<input name='f' type='file' defaultpath='sys:data/docs' prompt='Pick'/></body></html>");
        open("demo@kest", "draft");
        tapText("Pick");
        tapText("notes.txt");
    }
    static View& only(int tag) { return *activePage()->getSingleView(tag); }
    /// The file that the page's field would send; "-" when it adds nothing to its form.
    static std::string sent() {
        const JRef<LinkerHashMap*> values = new LinkerHashMap;
        only(TagInput).getParagraphPostParams(values);
        Global::getGlobal()->setCanFormSubmitData(true);
        return values->size() == 0 ? "-" : FormValues::fileAt(*values, 0).value_or("a text");
    }
};

TEST_F(FileViews, AFieldTakesTheChosenFileUntilItIsCleared) {
    show(
        "<input id='f' name='f' type='file' prompt='Pick' defaultpath='sys:data\\docs' filter='pdf' "
        "validate='required' isshowclear='true' savedcallback='saved'/>",
        "function saved(path) { log.push(path); }");
    EXPECT_EQ(sent(), "-");
    wait(3000);
    tapText("Pick");
    EXPECT_EQ(placeOf("notes.txt"), "none");
    tapText("a\" b&c.PDF");
    EXPECT_EQ(painted(), "a\" b&c.PDF");
    EXPECT_EQ(sent(), file("data/docs/a\" b&c.PDF"));
    EXPECT_EQ(script("log.join()"), sent());
    EXPECT_EQ(script("$('f').value"), sent());

    for (const bool isThere : {true, false}) {
        script("$('f').value = 'sys:data/docs/notes.txt'");
        if (!isThere) std::filesystem::remove(file("data/docs/notes.txt"));
        EXPECT_EQ(painted(), "notes.txt") << "what is missed when the form is sent";
        tapAt(320 - 40 - 18, 20);
        EXPECT_EQ(painted(), "Pick");
        EXPECT_EQ(sent(), "");
    }
    script("$('f').value = 'sys:data/docs/notes.txt'");
    only(TagInput).setDefaultValue();
    EXPECT_EQ(sent(), "-");
}

TEST_F(FileViews, TheChosenFileStaysThoughThePageLoadsItsDraftWhenItIsSeenAgain) {
    chooseOnPageWithDraft();
    EXPECT_EQ(sent(), file("data/docs/notes.txt"));
    script("savePageData('d'); document.getElementsByName('f')[0].value = ''; loadPageData('d')");
    EXPECT_TRUE(sent().ends_with("/notes.txt")) << "from the draft: " << sent();
    tapText("notes.txt");
    EXPECT_NE(placeOf("a\" b&c.PDF"), "none") << "the chooser doesn't show the draft's folder: " << painted();
}

TEST_F(FileViews, ADocumentThatIsCorrectedWhileAnotherPageIsOpenIsSentAsItIsThen) {
    chooseOnPageWithDraft();
    write("apps/demo@kest/page/preview.xhtml", "<html><body>preview</body></html>");
    for (const bool isThere : {true, false}) {
        script("open('preview.xhtml')");
        wait();
        write("data/docs/notes.txt", "corrected");
        script("util.execScript('script:clearallcache')");  // which asks all fields for their files
        wait();
        if (!isThere) std::filesystem::remove(file("data/docs/notes.txt"));
        script("close()");
        wait();
        EXPECT_EQ(sent() == file("data/docs/notes.txt"), isThere) << sent();
        EXPECT_TRUE(std::filesystem::exists(sent()))
            << "the draft's copy takes the place of one that has gone";
        if (!isThere) break;
        for (const auto& each : std::filesystem::recursive_directory_iterator(file("data/tmp")))
            EXPECT_NE(each.path().filename(), "notes.txt") << "a copy for each look at another page";
    }
}

TEST_F(FileViews, ADocumentThatIsChosenWhereThePageIsOpenOnceMoreIsSentByBoth) {
    chooseOnPageWithDraft();
    const std::string chosen = sent();
    script("open('draft.xhtml')");
    wait();
    script("close()");
    wait();
    EXPECT_EQ(sent(), chosen) << "nothing else was chosen there";
    for (const bool isReplaced : {true, false}) {
        script("open('draft.xhtml')");
        wait();
        if (isReplaced) {
            tapText("notes.txt");
            tapText("a\" b&c.PDF");
        } else {
            script("document.getElementsByName('f')[0].value = ''");  // all has been sent
        }
        script("close()");
        wait();
        EXPECT_EQ(painted(), isReplaced ? "a\" b&c.PDF" : "Pick");
    }
}

TEST_F(FileViews, EachRecordSendsItsOwnDocumentThoughBothHaveOneName) {
    show("");
    write("apps/demo@kest/page/draft.xhtml",
          "<html><body><input id='f' name='f' type='file' defaultpath='sys:data/docs' "
          "prompt='Pick'/><textarea id='name'/></body></html>");
    open("demo@kest", "draft");
    const std::string path = file("data/docs/notes.txt");
    auto& input = dynamic_cast<InputFileView&>(only(TagInput));
    for (const std::string chosenAgain : {"yes", "no, as the field shows its name already"}) {
        write("data/docs/notes.txt", "notes");
        input.fileChosen(newString(path));
        input.childViewOnStart();
        script("removePageData('2'); savePageData('1'); loadPageData('2')");
        write("data/docs/notes.txt", "another");
        if (chosenAgain == "yes") input.fileChosen(newString(path));
        input.childViewOnStart();
        script("savePageData('2'); loadPageData('1')");
        EXPECT_EQ(NSFileManager::readFile(sent()).view(), "notes") << chosenAgain;
    }
    // A page may keep that field alone.
    write("data/docs/notes.txt", "notes");
    input.fileChosen(newString(path));
    input.childViewOnStart();
    script("saveCtrlData('3', 'f')");
    write("data/docs/notes.txt", "another");
    script("saveCtrlData('4', 'f'); loadCtrlData('3', 'f')");
    EXPECT_EQ(NSFileManager::readFile(sent()).view(), "notes");
    // Nor need the other record have a draft, or one with a file.
    script("saveCtrlData('text', 'name')");
    for (const auto& [there, back] :
         {std::pair("savePageData('5'); loadPageData('none')", "loadPageData('5')"),
          {"savePageData('5'); loadPageData('text')", "loadPageData('5')"},
          {"saveCtrlData('6', 'f'); loadCtrlData('none', 'f')", "loadCtrlData('6', 'f')"}}) {
        write("data/docs/notes.txt", "notes");
        input.fileChosen(newString(path));
        input.childViewOnStart();
        script(there);
        write("data/docs/notes.txt", "another");
        script(back);
        EXPECT_EQ(NSFileManager::readFile(sent()).view(), "notes") << there;
    }
    // Another field's key is no other record.
    input.fileChosen(newString(path));
    input.childViewOnStart();
    script("saveCtrlData('3', 'f'); saveCtrlData('me', 'name')");
    write("data/docs/notes.txt", "corrected");
    script("loadCtrlData('me', 'name'); loadCtrlData('3', 'f')");
    EXPECT_EQ(NSFileManager::readFile(sent()).view(), "corrected");
}

TEST_F(FileViews, AFieldThatThePageEmptiesBeforeItLoadsItsDraftTakesTheFileOfTheDraft) {
    show("");
    for (const std::string empty :
         {"document.getElementsByName('f')[0].value = ''", "document.getElementById('form').reset()"}) {
        write("apps/demo@kest/page/draft.xhtml",
              "<html><body onstop=\"savePageData('d')\" onstart=\"" + empty +
                  "; loadPageData('d')\"><form id='form'>"
                  "<input name='f' type='file' defaultpath='sys:data/docs'/></form></body></html>");
        open("demo@kest", "draft");
        auto& input = dynamic_cast<InputFileView&>(only(TagInput));
        input.setCacheValue({"", {file("data/docs/a\" b&c.PDF")}});
        input.click();
        wait();
        tapText("notes.txt");
        EXPECT_TRUE(input.filePath().ends_with("/a\" b&c.PDF")) << empty << ": " << input.filePath();
    }
}

TEST_F(FileViews, APageCannotNameAnyFileForUpload) {
    show("<input id='f' name='f' type='file' value='sys:data/docs/notes.txt'/>");
    EXPECT_EQ(sent(), "") << "the markup's value only says where the chooser starts";
    for (const auto& [link, path] :
         {std::pair<std::string, std::string>("/etc/passwd", file("apps/demo@kest/page/etc/passwd")),
          {"sys:data/docs/notes.txt", file("data/docs/notes.txt")},
          {"sys:data/sys/setting.xml", ""},
          {"sys:apps/other@kest/config.xml", ""},
          {"sys:../../etc/passwd", ""}}) {
        script("$('f').value = '" + link + "'");
        EXPECT_EQ(sent(), path) << link;
        EXPECT_EQ(script("$('f').value").empty(), path.empty()) << link;
    }
    expectValues({{"$('f').objName", "fileupload"}, {"$('f').defaultpath = ''; $('f').defaultpath", "/"}});
}

TEST_F(FileViews, TheFieldMayGoWhileItsChooserIsOpen) {
    show("<div id='d'><input id='f' type='file' defaultpath='sys:data/docs'/></div>left");
    script("$('f').click(); $('d').innerHTML = ''");
    wait();
    command(R"({"do":"gc"})");
    tapText("notes.txt");
    EXPECT_EQ(painted(), "left");
}

TEST_F(FileViews, AScriptIsCalledBackWithTheChoice) {
    show("home");
    script(
        "(function () { var c = new FileChoice(); c.defaultPath = 'sys:data/docs';"
        "c.onCallback = function (path) { log.push(path) }; c.onCallback = 'ignored'; c.start(); })()");
    wait();
    tapText("Back");
    EXPECT_EQ(script("log.length"), "0");
    script(
        "(function () { var c = new FileChoice(); c.defaultPath = 'sys:data/docs';"
        "c.onCallback = function (path) { log.push(path) }; c.start(); })()");
    wait();
    command(R"({"do":"gc"})");
    tapText("notes.txt");
    EXPECT_EQ(script("log.join()"), file("data/docs/notes.txt"));
}

TEST_F(FileViews, AttachmentsFoldAndOfferTheirActions) {
    show(
        "<div id='d'><fileset id='s' caption='Files' size='2'>"
        "<item id='a' text=' a.doc ' href='http://h/a' options='11'/><item text='b'/><br/><item id='c' "
        "text='c.zip'/>"
        "</fileset></div>end");
    EXPECT_EQ(painted(), "Files a.doc b end");
    tapText("Files");
    EXPECT_EQ(painted(), "Files a.doc b c.zip end");
    tapText("b");
    expectValues({{"$('s').getSelectedItem().text", "b"},
                  {"$('s').items.length", "3"},
                  {"$('s').getItemById('A')", "null"},
                  {"var c = $('s').getItemById('c'); c.text = 'd'; $('s').items[2].text", "d"},
                  {"$('s').collapse(); $('s').caption = 'Two'", "Two"}});
    EXPECT_EQ(painted(), "Two a.doc b end");
    tapText("a.doc");
    EXPECT_NE(placeOf("Download"), "none") << painted();
    EXPECT_NE(placeOf("Preview"), "none");
}

TEST_F(FileViews, ALongTouchOnAnAttachmentSelectsIt) {
    show(
        "<fileset id='s' hidetitle='true' onlongclick=\"log.push($('s').getSelectedItem().text)\">"
        "<item text='a'/><item text='b'/></fileset>");
    command(R"({"do":"press","x":100,"y":80,"ms":1500})");
    EXPECT_EQ(script("log.join()"), "b");
}

TEST_F(FileViews, AttachmentsFitANarrowColumn) {
    show("<fileset style='width:50'><item text='plan.pdf'/></fileset>end");
    EXPECT_EQ(paintedTexts(), "end") << "there is no room for a name";
}

TEST_F(FileViews, AnItemOutlivesItsSet) {
    show("<div id='d'><fileset id='s'><item text='a'/></fileset></div>");
    script("var a = $('s').items[0]; $('d').innerHTML = ''");
    command(R"({"do":"gc"})");
    EXPECT_EQ(script("a.text = 'b'; a.text"), "b");
}

TEST_F(FileViews, TheOnlyActionRunsAtOnce) {
    show(
        "<fileset hidetitle='true'><item text='a&amp;b.doc' href='http://h/a?x=1&amp;y=2' "
        "options='1x'/></fileset>");
    write("data/download/a&b.doc", "");
    tapText("a&b.doc");
    EXPECT_NE(painted().find("a&b.doc"), painted().rfind("a&b.doc"))
        << "asks about the file that is there: " << painted();
}

TEST_F(FileViews, TheSkimButtonOpensTheFolders) {
    show("<input type='skim' value='Look'/>");
    for (const char* caption : {"Look", "data", "docs"}) tapText(caption);
    EXPECT_NE(placeOf("a\" b&c.PDF"), "none") << painted();
}

TEST_F(FileViews, TheSkimButtonFindsAFileBesideItsPage) {
    show("<input type='skim' value='Look' src='plan.txt'/>");
    const std::string plan = activePage()->getUrlPath(newString("plan.txt"))->str();
    NSFileManager::writeFile(plan, "plan");
    tapText("Look");
    wait();
    View& viewer = only(TagFilebrowser);
    EXPECT_EQ(viewer.getPath(viewer.getAttribute(AttrSrc), nullptr)->str(), plan);
}

TEST_F(FileViews, ADownloadIsCopiedIntoTheChosenFolder) {
    show("home");
    write("data/download/plan.txt", "plan");
    OpenFileView::open(*activePage(),
                       OpenFileView::getDownloadFilePathXml(newString("plan.txt"), newString(file("data")),
                                                            newString(file("data/download/plan.txt"))));
    wait();
    tapText("docs");
    ArrayList inputs;
    activePage()->getViews(inputs, TagInput);
    const auto saveAs = [&](const char* name) {
        script(std::string("document.getElementsByName('filename')[0].value = '") + name + "'");
        inputs.at<View*>(1)->onTap(View::WholeView);  // "Save", like the page's title
        wait();
    };
    EXPECT_EQ(inputs.at<View*>(0)->getValue()->str(), "plan.txt");
    for (const char* refused : {"notes.txt", "../plan.txt", ""}) {
        saveAs(refused);
        EXPECT_NE(painted().find("Not saved"), std::string::npos) << refused;
        wait(4000);
    }
    saveAs("new plan.txt");
    EXPECT_TRUE(std::filesystem::exists(file("data/docs/new plan.txt")));
    EXPECT_EQ(painted(), "home");
}

TEST_F(FileViews, TheDownloadPageOpensItsFiles) {
    show("home");
    write("data/download/plan.txt", "plan");
    write("data/download/.~lock.plan.txt#", "a program that has it open");
    DownLoadManager& downloads = *DownLoadManager::getInstance();
    downloads.loadData();
    WinManagerModule& windows = *WinManagerModule::instance();
    windows.createDLPage();
    windows.showSysPage(SysPageDownloads);
    wait();
    ASSERT_NE(placeOf("plan.txt"), "none") << painted();
    EXPECT_EQ(painted().find("lock"), std::string::npos) << painted();
    for (const char* text : {"plan.txt", "Cancel", "plan.txt", "Open"}) tap(text);
    EXPECT_EQ(only(TagFilebrowser).getAttribute(AttrSrc)->str(), file("data/download/plan.txt"));
}

TEST_F(FileViews, NamesInAnArchiveStayNames) {
    const JRef<PreviewDataInfo*> request = new PreviewDataInfo;
    const auto rowsOf = [&](const char* list) {
        return OpenFileView::getPreviewZipFileXhtml(newString(list), *request)->str();
    };
    EXPECT_EQ(rowsOf("<list/>"), "");
    EXPECT_EQ(rowsOf("no list"), "");
    show(rowsOf("<list><item caption='a\" x=\"b' type='txt'/></list>"));
    EXPECT_EQ(painted(), "... a\" x=\"b");
}

}  // namespace
