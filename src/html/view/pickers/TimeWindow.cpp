#include "html/view/pickers/TimeWindow.h"

#include "event/PickerEvents.h"
#include "html/HtmlPage.h"
#include "html/view/pickers/kestDatePiker.h"
#include "view/window/AppActions.h"

TimeWindow::TimeWindow(HtmlPage* page) : View(nullptr), owner_(page), format_(newString("yyyy-MM-dd")) {}

void TimeWindow::setMode(const JRef<String*>& text) {
    isTime_ = text && text->equalsIgnoreCase("time");
    setDateFormat(format_);
}

void TimeWindow::setDateFormat(const JRef<String*>& text) {
    if (!text) return;
    // The first of each is the one for texts that fit none.
    static const std::vector<const char*> timeFormats = {"HH:mm:ss", "HH:mm"};
    static const std::vector<const char*> dateFormats = {"yyyy-MM-dd", "yyyy-MM", "yyyy/MM/dd", "yyyy/MM"};
    const auto& formats = isTime_ ? timeFormats : dateFormats;
    const auto found = std::find_if(formats.begin(), formats.end(),
                                    [&text](const char* format) { return text->equalsIgnoreCase(format); });
    format_ = newString(found == formats.end() ? formats.front() : *found);
}

void TimeWindow::setInitialValue(const JRef<String*>& text) {
    value = newString(kestDatePiker::startValue(cText(text), format_->str()));
}

void TimeWindow::startWindow() {
    if (!owner_) return;
    // The script may forget its object while the panel is open.
    if (!std::exchange(isKeptByPage_, true)) owner_->addCallBackObj(this);
    setInitialValue(value);
    Utils::showTimePanelView(*owner_.get(), newString(getMode()), this, value, format_);
}

int TimeWindow::handleOtherEvent(EventObj& event) {
    if (event.typeId == EventPickerDateFinish) {
        const auto& picked = static_cast<PickerDateFinishEvent&>(event);
        value = picked.value;
        confirmed_ = picked.confirmed;
    } else if (event.typeId == EventTimePanelCancel) {
        confirmed_ = false;
    } else {
        return 0;
    }
    ScriptObject(callback).call();  // a copy: the function may set another one
    return 1;
}
