#include "platform/notices/UIAccelerometer.h"

#include "platform/loop/RunLoop.h"

UIAccelerometer& UIAccelerometer::sharedAccelerometer() {
    static UIAccelerometer* accelerometer = new UIAccelerometer;
    return *accelerometer;
}

void UIAccelerometer::feed(const UIAcceleration& sample) {
    if (UIAccelerometerDelegate* delegate = delegate_.get()) delegate->accelerometerDidAccelerate(sample);
}

void UIAccelerometer::shake() {
    constexpr double swing[] = {0, 2.5, 0, -2.5, 0, 2.5, 0};  // in g, a twentieth of a second apart
    double after = 0;
    for (const double x : swing) {
        RunLoop::main().callAfter(after, [this, x] { feed({RunLoop::main().now(), x, 0, -1}); });
        after += 0.05;
    }
}
