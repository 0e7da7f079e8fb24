// Events reach their modules one at a time, on the main thread, in the order in which they were posted.
#include <thread>

#include "event/AppEvents.h"
#include "event/CallBackManager.h"
#include "event/EventManager.h"
#include "kestclient/KestClientMain.h"
#include "os/global/Global.h"
#include "platform/loop/RunLoop.h"
#include "support/StorageRoot.h"

namespace {

/// Does something when it is handled, or when it is dropped.
class ProbeEvent : public EventObj {
  public:
    ProbeEvent(std::string& diary, const std::string& name)
        : EventObj(EventNeedRefresh), diary_(diary), name_(name) {}
    ~ProbeEvent() override { diary_ += "-" + name_ + " "; }
    void handled() const { diary_ += "+" + name_ + " "; }

  private:
    std::string& diary_;
    std::string name_;
};

}  // namespace

class Queue : public StorageRoot {
  public:
    Queue() {
        RunLoop::main().useManualClock();
        manager = KestClientMain::getInstance()->eventManager();
        RunLoop::main().runUntilIdle();
        manager->setObserver([this](const EventObj& event) {
            const auto* probe = dynamic_cast<const ProbeEvent*>(&event);
            if (!probe) return;
            probe->handled();
            if (then) std::exchange(then, nullptr)();
        });
    }
    ~Queue() override { KestClientMain::release(); }
    void post(int module, const std::string& name) {
        manager->postEvent(module, new ProbeEvent(diary, name));
    }

    EventManager* manager;
    std::string diary;
    std::function<void()> then;  // in the first handler
};

TEST_F(Queue, keepsTheOrderAndNeverNests) {
    then = [this] {
        post(ModuleWindows, "later");
        RunLoop::main().runUntilIdle();  // as a handler does that waits for an answer
        diary += "end ";
    };
    post(ModuleWindows, "a");
    post(ModulePlugins, "b");
    std::thread([this] { post(ModuleWindows, "c"); }).join();
    EXPECT_EQ(diary, "");
    RunLoop::main().runUntilIdle();
    EXPECT_EQ(diary, "+a end -a +b -b +c -c +later -later ");
}

TEST_F(Queue, dropsWhatHasNoModule) {
    post(5, "five");
    post(-1, "none");
    RunLoop::main().runUntilIdle();
    EXPECT_EQ(diary, "-five -none ");
    post(ModuleWindows, "left");
    KestClientMain::release();
    KestClientMain::postEvent(ModuleWindows, new ProbeEvent(diary, "after"));
    RunLoop::main().runUntilIdle();
    EXPECT_EQ(diary, "-five -none -left -after ");
}

TEST(CallBacks, tellANewObjectFromAnOldOneAtItsPlace) {
    CallBackManager& manager = *CallBackManager::getInstance();
    int object = 0;
    EXPECT_FALSE(manager.isExist(&object));
    const auto first = manager.put(&object);
    EXPECT_EQ(manager.put(&object), first);
    manager.remove(&object);
    const auto second = manager.put(&object);
    EXPECT_TRUE(manager.isExist(&object) && manager.isExist(&object, second));
    EXPECT_FALSE(manager.isExist(&object, first));
    CallBackManager::releaseInstance();
    EXPECT_FALSE(CallBackManager::getInstance()->isExist(&object));
    EXPECT_FALSE(CallBackManager::getInstance()->isExist(nullptr));
}
