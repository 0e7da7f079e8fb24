// Trees under fingers and scripts. A row is 48 high; a level indents by 32, and icon and box take 40 each.
#include "support/PageClient.h"

namespace {

class Trees : public PageClient {
  protected:
    void showTree(const std::string& attributes) {
        showPage("<body style='padding:0'><form><tree id='t' name='n' caption='root' " + attributes +
                 "><item id='a' caption='a' value='A' collapsehref='hear(\"opens\")'>"
                 "<item id='a1' caption='a1' value='1' href='hear(\"text\")' checkboxhref='hear(\"box\")'/>"
                 "<item caption='a2' value='2'/></item>stray text"
                 "<item id='b' caption='b'><item caption='b1' value='3' checked='true'/></item>"
                 "</tree></form></body>");
        script("var t = $('t'); function item(id) { return t.getTreeItemById(id) }");
    }
    void tapRow(int row, int x) { tapAt(x, row * 48 + 24); }
    static std::string posted() {
        const JRef<LinkerHashMap*> values = activePage()->getPostParams(nullptr);
        return values->size() > 0 ? values->valueAt(0)->toString()->str() : "nothing";
    }
};

TEST_F(Trees, tapsOpenOneBranchAtATimeAndCheckWhatIsBelow) {
    showTree("checkbox='true'");
    const struct {
        int row, x;
        const char *painted, *heard, *posted;
    } taps[] = {{1, 48, "root a a1 a2 b", "opens", "3"},    {1, 88, "root a a1 a2 b", "", "A;1;2;3"},
                {2, 120, "root a a1 a2 b", "box", "A;2;3"}, {2, 200, "root a a1 a2 b", "text", "A;2;3"},
                {4, 48, "root a b b1", "", "A;2;3"},        {0, 16, "root", "", "A;2;3"}};
    for (const auto& each : taps) {
        SCOPED_TRACE(std::to_string(each.row) + " at " + std::to_string(each.x));
        tapRow(each.row, each.x);
        EXPECT_EQ(painted(), each.painted);
        EXPECT_EQ(heard(), each.heard);
        EXPECT_EQ(posted(), each.posted);
    }
}

TEST_F(Trees, aReadOnlyTreeOpensButKeepsItsBoxes) {
    showTree("checkbox='true' readonly='true'");
    tapRow(1, 48);
    tapRow(2, 120);
    tapRow(2, 200);
    EXPECT_EQ(heard(), "opens box");
    EXPECT_EQ(posted(), "3");
}

TEST_F(Trees, scriptsMoveItemsButNeverIntoThemselves) {
    showTree("manual='true'");
    expectValues({
        {"t.getSelectedItem()", "null"},
        {"t.checkbox = true; item('A').isSelected = true; t.getSelectedItem().map(function (i) { return "
         "i.text })",
         "a,b1"},
        {"item('a').getNextSibling().id + item('a').getPreviousSibling()", "bundefined"},
        {"item('a1').addTreeItem(item('a')); item('a').addTreeItem(item('a')); item('a').parentNode.text",
         "root"},
        {"var n = new TreeItem(); n.text = 'new'; n.click(); n.parentNode", "null"},
        {"item('a').addTreeItem(n); item('b').addTreeItem(n); item('a').childNodes.length", "2"},
        {"n.checkbox + ' ' + n.parentNode.id", "true b"},
        {"t.removeItemById('a1'); t.removeTreeItemAt('x'); t.expandAll(); item('a1')", "null"},
    });
    wait();
    EXPECT_EQ(painted(), "root a a2 b b1 new");
    EXPECT_EQ(script("while (t.childNodes.length) t.removeTreeItemAt(0); t.getSelectedItem().length"), "0");
}

TEST_F(Trees, anItemKeepsTheTicksThatItBrings) {
    const std::string add =
        "function one(value, isTicked, below) { var n = new TreeItem(); n.text = n.value = value; if (below) "
        "n.addTreeItem(below); n.isSelected = isTicked; return n }";
    for (const char* attributes : {"checkbox='true'", "checkbox='true' manual='true'"}) {
        showTree(attributes);
        script(add +
               "t.removeTreeItemAt(0); t.removeTreeItemAt(0);"
               "t.addTreeItem(one('x', true)); t.addTreeItem(one('y', false, one('z', false)));"
               "item('').addTreeItem(one('v', true))");
        EXPECT_EQ(posted(), "x;v") << attributes;
    }
}

TEST_F(Trees, aTapMeansTheItemThatTheFingerCameDownOn) {
    showTree("");
    script("item('b').href = 'hear(\"b\")'; item('a').href = 'hear(\"a\")'");
    wait();
    touch("down", 100, 72);
    script("t.removeTreeItemAt(0)");
    wait();
    touch("up", 100, 72);
    EXPECT_EQ(heard() + painted(), "root b");
    wait(500);  // so long after the first that it is no second tap
    tapRow(1, 100);
    EXPECT_EQ(heard(), "b");
}

TEST_F(Trees, aLinkMayRemoveItsItemOrTheWholeTree) {
    showTree("");
    script(
        "var a = item('a'); a.collapsehref = 't.removeTreeItemAt(0)'; item('b').href = "
        "'document.getElementsByTagName(\"body\")[0].innerHTML = \"gone\"'");
    tapRow(1, 48);
    EXPECT_EQ(painted(), "root b");
    tapRow(1, 200);
    EXPECT_EQ(painted(), "gone");
    script("t = null");
    command(R"({"do":"gc"})");
    EXPECT_EQ(script("a.click(); a.expand(); a.text"), "a");
}

TEST_F(Trees, aScriptTapsAHiddenItemAndAResetClearsTheBoxes) {
    showTree("checkbox='true' manual='true'");
    script("item('a1').checkboxClick()");
    wait();
    EXPECT_EQ(painted(), "root a a1 a2 b");
    EXPECT_EQ(heard(), "box");
    EXPECT_EQ(posted(), "1;3");
    script("document.getElementsByTagName('form')[0].reset()");
    EXPECT_EQ(posted(), "");
}

TEST_F(Trees, anItemOfAScriptFetchesItsChildrenWhenItOpens) {
    showTree("");
    script(
        "function made(text) { var n = new TreeItem(); n.text = text; return n }"
        "var c = made('c'); c.iscollapse = true; c.collapsehref = 'c.addTreeItem(made(\"c1\"))';"
        "t.addTreeItem(c)");
    wait();
    tapRow(3, 48);
    EXPECT_EQ(painted(), "root a b c c1");
}

}  // namespace
