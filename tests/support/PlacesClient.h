// A page in the running client, and a stand-in server for its tiles, places, routes and location task.
#pragma once

#include "platform/location/PositionSource.h"
#include "platform/services/OtherPrograms.h"
#include "server/StandInServer.h"
#include "support/PageClient.h"

class PlacesClient : public PageClient {
  protected:
    PlacesClient() : server(file("site")) {
        write("site/places.txt",
              "Jasmine | tea | 12 Willow Lane | Huangpu | Shanghai | China | 31.2335 | 121.4712\n"
              "Kettle | tea | 88 Canal Road | Huangpu | Shanghai | China | 31.2268 | 121.4801\n"
              "Harbour | tea | 7 Pier Street | Manhattan | York | England | 53.9600 | -1.0800\n");
        PositionSource::shared().feedSilence();  // there is a service, and no position yet
    }
    ~PlacesClient() override { PositionSource::shared().useMachine(); }

    void showBody(const std::string& inside) {
        LaunchArguments options;
        options.maps = server.address();
        showPage("<body style='padding:0'>" + inside + "</body>", options);
        settle();
    }
    /// Until what the answers of the server have set off has come to rest too.
    void settle() {
        for (int round = 0; round < 2; ++round) {
            command(R"({"do":"settle","ms":120000})");
            wait(400);
        }
    }
    void moveTo(CLLocationCoordinate2D place, const std::string& more = "") {
        feed("position", "{\"latitude\":" + degreesText(place.latitude) +
                             ",\"longitude\":" + degreesText(place.longitude) + more + "}");
        wait(500);
    }
    void answer(const std::string& path, const std::string& body, int status = 200) {
        standin::Rule rule;
        rule.when = {{"path", path}};
        rule.status = status;
        rule.body = body;
        server.addRule(rule);
    }
    std::vector<standin::Request> requestsTo(const std::string& start) const {
        auto all = server.requests();
        std::erase_if(all, [&](const standin::Request& one) { return !one.path.starts_with(start); });
        return all;
    }
    static void installMapApp() {
        const auto programs = std::make_shared<RecordingPrograms>();
        programs->schemes.push_back("baidumap");
        OtherPrograms::shared().setBackend(programs);
    }
    /// The last address that was handed to another program.
    std::string lastOpened() {
        const JsonNode all = *command(R"({"do":"opened"})").find("opened");
        return all.children.empty() ? "" : unescapeJson(all.children.back().text);
    }

    standin::StandInServer server;
};
