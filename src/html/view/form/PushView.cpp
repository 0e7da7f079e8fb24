#include "html/view/form/PushView.h"

#include "event/PushEvent.h"
#include "html/HtmlPage.h"
#include "html/view/core/ViewTree.h"
#include "html/view/form/CheckBoxView.h"
#include "html/view/form/HiddenView.h"
#include "os/base/LinkerHashMap.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "view/push/ChannelInfo.h"

namespace {

constexpr char ChannelName[] = "push_channel", UntickedChannelName[] = "unpush_channel",
               SwitchName[] = "ispush";

bool isSubscribedChannel(View& input) {
    if (!input.getName()->equals(ChannelName)) return false;
    const JRef<Object*> known =
        Global::getGlobal()->getChangeList(input.getAppId()).get(cText(input.getValue()));
    const auto* channel = dynamic_cast<ChannelInfo*>(known.get());
    return channel && (channel->subscribed || channel->selected);
}

}  // namespace

void PushView::setParent(View* newParent) {
    FormView::setParent(newParent);
    bool isAnySubscribed = false;
    for (HiddenView* hidden : viewsBelow<HiddenView>(*this)) isAnySubscribed |= isSubscribedChannel(*hidden);
    const std::vector<CheckBoxView*> boxes = viewsBelow<CheckBoxView>(*this);
    for (CheckBoxView* box : boxes) {
        if (!isSubscribedChannel(*box)) continue;
        isAnySubscribed = true;
        box->setChecked(true);
    }
    for (CheckBoxView* box : boxes)
        if (box->getName()->equals(SwitchName)) box->setChecked(isAnySubscribed);
}

void PushView::submit() {
    const JRef<PushView*> kept = this;
    const JRef<LinkerHashMap*> values = getPostParams();
    if (!getPage() || !Global::getGlobal()->getCanFormSubmitData()) return;
    auto event = std::make_unique<PushEvent>(PushSubscribe);
    event->appId = getPage()->appId;
    event->channels = new ArrayList();
    event->params = new HashMap();
    bool hasUntickedChannel = false;
    for (int i = 0; i < values->size(); ++i) {
        const JRef<String*> name = values->keyAt(i)->toString(), value = values->valueAt(i)->toString();
        KEST_LOG(LogDebug, "key:%s,value:%s", name->c_str(), "***");
        if (name->equals(ChannelName)) {
            if (!isEmpty(value)) event->channels->addElement(value);
        } else if (name->equals(UntickedChannelName)) {
            hasUntickedChannel |= !isEmpty(value);
        } else if (!name->equals(SwitchName)) {
            event->params->put(name, value);
        }
    }

    // A subscription names all channels that are wanted from now on; one without any ends it.
    const JRef<ByteStream*> mainSwitch = values->get(SwitchName);
    const bool hasSwitch = mainSwitch && mainSwitch->getLength() > 0;
    if (hasSwitch && !mainSwitch->toString()->equalsIgnoreCase("true"))
        event->channels->clear();
    else if (event->channels->isEmpty() && (hasSwitch || !hasUntickedChannel))
        return;
    aSend(ModulePush, event.release());
}
