// The file chooser: what it offers, how it walks, and that it stays inside the storage root.
#include <filesystem>

#include "html/view/files/FileBrowserSelectView.h"
#include "support/PageOnScreen.h"

namespace {

struct Opener : Object, FileChoiceRole {
    void fileChosen(const JRef<String*>& path) override { chosen += path->str(); }
    std::string chosen;
};

class FileChooser : public PageOnScreen {
  protected:
    void SetUp() override {
        PageOnScreen::SetUp();
        write("a/v1.2/a/Report.PDF", std::string(1048575, 'x'));
        write("a/v1.2/a/notes.txt", "not offered");
        write("a/v1.2/a/.hidden.pdf", "");
        std::filesystem::create_directory_symlink("/etc", file("a/out"));
    }
    void tapText(const std::string& text) {
        tapAt(200, std::stoi(placeOf(text).substr(placeOf(text).find(',') + 1)) + 5);
    }
};

TEST_F(FileChooser, PathsThatAreNoFolderOfTheRootStartAtTheRoot) {
    for (const std::string& path :
         {std::string(), std::string("/etc"), file("a/../.."), file("a/out"), file("missing")})
        EXPECT_EQ(FolderWalk(path, "").shownPath(), "/") << path;
    const FolderWalk inside(file("a/v1.2/../"), "");
    EXPECT_EQ(inside.shownPath(), "/a/");
    EXPECT_EQ(inside.entries().size(), 1U);
}

TEST_F(FileChooser, BeginsAtTheFolderThatAPageNames) {
    for (const auto& [path, begin] : {std::pair("sys:a/v1.2", "/a/v1.2/ "),
                                      {"res:page", "/apps/demo@kest/page/ "},
                                      {"../theme", "/apps/demo@kest/theme/ "},
                                      {"../../../..", "/ "},
                                      {"/", "/ "},
                                      {"", "/ "}}) {
        write("apps/demo@kest/theme/a.txt", "");
        show("<filebrowserselect path='" + std::string(path) + "'/>");
        EXPECT_TRUE(painted().starts_with(begin)) << path << painted();
    }
}

TEST_F(FileChooser, TheUserWalksDownAndUpAndPicksAFile) {
    show("<filebrowserselect path='" + file("a") + "' filter='DOC | pdf'/>");
    const JRef<Opener*> opener = new Opener;
    activePage()->params->put(newString(FileChoiceKey), opener);
    tapText("v1.2(1)");
    tapText("a(1)");
    EXPECT_TRUE(painted().starts_with("/a/v1.2/a/ Report.PDF ")) << painted();
    EXPECT_TRUE(texts().find(" 1024.0KB") != std::string::npos) << texts();
    EXPECT_EQ(placeOf("notes.txt"), "none");

    tapAt(100, 28);            // drops down "/", "a", "v1.2", "a"
    tapAt(200, 56 + 48 + 20);  // the first "a"
    EXPECT_TRUE(painted().starts_with("/a/ v1.2(1)")) << painted();
    for (int i = 0; i < 2; ++i) tapAt(290, 28);
    EXPECT_TRUE(painted().starts_with("/ ")) << painted();

    for (const char* title : {"a(1)", "v1.2(1)", "a(1)", "Report.PDF"}) tapText(title);
    wait();
    EXPECT_EQ(opener->chosen, file("a/v1.2/a/Report.PDF"));
    EXPECT_EQ(placeOf("Report.PDF"), "none");
}

}  // namespace
