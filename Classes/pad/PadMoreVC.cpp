#include "Classes/pad/PadMoreVC.h"

#include "Classes/common/Look.h"
#include "Classes/pad/MenuColumn.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/Language.h"
#include "platform/graphics/UIImage.h"

namespace {
constexpr CGSize Size{97, 748};
constexpr CGFloat LogoSize = 44, MenuTop = 84, EntryStep = 76;
}  // namespace

void PadMoreVC::viewDidLoad() {
    view()->setFrame({{}, Size});
    view()->setBackgroundColor(Look::color(Palette::Surface));
    const auto edge = std::make_shared<UIView>(CGRect(Size.width - 1, 0, 1, Size.height));
    edge->setBackgroundColor(Look::color(Palette::Separator));
    view()->addSubview(edge);
    const auto logo = std::make_shared<UIImageView>(
        UIImage::imageNamed(Language::picture("syspage_logo_eng.png", "syspage_logo.png")));
    logo->setContentMode(UIViewContentMode::ScaleAspectFit);
    logo->setFrame({0, Palette::Margin, Size.width - 1, LogoSize});
    view()->addSubview(logo);

    menu_ = std::make_shared<MenuColumn>(
        EntryStep, [](int index) { PadManagerVC::getInstance()->selectIndex(index + 1); });
    menu_->setFrame({0, MenuTop, Size.width - 1, Size.height - MenuTop});
    menu_->add(isDemoCenter_ ? "pad.menu.demoapps" : "pad.menu.apps", Icon::Apps);
    if (!isDemoCenter_) {
        menu_->add("pad.menu.downloads", Icon::Download);
        menu_->add("pad.menu.messages", Icon::Bell);
        menu_->add("pad.menu.settings", Icon::Settings);
        menu_->add("pad.menu.register", Icon::User);
        menu_->add("pad.menu.about", Icon::Info);
    }
    menu_->add("pad.menu.back", Icon::Home);
    view()->addSubview(menu_);
}

void PadMoreVC::markIndex(int index) {
    menu_->mark(index - 1);
}

void PadMoreVC::backToAppManager() {
    menu_->mark(MenuColumn::None);
}
