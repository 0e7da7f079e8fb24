// A map with 1,000 marks and a line of 10,000 points, all in sight at first, over the demo server's tiles.
//   fill_ms             the script that adds them, and the first frame
//   pan_frame_ms        one frame while a finger pans: the middle one, and the one that 95 of 100 stay below
#include <unistd.h>

#include <cmath>
#include <cstdio>
#include <filesystem>

#include "PageBench.h"
#include "driver/ClientDriver.h"
#include "os/utils/Paths.h"
#include "platform/device/NSFileManager.h"
#include "server/StandInServer.h"

namespace {

constexpr int PannedFrames = 400;
constexpr char Page[] = R"(<html><head><title show="false"/><script><![CDATA[
function at(turn, radius) {
  return Object.assign(new MapMark(), {
    name: "Mark", isShow: false, longitude: 10 + radius * Math.cos(turn), latitude: 50 + radius * Math.sin(turn)});
}
function fill() {
  var map = document.getElementById("map");
  map.addMarks(Array.from({length: 1000}, (_, i) => at(i, i / 80000)));
  map.addLine(Array.from({length: 10000}, (_, i) => at(i / 200, i / 800000)), "line", "line-size:3");
  map.setCenter(10, 50);
}
]]></script></head><body style="padding:0"><baidumap id="map" center="10,50" zoom="15"/></body></html>)";

void install() {
    const std::string folder = Utils::rootPath() + "/apps/map@bench";
    NSFileManager::createFolder(folder);
    NSFileManager::writeFile(folder + "/config.xml",
                             "<config><appid>map@bench</appid><version>1.0</version>"
                             "<homepage src=\"res:index.xhtml\"/></config>");
    NSFileManager::writeFile(folder + "/index.xhtml", Page);
}

void measure(const LaunchArguments& arguments) {
    ClientDriver client(arguments);
    const auto frameAfter = [&client](const std::string& command) {
        return millisecondsOf([&] {
            client.run(command);
            Display::main().drawIfNeeded();
        });
    };
    const auto rest = [&client] {
        client.run(R"({"do":"wait","ms":1000})");
        Display::main().drawIfNeeded();
        client.run(R"({"do":"settle","ms":5000})");
    };
    install();
    client.run(R"({"do":"open","app":"map@bench","page":"res:index.xhtml"})");
    rest();
    const double fill = frameAfter(R"js({"do":"script","code":"fill()"})js");
    rest();

    client.run(R"({"do":"touch","phase":"down","x":160,"y":250})");
    std::vector<double> frames;
    for (int i = 1; i <= PannedFrames; ++i) {
        frames.push_back(frameAfter(R"({"do":"touch","phase":"move","x":)" +
                                    std::to_string(160 + 150 * std::sin(i / 20.0)) +
                                    ",\"y\":" + std::to_string(250 + 200 * std::sin(i / 31.0)) + "}"));
    }
    std::ranges::sort(frames);
    std::printf("{\"fill_ms\":%.2f,\"pan_frame_ms\":%.2f,\"pan_frame_95_ms\":%.2f}\n", fill, middle(frames),
                frames[PannedFrames * 95 / 100]);
}

}  // namespace

int main() {
    LaunchArguments arguments;
    arguments.documents = std::filesystem::temp_directory_path() / ("kest-bench-" + std::to_string(getpid()));
    const standin::StandInServer server(arguments.documents + "/site");
    arguments.maps = server.address();
    measure(arguments);
    std::filesystem::remove_all(arguments.documents);
}
