#include "Maps.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "Texts.h"

namespace standin {
namespace {

struct Place {
    std::string name, kind, road, district, city, country, latitude, longitude;
};

std::string trimmed(const std::string& text) {
    const size_t first = text.find_first_not_of(" ,");
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(" ,") + 1 - first);
}

std::string lowercase(std::string text) {
    for (char& c : text) c = c >= 'A' && c <= 'Z' ? c + 'a' - 'A' : c;
    return text;
}

std::string parameter(const Request& request, const std::string& name) {
    Request form;
    form.body = request.path.substr(request.path.find('?') + 1);
    return header(sentFields(form), name);
}

std::vector<Place> readPlaces(const std::string& table) {
    std::vector<Place> places;
    std::istringstream lines(table);
    for (std::string line; std::getline(lines, line);) {
        if (line.empty() || line.starts_with('#')) continue;
        std::istringstream cells(line);
        Place& place = places.emplace_back();
        for (std::string* cell : {&place.name, &place.kind, &place.road, &place.district, &place.city,
                                  &place.country, &place.latitude, &place.longitude}) {
            std::getline(cells, *cell, '|');
            *cell = trimmed(*cell);
        }
    }
    return places;
}

std::string member(const std::string& name, const std::string& text) {
    return '"' + name + "\":\"" + text + '"';
}

bool isChinese(const Place& place) {
    return static_cast<unsigned char>(place.name.front()) >= 0x80;
}

std::string toJson(const Place& place) {
    const std::string whole = isChinese(place) ? place.city + place.road + place.name
                                               : place.name + ", " + place.road + ", " + place.city;
    return "{" + member("lat", place.latitude) + "," + member("lon", place.longitude) + "," +
           member("name", place.name) + "," + member("display_name", whole) + ",\"address\":{" +
           member("road", place.road) + "," + member("suburb", place.district) + "," +
           member("city", place.city) + "," + member("country", place.country) + "}}";
}

Answer json(const std::string& body) {
    return {200, {{"Content-Type", "application/json; charset=UTF-8"}}, body};
}

/// The words name the city, and a part of the place's name or kind.
bool fits(const Place& place, std::string words) {
    const size_t city = words.find(lowercase(place.city));
    if (city == std::string::npos) return false;
    return lowercase(place.name + " " + place.kind).find(trimmed(words.erase(city, place.city.size()))) !=
           std::string::npos;
}

Answer search(const Request& request, const std::vector<Place>& places) {
    const std::string words = lowercase(parameter(request, "q"));
    int room = atoi(parameter(request, "limit").c_str());
    std::string list;
    for (const Place& place : places)
        if (fits(place, words) && room-- > 0) list += (list.empty() ? "" : ",") + toJson(place);
    return json("[" + list + "]");
}

/// If possible in the client's language. Null when all are far away.
const Place* nearestTo(double latitude, double longitude, std::vector<Place>& places,
                       const Request& request) {
    std::ranges::stable_partition(
        places, [&](const Place& place) { return isChinese(place) == wantsChinese(request); });
    const auto offBy = [=](const Place& place) {
        return std::hypot(atof(place.latitude.c_str()) - latitude, atof(place.longitude.c_str()) - longitude);
    };
    const auto nearest = std::ranges::min_element(places, {}, offBy);
    return nearest != places.end() && offBy(*nearest) < 0.1 ? &*nearest : nullptr;
}

Answer reverse(const Request& request, std::vector<Place> places) {
    const Place* place = nearestTo(atof(parameter(request, "lat").c_str()),
                                   atof(parameter(request, "lon").c_str()), places, request);
    return json(place ? toJson(*place) : R"({"error":"Unable to geocode"})");
}

/// The same for the lookup of page scripts, whose service speaks otherwise.
Answer postalAddress(const Request& request, std::vector<Place> places) {
    double latitude = 0, longitude = 0;
    sscanf(parameter(request, "location").c_str(), "%lf,%lf", &latitude, &longitude);
    const Place* place = nearestTo(latitude, longitude, places, request);
    if (!place) return json(R"({"status":1})");
    return json(R"({"status":0,"result":{"location":{"lat":)" + place->latitude + R"(,"lng":)" +
                place->longitude + R"(},"addressComponent":{)" + member("province", place->country) + "," +
                member("city", place->city) + "," + member("district", place->district) + "," +
                member("street", place->road) + "," + member("street_number", "1") + "}}}");
}

/// One number of an encoded polyline, as it stands in a script.
std::string encoded(double degrees) {
    const long number = std::lround(degrees * 1e5);
    std::string text;
    for (long bits = number < 0 ? ~(number * 2) : number * 2; text.empty() || bits > 0; bits >>= 5) {
        text += char((bits & 31) + (bits >= 32 ? 32 : 0) + 63);
        if (text.back() == '\\') text += '\\';
    }
    return text;
}

/// Along the grid of the streets: to the north or south first, then sideways.
Answer route(const Request& request) {
    double from[2] = {}, to[2] = {};
    sscanf(parameter(request, "saddr").c_str(), "%lf,%lf", &from[0], &from[1]);
    sscanf(parameter(request, "daddr").c_str(), "%lf,%lf", &to[0], &to[1]);
    const std::string line = encoded(from[0]) + encoded(from[1]) + encoded(to[0] - from[0]) + encoded(0) +
                             encoded(0) + encoded(to[1] - from[1]);
    return {
        200, {{"Content-Type", "text/plain; charset=UTF-8"}}, "{polylines:[{points:\"" + line + "\"}]}\n"};
}

}  // namespace

Answer mapAnswer(const Request& request, const std::string& places) {
    char kind[10] = {};
    int zoom = 0;
    long x = 0, y = 0;
    const bool isTile =
        sscanf(request.path.c_str(), "/map/%9[a-z]/%2d/%9ld/%9ld.png", kind, &zoom, &x, &y) == 4;
    if (isTile && zoom >= 0 && zoom <= 20 && x >= 0 && y >= 0)
        return {200, {{"Content-Type", "image/png"}}, drawTile(zoom, x, y, kind == std::string("satellite"))};
    if (request.path.starts_with("/map/search?")) return search(request, readPlaces(places));
    if (request.path.starts_with("/map/reverse?")) return reverse(request, readPlaces(places));
    if (request.path.starts_with("/map/geocoder/v2/?")) return postalAddress(request, readPlaces(places));
    if (request.path.starts_with("/map/maps?")) return route(request);
    return {404, {{"Content-Type", "text/plain"}}, "There is nothing at " + request.path + "\n"};
}

}  // namespace standin
