#include "os/base/Numbers.h"

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <cstdlib>
#include <limits>

double readDouble(std::string_view text) {
    while (!text.empty() && (text.front() == ' ' || (text.front() >= '\t' && text.front() <= '\r'))) {
        text.remove_prefix(1);
    }
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc::result_out_of_range) return value;
    // Out of range leaves the value alone: too large to hold, or too close to zero.
    const bool tiny = std::string_view(text.data(), end - text.data()).find("e-") != std::string_view::npos ||
                      std::string_view(text.data(), end - text.data()).find("E-") != std::string_view::npos;
    if (tiny) return 0;
    return text.starts_with('-') ? -std::numeric_limits<double>::infinity()
                                 : std::numeric_limits<double>::infinity();
}

double readDegrees(std::string text) {
    std::ranges::replace(text, ',', '.');
    return readDouble(text);
}

long readLong(const char* text, long otherwise) {
    errno = 0;
    const long value = std::strtol(text, nullptr, 10);
    return errno == ERANGE ? otherwise : value;
}

int readInt(const char* text, int otherwise) {
    const long value = readLong(text, otherwise);
    return value == static_cast<int>(value) ? static_cast<int>(value) : otherwise;
}

std::string fixedDecimals(double value, int decimals) {
    char buffer[400];
    const auto end =
        std::to_chars(buffer, buffer + sizeof buffer, value, std::chars_format::fixed, decimals).ptr;
    return std::string(buffer, end);
}
