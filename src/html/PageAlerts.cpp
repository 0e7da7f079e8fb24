#include "html/PageAlerts.h"

#include "html/AlertPage.h"
#include "html/PageGuests.h"
#include "html/ViewRoles.h"
#include "html/js/engine/JsCallBack.h"
#include "markup/Attribute.h"
#include "markup/Element.h"
#include "os/global/Global.h"
#include "os/utils/Paths.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr int ToastAboveKeyboard = 56;  // points

/// An attribute of an element that the engine has no view for.
JRef<String*> attribute(const Element& element, const char* name) {
    for (int i = 0; element.rawAttributes && i < element.rawAttributes->length(); i++) {
        const auto* one = element.rawAttributes->at<Attribute*>(i);
        if (one->name->equalsIgnoreCase(name) && one->value) return one->value;
    }
    return String::nullString();
}

Element* childNamed(const Element& parent, const char* name) {
    for (int i = 0; i < parent.getElementCount(); i++)
        if (parent.getElement(i)->name->equals(name)) return parent.getElement(i);
    return nullptr;
}

/// Directly in the root, in its body, or in a paragraph that the body begins with.
Element* findAlert(const Element& root) {
    Element* found = nullptr;
    for (int i = 0; i < root.getElementCount(); i++) {
        Element* part = root.getElement(i);
        if (part->name->equals("alert")) return part;
        if (!part->name->equals("body")) continue;
        const Element* first = part->getElement(0);
        if (Element* inBody = childNamed(first && first->name->equals("p") ? *first : *part, "alert"))
            found = inBody;
    }
    return found;
}

}  // namespace

void PageAlerts::install() {
    static PageAlerts alerts;
    setCurrent(&alerts);
}

void PageAlerts::showAlert(int type, const JRef<String*>& title, const JRef<String*>& message,
                           const JRef<String*>& okAction, JsCallBack* callBack,
                           const JRef<String*>& cancelAction, const AlertAnswer& answer,
                           const JRef<String*>& askerId) {
    if (WinManagerModule* windows = WinManagerModule::instance())
        windows->showAlert(type, title, message, okAction, callBack, cancelAction, answer, askerId);
}

void Utils::askOverPage(const JRef<String*>& question, std::function<void()> yes, std::function<void()> no) {
    ask(question, std::move(yes), std::move(no));
    WinManagerModule& windows = *WinManagerModule::instance();
    const ArrayList& alerts = windows.getPopPages();
    auto* asked = alerts.at<HtmlPage*>(alerts.length() - 1);
    PageGuests::add(windows.pageInFront().get(), asked, [asked] { asked->closePage(); });
}

JRef<String*> Utils::createAlertString(int, const JRef<String*>&, const JRef<String*>&,
                                       const JRef<String*>&) {
    return newString("<html><body></body></html>");
}

JRef<AlertPage*> Utils::createAlertPage(const JRef<Element*>& root, const JRef<String*>& appId,
                                        const JRef<String*>& pageUrl) {
    const Element* alert = root ? findAlert(*root) : nullptr;
    if (!alert) return nullptr;
    JRef<AlertPage*> page = new AlertPage(appId);
    page->pageUrl = page->pageFolder = pageUrl;
    page->alertType = AlertPage::getAlertType(attribute(*alert, "icontype"));
    page->title = attribute(*alert, "title");
    page->message = String::nullString();
    for (int i = 0; i < alert->getElementCount(); i++) {
        const Element& part = *alert->getElement(i);
        if (part.name->equals("msg")) {
            page->message = part.getText();
        } else if (part.name->equals("nextaction")) {
            page->nextActions.addElement(new AttributeLink(
                attribute(part, "href")->trim(), static_cast<char>(getTarget(attribute(part, "target")))));
            page->method = attribute(part, "method")->toLowerCase();
            page->charset = attribute(part, "accept-charset");
        } else if (part.tagId == TagInput && part.getAttribute(AttrType)->equalsIgnoreCase("hidden")) {
            page->formValues->put(part.getAttribute(AttrName), part.getAttribute(AttrValue));
        }
    }
    if (isEmpty(page->message)) {
        page->needShow = false;  // nothing to ask: the actions run at once
        return page;
    }
    page->loadFromXhtml(createAlertString(page->alertType, page->title, page->message, nullptr), false);
    const WinManagerModule* windows = WinManagerModule::instance();
    if (const JRef<Window*> window = windows ? windows->getActiveWindow() : nullptr)
        page->themeName = window->themeName;
    return page;
}

void PageAlerts::showToast(const JRef<String*>& text, int seconds, int top) {
    WinManagerModule* windows = WinManagerModule::instance();
    if (isEmpty(text) || !windows) return;
    windows->createToastPage();
    auto* toast = dynamic_cast<ToastRole*>(windows->toastView().get());
    if (!toast) return;
    const Global& global = *Global::getGlobal();
    if (top == -1)
        top = static_cast<int>(global.getCurrentScreenSize().height - global.getTextViewHeight() -
                               ToastAboveKeyboard);
    toast->prepare(text, seconds * 1000, newString("location:owndefine(12," + std::to_string(top) + ")"));
    windows->showToastPage();
}
