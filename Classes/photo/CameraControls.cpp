#include "Classes/photo/CameraControls.h"

#include "Classes/common/ActionButton.h"
#include "Classes/common/Look.h"
#include "platform/controls/UIButton.h"
#include "platform/graphics/UIImage.h"
#include "platform/media/PictureFile.h"
#include "platform/views/CALayer.h"

namespace {

constexpr CGFloat PanelThickness = 96;
constexpr CGFloat ThumbnailSide = 48;

std::shared_ptr<UIButton> pictureButton(const char* picture) {
    const auto button = std::make_shared<UIButton>();
    button->setImage(UIImage::imageNamed(picture));
    return button;
}

CGRect around(CGPoint middle, CGFloat width, CGFloat height) {
    return {std::floor(middle.x - width / 2), std::floor(middle.y - height / 2), width, height};
}

}  // namespace

CameraControls::CameraControls()
    : preview(std::make_shared<UIView>()),
      lastPhoto(pictureButton("nophoto.png")),
      shutter(pictureButton("camera_shutter.png")),
      switchButton(pictureButton("switchcamera.png")),
      done(
          std::make_shared<ActionButton>(ActionButton::Kind::Primary, NSLocalizedString("common.photoDone"))),
      counter_(Look::centredLabel(Look::Text::Detail, "", 1)),
      lastPicture_(std::make_shared<PictureFileView>(PictureFile::Fit::Cover)) {
    setBackgroundColor(UIColor::blackColor());
    counter_->setTextColor(UIColor::whiteColor());
    counter_->setBackgroundColor(UIColor::colorWithWhite(0, 0.5));
    counter_->layer()->setCornerRadius(12);
    done->setCompact();
    lastPicture_->setFrame({0, 0, ThumbnailSide, ThumbnailSide});
    lastPicture_->setUserInteractionEnabled(false);
    lastPhoto->addSubview(lastPicture_);
    lastPhoto->setClipsToBounds(true);
    lastPhoto->layer()->setCornerRadius(4);
    lastPhoto->layer()->setBorderWidth(1);
    lastPhoto->layer()->setBorderColor(UIColor::grayColor());
    for (const auto& part : std::initializer_list<std::shared_ptr<UIView>>{preview, counter_, switchButton,
                                                                           lastPhoto, shutter, done})
        addSubview(part);
}

void CameraControls::show(const std::string& counter, const std::string& lastPath) {
    counter_->setText(counter);
    lastPicture_->setPath(lastPath);
    setNeedsLayout();
}

void CameraControls::layoutSubviews() {
    const CGSize size = bounds().size;
    const bool isWide = size.width > size.height;
    const CGRect picture(0, 0, size.width - (isWide ? PanelThickness : 0),
                         size.height - (isWide ? 0 : PanelThickness));
    preview->setFrame(picture);
    counter_->setFrame({8, 10, counter_->sizeThatFits(size).width + 20, 24});
    switchButton->setFrame(around({picture.right() - 26, 22}, Palette::TouchHeight, Palette::TouchHeight));

    // So far along the panel, in its middle.
    const auto place = [&](CGFloat share) {
        return isWide ? CGPoint{size.width - PanelThickness / 2, size.height * (1 - share)}
                      : CGPoint{size.width * share, size.height - PanelThickness / 2};
    };
    lastPhoto->setFrame(around(place(0.16), ThumbnailSide, ThumbnailSide));
    shutter->setFrame(around(place(0.5), 68, 68));
    done->setFrame(around(place(0.84), 72, 36));
}
