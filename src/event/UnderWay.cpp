#include "event/UnderWay.h"

#include <map>
#include <set>

#include "platform/loop/Moment.h"
#include "platform/views/TouchDispatcher.h"

static constexpr double LongestDoubleTap = 1;  // seconds

// Never destroyed: what is under way when the client ends may go later.
static std::set<std::string>& all = *new std::set<std::string>();

/// A fast server has answered the first tap of a double tap before the second comes.
static bool isForSameTaps(const std::string& what) {
    static std::map<size_t, Moment> begun;  // by what they are
    std::erase_if(begun, [](const auto& each) { return each.second.ago() > LongestDoubleTap; });
    const bool isNew = begun.insert_or_assign(std::hash<std::string>()(what), Moment()).second;
    return !isNew && TouchDispatcher::isSecondTapAnswered();
}

std::shared_ptr<UnderWay> UnderWay::begin(const std::string& what) {
    const bool isOnceMore = isForSameTaps(what) || all.contains(what);
    return isOnceMore ? nullptr : std::shared_ptr<UnderWay>(new UnderWay(what));
}

UnderWay::UnderWay(std::string what) : what_(std::move(what)) {
    all.insert(what_);
}

UnderWay::~UnderWay() {
    all.erase(what_);
}
