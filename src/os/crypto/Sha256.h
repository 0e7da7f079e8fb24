// The SHA-256 digest.
#pragma once

#include <string>
#include <string_view>

/// 32 bytes.
std::string sha256(std::string_view bytes);
