// Which objects are still there to be called back, for code around the client that keeps plain pointers to
// them. Whoever starts work that ends later registers the object that asked, and its destructor takes it out.
// The client's own late calls hold a WeakRef instead, and ask nobody here.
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
