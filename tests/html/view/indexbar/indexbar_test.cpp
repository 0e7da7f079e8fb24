#include "html/view/indexbar/IndexbarTableView.h"
#include "platform/controls/UILabel.h"
#include "support/PageClient.h"
#include "support/TestScreen.h"

namespace {

class Owner : public Weakable, public IndexbarOwner {
  public:
    void didSelectRowAtIndexPath(const NSIndexPath& path) override { chosen = path; }
    NSIndexPath chosen{-1, -1};
};

}  // namespace

TEST_F(TestScreen, AnIndexBarJumpsToLettersAndReportsTappedRows) {
    auto sections = std::make_shared<std::vector<SectionAttribute>>();
    for (const std::string letter : {"A", "B", "C"}) {
        SectionAttribute section{letter + " names", letter, {}};
        for (int i = 0; i < 10; ++i) {
            IndexBarItemAttribute item;
            item.caption = letter + std::to_string(i);
            item.sndCaption = i % 2 ? "" : "below";
            section.items.push_back(item);
        }
        sections->push_back(section);
    }
    auto settings = std::make_shared<IndexbarVariables>();
    settings->width = 320;
    settings->hasSndCaption = true;
    settings->footerText = "30 names";
    const auto view = std::make_shared<IndexbarTableView>(CGRect{0, 0, 320, 480}, sections, settings);
    const auto owner = std::make_shared<Owner>();
    view->setOwner(owner.get());
    window->addSubview(view);
    const auto tip = std::dynamic_pointer_cast<UILabel>(view->subviews().back());
    step(0.1);

    tap({312, 240});
    EXPECT_EQ(tip->text(), "B");
    step(0.4);
    tap({312, 240});
    step(0.4);
    EXPECT_FALSE(tip->isHidden()) << "the second choice keeps the tip up";
    step(0.2);
    EXPECT_TRUE(tip->isHidden());
    tap({100, 60});
    EXPECT_EQ(owner->chosen, (NSIndexPath{1, 0}));

    tap({312, 470});
    EXPECT_EQ(tip->text(), "C");
    view->tableView()->scrollToRowAtIndexPath({2, 10}, UITableViewScrollPosition::Bottom, false);
    step(1);
    owner->chosen = {};
    tap({100, 470});  // the last row only tells how many there are
    EXPECT_EQ(owner->chosen, (NSIndexPath{}));
}

TEST_F(PageClient, AnIndexBarTakesItsRowsFromMarkupAndThenFromScripts) {
    showPage(
        "<body><indexbar id='i'><section text='First' indextext='F'>"
        "<item caption=' Ada ' href='hear(1)'/></section></indexbar></body>");
    tap("Ada");
    expectValues(
        {{"$('i').loadData(null)", "false"},
         {"$('i').loadData({indexbar: {footertext: 'end'}})", "false"},
         {"$('i').loadData({indexbar: {}, sections: [{text: 'Second', indextext: 'S', items: "
          "[{caption: 'B \"o\"', href: 'hear(2); $(\"i\").loadData({indexbar: {}, sections: []})'}]}]})",
          "true"}});
    wait();
    EXPECT_EQ(placeOf("Ada"), "none");
    EXPECT_NE(placeOf("end"), "none");
    tap("B \"o\"");
    EXPECT_EQ(heard(), "1 2");
    EXPECT_EQ(placeOf("Second"), "none");
}

TEST_F(PageClient, ARowIsTappedAlsoAtItsEndWhereAnIndexBarHasNoLetters) {
    showPage(
        "<body><indexbar isshowsectionheader='false'><section text='Today'>"
        "<item caption='Ada' href='hear(1)'/></section></indexbar></body>");
    quickTap(312, 20);
    wait();
    EXPECT_EQ(heard(), "1");
}

TEST_F(PageClient, ARowOfAnIndexBarActsAfterTheEditThatItEnds) {
    showPage(
        "<body><input id='a' onchange=\"hear('counted')\"/><indexbar style='height:200'>"
        "<section text='First' indextext='F'><item caption='Ada' href=\"hear('called')\"/></section>"
        "</indexbar></body>");
    script("$('a').setFocus()");
    wait();
    Display::main().typeText("7");
    tap("Ada");
    wait();
    EXPECT_EQ(heard(), "counted called");
}
