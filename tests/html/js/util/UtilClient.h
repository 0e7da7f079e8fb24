// The whole client with a page of the app "oa@corp2" in front, whose script a test runs.
#pragma once

#include "logic/LogicClient.h"

class UtilClient : public LogicClient {
  public:
    static constexpr char App[] = "oa@corp2";

    UtilClient() {
        install(App, {{"index",
                       "<html id='first' class='light'><head><title show='false'/></head>"
                       "<header id='bar' style='height:30px'>top</header><body>first page</body></html>"},
                      {"second", "<html id='second'><body>second page</body></html>"}});
    }
    void launch(bool withServer = false) {
        withServer ? startConnected() : start();
        openListening();
    }
    /// The first page, with the function `hear`.
    void openListening() {
        open(App, "index");
        script("var heard = []; function hear() { heard.push(Array.from(arguments).map(String).join(' ')) }");
    }

    struct Case {
        std::string code, value;
    };
    /// In their order; "R" at the start of a path stands for the storage root.
    void expect(const std::vector<Case>& cases) {
        for (const Case& one : cases)
            EXPECT_EQ(shortened(script("String(" + one.code + ")")), one.value) << one.code;
    }
    /// The arguments of each call of the page's function `hear` since the last time, once all work has ended.
    std::string heard() {
        settle();
        return shortened(script("heard.splice(0).join(' | ')"));
    }
    /// All that was handed to other programs.
    std::string opened() {
        std::string all;
        const JsonNode answer = command(R"({"do":"opened"})");
        for (const JsonNode& one : answer.find("opened")->children) all += unescapeJson(one.text) + " ";
        return all;
    }
    /// What a command prints that runs in the storage root.
    static std::string tool(const std::string& command) {
        std::string output;
        FILE* pipe = popen(("cd " + root() + " && " + command + " 2>/dev/null").c_str(), "r");
        for (int c; (c = fgetc(pipe)) != EOF;) output += char(c);
        pclose(pipe);
        return output;
    }

  private:
    static std::string shortened(std::string text) {
        for (size_t at; (at = text.find(root())) != std::string::npos;) text.replace(at, root().size(), "R");
        return text;
    }
};
