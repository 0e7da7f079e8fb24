// What the script objects for sharing have in common: a page, the outcome of the last operation, and the way
// in which a service's answer finds its callback.
#pragma once

#include "html/js/engine/ScriptClass.h"
#include "platform/services/SharingSdk.h"

class Sharer : public Object {
  public:
    int result = 0;  // -1 after a failure

  protected:
    Sharer(HtmlPage* page, const ScriptClass& scriptClass);

    using Answered = std::function<void(Sharer& receiver, const SharingSdk::Response& response)>;
    enum class Receiver {
        Itself,
        NewestOfPage  // an answer from another app names no request: the page's last object of the class gets
                      // it
    };
    /// A service that can't be used answers this object with a failure, on the next turn.
    void ask(SharingSdk& service, const SharingSdk::Request& request, Receiver receiver, Answered answered);
    /// Stores the outcome and calls the function with the script object.
    void report(bool succeeded, ScriptFunction callback);

    WeakRef<HtmlPage> page_;

  private:
    Sharer& newestOfPage();

    const ScriptClass& class_;
};
