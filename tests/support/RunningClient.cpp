#include "support/RunningClient.h"

#include "platform/device/DeviceRecord.h"
#include "platform/net/CookieStore.h"
#include "view/window/WinManagerModule.h"

RunningClient::~RunningClient() {
    driver_.reset();
    DeviceRecord::current() = DeviceRecord::phone();
}

void RunningClient::install(const std::string& app, const std::map<std::string, std::string>& pages,
                            const std::string& config) {
    const std::string folder = "apps/" + app;
    write(folder + "/config.xml",
          "<config version=\"1.0\" appname=\"" + app + "\" clientversion=\"5\"><appid>" + app +
              "</appid><version>1.0</version><homepage src=\"res:page/index.xhtml\"/>" + config +
              "</config>");
    for (const auto& [name, markup] : pages)
        write(folder + "/page/" + name + ".xhtml",
              markup.starts_with("<html")
                  ? markup
                  : "<html><head><title show=\"false\"/></head>" + markup + "</html>");
}

void RunningClient::launch(LaunchArguments options) {
    if (options.language.empty()) options.language = "en";
    driver_.reset();                                                // one client at a time
    NSHTTPCookieStorage::sharedHTTPCookieStorage().clearSession();  // it ends with a client's process
    NSHTTPCookieStorage::demoStorage().clearSession();
    DeviceRecord::current().network = DeviceNetwork::WiFi;  // whatever the machine has
    driver_ = std::make_unique<ClientDriver>(options);
    events();
}

void RunningClient::start(LaunchArguments options) {
    launch(options);
    WinManagerModule& windows = *WinManagerModule::instance();
    if (!windows.getWindows().isEmpty()) return;
    if (options.tablet) command(R"({"do":"rotate","to":"portrait"})");  // its own screens lie on their side
    windows.openApp(newString(HomeAppId), true);
    wait();
    events();
}

JsonNode RunningClient::command(const std::string& line) {
    const std::string answer = driver_->run(line);
    EXPECT_TRUE(answer.starts_with("{\"ok\":true")) << line << " gave " << answer;
    return JsonNode::parse(answer).value();
}

void RunningClient::open(const std::string& app, const std::string& page) {
    command(R"({"do":"open","app":")" + app + R"(","page":"res:page/)" + page + R"(.xhtml"})");
    wait();
}

void RunningClient::wait(int milliseconds) {
    command(R"({"do":"wait","ms":)" + std::to_string(milliseconds) + "}");
}

void RunningClient::feed(const std::string& service, const std::string& value) {
    command(R"({"do":"feed",")" + service + "\":" + value + "}");
}

void RunningClient::tap(const std::string& text) {
    std::optional<CGRect> frame;
    for (const ScreenView& view : screenViews())
        if (view.visible && view.text == text) frame = view.frame;
    for (const PaintedText& painted : screenTexts())
        if (!frame && painted.text == text) frame = painted.frame;
    ASSERT_TRUE(frame) << "\"" << text << "\" isn't on the screen: " << paintedTexts();
    const CGPoint middle = frame->center();
    command(R"({"do":"tap","x":)" + std::to_string(middle.x) + ",\"y\":" + std::to_string(middle.y) + "}");
    wait();
}

std::string RunningClient::texts() {
    std::string all;
    for (const ScreenView& view : screenViews())
        if (view.visible && !view.text.empty() && view.tag != "title")
            all += (all.empty() ? "" : " | ") + view.text;
    return all;
}

std::string RunningClient::events() {
    std::string all;
    const JsonNode answer = command(R"({"do":"events"})");
    for (const JsonNode& event : answer.find("events")->children)
        all += (all.empty() ? "" : " ") + event.find("type")->text + ">" + event.find("to")->text;
    return all;
}

std::string RunningClient::script(const std::string& code) {
    const JsonNode answer = command(R"({"do":"script","code":")" + escapeJson(code) + "\"}");
    return unescapeJson(answer.find("value")->text);
}
