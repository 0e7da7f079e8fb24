// Controls that choose, rows that are deleted, and a finger that rests.

#include "platform/controls/UIDatePicker.h"
#include "platform/controls/UIPageControl.h"
#include "platform/controls/UISegmentedControl.h"
#include "platform/controls/UISwitch.h"
#include "platform/scroll/UITableView.h"
#include "platform/views/UIGestureRecognizer.h"
#include "support/TestScreen.h"

namespace {

using Choosing = TestScreen;

struct Rows : Weakable, UITableViewDataSource {
    std::string letters = "abc";
    int numberOfRowsInSection(UITableView&, int) override { return static_cast<int>(letters.size()); }
    std::shared_ptr<UITableViewCell> cellForRowAtIndexPath(UITableView&, const NSIndexPath&) override {
        return std::make_shared<UITableViewCell>();
    }
    bool canEditRowAtIndexPath(UITableView&, const NSIndexPath& path) override { return path.row > 0; }
    void commitDeletionOfRowAtIndexPath(UITableView& table, const NSIndexPath& path) override {
        letters.erase(static_cast<size_t>(path.row), 1);
        table.deleteRowsAtIndexPaths({path}, UITableViewRowAnimation::None);
    }
};

}  // namespace

TEST_F(Choosing, OnlyTheUsersChangesAreReported) {
    const auto toggle = add<UISwitch>({0, 100, 0, 0});
    const auto dots = add<UIPageControl>({0, 200, 320, 36});
    const auto segments = std::make_shared<UISegmentedControl>(std::vector<std::string>{"a", "b"});
    segments->setFrame({0, 300, 320, 34});
    window->addSubview(segments);
    int changes = 0;
    for (UIControl* control : std::initializer_list<UIControl*>{toggle.get(), dots.get(), segments.get()})
        control->addTarget(
            nullptr, [&](UIControl&) { ++changes; }, UIControlEventValueChanged);
    toggle->setOn(true);
    dots->setNumberOfPages(2);
    segments->setSelectedSegmentIndex(0);

    for (const CGPoint nothingNew : {CGPoint{10, 210}, CGPoint{10, 310}}) tap(nothingNew);
    EXPECT_EQ(changes, 0);
    for (const CGPoint at : {CGPoint{10, 110}, CGPoint{300, 210}, CGPoint{300, 210}, CGPoint{300, 310}})
        tap(at);
    EXPECT_EQ(changes, 3);
    EXPECT_FALSE(toggle->isOn());
    EXPECT_EQ(dots->currentPage(), 1);
    EXPECT_EQ(segments->selectedSegmentIndex(), 1);
}

TEST_F(Choosing, RowsAreDeletedBySwipeOrWhileEditing) {
    Rows rows;
    const auto table = add<UITableView>({0, 100, 320, 300});
    table->setDataSource(&rows);
    drag({250, 120}, {100, 120});
    tap({300, 120});
    EXPECT_EQ(rows.letters, "abc") << "the first row may not be deleted";
    drag({250, 160}, {100, 160});
    tap({50, 210});
    tap({300, 160});
    EXPECT_EQ(rows.letters, "abc") << "a touch elsewhere takes the offer back";
    drag({250, 160}, {100, 160});
    tap({300, 160});
    EXPECT_EQ(rows.letters, "ac");
    step(1);  // else the next tap would be a second one, which isn't meant for the next row
    table->setEditing(true, false);
    step(1);  // or the tap would be the second one of a double tap
    tap({300, 160});
    EXPECT_EQ(rows.letters, "a");
}

TEST_F(Choosing, ASwipeOffersNoRowThatHasComeInThePlaceOfItsOwn) {
    Rows rows;
    const auto table = add<UITableView>({0, 100, 320, 300});
    table->setDataSource(&rows);
    step(0.1);
    down({250, 160});
    rows.letters = "xabc";
    table->reloadData();
    step(0.05);
    move({170, 160});
    move({100, 160});
    up({100, 160});
    step(1);
    tap({300, 160});
    EXPECT_EQ(rows.letters, "xabc");
}

