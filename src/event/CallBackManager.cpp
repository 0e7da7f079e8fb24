#include "event/CallBackManager.h"

#include <memory>

namespace {
std::unique_ptr<CallBackManager> instance;
CallBackManager::Serial lastSerial = 0;  // goes on after a release, so that no number ever comes back
}  // namespace

CallBackManager* CallBackManager::getInstance() {
    if (!instance) instance = std::make_unique<CallBackManager>();
    return instance.get();
}

void CallBackManager::releaseInstance() {
    instance.reset();
}

CallBackManager::Serial CallBackManager::put(void* object) {
    if (!object) return 0;
    const std::lock_guard lock(lock_);
    const auto [place, isNew] = objects_.try_emplace(object, 0);
    if (isNew) place->second = ++lastSerial;
    return place->second;
}

void CallBackManager::remove(void* object) {
    const std::lock_guard lock(lock_);
    objects_.erase(object);
}

bool CallBackManager::isExist(void* object) const {
    const std::lock_guard lock(lock_);
    return objects_.contains(object);
}

bool CallBackManager::isExist(void* object, Serial serial) const {
    const std::lock_guard lock(lock_);
    const auto place = objects_.find(object);
    return place != objects_.end() && place->second == serial;
}
