#include "platform/controls/UISlider.h"
#include "support/PageClient.h"

namespace {

using Sliders = PageClient;

TEST_F(Sliders, mendBoundsAndStepsThatDoNotFit) {
    showPage(
        "<body><slider id='a'/><slider id='b' minvalue='5' maxvalue='4' value='9'/>"
        "<slider id='c' maxvalue='10' value='20' step='50'/><slider id='d' maxvalue='0.001'/>"
        "<slider id='e' minvalue='-10' maxvalue='0' step='2'/></body>");
    script("function all(id) { var s = $(id); return [s.minvalue, s.maxvalue, s.value, s.step].join(' ') }");
    expectValues({{"all('a')", "0.0 1.0 0.0 0.01"},
                  {"all('b')", "5 5 5 1"},
                  {"all('c')", "0.0 10 0.0 0.1"},
                  {"all('d')", "0.0 0.001 0.0 0.00001"},
                  {"all('e')", "-10 0 -10 2"}});
}

TEST_F(Sliders, sendWhatTheyShow) {
    showPage(
        "<body><form id='f'><slider id='s' name='s' minvalue='5' maxvalue='20' step='1'/></form></body>");
    script("var s = $('s'); function all() { return s.value + ' ' + $('f').getSubmitData()[0].value }");
    expectValues({{"s.value = '15'; s.maxvalue = '8'; all()", "8 8"},
                  {"s.maxvalue = '7.5'; all()", "7.5 7.5"},
                  {"s.maxvalue = '20'; all()", "15 15"},
                  {"s.value = '2'; all()", "5 5"},
                  {"s.value = '7.50'; all()", "7.50 7.50"},
                  {"s.value = ''; all()", " "},
                  {"s.value = '7'; s.step = '5'; all()", "7 7"}});
    EXPECT_EQ(std::dynamic_pointer_cast<UISlider>(view("s").sysView->subviews().front())->value(), 7);
}

TEST_F(Sliders, snapWhenTheFingerLiftsAndTellThePage) {
    showPage("<body style='padding:0'><slider id='s' maxvalue='10' isshowtoast='false'/></body>");
    script("var s = $('s'); s.onchange = 'hear(s.value)'");
    const struct {
        const char* change;
        int to;
        const char* heard;
        int from = 12;
        int toHeight = 14;
    } drags[] = {{"s.step = '2.5'", 170, "5.0"},
                 {"s.step = '3'", 319, "10"},
                 {"s.step = '0'", 160, "5"},
                 {"s.step = '1'", 160, "5", 160},      // a tap beside the thumb
                 {"s.step = '1'", 163, "", 160, 200},  // that scrolls the page
                 {"s.step = '10'", 60, ""},
                 {"s.step = '1'; s.maxvalue = '20'", 319, "20"},
                 {"s.disabled = true", 160, ""},
                 {"s.disabled = false; s.readonly = true", 160, ""},
                 {"", 160, "", 160}};
    for (const auto& each : drags) {
        script(std::string("s.value = '0'; ") + each.change);
        drag(each.from, 14, each.to, each.toHeight);
        EXPECT_EQ(heard(), each.heard) << each.change;
    }
    script("s.readonly = false; s.value = '0'");
    touch("down", 12, 14);
    touch("move", 14, 19);  // the finger trembles
    touch("move", 160, 19);
    touch("up", 160, 19);
    EXPECT_EQ(heard(), "10");

    script("s.value = '0'");
    touch("down", 12, 14);
    touch("move", 160, 14);
    script("s.value = '2'");  // such as the time of what plays
    touch("up", 160, 14);
    EXPECT_EQ(heard(), "10");
}

}  // namespace
