// Scribbles 20,000 moves (or as many as the argument says) on the brush of a signature that fills the window.
//   first_move_ms, last_move_ms   a move with its frame, in the middle of the first and of the last hundred
#include <cstdio>
#include <random>

#include "PageBench.h"
#include "html/view/pens/BrushView.h"

int main(int argc, char** argv) {
    const int count = std::max(100, argc > 1 ? std::atoi(argv[1]) : 20000);
    const auto window = openWindow();
    const auto brush = std::make_shared<BrushView>(window->bounds(), 6);
    window->addSubview(brush);
    Display::main().drawIfNeeded();

    std::mt19937 random;
    std::uniform_real_distribution<CGFloat> step(-30, 30);
    const CGSize size = brush->bounds().size;
    std::vector<double> times;
    for (CGPoint at = brush->center(); int(times.size()) < count;) {
        const CGPoint to{std::clamp(at.x + step(random), 0.0, size.width),
                         std::clamp(at.y + step(random), 0.0, size.height)};
        times.push_back(millisecondsOf([&] {
            brush->renderLineFromPoint(std::exchange(at, to), to);
            Display::main().drawIfNeeded();
        }));
    }
    std::printf("{\"moves\":%d,\"first_move_ms\":%.3f,\"last_move_ms\":%.3f}\n", count,
                middle({times.begin(), times.begin() + 100}), middle({times.end() - 100, times.end()}));
}
