// Every piece of engine work that isn't a direct call travels as an event: its kind, the module that sent
// it and the module that is to handle it. The queue owns a posted event and deletes it after its handler.
#pragma once

/// The numbered modules that events are posted to.
enum ModuleId {
    ModuleNone = -1,
    ModuleWindows = 0,
    ModuleLogic = 1,
    ModuleConnect = 2,
    ModulePush = 3,
    ModulePlugins = 4,
    ModuleCount = 5
};

class EventObj {
  public:
    explicit EventObj(int type) : typeId(type) {}
    virtual ~EventObj() = default;
    EventObj(const EventObj&) = delete;
    EventObj& operator=(const EventObj&) = delete;

    const int typeId;               // an EventTypeId
    int sourceModule = ModuleNone;  // stamped by Module::aSend
    int targetModule = ModuleNone;  // stamped when the event is posted
};
