#include "html/view/rows/CheckBoxLook.h"

#include "html/view/core/View.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Images.h"
#include "os/utils/Sizes.h"

namespace {
constexpr int SideDp = 32;
constexpr unsigned QuietFill = 0xFFDDDDDD;
constexpr unsigned QuietBorder = 0xFFAAAAAA;
constexpr const char* BundlePictures[] = {"checkbox_overlay.png", "checkbox_overlay_selected.png",
                                          "checkbox_overlay_disabled.png",
                                          "checkbox_overlay_selected_disabled.png"};
}  // namespace

int CheckBoxLook::side() {
    return Utils::getPixelByDp(SideDp);
}

void CheckBoxLook::take(const CSSTable& style, const std::string& prefix) {
    fill_ = style.getColor((prefix + "background-color").c_str(), fill_);
    border_ = style.getColor((prefix + "border-color").c_str(), border_);
    borderSize_ = style.getBorderSize((prefix + "border-size").c_str(), borderSize_, true);
    const JRef<String*> overlay = style.getImageForKey((prefix + "overlay").c_str());
    if (isEmpty(overlay)) return;
    names_ = {};
    pictures_ = {};
    Utils::processOverLayImage(overlay, names_[0], names_[1], names_[2], names_[3]);
}

void CheckBoxLook::paint(View& view, Graphics& graphics, RectExt place, bool isChecked, bool isQuiet) {
    const size_t state = (isQuiet ? 2 : 0) + (isChecked ? 1 : 0);
    if (!pictures_[state]) view.setImageWithImageName(names_[state], pictures_[state], BundlePictures[state]);
    place.zoom(-Utils::getBorderZoomSize(borderSize_));
    if (fill_) graphics.drawRoundRect(0, place, radius, isQuiet ? QuietFill : fill_, 0);
    graphics.drawImage(pictures_[state], place);
    if (border_ && borderSize_ > 0)
        graphics.drawRoundRect(isQuiet ? QuietBorder : border_, place, radius, 0, borderSize_);
}
