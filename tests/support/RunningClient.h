// The whole client, launched headless in a storage of its own: apps go in, then taps and commands; texts,
// events and answers of scripts come out. The clock moves only as the test says.
#pragma once

#include <map>

#include "driver/ClientDriver.h"
#include "driver/ScreenContent.h"
#include "driver/ScreenViews.h"
#include "support/StorageRoot.h"

class RunningClient : public StorageRoot {
  public:
    ~RunningClient() override;

    /// Installs an app. Pages by their names in its "page" folder, as the inside of the html element, or as a
    /// whole one.
    static void install(const std::string& app, const std::map<std::string, std::string>& pages,
                        const std::string& config = "");
    /// Launches the client, which shows its start screen; its options as in the command line.
    void launch(LaunchArguments options = {});
    /// The same with the home app's page on top, for commands and scripts that need a page to come from.
    void start(LaunchArguments options = {});

    void open(const std::string& app, const std::string& page);
    /// Touches the middle of the front-most visible thing with that text.
    void tap(const std::string& text);
    void wait(int milliseconds = 1000);
    /// Feeds a service of the device with a JSON value: feed("network", R"("none")").
    void feed(const std::string& service, const std::string& value);
    /// One command of the driver; the test fails when it isn't carried out.
    JsonNode command(const std::string& line);

    /// The texts of the views on the screen, from back to front, without the title bars. What is really
    /// painted tells paintedTexts().
    static std::string texts();
    /// "type>module" for each event since the last call.
    std::string events();
    std::string script(const std::string& code);

  private:
    std::unique_ptr<ClientDriver> driver_;
};
