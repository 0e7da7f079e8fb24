#include "driver/ScreenViews.h"

#include <cxxabi.h>

#include <set>

#include "html/HtmlPage.h"
#include "html/view/core/BlockView.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/Element.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UILabel.h"
#include "platform/controls/UITextField.h"
#include "platform/controls/UITextView.h"
#include "platform/views/Display.h"
#include "platform/views/UIWindow.h"

namespace {

std::string className(const std::type_info& type) {
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
    return status == 0 ? name.get() : type.name();
}

std::string text(const UIView& view) {
    if (const auto* label = dynamic_cast<const UILabel*>(&view)) return label->text();
    if (const auto* button = dynamic_cast<const UIButton*>(&view)) return button->currentTitle();
    if (const auto* field = dynamic_cast<const UITextField*>(&view)) return field->text();
    if (const auto* area = dynamic_cast<const UITextView*>(&view)) return area->text();
    return {};
}

class Collector {
  public:
    std::vector<ScreenView> found;

    void addNative(UIView& view, bool visible) {
        visible = visible && !view.isHidden() && view.alpha() > 0;
        const auto* block = dynamic_cast<SysblockView*>(&view);
        if (const auto* page = block ? dynamic_cast<HtmlPage*>(block->wnd()) : nullptr) {
            if (page->rootView) addPageView(*page->rootView, visible);
        }
        if (!ofPages_.contains(&view)) {
            found.push_back({className(typeid(view)), "", "", "", text(view),
                             view.convertRectToView(view.bounds(), nullptr), visible});
            // Its parts say nothing that the button doesn't.
            if (dynamic_cast<UIButton*>(&view)) return;
        }
        for (const auto& child : view.subviews()) addNative(*child, visible);
    }

  private:
    /// Native views that belong to views of pages, which are told of already.
    std::set<const UIView*> ofPages_;

    void addPageView(View& view, bool visible) {
        visible = visible && view.getVisible();
        PointExt place;
        const auto native = view.getSuperViewAndLocation(place);
        const CGRect area(place.x, place.y, view.rect.width, view.rect.height);
        found.push_back({className(typeid(view)), view.element ? view.element->name->str() : "",
                         cText(view.getID()), cText(view.getName()), cText(view.getValue()),
                         native ? native->convertRectToView(area, nullptr) : area, visible});
        if (view.sysView) ofPages_.insert(view.sysView.get());
        if (const auto* block = dynamic_cast<BlockView*>(&view))
            for (const auto& child : block->children) addPageView(*child, visible);
    }
};

}  // namespace

std::vector<ScreenView> screenViews() {
    Display::main().drawIfNeeded();
    Collector collector;
    for (const auto& window : UIApplication::sharedApplication().windows())
        collector.addNative(*window, true);
    return collector.found;
}
