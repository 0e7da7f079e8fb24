#include "html/view/desktop/DesktopAppCellView.h"

#include <cmath>

#include "html/view/desktop/DesktopView.h"
#include "os/global/ResMng.h"
#include "os/graphics/Palette.h"
#include "platform/graphics/CGContext.h"
#include "platform/views/UITouch.h"

namespace {

constexpr CGFloat Margin = 15;
constexpr CGFloat LineHeight = 20;
constexpr CGSize Picture{255, 95};
constexpr CGSize Button{210, 39};
constexpr CGFloat DescriptionHeight = 65;
constexpr CGSize Upright{280, 267};  // the card on a small phone, which has room for all parts

void write(CGContext& context, const std::string& text, const CGRect& rect, const UIFont& font,
           unsigned colour, UITextAlignment alignment) {
    context.setFillColor(UIColor::colorWithARGB(colour));
    context.drawText(text, rect, font, UILineBreakModeTailTruncation, alignment);
}

std::string fact(const char* key, const JRef<String*>& value) {
    return isEmpty(value) ? "" : ResMng::getResVal(key)->str() + "  " + value->str();
}

}  // namespace

DesktopAppCellView::DesktopAppCellView(const JRef<ServiceInfo*>& app, WeakRef<DesktopView> desktop)
    : serviceInfo_(app), desktopView_(desktop) {}

DesktopAppCellView::Places DesktopAppCellView::places() const {
    const auto [width, height] = bounds().size;
    if (height < Upright.height - Margin) {
        // A phone on its side: the picture stands beside the rest, and the description is left out.
        const CGFloat left = std::floor(width * 0.4), room = width - left - Margin;
        const CGFloat top = std::floor((height - 2 * LineHeight - Button.height - 6) / 2);
        return {bounds(),
                {Margin, 8, left - 2 * Margin, height - 16},
                {left, top, room, 2 * LineHeight},
                {},
                {left, top + 2 * LineHeight + 6, room, Button.height}};
    }
    // On a large screen the parts grow, and the card stays around them in the middle of its page.
    const CGFloat scale = std::clamp(std::min(width / Upright.width, height / Upright.height), 1.0, 1.7);
    const CGSize picture{std::floor(Picture.width * scale), std::floor(Picture.height * scale)};
    const CGSize size{std::min(width, picture.width + 2 * Margin),
                      std::min(height, Upright.height + picture.height - Picture.height + Margin)};
    const CGRect card({std::floor((width - size.width) / 2), std::floor((height - size.height) / 2)}, size);
    const CGFloat left = std::floor((width - picture.width) / 2), top = card.origin.y + 12;
    const CGRect facts(left, top + picture.height + 6, picture.width, 2 * LineHeight);
    return {card,
            {{left, top}, picture},
            facts,
            {left, facts.bottom() + 4, picture.width, DescriptionHeight - 6},
            {{std::floor((width - Button.width) / 2), card.bottom() - 12 - Button.height}, Button}};
}

void DesktopAppCellView::drawRect(const CGRect&, CGContext& context) {
    const ServiceInfo& app = *serviceInfo_;
    if (!topImg_) topImg_ = DesktopPictures::ofApp(app, app.mainIcon, "desktop_app_cell_top_default.png");
    const Places at = places();
    DesktopPictures::drawPlate(context, "desktop_app_cell_background.png", at.card);
    DesktopPictures::drawFitted(context, topImg_, at.picture);

    const UIFont small = UIFont::systemFontOfSize(Palette::CaptionSize);
    const UIFont strong = UIFont::boldSystemFontOfSize(Palette::BodySize);
    const CGRect name(at.facts.origin, {at.facts.size.width, LineHeight}),
        second = name.offset(0, LineHeight + 2);
    write(context, app.name->str(), name, strong, Palette::Text, UITextAlignmentLeft);
    const std::string date = fact("common.update", app.date);
    CGRect version = second;  // a long one is cut where the date begins
    version.size.width -= small.widthOfText(date) + Margin;
    write(context, fact("common.version", app.version), version, small, Palette::SecondaryText,
          UITextAlignmentLeft);
    write(context, date, second, small, Palette::SecondaryText, UITextAlignmentRight);
    if (at.description.size.height > 0)
        write(context, app.description->str(), at.description, UIFont::systemFontOfSize(Palette::DetailSize),
              Palette::Text, UITextAlignmentLeft);

    DesktopPictures::drawPlate(
        context, isEntryBtnClick_ ? "desktop_app_cell_entry_s.png" : "desktop_app_cell_entry.png", at.button);
    write(context, ResMng::getResVal("common.enternow")->str(),
          {at.button.origin.x, at.button.origin.y + 10, at.button.size.width, LineHeight}, strong,
          Palette::OnAccent, UITextAlignmentCenter);
}

void DesktopAppCellView::touchesBegan(const UITouchSet& touches, UIEvent&) {
    const UITouch& touch = *touches.front();
    isEntryBtnClick_ = touch.tapCount() == 1 && places().button.contains(touch.locationInView(this));
    setNeedsDisplay();
}

void DesktopAppCellView::touchesEnded(const UITouchSet&, UIEvent&) {
    setNeedsDisplay();
    if (std::exchange(isEntryBtnClick_, false) && desktopView_)
        desktopView_->openApp(serviceInfo_->appId, true);
}

void DesktopAppCellView::touchesCancelled(const UITouchSet&, UIEvent&) {
    isEntryBtnClick_ = false;
    setNeedsDisplay();
}
