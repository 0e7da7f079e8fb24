#include "html/view/gps/EncodedPolyline.h"

#include <optional>

#include "os/base/Texts.h"

namespace {

constexpr int FirstCharacter = 63;
constexpr int GroupBits = 5;
constexpr int More = 1 << GroupBits;  // the group isn't the last of its number
constexpr int MostBits = 35;
constexpr double Unit = 0.00001;  // degrees

/// Takes a number off the front of the text.
std::optional<int64_t> takeNumber(std::string_view& text) {
    int64_t bits = 0;
    for (int shift = 0; !text.empty() && shift < MostBits; shift += GroupBits) {
        const int group = text.front() - FirstCharacter;
        text.remove_prefix(1);
        bits |= int64_t(group & (More - 1)) << shift;
        if (group < More) return bits & 1 ? ~(bits >> 1) : bits >> 1;
    }
    return std::nullopt;
}

}  // namespace

std::vector<CLLocationCoordinate2D> decodePolyLine(const std::string& text) {
    const std::string plain = replaced(text, "\\\\", "\\");
    std::vector<CLLocationCoordinate2D> points;
    int64_t latitude = 0, longitude = 0;
    for (std::string_view rest = plain;;) {
        const auto north = takeNumber(rest);
        const auto east = takeNumber(rest);
        if (!north || !east) return points;
        latitude += *north;
        longitude += *east;
        points.push_back({float(double(latitude) * Unit), float(double(longitude) * Unit)});
    }
}

std::vector<CLLocationCoordinate2D> routeInPage(const std::string& page) {
    constexpr std::string_view Opening = "points:\"";
    const size_t opening = page.find(Opening);
    if (opening == std::string::npos) return {};
    const size_t start = opening + Opening.size();
    const size_t end = page.find('"', start);
    return end == std::string::npos ? std::vector<CLLocationCoordinate2D>()
                                    : decodePolyLine(page.substr(start, end - start));
}
