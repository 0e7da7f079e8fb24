// What the command line says about the device that the client runs as, its files and its server. The window
// and the headless driver read the same options.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/device/NSURL.h"

struct LaunchArguments {
    std::string documents;   // folder of the user's documents; the client's storage lies in it
    std::string bundle;      // files that replace or add to the shipped ones
    std::string server;      // http://HOST:PORT
    std::string demoServer;  // that of the demo centre
    std::string maps;        // likewise: stands in for all services of maps
    std::string language;    // such as "en"
    std::string album;       // the folder of the user's photos
    bool tablet = false;
    bool desktop = false;              // the tablet's other shell
    bool testFont = false;             // every character 10 wide, lines 20 high
    std::optional<bool> access;        // of apps to camera and position; none: the user is asked
    double zoom = 0;                   // of the window; 0 lets the screen decide
    std::vector<std::string> lasting;  // the icon's options from now on, if a company's files are among them
    std::optional<NSURL> url;          // an address to open, as another program would hand it over

    /// None, with a reason, for what can't be understood; without one when only the help is asked for.
    static std::optional<LaunchArguments> parse(int argc, char** argv, std::string& error);
    /// Sets device, folders, language and server. Before the client starts.
    void apply() const;
    static const char* help();
};
