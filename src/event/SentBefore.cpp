#include "event/SentBefore.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "platform/views/TouchDispatcher.h"

static constexpr double LongestDoubleTap = 1;  // seconds

SentBefore::Repetition SentBefore::add(ByAddress& places, const std::string& address, const std::string& what,
                                       int run, bool isByTimer) {
    const Repetition ofAll = places[{address, true}].add(what, run);
    return isByTimer ? ofAll : std::max(ofAll, places[{address, false}].add(what, run));
}

SentBefore::Repetition SentBefore::add(const std::string& what, int run) {
    if (now_.number != run) last_ = std::exchange(now_, Run());
    now_.number = run;
    const size_t thing = std::hash<std::string>()(what);
    const bool isFirstOfRun = now_.things.insert(thing).second, isOfLast = last_.things.contains(thing);
    if (isFirstOfRun && !isOfLast && !last_.things.empty()) return News;
    const bool isDoubleTap = last_.begun.ago() < LongestDoubleTap && TouchDispatcher::isSecondTapAnswered();
    return isOfLast && isDoubleTap ? SecondTap : PerhapsSecondTap;
}
