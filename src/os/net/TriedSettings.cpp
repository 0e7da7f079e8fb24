#include "os/net/TriedSettings.h"

#include <algorithm>
#include <vector>

static std::vector<TriedSettings::Place> places;

void TriedSettings::note(const Place& place) {
    if (!has(place)) places.push_back(place);
}

bool TriedSettings::has(const Place& place) {
    return std::ranges::count(places, place) > 0;
}

void TriedSettings::forget(const Place& place) {
    std::erase(places, place);
}

void TriedSettings::forgetAll() {
    places.clear();
}
