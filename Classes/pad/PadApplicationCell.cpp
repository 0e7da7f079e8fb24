#include "Classes/pad/PadApplicationCell.h"

#include "Classes/manage/apps/AppCard.h"
#include "os/graphics/Palette.h"

namespace {
constexpr CGSize CardSize{288, 264};
}

PadApplicationCell::PadApplicationCell() : UITableViewCell(UITableViewCellStyle::Default, Identifier) {
    setSelectionStyle(UITableViewCellSelectionStyle::None);
    for (CGFloat x = Palette::Margin; cards_.size() < AppsInRow; x += CardSize.width + Palette::Margin) {
        cards_.push_back(
            std::make_shared<AppCard>(AppCard::Shape{.stageHeight = 144, .logoSize = 60, .hintHeight = 41}));
        cards_.back()->setFrame({{x, 0}, CardSize});
        addSubview(cards_.back());
    }
}

void PadApplicationCell::show(std::span<const JRef<AppDataInfo*>> apps) {
    for (size_t i = 0; i < AppsInRow; ++i) {
        cards_[i]->setHidden(i >= apps.size());
        if (i >= apps.size()) continue;
        cards_[i]->show(*apps[i]);
        cards_[i]->onTap(this, [app = apps[i]] { AppList::open(*app); });
    }
}
