// Drives the real client without a screen: taps, typing, turns and waits go in, and out come views, pictures,
// events and what was handed to other programs. The clock only moves when a command says so.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Classes/app/LaunchArguments.h"
#include "os/json/JsonNode.h"
#include "platform/base/CGGeometry.h"

class ClientDriver {
  public:
    /// Starts the client and waits until its start screen is there.
    explicit ClientDriver(const LaunchArguments& arguments);
    /// Leaves the client as the user would.
    ~ClientDriver();

    /// Carries out one command, a JSON object such as {"do":"tap","x":10,"y":20}, and answers with another
    /// one: "ok", and with false the reason as "error".
    std::string run(const std::string& command);
    bool hasQuit() const { return hasQuit_; }

  private:
    using Members = std::vector<JsonNode>;
    /// Answers the further members of the answer; throws a std::string that says what is wrong.
    using Command = Members (ClientDriver::*)(const JsonNode& command);
    static const std::map<std::string, Command>& commands();

    Members open(const JsonNode& command);
    Members tap(const JsonNode& command);
    Members press(const JsonNode& command);
    Members drag(const JsonNode& command);
    Members wheel(const JsonNode& command);
    Members touch(const JsonNode& command);
    Members type(const JsonNode& command);
    Members key(const JsonNode& command);
    Members wait(const JsonNode& command);
    Members settle(const JsonNode& command);
    Members rotate(const JsonNode& command);
    Members shake(const JsonNode& command);
    Members background(const JsonNode& command);
    Members foreground(const JsonNode& command);
    Members feed(const JsonNode& command);
    Members script(const JsonNode& command);
    Members gc(const JsonNode& command);
    Members views(const JsonNode& command);
    Members texts(const JsonNode& command);
    Members pixel(const JsonNode& command);
    Members picture(const JsonNode& command);
    Members events(const JsonNode& command);
    Members opened(const JsonNode& command);
    Members quit(const JsonNode& command);

    Members events_;                  // since the last call
    std::map<int, CGPoint> fingers_;  // where each one's last "touch" was
    bool hasQuit_ = false;
};
