#include "platform/controls/UILabel.h"
#include "platform/scroll/UITableView.h"
#include "support/TestScreen.h"

namespace {

struct Rows : Weakable, UITableViewDataSource, UITableViewDelegate {
    std::vector<std::string> titles;
    std::string asked;
    int made = 0;
    std::optional<NSIndexPath> chosen;

    int numberOfRowsInSection(UITableView&, int) override { return static_cast<int>(titles.size()); }
    CGFloat heightForRowAtIndexPath(UITableView&, const NSIndexPath& path) override {
        asked += 'h';
        return path.row % 2 ? 50 : 30;
    }
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView& table,
                                                           const NSIndexPath& path) override {
        asked += 'c';
        auto cell = table.dequeueReusableCellWithIdentifier("row");
        if (!cell) cell = std::make_shared<UITableViewCell>(UITableViewCellStyle::Default, "row"), ++made;
        cell->textLabel()->setText(titles[static_cast<size_t>(path.row)]);
        return cell;
    }
    void didSelectRowAtIndexPath(UITableView&, const NSIndexPath& path) override { chosen = path; }
};

class Table : public TestScreen {
  protected:
    Table() {
        for (int i = 0; i < 100; ++i) rows.titles.push_back(std::to_string(i));
        table = add<UITableView>({0, 80, 320, 400});
        table->setDataSource(&rows);
        table->setDelegate(&rows);
        Display::main().drawIfNeeded();
    }
    /// The titles on the screen, from top to bottom.
    std::string shown() const {
        std::string all;
        for (const auto& cell : table->visibleCells()) all += cell->textLabel()->text() + " ";
        return all;
    }
    Rows rows;
    std::shared_ptr<UITableView> table;
};

}  // namespace

TEST_F(Table, AsksAllHeightsBeforeTheFirstCellAndUsesCellsAgain) {
    EXPECT_EQ(rows.asked, std::string(100, 'h') + std::string(10, 'c'));
    EXPECT_EQ(table->contentSize().height, 4000);
    EXPECT_EQ(shown(), "0 1 2 3 4 5 6 7 8 9 ");
    for (int y = 0; y <= 3600; y += 25) table->setContentOffset({0, static_cast<CGFloat>(y)});
    EXPECT_EQ(shown(), "90 91 92 93 94 95 96 97 98 99 ");
    EXPECT_LE(rows.made, 12);
    tap({100, 100});
    EXPECT_EQ(rows.chosen, (NSIndexPath{0, 90}));
    EXPECT_EQ(table->indexPathForRowAtPoint({0, 3979}), (NSIndexPath{0, 99}));
    EXPECT_EQ(table->indexPathForRowAtPoint({0, 4000}), std::nullopt);
}

TEST_F(Table, RowsComeAndGoWithoutLosingTheOthers) {
    const auto kept = table->cellForRowAtIndexPath({0, 3});
    table->beginUpdates();
    rows.titles.erase(rows.titles.begin() + 1);
    rows.titles.insert(rows.titles.begin(), {"a", "b"});
    table->deleteRowsAtIndexPaths({{0, 1}}, UITableViewRowAnimation::None);
    table->insertRowsAtIndexPaths({{0, 0}, {0, 1}}, UITableViewRowAnimation::Top);
    table->endUpdates();
    EXPECT_EQ(shown(), "a b 0 2 3 4 5 6 7 8 ");
    EXPECT_EQ(table->cellForRowAtIndexPath({0, 4}), kept);
}

TEST_F(Table, ARowInsertedAboveDuringADragLeavesTheOthersStill) {
    table->setContentOffset({0, 400});
    down({100, 300});
    move({100, 260});
    const auto cell = table->visibleCells().front();
    const CGFloat before = cell->convertPointToView({}, nullptr).y;
    rows.titles.insert(rows.titles.begin(), "new");
    rows.titles.insert(rows.titles.begin(), "newer");
    table->insertRowsAtIndexPaths({{0, 0}, {0, 1}}, UITableViewRowAnimation::None);
    EXPECT_EQ(cell->convertPointToView({}, nullptr).y, before);
    move({100, 250});
    EXPECT_EQ(cell->convertPointToView({}, nullptr).y, before - 10) << "the drag goes on from there";
    up({100, 250});
}

