// The real program in a real window, on a screen of its own (Xvfb): the mouse and the keys go in through the
// window system (xdotool), and the screen's pixels come out. It shows what the stepped clock hides.
#pragma once

#include <sys/types.h>

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

class RealWindow {
  public:
    struct Point {
        int x, y;
    };

    /// Starts the screen, whose file lies in the folder. Throws a std::runtime_error when it can't be had.
    explicit RealWindow(const std::string& folder);
    ~RealWindow();
    RealWindow(const RealWindow&) = delete;

    /// The client that was built beside this program.
    static std::string program();
    void startClient(const std::vector<std::string>& arguments);
    /// Ends the screen under the client that was started last, and waits until that has ended, too.
    void loseScreen();

    /// These return at once; the window system carries them out in their order.
    void press(Point place);
    void release();
    void click(Point place);
    /// One notch down.
    void turnWheel(Point place);
    /// Letters and digits only.
    void type(const std::string& word);
    /// "Return", "Escape" ...
    void key(const std::string& name);
    void hold(const std::string& key, double seconds);

    /// Waits, at most so many seconds, for a patch of this colour (0xRRGGBB), and answers a point in it.
    std::optional<Point> waitFor(uint32_t colour, double seconds) const;
    uint32_t colourAt(Point place) const;

  private:
    pid_t spawn(std::vector<std::string> command, int input = -1);
    void tell(const std::string& line) const;
    std::optional<Point> find(uint32_t colour) const;

    std::vector<pid_t> children_;
    std::string display_;
    int commands_ = -1;  // xdotool reads from here
    const unsigned char* screen_ = nullptr;
    size_t screenSize_ = 0;
};
