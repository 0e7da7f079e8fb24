#include "html/view/pickers/TimePanelView.h"

#include "event/PickerEvents.h"
#include "html/HtmlPage.h"
#include "html/view/pickers/kestDatePiker.h"
#include "markup/AttributeSet.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/image/ImageExt.h"
#include "os/utils/Sizes.h"
#include "platform/device/UIDevice.h"
#include "platform/graphics/UIImage.h"
#include "platform/views/KeyAnswers.h"

namespace {
constexpr int BarHeight = 50;
constexpr int WheelsHeight = 216;
constexpr int ButtonHeight = 40;

/// A tablet's buttons are wider than their picture, whose corners are to stay round.
JRef<ImageExt*> buttonFace() {
    constexpr CGFloat Corner = 12;
    const JRef<ImageExt*> plain = ImageExt::LoadImageFromBundle("dialog_btn.png");
    if (!plain) return nullptr;
    return ImageExt::LoadImageFromUIImage(
        plain->getImage()->resizableImageWithCapInsets({Corner, Corner, Corner, Corner}));
}

}  // namespace

SizeExt TimePanelView::setSize(int availableWidth, int, int, int) {
    rect.width = availableWidth;
    rect.height = Utils::getPixelByDp(BarHeight + WheelsHeight);
    return {rect.width, rect.height};
}

void TimePanelView::createSysView() {
    View::createSysView();
    if (!sysView) return;
    const CGRect frame(0, BarHeight, rect.width, WheelsHeight);
    if (!datePicker_) {
        datePicker_ =
            std::make_shared<kestDatePiker>(frame, getAttribute(AttrType)->str(),
                                            getAttribute(AttrFormat)->str(), getAttribute(AttrValue)->str());
        firstValue_ = datePicker_->getDateValue();
    }
    datePicker_->setFrame(frame);
    sysView->addSubview(datePicker_);
    const auto tap = [this](int button) {
        return [panel = WeakRef<TimePanelView>(this), button] {
            if (const JRef<TimePanelView*> kept = panel.get()) kept->onTap(button);
        };
    };
    KeyAnswers::set(*sysView, tap(OkButton), tap(CancelButton));
}

RectExt TimePanelView::buttonRect(Button button) const {
    const bool isTablet = UIDevice::currentDevice().userInterfaceIdiom() == UIUserInterfaceIdiomPad;
    const int width = isTablet ? 140 : 70, gap = isTablet ? 50 : 40;
    const int left = (rect.width - 2 * width - gap) / 2;
    return {button == OkButton ? left + width + gap : left, (BarHeight - ButtonHeight) / 2, width,
            ButtonHeight};
}

void TimePanelView::paint(Graphics* graphics, const RectExt& area) {
    graphics->drawImage(getJImageFromBundle("time_bar_bg.png"), {area.x, area.y, area.width, BarHeight});
    const JRef<ImageExt*> face = buttonFace();
    for (const Button button : {CancelButton, OkButton}) {
        const RectExt place = buttonRect(button);
        graphics->drawImage(face, place);
        graphics->drawString(ResMng::getFont(0, Palette::DetailSize),
                             ResMng::getResVal(button == OkButton ? "common.ok" : "common.cancel"), place,
                             Palette::OnAccent, AlignCenter | AlignMiddle);
    }
}

int TimePanelView::partAt(PointExt point) {
    for (const Button button : {CancelButton, OkButton}) {
        if (buttonRect(button).contains(point.x, point.y)) return button;
    }
    return DeadPart;
}

int TimePanelView::handleOtherEvent(EventObj& event) {
    if (event.typeId == EventClosePage) onTap(CancelButton);  // the user has tapped beside the panel
    return 0;
}

void TimePanelView::onTap(int button) {
    HtmlPage* page = getPage();
    if (!page || !datePicker_ || std::exchange(isAnswered_, true)) return;
    page->closePage();
    const JRef<View*> opener = page->openerView.get();
    if (!opener) return;
    if (button == CancelButton) {
        TimePanelCancelEvent cancelled;
        opener->handleEvent(cancelled);
        return;
    }
    PickerDateFinishEvent picked;
    picked.confirmed = true;
    picked.value = newString(datePicker_->getDateValue());
    picked.isTurned = picked.value->str() != firstValue_;
    opener->handleEvent(picked);
}
