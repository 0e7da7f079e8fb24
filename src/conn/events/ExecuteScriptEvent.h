// A "script:" command for the logic module, from a page, a script, a screen or another module.
#pragma once

#include "event/EventObj.h"
#include "os/base/JRef.h"
#include "os/base/LinkerHashMap.h"
#include "os/base/String.h"
#include "platform/base/WeakRef.h"

class ExecuteScriptEvent : public EventObj {
  public:
    static constexpr int Type = 17;
    ExecuteScriptEvent() : EventObj(Type) {}
    explicit ExecuteScriptEvent(const JRef<String*>& command, const JRef<String*>& app = nullptr)
        : EventObj(Type), command(newString(cText(command))), appId(newString(cText(app))) {}

    JRef<String*> command = new String();  // with its "script:"
    JRef<LinkerHashMap*> postParam;        // the form values of the page that sends it
    JRef<String*> appId = new String();
    JRef<String*> param = new String();  // uniqueId of the page that sends it, or what follows
    static constexpr const char* ComesToFront = "comes to front";  // "closesrv" of an app that has waited
    WeakRef<Object> callbackRecord;                                // who hears the outcome
    JRef<Object*> keptCaller;  // the same one, when it is to live until then
};
