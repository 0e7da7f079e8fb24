#include "html/view/notices/ToastView.h"

#include "html/HtmlPage.h"
#include "html/css/MyStyle.h"
#include "html/view/core/native/canvas.h"
#include "html/view/text/WrappedText.h"
#include "markup/AttributeSet.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"
#include "os/utils/PopupGeometry.h"
#include "os/utils/Sizes.h"
#include "platform/base/Unicode.h"
#include "platform/controls/UIImageView.h"
#include "platform/screens/UIViewController.h"
#include "platform/scroll/UIScrollView.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr size_t LongestText = 100;  // UTF-16 units
constexpr int SideMargins = 32;      // dp, both together
constexpr double FadeTime = 0.4;
constexpr unsigned BoxColor = MAKE_RGB(59, 59, 59, 230);
constexpr unsigned BorderColor = MAKE_RGB(170, 170, 170, 255);
constexpr unsigned TextColor = MAKE_RGB(255, 255, 255, 255);

bool startsPair(char16_t unit) {
    return unit >= 0xD800 && unit <= 0xDBFF;
}

/// The pages of the app in front. The toast lies over them and over what they have presented.
std::shared_ptr<UIViewController> screensOfPages() {
    const WinManagerModule* windows = WinManagerModule::instance();
    return windows ? windows->getNavigationController() : nullptr;
}

}  // namespace

ToastView::ToastView(Element* of) : View(of) {
    parseBaseAttribute();
    value = String::nullString();
}

void ToastView::loadSkinStyle() {
    copySkinStyle(TagToast);
    const JRef<String*> location = style.getToastLocation();
    if (!isEmpty(location)) readLocation(location);
}

void ToastView::readLocation(const JRef<String*>& value) {
    JRef<String*> location;
    PointExt position;
    bool isRelative = false;
    Utils::getPopPageAttributeByStyle(newString(std::string("location:") + cText(value)), location,
                                      position.x, position.y, isRelative);
    customPosition_ = location->equalsIgnoreCase("owndefine") ? std::optional(position) : std::nullopt;
}

void ToastView::setText(const JRef<String*>& text) {
    value = text ? text : String::nullString();
    const std::u16string_view units = utf16(value);
    if (units.size() > LongestText) {
        const size_t length = startsPair(units[LongestText - 1]) ? LongestText - 1 : LongestText;
        value = newString(utf8FromUtf16(units.substr(0, length)) + "...");
    }
    attributes->setAttribute(AttrValue, value);  // from where a turn of the device reads it again
    refreshIfShown();
}

void ToastView::setStyle(const StyleMap& styles) {
    alignCenter_ = vAlignCenter_ = false;
    readLocation(styles.get("location"));
    scriptStyles.add(styles);
    style.add(scriptStyles);
    refreshIfShown();
}

void ToastView::prepare(const JRef<String*>& text, int duration, const JRef<String*>& declarations) {
    setDuration(duration);
    setText(text);
    setStyle(MyStyle::parseDeclarations(declarations));
    alignCenter_ = vAlignCenter_ = stayOnTap = true;
    refreshIfShown();
}

void ToastView::startAnew() {
    speaker = nullptr;
    stayOnTap = true;
    duration_ = UsualDuration;
    alignCenter_ = vAlignCenter_ = false;
    customPosition_.reset();
    scriptStyles.clear();
    restyle();
}

// ---- Place

int ToastView::getPreferredSpan(int axis) {
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    return static_cast<int>(axis == 0 ? screen.width : axis == 1 ? screen.height : 0);
}

SizeExt ToastView::setSize(int, int, int, int) {
    initRc();
    return {rect.width, rect.height};
}

void ToastView::initRc() {
    // The screen may have been turned since the toast's page was laid out.
    rect.width = getPreferredSpan(0);
    rect.height = getPreferredSpan(1);
    getPadding();
    font = ResMng::getFont(style.getFontStyle(0) | style.getFontWeight(0), style.getFontsize(20, false));

    const int room = rect.width - Utils::getPixelByDp(SideMargins) - paddingLeft - paddingRight;
    lines_ = WrappedText::within(*font, value, std::max(room, 1));
    const JRef<SizeExt*> text = font->measureText(lines_, std::max(room, 1));
    textRect_.set(paddingLeft, paddingTop, std::min(text->width, room), text->height);

    RectExt& box = backgroundRect_;
    box.width = paddingLeft + textRect_.width + paddingRight;
    box.height = paddingTop + textRect_.height + paddingBottom;
    const PointExt centred((rect.width - box.width) / 2, (rect.height - box.height) / 2);
    box.setLocation(customPosition_.value_or(PointExt(centred.x, std::max(centred.y, 0))));
    if (alignCenter_) box.x = centred.x;
    if (vAlignCenter_) box.y = centred.y;
}

void ToastView::createSysView() {
    if (!sysView) {
        const auto drawing = std::make_shared<canvas>(CGRect());
        drawing->setWnd(WeakRef<Module>(this));
        sysView = drawing;
    }
    const auto screens = screensOfPages();
    const CGPoint corner = screens ? screens->view()->frame().origin : CGPoint();
    sysView->setFrame(backgroundRect_.GetCGRect().offset(corner.x, corner.y));
    sysView->setNeedsDisplay();
    const JRef<View*> body = getPage() ? getPage()->getSingleView(TagBody) : nullptr;
    if (auto* scroller = body ? dynamic_cast<UIScrollView*>(body->sysView.get()) : nullptr)
        scroller->setScrollEnabled(false);
}

void ToastView::refreshIfShown() {
    if (!isShown_) return;
    initRc();
    createSysView();
}

void ToastView::paint(Graphics* graphics, const RectExt&) {
    if (!isShown_) return;
    const unsigned border = disabled || readonly ? BorderColor : style.getCSSBorderColor(BorderColor);
    const auto alpha = static_cast<unsigned>(style.getAlpha(0.9F) * 255);
    graphics->drawRoundRect(
        border, {0, 0, backgroundRect_.width, backgroundRect_.height}, style.getBorderRadius(4, false),
        MAKE_RGB_BY_COLORREF(style.getBackgroundColor(BoxColor), alpha), style.getBorderSize(1, false));
    graphics->drawString(font, lines_, textRect_, style.getFontcolor(TextColor), AlignCenter | AlignMiddle);
}

// ---- Coming and going

void ToastView::show() {
    stopToastTimer();  // what follows another message has its own time
    if (!std::exchange(isShown_, true)) refreshIfShown();
    sysView->setUserInteractionEnabled(!stayOnTap);  // else a finger is meant for what it lies over
    const int seconds = duration_ / 1000;
    timer_ = RunLoop::main().callAfter(seconds, this, [this] { close(); });
}

void ToastView::stopToastTimer() {
    RunLoop::main().cancel(std::exchange(timer_, 0));
}

int ToastView::handlePenDownEvent(PenDownEvent&) {
    close();
    return 1;
}

void ToastView::close() {
    stopToastTimer();
    if (UIView* screen = sysView ? sysView->superview() : nullptr) {
        // A picture fades in its place, so the toast itself is free for the next message.
        const auto picture = std::make_shared<UIImageView>(sysView->frame());
        picture->setImage(sysView->snapshotImage());
        picture->setUserInteractionEnabled(!stayOnTap);  // a second tap is still meant for the toast
        screen->addSubview(picture);
        UIView::animateWithDuration(
            FadeTime, [picture] { picture->setAlpha(0); },
            [picture](bool) { picture->removeFromSuperview(); });
        sysView->removeFromSuperview();
    }
    isShown_ = false;
}
