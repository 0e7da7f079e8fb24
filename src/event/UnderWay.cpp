#include "event/UnderWay.h"

#include <set>

// Never destroyed: what is under way when the client ends may go later.
static std::multiset<std::string>& all = *new std::multiset<std::string>();

bool UnderWay::contains(const std::string& what) {
    return all.contains(what);
}

UnderWay::UnderWay(std::string what) : what_(std::move(what)) {
    all.insert(what_);
}

UnderWay::~UnderWay() {
    all.erase(all.find(what_));
}
