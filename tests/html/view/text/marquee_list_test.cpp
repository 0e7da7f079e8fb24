// Captions that take turns in one line.
#include "support/PageClient.h"

namespace {

using MarqueeList = PageClient;

TEST_F(MarqueeList, aTapOpensTheCaptionThatItHasTouched) {
    showPage(
        "<body style='padding:0'><marqueelist><item caption='one' href=\"hear('one')\"/>"
        "<item caption='two' href=\"hear('two')\"/></marqueelist></body>");
    const std::string first = painted();
    for (int i = 0; painted() == first && i < 100; ++i) wait(50);
    wait(2900);
    const std::string touched = painted();
    touch("down", 10, 5);
    wait(200);
    touch("up", 10, 5);
    wait();
    EXPECT_EQ(heard(), touched);
    wait(3000);
    EXPECT_EQ(painted(), first) << "then the next one comes";
}

}  // namespace
