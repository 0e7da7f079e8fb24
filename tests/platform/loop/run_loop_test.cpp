#include "platform/loop/RunLoop.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <thread>

#include "platform/loop/NSNotificationCenter.h"
#include "platform/loop/NSOperationQueue.h"
#include "platform/loop/NSThread.h"
#include "platform/loop/NSTimer.h"

namespace {

struct Target : Weakable {};

struct RunLoopTest : testing::Test {
    RunLoop& loop = RunLoop::main();
    std::vector<std::string> log;
    Target test;  // what is still due when a test ends goes with it
    RunLoopTest() {
        loop.useManualClock();
        loop.runUntilIdle();
    }
};

TEST_F(RunLoopTest, AStepRunsWhatIsDueInTheOrderOfItsTimes) {
    const double start = loop.now();
    const auto note = [&](const char* name) {
        log.push_back(name + std::to_string(int(std::lround((loop.now() - start) * 1000))));
    };
    loop.callAfter(0.3, [&] { note("c"); });
    loop.callAfter(0.1, [&] {
        note("a");
        loop.callAfter(0.1, [&] { note("b"); });  // counts from the moment at which it was asked for
        loop.callAfter(5, &test, [&] { note("late"); });
    });
    loop.callAfter(0.3, [&] { note("d"); });
    loop.step(0.4);
    EXPECT_EQ(log, (std::vector<std::string>{"a100", "b200", "c300", "d300"}));
    EXPECT_NEAR(loop.now() - start, 0.4, 1e-6);
}

TEST_F(RunLoopTest, CallsEndWithTheirTargetAndWhenCancelled) {
    auto gone = std::make_unique<Target>();
    Target kept, cancelled;
    loop.callAfter(0.1, gone.get(), [&] { log.push_back("gone"); });
    loop.callAfter(0.1, &kept, [&] { log.push_back("kept"); });
    loop.callAfter(0.1, &cancelled, [&] { log.push_back("cancelled"); });
    const auto one = loop.callAfter(0.1, &kept, [&] { log.push_back("one"); });
    gone.reset();
    loop.cancelCallsFor(&cancelled);
    loop.cancel(one);
    loop.step(0.2);
    EXPECT_EQ(log, std::vector<std::string>{"kept"});
}

TEST_F(RunLoopTest, AWorkerHandsItsResultOverAndMayWaitForIt) {
    bool onMain = false;
    NSThread::detachNewThread([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        loop.callOnMainThread([&] { onMain = RunLoop::isMainThread(); }, true);
        loop.callOnMainThread([&, seen = onMain] { log.push_back(seen ? "after" : "before"); }, false);
    });
    EXPECT_TRUE(loop.settle(120));
    EXPECT_TRUE(onMain);
    EXPECT_EQ(log, std::vector<std::string>{"after"});
}

TEST(RunLoopOfTheMachine, EndsAWaitAlsoWhileATimerTakesLongerThanItsPause) {
    // In a process of its own: the other tests have stopped the clock.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto wait = [] {
        constexpr int Enough = 3, Most = 200;
        int runs = 0;
        const auto work = [&runs](NSTimer& timer) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            if (++runs == Most) timer.invalidate();
        };
        NSTimer::scheduledTimerWithTimeInterval(0.001, nullptr, work, true);
        const bool hasEnded = RunLoop::main().runWhile([&runs] { return runs < Enough; }, 60);
        const bool isInTime = !RunLoop::main().runWhile([] { return true; }, 0.05);
        std::_Exit(hasEnded && isInTime && runs < Most ? 0 : 1);
    };
    EXPECT_EXIT(wait(), testing::ExitedWithCode(0), "");
}

TEST_F(RunLoopTest, ATimerKeepsItsRhythmUntilItIsStopped) {
    Target target;
    const double start = loop.now();
    const auto timer = NSTimer::scheduledTimerWithTimeInterval(
        0.1, &target,
        [&](NSTimer& timer) {
            log.push_back(std::to_string(std::lround((loop.now() - start) * 1000)));
            if (log.size() == 3) timer.invalidate();
        },
        true);
    loop.step(1);
    EXPECT_EQ(log, (std::vector<std::string>{"100", "200", "300"}));
    EXPECT_FALSE(timer->isValid());

    auto once = NSTimer::scheduledTimerWithTimeInterval(
        0, &target, [&](NSTimer&) { log.push_back("now"); }, false);
    loop.runUntilIdle();
    EXPECT_EQ(log.back(), "now");
    EXPECT_FALSE(once->isValid());
}

TEST_F(RunLoopTest, AQueueRunsSoManyAtATimeAndLeavesOutWhatWasCancelled) {
    struct Step : NSOperation {
        void start() override { log->push_back("start " + name); }
        void endedUnstarted() override { log->push_back("never " + name); }
        void end() { finish(); }
        std::string name;
        std::vector<std::string>* log;
    };
    NSOperationQueue queue;
    std::vector<std::shared_ptr<Step>> steps;
    for (const char* name : {"a", "b", "c", "d"}) {
        steps.push_back(std::make_shared<Step>());
        steps.back()->name = name;
        steps.back()->log = &log;
        queue.addOperation(steps.back());
    }
    loop.runUntilIdle();
    EXPECT_EQ(queue.operations().size(), 4u);
    steps[1]->cancel();
    steps[0]->end();
    loop.runUntilIdle();
    queue.setMaxConcurrentOperationCount(2);
    loop.runUntilIdle();
    EXPECT_EQ(log, (std::vector<std::string>{"start a", "never b", "start c", "start d"}));
    steps[2]->end();
    steps[3]->end();
    loop.runUntilIdle();
    EXPECT_TRUE(queue.operations().empty());
}

TEST_F(RunLoopTest, NoticesReachWhoeverObservesThemOnTheMainThread) {
    NSNotificationCenter& center = NSNotificationCenter::defaultCenter();
    auto gone = std::make_unique<Target>();
    Target first, second;
    center.addObserver(gone.get(), "ready", [&](const NSNotification&) { log.push_back("gone"); });
    center.addObserver(&first, "ready", [&](const NSNotification& notice) {
        log.push_back(notice.userInfo["app"].text());
        center.removeObserver(&second, "ready");  // takes effect at once, also for the notice on its way
    });
    center.addObserver(&second, "ready", [&](const NSNotification&) { log.push_back("second"); });
    gone.reset();
    std::thread([&] {
        center.postNotificationName("ready", PropertyList::dictionary({{"app", "demo"}}));
    }).join();
    EXPECT_TRUE(log.empty());
    loop.runUntilIdle();
    EXPECT_EQ(log, std::vector<std::string>{"demo"});
}

}  // namespace
