// Finds bar codes and QR codes in pictures. The libraries that do it are loaded for the first picture.
#pragma once

#include <optional>
#include <string>

#include "platform/base/CGGeometry.h"

class UIImage;

namespace CodeReader {

enum class Kinds {
    /// All that the libraries know but Interleaved 2 of 5, of which a part passes for a whole, and Data
    /// Matrix.
    Library,
    /// UPC-E, Code 39 (also mod 43), EAN-13, EAN-8, Code 93, PDF417, QR, Aztec and Code 128.
    System
};

/// The text of the code that lies nearest to a place, in fractions of the picture's size. Any thread.
std::optional<std::string> read(const UIImage& picture, Kinds kinds, const CGPoint& aim = {0.5, 0.5});

}  // namespace CodeReader
