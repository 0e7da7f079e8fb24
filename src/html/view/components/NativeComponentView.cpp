#include "html/view/components/NativeComponentView.h"

#include "html/HtmlPage.h"
#include "markup/Attribute.h"
#include "markup/Element.h"
#include "os/base/Logger.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/UIView.h"
#include "public/PluginComponent/KestPlugin_Component.h"
#include "public/PluginComponent/PluginManager.h"

namespace {

using Attributes = std::vector<std::pair<std::string, std::string>>;

Attributes writtenAttributes(const Element& element) {
    Attributes written;
    for (int i = 0; element.rawAttributes && i < element.rawAttributes->length(); ++i) {
        const Attribute& attribute = *element.rawAttributes->at<Attribute*>(i);
        written.emplace_back(attribute.name->str(), attribute.value->str());
    }
    return written;
}

/// Of two with one name the later counts.
std::map<std::string, std::string> byName(const Attributes& attributes) {
    return {attributes.rbegin(), attributes.rend()};
}

}  // namespace

NativeComponentView::NativeComponentView(Element* of) : View(of) {
    parseBaseAttribute();
    defaultValue = value;
    createComponent();
}

NativeComponentView::~NativeComponentView() {
    if (!component_) return;
    leaveRegisters();  // a view that is going opens no more links
    NativeComponentView::childViewOnStop();
    component_->releaseComponent();
    component_->_sys_releaseComponent();
}

void NativeComponentView::createComponent() {
    const Attributes written = writtenAttributes(*element);
    if (written.empty()) return;
    auto named = byName(written);
    component_ = PluginManager::createComponentByType(named["factoryname"], named["type"]);
    if (!component_) {
        KEST_LOG(LogError, "Can NOT load native component %s", named["type"].c_str());
        return;
    }
    component_->_sys_initComponent(getAppId()->str(), *this);
    for (const auto& [attribute, text] : written) component_->set(attribute, text);
    for (int i = 0; i < element->getElementCount(); ++i) {
        const Element& child = *element->getElement(i);
        if (child.tagId != TagText)
            component_->addChildElement(child.getName()->str(), byName(writtenAttributes(child)));
    }
    component_->initComponent();
}

void NativeComponentView::callJsScript(const std::string& link) {
    const JRef<View*> kept = isShared() ? this : nullptr;
    openLink(newString(link), getAttribute(AttrTarget));
    // The script may have taken the view out, and the component goes on behind this call.
    if (kept) RunLoop::main().post([kept] {});
}

void NativeComponentView::setValue(const JRef<String*>& newValue) {
    value = newValue;
    attributes->setAttribute(AttrValue, newValue);
}

void NativeComponentView::giveValue(const JRef<String*>& newValue) {
    setValue(newValue);
    if (component_) component_->set("value", newValue->str());
}

JRef<String*> NativeComponentView::getValue() {
    return getAttribute(AttrValue);
}

int NativeComponentView::getAlignment(int axis, int) {
    return View::getAlignment(axis, AlignCenter);
}

SizeExt NativeComponentView::setSize(int, int, int styleWidth, int styleHeight) {
    rect.width = rect.height = 0;
    if (!component_) return {};
    RectExt room;
    if (const JRef<View*> container = getIsCurrentViewInBodyOrLeftOrRightContainer()) {
        const RectExt& whole = container->rect;
        room.width = whole.width - style.getMarginLeft(whole.width) - style.getMarginRight(whole.width);
        room.height = whole.height - style.getMarginTop(whole.height) - style.getMarginBottom(whole.height);
    }
    const int width = std::max(0, styleWidth > SizeNotSet ? styleWidth : room.width);
    const int height = std::max(0, styleHeight > SizeNotSet ? styleHeight : room.height);
    component_->setViewSize(width, height);
    componentView_ = component_->getView();
    if (componentView_) rect.setSize({width, height});
    return {rect.width, rect.height};
}

void NativeComponentView::createSysView() {
    const bool wasPlaced = sysView && sysView == componentView_;
    if (!wasPlaced) {
        releaseSysView();
        sysView = componentView_;
    }
    if (!sysView) return;
    View::createSysView();
    if (wasPlaced && sysView->superview()) placeNativeParts();
    // One that a script puts into a page that runs already.
    const HtmlPage* page = getPage();
    if (page && page->life() == HtmlPage::Life::Awake) childViewOnStart();
}

void NativeComponentView::placeNativeParts() {
    if (component_) component_->onSize();
}

void NativeComponentView::childViewOnStart() {
    if (component_ && !std::exchange(isStarted_, true)) component_->onStart();
}

void NativeComponentView::childViewOnStop() {
    if (component_ && std::exchange(isStarted_, false)) component_->onStop();
}

void NativeComponentView::removeView() {
    View::removeView();  // first: a view that is going opens no more links
    childViewOnStop();
}

void NativeComponentView::didEnterBackground() {
    if (component_) component_->didEnterBackground();
}

void NativeComponentView::didBecomeActive() {
    if (component_) component_->didBecomeActive();
}
