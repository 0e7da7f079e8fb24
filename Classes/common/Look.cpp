#include "Classes/common/Look.h"

#include "platform/device/UIDevice.h"

UIFont Look::font(Text style) {
    switch (style) {
        case Text::Display:
            return UIFont::boldSystemFontOfSize(Palette::TitleSize + 4);
        case Text::Title:
            return UIFont::boldSystemFontOfSize(Palette::TitleSize);
        case Text::Strong:
            return UIFont::boldSystemFontOfSize(Palette::BodySize);
        case Text::Detail:
            return UIFont::systemFontOfSize(Palette::DetailSize);
        case Text::Heading:
            return UIFont::boldSystemFontOfSize(Palette::CaptionSize + 1);
        case Text::Caption:
            return UIFont::systemFontOfSize(Palette::CaptionSize);
        default:
            return UIFont::systemFontOfSize(Palette::BodySize);
    }
}

std::shared_ptr<UILabel> Look::label(Text style, const std::string& text, int lines) {
    const bool isSecondary = style == Text::Detail || style == Text::Heading || style == Text::Caption;
    const auto label = std::make_shared<UILabel>();
    label->setFont(font(style));
    label->setTextColor(color(isSecondary ? Palette::SecondaryText : Palette::Text));
    label->setNumberOfLines(lines);
    if (lines == 0) label->setLineBreakMode(UILineBreakModeWordWrap);
    label->setText(text);
    return label;
}

std::shared_ptr<UILabel> Look::centredLabel(Text style, const std::string& text, int lines) {
    const auto centred = label(style, text, lines);
    centred->setTextAlignment(UITextAlignmentCenter);
    return centred;
}

CGFloat Look::heightOf(const UIView& view, CGFloat width) {
    return view.isHidden() ? 0 : view.sizeThatFits({width, 0}).height;
}

void Look::resized(UIView& view) {
    for (UIView* around = &view; around; around = around->superview()) around->setNeedsLayout();
    if (view.superview()) view.superview()->setNeedsDisplay();
}

bool Look::isTablet() {
    return UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
}
