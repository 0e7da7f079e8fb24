#include "html/js/sharing/Sharer.h"

#include "html/HtmlPage.h"
#include "platform/loop/RunLoop.h"

namespace {
std::vector<WeakRef<Sharer>> sharers;  // the newest first
}

Sharer::Sharer(HtmlPage* page, const ScriptClass& scriptClass) : page_(page), class_(scriptClass) {
    std::erase_if(sharers, [](const WeakRef<Sharer>& one) { return !one; });
    sharers.emplace(sharers.begin(), this);
}

Sharer& Sharer::newestOfPage() {
    for (const WeakRef<Sharer>& one : sharers)
        if (one && &one->class_ == &class_ && one->page_.get() == page_.get()) return *one.get();
    return *this;
}

void Sharer::ask(SharingSdk& service, const SharingSdk::Request& request, Receiver receiver,
                 Answered answered) {
    const JRef<Sharer*> self = this;
    const bool isSent =
        service.send(request, [self, receiver, answered](const SharingSdk::Response& response) {
            const JRef<Sharer*> target = receiver == Receiver::Itself ? self.get() : &self->newestOfPage();
            answered(*target, response);
        });
    if (!isSent) RunLoop::main().post([self, answered] { answered(*self, {-1, ""}); });
}

void Sharer::report(bool succeeded, ScriptFunction callback) {
    result = succeeded ? 0 : -1;
    if (page_ && callback) callback.call({class_.of(this)});
}
