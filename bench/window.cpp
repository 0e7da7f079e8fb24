// The real program in a real window: from its start to the first page, and from a click to the new picture.
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <thread>

#include "driver/RealWindow.h"
#include "platform/device/NSFileManager.h"

namespace {

constexpr int Clicks = 21;
constexpr uint32_t Colours[] = {0x102030, 0x302010};
constexpr char Config[] = R"(<config clientversion="5"><appid>bench@acme</appid></config>)";
constexpr char Page[] = R"xml(<html><head><title show="false"/><script>
    var clicks = 0;
    function flip() { document.getElementById('a').style.backgroundColor = ++clicks % 2 ? '#302010' : '#102030'; }
    </script></head><body><div id="a" style="height:200;background-color:#102030" href="javascript:flip()"/></body></html>)xml";

double milliseconds() {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

bool measure(const std::string& folder) {
    RealWindow window(folder);
    const double launch = milliseconds();
    window.startClient({"--documents", folder, "kest://open/bench@acme/index?"});
    const auto block = window.waitFor(Colours[0], 30);
    const double start = milliseconds() - launch;
    if (!block) return false;

    std::vector<double> times;
    for (int click = 1; click <= Clicks; click++) {
        window.press(*block);
        std::this_thread::sleep_for(std::chrono::milliseconds(80));  // as long as a finger stays down
        const double lifted = milliseconds();
        window.release();
        if (!window.waitFor(Colours[click % 2], 30)) return false;
        times.push_back(milliseconds() - lifted);
    }
    std::sort(times.begin(), times.end());
    std::printf("{\"start_ms\":%.0f,\"click_ms\":%.1f,\"slowest_click_ms\":%.1f}\n", start, times[Clicks / 2],
                times.back());
    return true;
}

}  // namespace

int main() {
    std::string folder = NSFileManager::temporaryFolder() + "/kest-bench-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    const std::string app = folder + "/Vantro/apps/bench@acme";
    NSFileManager::createFolder(app + "/page");
    NSFileManager::writeFile(app + "/config.xml", Config);
    NSFileManager::writeFile(app + "/page/index.xhtml", Page);
    const bool isMeasured = measure(folder);
    NSFileManager::removeItem(folder);
    if (!isMeasured) std::fputs("The window did not show what was expected.\n", stderr);
    return isMeasured ? 0 : 1;
}
