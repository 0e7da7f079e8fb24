// The panel that says "wait".
#include "support/PageClient.h"

TEST_F(PageClient, AProgressPanelTakesTouchesAndGoesWithTheFocus) {
    showPage(
        "<body style='padding:0;background-color:#ffffff'><div href='hear(1)'><progressbar "
        "id='p'/></div></body>");
    EXPECT_EQ(frames("p"), "0 0 300 195");
    EXPECT_LT(colorAt(60, 100), "#800000") << "the wheel is white, and needs a dark panel";
    tapAt(60, 100);
    EXPECT_EQ(heard(), "");

    view("p").setFocus(false);
    wait();
    EXPECT_EQ(frames("p"), "0 0 300 195");  // only the client's own progress page closes
    EXPECT_EQ(colorAt(60, 100), "#FFFFFF");
}
