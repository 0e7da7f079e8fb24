// What the module that reads codes offers to CodeReader.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/media/CodeReader.h"

struct GreyPicture {
    int width = 0;
    int height = 0;
    double aimX = 0;  // of several codes the nearest counts
    double aimY = 0;
    std::vector<uint8_t> pixels;  // row by row, without gaps
};

/// False when the picture shows no code.
using ReadCode = bool(const GreyPicture& picture, CodeReader::Kinds kinds, std::string& text);
inline constexpr const char* readCodeName = "readKestCode";
