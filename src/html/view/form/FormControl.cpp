#include "html/view/form/FormControl.h"

#include "event/Alerts.h"
#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/css/SkinManager.h"
#include "markup/AttributeSet.h"
#include "os/base/Integer.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "os/utils/Paths.h"
#include "os/utils/Sizes.h"
#include "platform/graphics/CGContext.h"
#include "platform/views/UIView.h"

namespace {
constexpr int TextSizeDp = 20;
constexpr int ToastSeconds = 2;
constexpr int RoomAroundDp = 8;  // between a control that is scrolled into sight and the bars
}  // namespace

FormControl::FormControl(Element* of) : View(of) {
    wndStyle = WndStyleFocusable;
    parseBaseAttribute();
    defaultValue = value;
}

FormControl::~FormControl() = default;

// ---- Style

void FormControl::loadSkinStyle() {
    copySkinStyle(SkinManager::getInstance()->getTagid(this, -1));
}

void FormControl::resetAllAttrsAndStyle(bool force) {
    if (force || hasLandscapeStyle()) restyle();
}

void FormControl::readPaddings() {
    hasImages_ = false;
    paddingTop = paddingRight = paddingBottom = paddingLeft = 0;
    getPadding();
}

void FormControl::initCssProperties() {
    readPaddings();
    font =
        ResMng::getFont(style.getFontStyle(0) | style.getFontWeight(0), style.getFontsize(TextSizeDp, false));
    fontColor = style.getFontcolor(Palette::Text);
    backgroundColor = style.getBackgroundColor(Palette::Surface);
    borderColor = style.getCSSBorderColor(Palette::Border);
    focusBorderColor = style.getFocusCSSBorderColor(style.getCSSBorderColor(Palette::Accent));
    borderSize = style.getBorderSize(1, false);
    borderRadius = style.getBorderRadius(Palette::ControlRadius, false);
}

JRef<ImageExt*> FormControl::styleImage(const char* key, const char* bundleName) {
    return firstImage(style.getImageForKey(key), skin ? skin->style.getImageForKey(key) : nullptr,
                      bundleName);
}

JRef<ImageExt*> FormControl::firstImage(const JRef<String*>& own, const JRef<String*>& skinName,
                                        const char* bundleName) {
    JRef<ImageExt*> ofSkin, image;
    setImageWithImageName(skinName, ofSkin, bundleName);
    setImageWithImageNameAndDefaultImage(own, image, ofSkin);
    return image;
}

// ---- Size and painting

SizeExt FormControl::takeSize(int styleWidth, int styleHeight, int wantedWidth, int wantedHeight) {
    rect.width = styleWidth > SizeNotSet ? styleWidth : wantedWidth;
    rect.height = styleHeight > SizeNotSet ? styleHeight : wantedHeight;
    return {rect.width, rect.height};
}

int FormControl::lineHeight() const {
    return font->getHeight();
}

int FormControl::widthOfText(const JRef<String*>& text) const {
    return font->widthInOneLine(text);
}

RectExt FormControl::padded(const RectExt& area) const {
    // In a low control the paddings above and below give way to a line.
    const int room = area.height - paddingTop - paddingBottom, height = std::max(room, lineHeight());
    return {area.x + paddingLeft, area.y + paddingTop + (room - height) / 2,
            std::max(0, area.width - paddingLeft - paddingRight), height};
}

void FormControl::createSysView() {
    // Taking the native view out and putting it back would end a touch or an edit that is under way.
    const bool stays = sysView && sysView->superview() && isDisplayed() && !isHidden() &&
                       sysView->superview() == parentSysView().get();
    if (!stays) return View::createSysView();
    sysView->setFrame(rect.GetCGRect());
    sysView->setNeedsDisplay();
}

int FormControl::handleDrawEvent(DrawEvent& event) {
    if (rect.width <= 0 || rect.height <= 0) return 1;
    if (!std::exchange(hasImages_, true)) loadImages();
    return View::handleDrawEvent(event);
}

int FormControl::radiusIn(const RectExt& area) const {
    return std::min(borderRadius, std::min(area.width, area.height) / 2);
}

void FormControl::beginFace(Graphics& graphics, const RectExt& area, unsigned fill) const {
    graphics.setClip(area, radiusIn(area));
    graphics.fillRectangle(fill, area);
}

void FormControl::finishFace(Graphics& graphics, const RectExt& area, unsigned border) const {
    graphics.setClip();
    if (borderSize <= 0 || !border) return;
    const CGFloat half = borderSize / 2.0;
    CGContext& context = *graphics.getContext();
    context.setStrokeColor(toUIColor(border));
    context.setLineWidth(borderSize);
    context.strokePath(
        CGPath::withRoundedRect(area.GetCGRect().inset(half, half), std::max(0.0, radiusIn(area) - half)));
}

// ---- State

void FormControl::setFlagAttribute(int attributeId, bool isSet) {
    attributes->setAttribute(attributeId, new Integer(isSet ? 1 : 0));
}

void FormControl::setReadonly(bool isReadonly) {
    readonly = isReadonly;
    setFlagAttribute(AttrReadonly, isReadonly);
    redrawSelf();
    if (isReadonly) setFocus(false);
}

void FormControl::setDisabled(bool isDisabled) {
    View::setDisabled(isDisabled);
    if (isDisabled) setFocus(false);
}

void FormControl::setValue(const JRef<String*>& text) {
    value = text ? text : String::nullString();
    attributes->setAttribute(AttrValue, value);
    redrawSelf();
}

JRef<String*> FormControl::getTarget() const {
    return attributes->getAttribute_Str(AttrTarget, "_blank");
}

void FormControl::setTarget(const JRef<String*>& target) {
    attributes->setAttribute(AttrTarget,
                             Utils::getTargetType(static_cast<char>(Utils::getTargetTypebyString(target))));
}

// ---- Touches and links

HtmlPage* FormControl::livingPage() const {
    HtmlPage* page = getPage();
    return page && page->references() > 0 ? page : nullptr;
}

void FormControl::takeFocus() {
    if (HtmlPage* page = livingPage()) page->setFocus(this);
    // A script of the edit that has ended may have put it back, but the user goes on here.
    HtmlPage* const page = livingPage();
    if (page && page->focusedView != this) page->setFocus(this);
}

void FormControl::scrollIntoSight() {
    if (sysView) bringIntoSight(sysView->bounds().inset(0, -Utils::getPixelByDp(RoomAroundDp)));
}

void FormControl::onValueRefused() {
    scrollIntoSight();
    showToast();
}

void FormControl::showToast() {
    const JRef<String*> message = getAttribute(AttrValidatemsg);
    if (!isEmpty(message)) Utils::showToast(message, ToastSeconds);
}

int FormControl::handlePenUpEvent(PenUpEvent& event) {
    const JRef<View*> kept = this;  // the edit that ends may run a script
    // Not when the finger goes down: the page would slide away under it as the keyboard goes.
    if (isPressed() && isUsable()) takeFocus();
    return View::handlePenUpEvent(event);
}

bool FormControl::runLink(int attributeId) {
    return livingPage() && openLink(getAttribute(attributeId), getTarget());
}
