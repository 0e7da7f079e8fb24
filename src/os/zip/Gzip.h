// Bytes packed as the content encoding "gzip" wants them.
#pragma once

#include <string>
#include <string_view>

std::string gzipped(std::string_view bytes);
