#include "platform/dialogs/Toast.h"

#include <cmath>

#include "platform/controls/UILabel.h"
#include "platform/device/UIApplication.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/CALayer.h"
#include "platform/views/Display.h"
#include "platform/views/UIWindow.h"

namespace {

constexpr double fadeTime = 0.5, shownTime = 1.0;
constexpr double noticeTime = 1.5, slideTime = 0.25;

std::shared_ptr<UILabel> textLabel(const std::string& text, CGFloat size, int lines) {
    const auto label = std::make_shared<UILabel>();
    label->setText(text);
    label->setFont(UIFont::systemFontOfSize(size));
    label->setTextColor(UIColor::whiteColor());
    label->setTextAlignment(UITextAlignmentCenter);
    label->setNumberOfLines(lines);
    if (lines != 1) label->setLineBreakMode(UILineBreakModeWordWrap);
    return label;
}

class ToastBox : public UIView {
  public:
    using UIView::UIView;
};

/// The first place from this one downwards that no other box takes.
CGRect freePlace(CGRect place, const UIView& view) {
    constexpr CGFloat gap = 8;
    for (const auto& other : view.subviews()) {
        if (!dynamic_cast<ToastBox*>(other.get())) continue;
        const CGFloat below = other->frame().origin.y + other->frame().size.height + gap;
        if (place.origin.y >= below || place.origin.y + place.size.height <= other->frame().origin.y)
            continue;
        place.origin.y = below;
        return freePlace(place, view);
    }
    return place;
}

std::shared_ptr<UIWindow>& noticeWindow() {
    static auto* window = new std::shared_ptr<UIWindow>;
    return *window;
}

}  // namespace

std::shared_ptr<UIView> Toast::showInView(const std::string& text, const std::shared_ptr<UIView>& view,
                                          Place place) {
    if (!view) return {};
    constexpr CGFloat room = 12, belowTheBars = 76;
    const CGRect all = view->bounds();
    const auto label = textLabel(text, 15, 0);
    const CGSize size = label->sizeThatFits({std::max(60.0, all.size.width - 80), 0});
    label->setFrame({room, room, size.width, size.height});
    CGRect wanted(std::floor(all.center().x - size.width / 2 - room),
                  std::floor(all.center().y - size.height / 2 - room), size.width + 2 * room,
                  size.height + 2 * room);
    if (place == Place::Top) wanted.origin.y = belowTheBars;
    const auto box = std::make_shared<ToastBox>(freePlace(wanted, *view));
    box->setBackgroundColor(UIColor::colorWithARGB(0xff333b45));  // words behind it would mix with its own
    box->layer()->setCornerRadius(6);
    box->setUserInteractionEnabled(false);
    box->addSubview(label);
    box->setAlpha(0);
    view->addSubview(box);
    UIView::animateWithDuration(
        fadeTime, [&] { box->setAlpha(1); },
        [box](bool) { RunLoop::main().callAfter(shownTime, [box] { box->removeFromSuperview(); }); });
    return box;
}

void StatusBarNotice::show(const std::string& text, bool autoHide) {
    hide();
    const CGFloat height = std::max(20.0, UIApplication::sharedApplication().statusBarFrame().size.height);
    const CGRect strip(0, 0, Display::main().size().width, height);
    const auto window = std::make_shared<UIWindow>(strip);
    window->setWindowLevel(UIWindowLevelStatusBar + 1);
    window->setBackgroundColor(UIColor::blackColor());
    window->setClipsToBounds(true);
    window->setUserInteractionEnabled(false);
    const auto label = textLabel(text, 12, 1);
    label->setFrame(strip.offset(0, height));
    window->addSubview(label);
    noticeWindow() = window;
    const auto key = UIApplication::sharedApplication().keyWindow();
    window->makeKeyAndVisible();
    if (key) UIApplication::sharedApplication().setKeyWindow(key);  // typing goes on below
    UIView::animateWithDuration(autoHide ? slideTime : 0, [&] { label->setFrame(strip); });
    if (autoHide)
        RunLoop::main().callAfter(noticeTime, window.get(), [window = window.get()] {
            if (noticeWindow().get() == window) hide();
        });
}

void StatusBarNotice::hide() {
    if (const auto window = std::exchange(noticeWindow(), nullptr)) window->close();
}