TEST_F(Choosing, ALongPressTakesTheTouchFromTheView) {
    const auto toggle = add<UISwitch>({0, 100, 0, 0});
    std::vector<UIGestureRecognizerState> states;
    toggle->addGestureRecognizer(std::make_shared<UILongPressGestureRecognizer>(
        nullptr, [&](UIGestureRecognizer& press) { states.push_back(press.state()); }));
    tap({10, 110});
    step(1);
    EXPECT_TRUE(states.empty());
    const std::vector whole{UIGestureRecognizerState::Began, UIGestureRecognizerState::Ended};
    down({10, 110});
    step(0.6);
    up({10, 110});
    EXPECT_EQ(states, whole);
    states.clear();
    step(1);
    Display::main().touch(UITouchPhase::Began, {10, 110}, 0, 100);
    Display::main().touch(UITouchPhase::Ended, {10, 110}, 0, 100.6);
    EXPECT_EQ(states, whole) << "the client was busy meanwhile";
    EXPECT_TRUE(toggle->isOn()) << "only the tap turned it";
}

TEST_F(Choosing, AWheelSaysWhereItIsGoing) {
    const auto picker = add<UIDatePicker>({0, 80, 320, 216});
    const NSDateFormatter format("yyyy-MM-dd HH:mm:ss");
    const auto value = [&] { return format.stringFromDate(picker->date()); };
    const auto show = [&](UIDatePickerMode mode) {
        picker->setDatePickerMode(mode);
        picker->setDate(*format.dateFromString("2014-03-31 09:30:10"));
        step(0.1);
    };
    // The column, how far and how fast the finger goes.
    for (const auto& [x, way, seconds] : {std::tuple{40.0, -100.0, 0.1},
                                          {40.0, -30.0, 0.5},
                                          {160.0, -60.0, 0.1},
                                          {160.0, 40.0, 0.4},
                                          {280.0, 80.0, 0.1},
                                          {280.0, -200.0, 0.1}})
        for (const UIDatePickerMode mode : {UIDatePickerMode::Date, UIDatePickerMode::Time}) {
            show(mode);
            EXPECT_EQ(value(), "2014-03-31 09:30:10");
            drag({x, 188}, {x, 188 + way}, seconds);
            const std::string chosen = value();
            step(0.3);
            EXPECT_EQ(value(), chosen) << "while it rolls";
            step(3);
            EXPECT_EQ(value(), chosen) << "at rest";
        }
    show(UIDatePickerMode::Date);
    drag({160, 188}, {160, 232}, 1);  // one month back, which has fewer days
    EXPECT_EQ(value(), "2014-02-28 09:30:10");
    step(3);
    EXPECT_EQ(value(), "2014-02-28 09:30:10");
    show(UIDatePickerMode::Time);
    Display::main().wheel({160, 188}, {0, 40});
    EXPECT_EQ(value(), "2014-03-31 09:31:10");
    step(1);
    EXPECT_EQ(value(), "2014-03-31 09:31:10");
}

TEST_F(Choosing, AMonthKeepsItsDaysThoughAFingerHoldsItsWheel) {
    const auto picker = add<UIDatePicker>({0, 80, 320, 216});
    const NSDateFormatter format("yyyy-MM-dd");
    const auto turnMonths = [&](const char* date, double way, double pause, double wayBack) {
        picker->setDate(*format.dateFromString(date));
        step(0.1);
        drag({160, 188}, {160, 188 + way}, 0.3);
        step(pause);
        drag({160, 188}, {160, 188 + wayBack}, 0.8);
        step(2);
    };
    turnMonths("2014-11-30", -150, 0.03, 0);  // pulled past its end, which springs back under the finger
    drag({280, 188}, {280, 100}, 1);
    EXPECT_EQ(format.stringFromDate(picker->date()), "2014-12-31");
    turnMonths("2014-01-31", -30, 0.05, 100);
    EXPECT_EQ(format.stringFromDate(picker->date()), "2014-01-31") << "February has only passed";
}

TEST_F(Choosing, AWheelMayGoWhileAFingerHoldsIt) {
    auto picker = add<UIDatePicker>({0, 80, 320, 216});
    step(0.1);
    down({40, 188});
    for (const CGFloat y : {166.0, 144.0}) move({40, y});  // to the next year
    step(0.2);
    picker->removeFromSuperview();
    picker.reset();
    up({40, 144});
}
