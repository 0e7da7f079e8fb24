// Opens and closes every page of the Gallery, round after round (100 unless given), to show what stays
// behind. Each figure is a list: after the first round, and after each tenth part of all.
//   heap_kb      what is allocated
//   resident_mb  what the process holds
//   handles      open files and sockets
#include <malloc.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <set>

#include "driver/ClientDriver.h"
#include "os/utils/Paths.h"

namespace {

namespace fs = std::filesystem;

std::set<std::string> galleryPages() {
    const fs::path app = Utils::rootPath() + "/apps/gallery@lumenwise";
    std::set<std::string> pages;
    for (const auto& section : fs::directory_iterator(app / "pages"))
        for (const auto& page : fs::directory_iterator(section))
            if (page.path().extension() == ".xhtml") pages.insert(fs::relative(page, app));
    return pages;
}

class Figures {
  public:
    void take() {
        malloc_trim(0);
        const struct mallinfo2 heap = mallinfo2();
        size_t all = 0, resident = 0;
        std::ifstream("/proc/self/statm") >> all >> resident;
        add(heap_, (heap.uordblks + heap.hblkhd) >> 10);
        add(resident_, resident * size_t(getpagesize()) >> 20);
        add(handles_, size_t(std::distance(fs::directory_iterator("/proc/self/fd"), {})));
    }
    void print(size_t pages, int rounds) const {
        std::printf("{\"pages\":%zu,\"rounds\":%d,\"heap_kb\":[%s],\"resident_mb\":[%s],\"handles\":[%s]}\n",
                    pages, rounds, heap_.c_str(), resident_.c_str(), handles_.c_str());
    }

  private:
    static void add(std::string& list, size_t value) {
        list += (list.empty() ? "" : ",") + std::to_string(value);
    }
    std::string heap_, resident_, handles_;
};

void measure(const LaunchArguments& arguments, int rounds) {
    ClientDriver client(arguments);
    const auto run = [&](const std::string& command) {
        const std::string answer = client.run(command);
        if (answer.find("\"ok\":true") == std::string::npos)
            throw std::runtime_error(command + ": " + answer);
        client.run(R"({"do":"wait","ms":500})");
        client.run(R"({"do":"events"})");  // the driver keeps them until it is asked
    };
    const auto open = [&](const std::string& page) {
        run(R"({"do":"open","app":"gallery@lumenwise","page":"res:)" + page + "\"}");
    };
    open("index.xhtml");
    const std::set<std::string> pages = galleryPages();
    Figures figures;
    for (int round = 1; round <= rounds; ++round) {
        for (const std::string& page : pages) {
            open(page);
            run(R"js({"do":"script","code":"open('script:close')"})js");
        }
        if (round > 1 && round % std::max(1, rounds / 10) != 0) continue;
        run(R"({"do":"settle","ms":3000})");
        run(R"({"do":"gc"})");
        figures.take();
    }
    figures.print(pages.size(), rounds);
}

}  // namespace

int main(int argc, char** argv) {
    LaunchArguments arguments;
    arguments.documents = fs::temp_directory_path() / ("kest-bench-" + std::to_string(getpid()));
    measure(arguments, argc > 1 ? std::atoi(argv[1]) : 100);
    fs::remove_all(arguments.documents);
}
