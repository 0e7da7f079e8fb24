#include "Classes/desktop/DesktopTile.h"

#include <numbers>

#include "Classes/common/Badge.h"
#include "Classes/common/Look.h"
#include "Classes/desktop/CloseMark.h"
#include "Classes/desktop/DesktopTiles.h"
#include "Classes/manage/apps/AppCard.h"
#include "platform/animation/CAAnimation.h"
#include "platform/views/CALayer.h"
#include "platform/views/UIGestureRecognizer.h"

namespace {
constexpr double LongPressTime = 0.8, WobbleTime = 0.3;  // seconds
constexpr double WobbleAngle = 2 * std::numbers::pi / 180;
constexpr const char* WobbleKey = "beginAnimation";
}  // namespace

DesktopTile::DesktopTile(const AppDataInfo& app, DesktopTilesDelegate& delegate)
    : UIView({{}, Size}), appId_(app.appId->str()) {
    const auto card =
        std::make_shared<AppCard>(AppCard::Shape{.stageHeight = 112, .logoSize = 44, .hintHeight = 0});
    card->setFrame(bounds());
    card->show(app);
    card->onTap(this, [&delegate, id = appId_] { delegate.openApp(id); });
    const auto press =
        std::make_shared<UILongPressGestureRecognizer>(this, [this, &delegate](UIGestureRecognizer& gesture) {
            if (gesture.state() == UIGestureRecognizerState::Began && deleteMark_->isHidden())
                delegate.processLongPress();
        });
    press->setMinimumPressDuration(LongPressTime);
    card->addGestureRecognizer(press);
    addSubview(card);

    const auto offline = std::make_shared<Badge>();
    offline->show(NSLocalizedString("common.offline"), Palette::SecondaryText);
    offline->setBackgroundColor(Look::color(Palette::Surface));
    offline->setFrame({{Palette::Gap, Palette::Gap}, offline->frame().size});
    offline->setHidden(true);
    addSubview(offlineMark_ = offline);

    const auto remove = std::make_shared<CloseMark>(Size.width);
    remove->onTap(this, [&delegate, id = appId_] { delegate.processUninstallApp(id); });
    remove->setHidden(true);
    addSubview(deleteMark_ = remove);
}

void DesktopTile::setEditing(bool editing) {
    deleteMark_->setHidden(!editing);
    if (!editing) return layer()->removeAnimationForKey(WobbleKey);
    const auto wobble = std::make_shared<CAKeyframeAnimation>("transform.rotation");
    wobble->setValues({-WobbleAngle, WobbleAngle, -WobbleAngle});
    wobble->setDuration(WobbleTime);
    wobble->setRepeatCount(1e9);  // without an end: what is on its way takes no taps
    // Each app has its own moment, so that the tiles don't move in step.
    wobble->setBeginDelay(WobbleTime * static_cast<double>(std::hash<std::string>()(appId_) % 100) / 100);
    layer()->addAnimation(wobble, WobbleKey);
}
