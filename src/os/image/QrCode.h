// Pictures of QR codes.
#pragma once

#include <memory>
#include <string>

class UIImage;

/// The text's bytes in the smallest code that holds them: black on white, with a margin of three modules, in
/// a square of so many pixels. None for an empty text, one that is too long, and a side that makes no
/// picture.
std::shared_ptr<UIImage> makeQrImage(const std::string& text, int side);
