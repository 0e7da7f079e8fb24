#include "html/view/slider/SliderView.h"

#include <cmath>
#include <sstream>

#include "html/HtmlPage.h"
#include "html/PageUse.h"
#include "html/view/slider/SliderPopover.h"
#include "markup/AttributeSet.h"
#include "os/global/Global.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "os/utils/Text.h"
#include "platform/graphics/UIImage.h"

namespace {

constexpr int MostDecimals = 12;
constexpr CGSize TrackSize{1, 4};
constexpr unsigned Orange = MAKE_RGB(255, 136, 0, 255);
constexpr unsigned LightGrey = MAKE_RGB(210, 210, 210, 255);
constexpr unsigned Grey = MAKE_RGB(127, 127, 127, 255);

double numberOf(const JRef<String*>& text) {
    const double number = Utils::strToDouble(text, 0);
    return std::isfinite(number) ? number : 0;
}

/// With at most six significant digits, and an exponent when it is very large or small.
std::string shortText(double number) {
    return (std::ostringstream() << number).str();
}

std::string fixedText(double number, int decimals) {
    std::ostringstream text;
    text.precision(decimals);
    text << std::fixed << number;
    const std::string written = text.str();
    const bool isMinusZero =
        written.starts_with('-') && written.find_first_not_of("-0.") == std::string::npos;
    return written.substr(isMinusZero ? 1 : 0);
}

/// "1e-05" as "0.00001", so that its decimals can be counted.
std::string withoutExponent(const std::string& text) {
    if (text.find_first_of("eE") == std::string::npos) return text;
    std::string plain = fixedText(numberOf(newString(text)), MostDecimals);
    plain.erase(plain.find_last_not_of('0') + 1);
    if (plain.ends_with('.')) plain.pop_back();
    return plain;
}

}  // namespace

SliderView::SliderView(Element* of)
    : FormControl(of),
      minValue_(attributes->getAttribute_Str(AttrMinvalue, "0.0")),
      maxValue_(attributes->getAttribute_Str(AttrMaxvalue, "1.0")),
      step_(getAttribute(AttrStep)) {
    const double least = numberOf(minValue_), most = std::max(least, numberOf(maxValue_));
    if (most == least) maxValue_ = minValue_;
    if (isEmpty(value) || most == least || numberOf(value) < least || numberOf(value) > most)
        value = minValue_;
    defaultValue = value;
    attributes->setAttribute(AttrValue, value);
    const double ownStep = most > least ? (most - least) / 100 : (most > 1 ? 1 : 0.1);
    // A range that begins below 0 has room for steps beyond its greatest value.
    const double longestStep = std::max(most, most - least);
    if (isEmpty(step_) || longestStep < numberOf(step_))
        step_ = newString(withoutExponent(shortText(ownStep)));
}

SliderView::~SliderView() = default;

// ---- The native slider

SizeExt SliderView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    takeSize(styleWidth, styleHeight, availableWidth, SliderPopover::Height);
    if (getShowToast()) rect.height += Global::getGlobal()->getSliderToastViewHeight();
    return {rect.width, rect.height};
}

void SliderView::createSysView() {
    FormControl::createSysView();
    if (!sysView) return;
    if (!slider_) {
        slider_ = std::make_shared<SliderPopover>(*this);
        initControl();
    }
    placeNativeParts();
    if (slider_->superview() != sysView.get()) sysView->addSubview(slider_);
    updateControlStyle();
}

void SliderView::placeNativeParts() {
    if (slider_) slider_->setFrame(sysView->bounds());
}

void SliderView::updateControlStyle() {
    if (!slider_) return;
    const JRef<ImageExt*> thumb = styleImage("icon", "");
    const JRef<ImageExt*> pressed = thumb ? styleImage("clickicon", "") : nullptr;
    slider_->setThumbImage(thumb ? thumb->getImage() : nullptr);
    slider_->setThumbImage(pressed ? pressed->getImage() : nullptr, UIControlStateHighlighted);
    const auto track = [this](const char* key, unsigned usual, unsigned quiet) {
        return UIImage::imageWithColor(toUIColor(isUsable() ? style.getColor(key, usual) : quiet), TrackSize);
    };
    slider_->setMinimumTrackImage(track("min-background-color", Orange, Grey));
    slider_->setMaximumTrackImage(track("max-background-color", LightGrey, LightGrey));
    slider_->setEnabled(isUsable());
}

void SliderView::initControl() {
    if (!slider_) return;
    slider_->setMaximumValue(numberOf(maxValue_));
    slider_->setMinimumValue(numberOf(minValue_));
    slider_->show(numberOf(value));
}

// ---- For scripts

void SliderView::setValue(const JRef<String*>& text) {
    FormControl::setValue(text);
    initControl();
}

void SliderView::setMinValue(const JRef<String*>& text) {
    minValue_ = text;
    attributes->setAttribute(AttrMinvalue, text);
    initControl();
}

void SliderView::setMaxValue(const JRef<String*>& text) {
    maxValue_ = text;
    attributes->setAttribute(AttrMaxvalue, text);
    initControl();
}

void SliderView::setStep(const JRef<String*>& text) {
    step_ = text;
    attributes->setAttribute(AttrStep, text);
}

bool SliderView::getShowToast() const {
    return attributes->getAttribute_Bool(AttrIsshowtoast, true);
}

void SliderView::setShowToast(bool isShown) {
    setFlagAttribute(AttrIsshowtoast, isShown);
    onStyleChanged(true);
}

void SliderView::setDisabled(bool isDisabled) {
    FormControl::setDisabled(isDisabled);
    updateControlStyle();
}

void SliderView::setReadOnly(bool isReadonly) {
    setReadonly(isReadonly);
    updateControlStyle();
}

// ---- Values

JRef<String*> SliderView::getValue() {
    const double least = numberOf(minValue_), most = std::max(least, numberOf(maxValue_));
    const double number = numberOf(value), shown = std::clamp(number, least, most);
    return isEmpty(value) || shown == number ? value : newString(getFormatSliderValue(shown));
}

void SliderView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    if (!disabled) params->put(getAttribute(AttrName), getValue());
}

double SliderView::snapped(double number) const {
    const double least = numberOf(minValue_), most = numberOf(maxValue_), step = numberOf(step_);
    if (number >= most) return most;
    if (step > 0) number = least + std::round((number - least) / step) * step;
    return std::max(least, std::min(number, most));
}

std::string SliderView::getFormatSliderValue(double number) const {
    const std::string step = withoutExponent(step_->str());
    const size_t point = step.find('.');
    const int decimals = point == std::string::npos ? 0 : static_cast<int>(step.size() - point - 1);
    const std::string text = fixedText(number, std::min(decimals, MostDecimals));
    const double written = numberOf(newString(text)), least = numberOf(minValue_);
    // A limit may have more decimals than the step.
    if (written > std::max(least, numberOf(maxValue_))) return maxValue_->str();
    return written < least ? minValue_->str() : text;
}

void SliderView::onSliderControlChange(double number) {
    const JRef<View*> kept = this;
    const JRef<String*> settled = newString(getFormatSliderValue(snapped(number)));
    // Pages count on "3.0" being reported again, since it isn't written "3".
    if (value->equals(shortText(numberOf(settled)).c_str())) return initControl();
    if (HtmlPage* page = getPage()) page->state<PageUse>().isUsed = true;
    setValue(settled);
    openLink(getAttribute(AttrOnchange), nullptr);
}
