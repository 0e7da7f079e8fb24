// The box that a direct request shows while it runs.
#include "platform/loop/RunLoop.h"
#include "server/StandInServer.h"
#include "support/PageClient.h"

using DirectProgress = PageClient;

TEST_F(DirectProgress, tellsHowFarItIsAndOnlyItsButtonCancels) {
    standin::StandInServer server(root());
    server.addRule({.status = 200, .hasBody = true, .body = std::string(1'000'000, 'x'), .pace = 2000});
    showPage("<body/>");
    script("function failed(request) { hear(request.status) } new DirectDownload({url: '" + server.address() +
           "/a', isShowProgress: true, failFunction: 'failed'}).send()");
    ASSERT_TRUE(RunLoop::main().runWhile([&] { return !painted().ends_with(" ％"); }, 120));
    tapAt(160, 220);
    wait();
    EXPECT_EQ(heard(), "");
    tapAt(194, 184);
    command(R"({"do":"settle","ms":120000})");
    EXPECT_EQ(heard(), "1001");
}
