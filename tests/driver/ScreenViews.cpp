#include "driver/ScreenViews.h"

#include <cxxabi.h>

#include <map>
#include <set>

#include "html/HtmlPage.h"
#include "html/view/core/BlockView.h"
#include "html/view/core/native/SysblockView.h"
#include "html/view/core/native/canvas.h"
#include "markup/Element.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UILabel.h"
#include "platform/controls/UITextField.h"
#include "platform/controls/UITextView.h"
#include "platform/scroll/UIScrollView.h"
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

/// The page view that a native view draws for.
View* ownerOf(UIView& view) {
    if (const auto* block = dynamic_cast<SysblockView*>(&view)) return dynamic_cast<View*>(block->wnd());
    if (const auto* drawing = dynamic_cast<canvas*>(&view)) return dynamic_cast<View*>(drawing->wnd());
    return nullptr;
}

std::optional<ScreenView::Scrolling> scrollingOf(const UIView* view) {
    const auto* scroller = dynamic_cast<const UIScrollView*>(view);
    if (!scroller || !scroller->isScrollEnabled()) return std::nullopt;
    return ScreenView::Scrolling{scroller->contentOffset(), scroller->contentSize()};
}

class Collector {
  public:
    std::vector<ScreenView> found;

    void addNative(UIView& view) {
        const auto* block = dynamic_cast<SysblockView*>(&view);
        if (const auto* page = block ? dynamic_cast<HtmlPage*>(block->wnd()) : nullptr) {
            if (page->rootView) addPageView(*page->rootView, true);
        }
        // Such as the rows of a list, which are no children of a block.
        if (View* owner = ownerOf(view)) addPageView(*owner, true);
        if (!ofPages_.contains(&view)) {
            const CGRect frame = view.convertRectToView(view.bounds(), nullptr);
            found.push_back({className(typeid(view)), "", "", "", text(view), frame, isSeen(frame, &view),
                             view.isFirstResponder(), scrollingOf(&view)});
            // Its parts say nothing that the button doesn't.
            if (dynamic_cast<UIButton*>(&view)) return;
        }
        for (const auto& child : view.subviews()) addNative(*child);
    }

  private:
    /// Native views that belong to views of pages, which are told of already.
    std::set<const UIView*> ofPages_;
    std::map<const UIView*, CGRect> openings_;  // kept, since pages may nest hundreds of views

    /// The part of the screen that the native view and those around it leave for its content.
    CGRect openingOf(const UIView* view) {
        if (!view) return {{}, Display::main().size()};
        if (view->isHidden() || view->alpha() <= 0) return {};
        if (const auto known = openings_.find(view); known != openings_.end()) return known->second;
        CGRect area = openingOf(view->superview());
        if (view->clipsToBounds()) area = area.intersection(view->convertRectToView(view->bounds(), nullptr));
        return openings_[view] = area;
    }

    bool isSeen(const CGRect& area, const UIView* in) {
        return in && in->window() && !area.intersection(openingOf(in)).isEmpty();
    }
    std::set<const View*> told_;

    void addPageView(View& view, bool isShown) {
        if (!told_.insert(&view).second) return;
        isShown = isShown && view.getVisible() && view.isDisplayed();
        PointExt place;
        const auto native = view.getSuperViewAndLocation(place);
        CGRect frame(place.x, place.y, view.rect.width, view.rect.height);
        if (view.sysView) frame.origin = native->bounds().origin;  // its content may be scrolled
        if (native) frame = native->convertRectToView(frame, nullptr);
        const bool hasFocus = view.getFocus() || (view.sysView && view.sysView->isFirstResponder());
        found.push_back({className(typeid(view)), view.element ? view.element->name->str() : "",
                         cText(view.getID()), cText(view.getName()), cText(view.getValue()), frame,
                         isShown && isSeen(frame, native.get()), hasFocus, scrollingOf(view.sysView.get())});
        if (view.sysView) ofPages_.insert(view.sysView.get());
        if (const auto* block = dynamic_cast<BlockView*>(&view))
            for (const auto& child : block->children) addPageView(*child, isShown);
    }
};

}  // namespace

std::vector<ScreenView> screenViews() {
    Display::main().drawIfNeeded();
    Collector collector;
    for (const auto& window : UIApplication::sharedApplication().windows()) collector.addNative(*window);
    return collector.found;
}
