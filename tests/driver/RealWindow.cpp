#include "driver/RealWindow.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstring>
#include <filesystem>
#include <stdexcept>
#include <thread>

namespace {

constexpr int Width = 1366, Height = 768;
constexpr int Step = 8;  // pixels between two that are looked at

}  // namespace

RealWindow::RealWindow(const std::string& folder) {
    int ready[2], commands[2];
    if (pipe(ready) != 0 || pipe2(commands, O_CLOEXEC) != 0) throw std::runtime_error("There are no pipes");
    const std::string size = std::to_string(Width) + "x" + std::to_string(Height) + "x24";
    spawn({"Xvfb", "-displayfd", std::to_string(ready[1]), "-screen", "0", size, "-fbdir", folder,
           "-nolisten", "tcp", "-noreset"});
    close(ready[1]);
    display_ = ":";
    for (char digit; read(ready[0], &digit, 1) == 1 && digit != '\n';) display_ += digit;
    close(ready[0]);

    const int file = open((folder + "/Xvfb_screen0").c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) throw std::runtime_error("Xvfb did not start");
    screenSize_ = size_t(lseek(file, 0, SEEK_END));
    screen_ = static_cast<const unsigned char*>(mmap(nullptr, screenSize_, PROT_READ, MAP_SHARED, file, 0));
    close(file);

    spawn({"xdotool", "-"}, commands[0]);
    close(commands[0]);
    commands_ = commands[1];
}

RealWindow::~RealWindow() {
    close(commands_);
    munmap(const_cast<unsigned char*>(screen_), screenSize_);
    for (auto child = children_.rbegin(); child != children_.rend(); ++child) {
        kill(*child, SIGTERM);
        waitpid(*child, nullptr, 0);
    }
}

pid_t RealWindow::spawn(std::vector<std::string> command, int input) {
    command.insert(command.begin(), {"env", "DISPLAY=" + display_, "QT_QPA_PLATFORM=xcb"});
    std::vector<char*> words;
    for (std::string& word : command) words.push_back(word.data());
    words.push_back(nullptr);
    const pid_t child = fork();
    if (child < 0) throw std::runtime_error("No process can be started");
    if (child > 0) return children_.emplace_back(child);
    prctl(PR_SET_PDEATHSIG, SIGTERM);  // a test that crashes leaves nothing running
    if (input >= 0) dup2(input, STDIN_FILENO);
    execvp(words[0], words.data());
    _exit(127);
}

std::string RealWindow::program() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path().parent_path() / "kestclient";
}

void RealWindow::startClient(const std::vector<std::string>& arguments) {
    std::vector<std::string> command = {program()};
    command.insert(command.end(), arguments.begin(), arguments.end());
    spawn(command);
}

void RealWindow::loseScreen() {
    kill(children_.front(), SIGTERM);
    waitpid(children_.back(), nullptr, 0);
    children_.pop_back();
}

void RealWindow::tell(const std::string& line) const {
    if (write(commands_, (line + "\n").data(), line.size() + 1) < 0)
        throw std::runtime_error("xdotool has gone");
}

void RealWindow::press(Point place) {
    tell("mousemove " + std::to_string(place.x) + " " + std::to_string(place.y) + " mousedown 1");
}

void RealWindow::release() {
    tell("mouseup 1");
}

void RealWindow::click(Point place) {
    press(place);
    release();
}

void RealWindow::turnWheel(Point place) {
    tell("mousemove " + std::to_string(place.x) + " " + std::to_string(place.y) + " click 5");
}

void RealWindow::type(const std::string& word) {
    tell("type " + word);
}

void RealWindow::key(const std::string& name) {
    tell("key " + name);
}

void RealWindow::hold(const std::string& name, double seconds) {
    tell("keydown " + name + " sleep " + std::to_string(seconds) + " keyup " + name);
}

uint32_t RealWindow::colourAt(Point place) const {
    const unsigned char* pixels =
        screen_ + screenSize_ - size_t(Width) * Height * 4;  // behind the file's header
    uint32_t pixel;
    std::memcpy(&pixel, pixels + (size_t(place.y) * Width + size_t(place.x)) * 4, sizeof pixel);
    return pixel & 0xFFFFFF;
}

std::optional<RealWindow::Point> RealWindow::find(uint32_t colour) const {
    const auto has = [&](int x, int y) { return colourAt({x, y}) == colour; };
    for (int y = 0; y < Height - Step; y += Step)
        for (int x = 0; x < Width - Step; x += Step)
            if (has(x, y) && has(x + Step, y + Step)) return Point{x + Step, y + Step};
    return std::nullopt;
}

std::optional<RealWindow::Point> RealWindow::waitFor(uint32_t colour, double seconds) const {
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(seconds);
    do {
        if (const auto place = find(colour)) return place;
        std::this_thread::sleep_for(std::chrono::microseconds(500));
    } while (std::chrono::steady_clock::now() < end);
    return std::nullopt;
}
