#include "driver/ScreenContent.h"

#include <cstdio>

#include "platform/graphics/UIImage.h"
#include "platform/views/Display.h"

std::vector<PaintedText> screenTexts() {
    Display::main().drawIfNeeded();
    return PaintedTexts::onScreen();
}

std::string paintedTexts() {
    std::string all;
    for (const PaintedText& painted : screenTexts()) all += (all.empty() ? "" : " | ") + painted.text;
    return all;
}

std::string screenColor(CGPoint point) {
    Display& display = Display::main();
    const CGSize size = display.size();
    if (point.x < 0 || point.y < 0 || point.x >= size.width || point.y >= size.height) return {};
    const uint32_t argb = display.picture()->pixelAt(static_cast<int>(point.x * display.pixelScale()),
                                                     static_cast<int>(point.y * display.pixelScale()));
    char color[8];
    std::snprintf(color, sizeof color, "#%06X", argb & 0xFFFFFF);
    return color;
}
