#include "platform/loop/NSNotificationCenter.h"

#include <algorithm>

#include "platform/loop/RunLoop.h"

NSNotificationCenter& NSNotificationCenter::defaultCenter() {
    static NSNotificationCenter* center = new NSNotificationCenter;
    return *center;
}

void NSNotificationCenter::addObserver(WeakRef<const Weakable> observer, const std::string& name,
                                       Handler handler) {
    std::erase_if(observers_, [](const Observer& known) { return !known.observer; });
    observers_.push_back({observer, name, std::move(handler), ++lastId_});
}

void NSNotificationCenter::removeObserver(const Weakable* observer, const std::string& name) {
    std::erase_if(observers_,
                  [&](const Observer& known) { return known.observer == observer && known.name == name; });
}

void NSNotificationCenter::postNotificationName(const std::string& name, PropertyList userInfo,
                                                const void* object) {
    NSNotification notice{name, std::move(userInfo), object};
    if (RunLoop::isMainThread()) return deliver(notice);
    RunLoop::main().post([this, notice = std::move(notice)] { deliver(notice); });
}

void NSNotificationCenter::postSoon(const std::string& name) {
    if (!soon_.insert(name).second) return;
    RunLoop::main().post([this, name] {
        soon_.erase(name);
        postNotificationName(name);
    });
}

void NSNotificationCenter::deliver(const NSNotification& notice) {
    // A handler may add and remove observers: each one that was there is looked up again before its call.
    std::vector<uint64_t> ids;
    for (const Observer& observer : observers_)
        if (observer.name == notice.name) ids.push_back(observer.id);
    for (const uint64_t id : ids) {
        const auto it = std::find_if(observers_.begin(), observers_.end(),
                                     [id](const Observer& o) { return o.id == id; });
        if (it == observers_.end() || !it->observer) continue;
        const Handler handler = it->handler;
        handler(notice);
    }
}
