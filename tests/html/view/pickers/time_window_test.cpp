// A script asks for a date or a time.
#include <gtest/gtest.h>

#include "platform/device/DeviceRecord.h"
#include "support/RunningClient.h"

namespace {

class TimeWindows : public RunningClient {
  protected:
    TimeWindows() {
        install("demo@acme", {{"index", "<html><head><script>var log = [];</script></head><body/></html>"}});
        start();
        feed("date", R"("2020-03-05T12:34:56")");
        open("demo@acme", "index");
    }
};

TEST_F(TimeWindows, answerInTheFormatThatFitsTheMode) {
    const struct {
        const char *mode, *format, *initial, *before, *picked;
    } cases[] = {
        {"date", "dd.MM.yyyy", "2014-05-17", "yyyy-MM-dd 2014-05-17", "2014-05-17"},
        {"date", "YYYY/MM/DD", "2014/05/17", "yyyy/MM/dd 2014/05/17", "2014-05-17"},
        {"date", "yyyy/mm", "2014-05", "yyyy/MM 2014/05", "2014-05"},
        {"date", "yyyy-MM-dd", "9999-12-31", "yyyy-MM-dd 9999-12-31", "9999-12-31"},
        {"date", "yyyy-mm", "9999-12", "yyyy-MM 9999-12", "9999-12"},
        {"date", "yyyy-mm", "0812-01", "yyyy-MM 0812-01", "0812-01"},
        {"other", "yyyy-MM-dd", "9:30", "yyyy-MM-dd 2020-03-05", "2020-03-05"},
        {"TIME", "hh:mm", "09:30", "HH:mm 09:30", "09:30"},
        {"time", "yyyy", "21:30:00", "HH:mm:ss 21:30:00", "21:30:00"},
    };
    for (const auto& one : cases) {
        EXPECT_EQ(script(std::string("t = new TimeWindow(); t.mode = '") + one.mode + "'; t.format = '" +
                         one.format + "'; t.initialvalue = '" + one.initial + "'; t.format + ' ' + t.result"),
                  one.before);
        // The second time it starts from what was picked.
        for (int round = 0; round < 2; ++round) {
            script("t.startWindow()");
            wait();
            if (round == 0)
                tap("OK");
            else
                command(R"({"do":"key","name":"Return"})");
            wait();
            EXPECT_EQ(script("t.isSuccess() && t.result"), one.picked);
        }
    }
}

// Where summer time begins at midnight that day has none; Samoa has left out a whole day.
TEST_F(TimeWindows, keepDaysThatBeginLaterThanOthers) {
    const struct {
        const char *zone, *day;
    } cases[] = {{"Asia/Shanghai", "1949-05-01"},
                 {"America/Sao_Paulo", "2018-11-04"},
                 {"Africa/Cairo", "2023-04-28"},
                 {"Pacific/Apia", "2011-12-30"}};
    for (const auto& one : cases) {
        DeviceRecord::current().timeZone = one.zone;
        script(std::string("t = new TimeWindow(); t.initialvalue = '") + one.day + "'; t.startWindow()");
        wait();
        tap("OK");
        wait();
        EXPECT_EQ(script("t.isSuccess() && t.result"), one.day) << one.zone;
    }
    DeviceRecord::current().timeZone.clear();
}

TEST_F(TimeWindows, callBackOnceEvenWhenTheScriptHasForgottenThem) {
    script(
        "function done() { log.push('done'); } (function () { var t = new TimeWindow(); t.onCallback = done; "
        "t.onCallback = 5; t.startWindow(); })()");
    wait();
    command(R"({"do":"gc"})");
    tap("Cancel");
    EXPECT_EQ(script("log.join()"), "done");
    script("var t = new TimeWindow(); t.onCallback = done; t.startWindow()");
    wait();
    command(R"({"do":"tap","x":160,"y":60})");  // beside the panel
    wait();
    EXPECT_EQ(script("log.join() + t.isSuccess()"), "done,donefalse");
}

}  // namespace
