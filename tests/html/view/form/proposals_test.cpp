// The text line that proposes texts.
#include "support/PageClient.h"

namespace {

class Proposals : public PageClient {
  protected:
    void showLine(const std::string& attributes) {
        showPage("<body style='padding:0' id='body'><input id='i' type='autocompletetext' " + attributes +
                 "><option>XABY</option><option>A B</option><option>cab</option><option>cab</option>"
                 "<option>last</option></input></body>");
        tapAt(100, 10);
    }
    void type(const std::string& text) {
        command(R"({"do":"type","text":")" + text + "\"}");
        wait();
    }
};

TEST_F(Proposals, followTheKeysAndFillTheLine) {
    showLine("ontextchanged='hear($(\"i\").value)' onchange='hear(\"changed\")'");
    EXPECT_EQ(painted(), "XABY A B cab");
    type("ab");
    EXPECT_EQ(painted(), "ab XABY cab");
    heard();
    tap("cab");
    EXPECT_EQ(painted(), "cab");
    EXPECT_EQ(heard(), "cab");
    command(R"({"do":"key","name":"Return"})");
    wait();
    EXPECT_EQ(heard(), "changed");
}

TEST_F(Proposals, showAboveALineThatSlidesUpForTheKeyboard) {
    showPage(
        "<body style='padding:0'><div style='height:400px'/><input type='autocompletetext'>"
        "<option>one</option><option>two</option></input></body>");
    feed("keyboard", "216");
    tapAt(100, 410);
    EXPECT_EQ(painted(), "one two");
}

TEST_F(Proposals, mayComeLateAndGoWithTheirLine) {
    showLine("");
    type("q");
    EXPECT_EQ(painted(), "q");
    EXPECT_EQ(script("$('i').add('quince'); $('i').add('quark', 0); $('i').length"), "6");
    wait();
    EXPECT_EQ(painted(), "q quark quince");
    script("$('body').innerHTML = 'gone'");
    wait();
    EXPECT_EQ(painted(), "gone");
}

}  // namespace
