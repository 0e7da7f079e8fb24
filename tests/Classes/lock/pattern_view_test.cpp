// Patterns that a finger draws through the nine circles.
#include "Classes/lock/PqPasswordView.h"
#include "support/TestScreen.h"

namespace {

class PatternView : public TestScreen, public Weakable, public PqPasswordViewDelegate {
  protected:
    PatternView() { grid->setDelegate(WeakRef<PqPasswordViewDelegate>(this)); }
    void passwordView(const std::string& pattern) override {
        drawn = pattern;
        grid->setIsError(true);
    }
    void draw(const std::vector<CGPoint>& stroke) {
        drawn = "nothing";
        down(stroke.front());
        for (const CGPoint point : stroke) move(point);
        up(stroke.back());
    }

    std::shared_ptr<PqPasswordView> grid = add<PqPasswordView>({0, 0, 280, 280});
    std::string drawn;
};

}  // namespace

TEST_F(PatternView, tellsTheCirclesThatWereTouched) {
    const struct {
        std::vector<CGPoint> stroke;
        const char* pattern;
    } cases[] = {
        {{{40, 40}, {140, 140}, {240, 240}}, "048"},
        {{{40, 40}, {240, 40}, {40, 40}, {40, 140}}, "023"},  // neither the one between nor one twice
        {{{40, 40}, {110, 40}, {211, 40}}, "02"},             // the rim is outside
        {{{90, 90}, {140, 140}}, "nothing"},
    };
    for (const auto& each : cases) {
        draw(each.stroke);
        EXPECT_EQ(drawn, each.pattern);
    }
}

TEST_F(PatternView, showsAWrongPatternForASecond) {
    const uint32_t empty = colorAt(40, 60);
    draw({{40, 40}, {140, 40}});
    step(0.9);
    EXPECT_NE(colorAt(40, 60), empty);
    down({240, 240});
    step(0.5);
    EXPECT_TRUE(grid->isTracking() && !grid->isError())
        << "the end of the last pattern leaves the next alone";
    up({240, 240});
    step(1.1);
    EXPECT_FALSE(grid->isTracking() || grid->isError());
    EXPECT_EQ(colorAt(40, 60), empty);
}
