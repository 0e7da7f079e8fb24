// The keys that a deployment shares with its server. They come from the file deploymentkeys.plist of the
// bundle or of the folder that replaces parts of it, never from the source; what a key is missing for stays
// off.
#pragma once

#include <string>

struct DeploymentKeys {
    std::string bodyText;    // "bodykey": 1024 bytes that bodies are scrambled with
    std::string rsaModulus;  // "rsamodulus": the server's public key, a decimal number
    std::string aesText;     // "aeskey": 16 characters, for the position that is told to the server
    std::string
        geocodingHost;  // "geocodinghost": finds addresses of positions; "https://" unless it says otherwise
    std::string geocodingKey;  // "geocodingkey"

    static DeploymentKeys load();
};
