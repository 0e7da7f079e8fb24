#include "event/UnderWay.h"

#include <set>

// Never destroyed: what is under way when the client ends may go later.
static std::set<std::string>& all = *new std::set<std::string>();

std::shared_ptr<UnderWay> UnderWay::begin(const std::string& what) {
    return all.contains(what) ? nullptr : std::shared_ptr<UnderWay>(new UnderWay(what));
}

UnderWay::UnderWay(std::string what) : what_(std::move(what)) {
    all.insert(what_);
}

UnderWay::~UnderWay() {
    all.erase(what_);
}
