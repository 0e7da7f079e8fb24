// The box that a direct request shows until it has ended.
#include "os/zip/Gzip.h"
#include "platform/loop/RunLoop.h"
#include "server/StandInServer.h"
#include "support/PageClient.h"

using DirectProgress = PageClient;

TEST_F(DirectProgress, tellsHowFarTheOneThatRunsIsAndOnlyItsButtonCancelsThat) {
    standin::StandInServer server(root());
    server.addRule({.status = 200, .body = std::string(1'000'000, 'x'), .pace = 2000});
    showPage("<body/>");
    script("for (const name of ['first', 'second']) new DirectDownload({url: '" + server.address() +
           "/a', failFunction: request => hear(name + request.status)}).send()");
    for (const char* name : {"first1001", "second1001"}) {
        ASSERT_TRUE(RunLoop::main().runWhile([&] { return !painted().ends_with(" ％"); }, 120));
        tapAt(160, 220);
        wait();
        EXPECT_EQ(heard(), "");
        tapAt(194, 184);
        RunLoop::main().runWhile([&] { return script("heard.length") == "0"; }, 20);
        EXPECT_EQ(heard(), name);
    }
    wait();
    EXPECT_EQ(painted(), "");
}

TEST_F(DirectProgress, ofACompressedAnswerIsTheSizeThatHasCome) {
    standin::StandInServer server(root());
    server.addRule({.status = 200,
                    .headers = {{"Content-Encoding", "gzip"}},
                    .body = gzipped(std::string(10'000'000, 'x')),
                    .pace = 2000});
    showPage("<body/>");
    script("new DirectDownload({url: '" + server.address() + "/a'}).send()");
    EXPECT_TRUE(RunLoop::main().runWhile([&] { return !painted().ends_with("KB"); }, 20)) << painted();
}

// Requests to one server keep their order. The user, who doesn't see the first, would order twice.
TEST_F(DirectProgress, comesAtOnceWhileTheServerIsBusyWithAnotherRequest) {
    standin::StandInServer server(root());
    server.addRule({.when = {{"path", "/list"}}, .silent = true});
    showPage("<body><input type='button' value='Order' onclick='javascript:order()'/></body>");
    script("function order() { hear('ordered'); new DirectFormSubmit({url: '" + server.address() +
           "/order', data: [{name: 'tea', value: '1'}]}).send() } new DirectAjax({url: '" + server.address() +
           "/list'}).send()");
    for (int i = 0; i < 2; ++i) tap("Order");
    EXPECT_EQ(heard(), "ordered");
}

TEST_F(DirectProgress, ofAFormThatHasBeenSentEndsWithAWordForWhoClosesIt) {
    standin::StandInServer server(root());
    server.addRule({.status = 200, .body = std::string(1'000'000, 'x'), .pace = 2000});
    showPage("<body/>");
    script("new DirectFormSubmit({url: '" + server.address() +
           "/order', data: [{name: 'tea', value: '1'}]}).send()");
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return !painted().ends_with(" ％"); }, 120));
    wait();
    tapAt(194, 184);
    const auto tells = [this] { return painted().find("It isn't certain") != std::string::npos; };
    EXPECT_TRUE(RunLoop::main().runWhile([&] { return !tells(); }, 20)) << painted();
}
