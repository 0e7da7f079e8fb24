#include "Classes/store/StoreCells.h"

#include "Classes/common/Badge.h"
#include "Classes/common/Look.h"
#include "Classes/manage/apps/AppList.h"
#include "conn/store/NativeLocalAppManager.h"
#include "platform/controls/UIImageView.h"
#include "platform/graphics/UIImage.h"
#include "platform/net/ImageLoader.h"

void showStoreIcon(const std::shared_ptr<UIImageView>& view, const std::string& place) {
    const bool isAddress = place.starts_with("http:") || place.starts_with("https:");
    const auto own = isAddress ? nullptr : AppList::picture(newString(place));
    // For a file too: a picture that is still on its way to this view must not replace it.
    ImageLoader::setImageWithURL(view, isAddress ? place : "",
                                 own ? own : UIImage::imageNamed("applistview_deficon.png"));
}

unsigned nativeStateColor(int state) {
    if (state == NativeNotDownloaded) return Palette::SecondaryText;
    return state == NativeDownloaded ? Palette::Accent : Palette::Success;
}

namespace {
constexpr CGFloat IconSize = 52, TextLeft = 80;
}

StoreCell::StoreCell(const char* identifier)
    : ListCell(identifier),
      icon_(AppList::logoView()),
      name_(Look::label(Look::Text::Strong, {}, 2)),
      detail_(Look::label(Look::Text::Detail)),
      mark_(std::make_shared<Badge>()) {
    for (const auto& part : std::initializer_list<std::shared_ptr<UIView>>{icon_, name_, detail_, mark_})
        addSubview(part);
    setLine(Look::color(Palette::Separator), TextLeft);
}

void StoreCell::fill(const std::string& icon, const std::string& name, const std::string& detail,
                     const std::string& mark, unsigned markColor) {
    showStoreIcon(icon_, icon);
    name_->setText(name);
    detail_->setText(detail);
    mark_->show(mark, markColor);
    setNeedsLayout();
}

void StoreCell::layoutSubviews() {
    const CGSize mark = mark_->isHidden() ? CGSize() : mark_->frame().size;
    const CGFloat markLeft = bounds().right() - 12 - mark.width;
    icon_->setFrame({Palette::Margin, (Height - IconSize) / 2, IconSize, IconSize});
    mark_->setFrame({{markLeft, (Height - mark.height) / 2}, mark});
    placeTexts(*name_, *detail_, TextLeft, markLeft - 4 - TextLeft);
}

void NativeAppListCell::show(const NApplicationInfo& app) {
    const char* state = app.appState == NativeNotDownloaded ? "common.notdownload"
                        : app.appState == NativeDownloaded  ? "download.alreadydown"
                                                            : "common.native.installed";
    fill(app.artworkUrl->str(), app.appName->str(),
         NSLocalizedString("common.version") + "：" + app.version->str(), NSLocalizedString(state),
         nativeStateColor(app.appState));
}

void CategoryCell::show(const ApplicationCategoryInfo& category) {
    fill(category.artworkUrl->str(), category.categoryName->str(), "", std::to_string(category.appCount),
         Palette::Accent);
}
