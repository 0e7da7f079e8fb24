#include "html/view/menus/listContextMenuView.h"

#include "html/HtmlPage.h"
#include "html/view/core/Option.h"
#include "html/view/menus/ContextMenuView.h"
#include "os/global/ResMng.h"
#include "os/graphics/Palette.h"
#include "os/utils/Colours.h"
#include "platform/controls/UIButton.h"
#include "platform/views/CALayer.h"

namespace {

constexpr int MostButtons = 7;
constexpr unsigned Orange = MAKE_RGB(255, 136, 0, 255);

struct ButtonColors {
    unsigned background;
    unsigned pressedBackground;
    unsigned title;
    unsigned pressedTitle;
};
constexpr ButtonColors CancelColors = {MAKE_RGB(120, 120, 120, 255), Orange, Palette::OnAccent,
                                       Palette::OnAccent};
constexpr ButtonColors BlockedColors = {MAKE_RGB(221, 221, 221, 255), 0, MAKE_RGB(170, 170, 170, 255), 0};

ButtonColors colorsOf(const CSSTable& style) {
    const unsigned title = style.getFontcolor(MAKE_RGB(51, 51, 51, 255));
    return {style.getColor("option-background-color", MAKE_RGB(238, 238, 238, 255)),
            style.getColor("option-background-click-color", Orange), title, style.getClickColor(title)};
}

int buttonCount(const ContextMenuView& menu) {
    return std::min(menu.getOptions().length(), MostButtons);
}

std::vector<std::string> captionsOf(const ContextMenuView& menu) {
    std::vector<std::string> captions;
    for (int i = 0; i < buttonCount(menu); ++i)
        captions.push_back(menu.getOptions().at<Option*>(i)->caption->str());
    return captions;
}

UIActionSheet::Clicked opensOptionOf(ContextMenuView& menu) {
    return [weak = WeakRef<ContextMenuView>(&menu), count = buttonCount(menu)](int index) {
        if (index >= count || !weak) return;
        const JRef<ContextMenuView*> kept = weak.get();
        const JRef<HtmlPage*> page = kept->getPage();  // the link may close it
        kept->openOption(index);
    };
}

}  // namespace

listContextMenuView::listContextMenuView(ContextMenuView& menu)
    : UIActionSheet("", opensOptionOf(menu), ResMng::getResVal("common.cancel")->str(), "", captionsOf(menu)),
      menu_(&menu) {}

std::shared_ptr<UIButton> listContextMenuView::makeButton(int index) {
    const auto button = std::make_shared<UIButton>();
    ButtonColors colors = CancelColors;
    if (index != cancelButtonIndex()) {
        const Option& option = *menu_->getOptions().at<Option*>(index);
        button->setEnabled(!option.isLocked());
        colors = button->isEnabled() ? colorsOf(menu_->style) : BlockedColors;
    }
    button->setFont(UIFont::systemFontOfSize(Palette::TitleSize));
    button->setTitleColor(toUIColor(colors.title));
    button->setTitleColor(toUIColor(colors.title), UIControlStateDisabled);
    button->setTitleColor(toUIColor(colors.pressedTitle), UIControlStateHighlighted);
    button->setBackgroundColor(toUIColor(colors.background));
    button->layer()->setCornerRadius(Palette::CardRadius);
    button->layer()->setBorderWidth(2);
    button->layer()->setBorderColor(toUIColor(Palette::Border));

    const auto fillOn = [&button](unsigned events, unsigned color) {
        button->addTarget(
            nullptr, [color](UIControl& control) { control.setBackgroundColor(toUIColor(color)); }, events);
    };
    fillOn(UIControlEventTouchDown, colors.pressedBackground);
    fillOn(UIControlEventTouchUpOutside | UIControlEventTouchCancel, colors.background);
    return button;
}
