// A phone's screen with one window, a clock that only steps by hand, and a finger.
#pragma once

#include <gtest/gtest.h>

#include <memory>

#include "platform/device/DeviceRecord.h"
#include "platform/graphics/UIImage.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/Display.h"
#include "platform/views/UIWindow.h"

class TestScreen : public testing::Test {
  protected:
    TestScreen() {
        RunLoop::main().useManualClock();
        Display::main().setOrientation(UIDeviceOrientationPortrait);
        window = std::make_shared<UIWindow>(CGRect(0, 0, 320, 480));
        window->makeKeyAndVisible();
    }
    ~TestScreen() override {
        window->close();
        step(5);  // lets everything end that still runs
    }

    template <class T>
    std::shared_ptr<T> add(const CGRect& frame) {
        auto view = std::make_shared<T>(frame);
        window->addSubview(view);
        return view;
    }

    static void step(double seconds) { RunLoop::main().step(seconds); }
    static void down(CGPoint at) { Display::main().touch(UITouchPhase::Began, at); }
    static void move(CGPoint to) { Display::main().touch(UITouchPhase::Moved, to); }
    static void up(CGPoint at) { Display::main().touch(UITouchPhase::Ended, at); }
    static void tap(CGPoint at) { down(at), up(at); }
    /// In ten moves; fast enough to let the content run on.
    static void drag(CGPoint from, CGPoint to, double seconds = 0.1) {
        down(from);
        for (int i = 1; i <= 10; ++i) {
            step(seconds / 10);
            move({from.x + (to.x - from.x) * i / 10, from.y + (to.y - from.y) * i / 10});
        }
        up(to);
    }
    static uint32_t colorAt(int x, int y) { return Display::main().picture()->pixelAt(x, y); }

    std::shared_ptr<UIWindow> window;
};