TEST_F(Table, OnlyATapMeansARow) {
    for (const CGPoint to : {CGPoint{200, 150}, CGPoint{112, 150}, CGPoint{100, 165}}) {
        drag({100, 150}, to, 1);
        EXPECT_FALSE(rows.chosen) << to.x << ", " << to.y;
        step(1);
    }
    down({100, 150});
    move({160, 150});
    move({100, 150});
    up({100, 150});
    EXPECT_FALSE(rows.chosen) << "there and back";
    drag({100, 150}, {104, 152}, 0.1);
    EXPECT_TRUE(rows.chosen);
}

TEST_F(Table, ADoubleTapMeansOneRowHoweverItsCellsAreUsed) {
    struct Changing : Rows {
        void didSelectRowAtIndexPath(UITableView& table, const NSIndexPath& path) override {
            heard += titles[size_t(path.row)] + " ";
            if (deletes) titles.erase(titles.begin() + path.row);
            if (animated) return table.deleteRowsAtIndexPaths({path}, UITableViewRowAnimation::Fade);
            table.reloadData();
        }
        std::string heard;
        bool deletes = false, animated = false;
    } changing;
    changing.titles = rows.titles;
    table->setDataSource(&changing);
    table->setDelegate(&changing);
    for (const auto& [deletes, animated, heard] :
         {std::tuple{false, false, "2 2 "}, {true, false, "2 "}, {true, true, "3 "}}) {
        changing.deletes = deletes;
        changing.animated = animated;
        changing.heard.clear();
        for (int i = 0; i < 2; ++i) {
            tap({100, 170});
            step(0.1);
        }
        EXPECT_EQ(changing.heard, heard);
        step(1);
    }
}

TEST_F(Table, AFingerOnDeleteNeverMeansARowThatHasComeUnderItSince) {
    struct Changing : Rows {
        bool canEditRowAtIndexPath(UITableView&, const NSIndexPath&) override { return true; }
        void commitDeletionOfRowAtIndexPath(UITableView&, const NSIndexPath& path) override {
            deleted += titles[size_t(path.row)];
        }
        std::string deleted;
    } changing;
    changing.titles = {"old"};
    table->setDataSource(&changing);
    table->setEditing(true, false);
    for (const auto& [arrives, deleted] : {std::pair{true, ""}, {false, "new"}}) {
        table->reloadData();
        step(1);
        down({300, 95});
        if (arrives) changing.titles.insert(changing.titles.begin(), "new");
        if (arrives) table->reloadData();
        step(0.1);
        up({300, 95});
        EXPECT_EQ(changing.deleted, deleted);
    }
}

TEST_F(Table, AFingerSlidesAlongTheLettersOfTheIndex) {
    struct Sections : Rows {
        int numberOfSectionsInTableView(UITableView&) override { return 5; }
        std::vector<std::string> sectionIndexTitlesForTableView(UITableView&) override {
            return {"A", "B", "B", "C", "D"};
        }
    } sections;
    sections.titles = rows.titles;
    table->setDataSource(&sections);
    table->setDelegate(&sections);
    Display::main().drawIfNeeded();
    const auto section = [&] { return table->indexPathForRowAtPoint(table->contentOffset())->section; };
    down({310, 85});
    std::string way;
    for (int y = 120; y < 480; y += 80) {
        move({310, static_cast<CGFloat>(y)});
        way += std::to_string(section());
    }
    up({310, 440});
    step(1);
    EXPECT_EQ(way + std::to_string(section()), "012344");
    // Also while the rows still run: the letters don't.
    down({100, 100});
    for (CGFloat y = 100; y <= 300; y += 50) move({100, y});
    up({100, 300});
    down({310, 440});
    up({310, 440});
    step(1);
    EXPECT_EQ(section(), 4);
}

TEST_F(Table, TheLettersMayGoWhileAFingerIsOnThem) {
    struct Sections : Rows {
        std::vector<std::string> letters{"A", "B"};
        int numberOfSectionsInTableView(UITableView&) override { return static_cast<int>(letters.size()); }
        std::vector<std::string> sectionIndexTitlesForTableView(UITableView&) override { return letters; }
    } sections;
    sections.titles = rows.titles;
    table->setDataSource(&sections);
    table->setDelegate(&sections);
    Display::main().drawIfNeeded();
    down({310, 100});
    for (const unsigned left : {0u, 1u}) {
        sections.letters.assign(left, "C");
        table->reloadData();
        step(0.1);
        move({310, 440});
        EXPECT_EQ(table->contentOffset().y, 0);
    }
    up({310, 440});
}
