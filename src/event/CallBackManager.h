// The objects that are still there to be called back. Whoever starts work that ends later registers the
// object that asked, its destructor takes it out, and the end of the work calls only what is registered.
#pragma once

#include <cstdint>
#include <mutex>
#include <unordered_map>

class CallBackManager {
  public:
    /// Says which registration of an address is meant: a new object may stand where an old one was.
    using Serial = uint64_t;

    static CallBackManager* getInstance();
    static void releaseInstance();

    /// Registers the object once; answers the number of its registration, 0 for none.
    Serial put(void* object);
    void remove(void* object);
    bool isExist(void* object) const;
    /// Whether this very registration still stands.
    bool isExist(void* object, Serial serial) const;

  private:
    mutable std::mutex lock_;
    std::unordered_map<void*, Serial> objects_;
};
