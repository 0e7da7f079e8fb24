#include "Classes/store/AppGrid.h"

#include <cmath>

#include "Classes/common/Look.h"
#include "Classes/common/TapControl.h"
#include "Classes/manage/apps/AppList.h"
#include "Classes/store/StoreCells.h"
#include "platform/controls/UIImageView.h"

namespace {

constexpr size_t Columns = 3, MostTiles = 9;
constexpr CGFloat IconSize = 57, Padding = 12;

CGFloat tileHeight() {
    return Look::isTablet() ? 132 : 112;
}

/// An icon over its name; a tablet has room for the version too.
class AppView : public TapControl {
  public:
    explicit AppView(const NApplicationInfo& app)
        : icon_(AppList::logoView()),
          title_(Look::centredLabel(Look::Text::Detail, app.appName->str(), 1)),
          version_(Look::centredLabel(Look::Text::Caption,
                                      NSLocalizedString("common.version") + " " + app.version->str(), 1)) {
        showStoreIcon(icon_, app.artworkUrl->str());
        title_->setTextColor(Look::color(Palette::Text));
        addSubview(icon_);
        addSubview(title_);
        if (Look::isTablet()) addSubview(version_);
    }

    void layoutSubviews() override {
        const CGFloat width = bounds().size.width;
        icon_->setFrame({std::floor((width - IconSize) / 2), Padding + 2, IconSize, IconSize});
        title_->setFrame({2, icon_->frame().bottom() + Palette::Gap, width - 4, 20});
        version_->setFrame(title_->frame().offset(0, 20));
    }

  private:
    void stateChanged() override { setAlpha(isHighlighted() ? 0.6 : 1); }

    std::shared_ptr<UIImageView> icon_;
    std::shared_ptr<UILabel> title_, version_;
};

}  // namespace

void AppGrid::layoutAppIcon(const NativeApps& apps,
                            const std::function<void(const JRef<NApplicationInfo*>&)>& tapped) {
    removeAllSubviews();
    for (size_t i = 0; i < std::min(apps.size(), MostTiles); ++i) {
        const auto tile = std::make_shared<AppView>(*apps[i]);
        tile->onTap(this, [tapped, app = apps[i]] { tapped(app); });
        addSubview(tile);
    }
    Look::resized(*this);
}

CGSize AppGrid::sizeThatFits(CGSize available) const {
    return {available.width,
            static_cast<CGFloat>((subviews().size() + Columns - 1) / Columns) * tileHeight()};
}

void AppGrid::layoutSubviews() {
    const CGFloat width = std::floor(bounds().size.width / Columns);
    size_t index = 0;
    for (const auto& tile : subviews()) {
        tile->setFrame({static_cast<CGFloat>(index % Columns) * width,
                        static_cast<CGFloat>(index / Columns) * tileHeight(), width, tileHeight()});
        ++index;
    }
}
