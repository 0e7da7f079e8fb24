#include "html/view/containers/ScrollContainerView.h"

#include "html/css/MyStyle.h"
#include "html/view/containers/ContentSwitch.h"
#include "html/view/core/PendingLayout.h"
#include "html/view/core/native/SysblockView.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "platform/controls/UIImageView.h"
#include "platform/views/CALayer.h"

ScrollContainerView::~ScrollContainerView() {
    if (frameView_) frameView_->removeFromSuperview();
}

void ScrollContainerView::loadSkinStyle() {
    copySkinStyle(TagScroll);
    styleMap = MyStyle::layered(MyStyle::parseDeclarations(newString("margin:4dp")), styleMap);
}

std::shared_ptr<UIView> ScrollContainerView::parentSysView() {
    if (!frameView_) {
        frameView_ = std::make_shared<UIImageView>();
        frameView_->setUserInteractionEnabled(true);
        frameView_->setClipsToBounds(true);
        opening_ = std::make_shared<UIView>();
        opening_->setClipsToBounds(true);
        frameView_->addSubview(opening_);
    }
    styleFrame();
    placeFrame();
    if (const std::shared_ptr<UIView> above = DivView::parentSysView()) above->addSubview(frameView_);
    return opening_;
}

void ScrollContainerView::styleFrame() {
    backgroundImage = getCSSBGImage();
    frameView_->setImage(backgroundImage ? backgroundImage->getImage() : nullptr);
    frameView_->setBackgroundColor(toUIColor(backgroundColor));
    frameView_->layer()->setBorderWidth(borderSize);
    frameView_->layer()->setBorderColor(toUIColor(borderColor));
    frameView_->layer()->setCornerRadius(borderRadius);
}

void ScrollContainerView::placeFrame() {
    // The opening reaches over the paddings at the sides, where the scroll indicator runs.
    const EdgeSizes edges = insets();
    const CGRect inside(borderLeft(), edges.top, std::max(0, rect.width - borderLeft() - borderRight()),
                        std::max(0, rect.height - edges.top - edges.bottom));
    frameView_->setFrame(rect.GetCGRect());
    opening_->setFrame(inside);
    opening_->setBounds(inside.offset(rect.x, rect.y));
}

void ScrollContainerView::createSysView() {
    findDragRefreshView();
    DivView::createSysView();
    if (auto* block = dynamic_cast<SysblockView*>(sysView.get())) block->setResponseScroll(true);
    resetSubViewsIfNeed();
}

void ScrollContainerView::moveToNewPosition(RectExt to) {
    if (!isDisplayed()) return;
    if (frameView_) placeFrame();
    DivView::moveToNewPosition(to);
    ensureShowDragView();
}

void ScrollContainerView::removeFromSuperView() {
    DivView::removeFromSuperView();
    if (frameView_) frameView_->removeFromSuperview();
}

// Inner markup.

void ScrollContainerView::setInnerHtml(const JRef<String*>& markup) {
    changeContent([&] {
        DivView::setInnerHtml(markup);
        return true;
    });
}

bool ScrollContainerView::appendHTML(const JRef<String*>& markup, divAppendPosition position) {
    return changeContent([&] { return DivView::appendHTML(markup, position); });
}

bool ScrollContainerView::changeContent(const std::function<bool()>& change) {
    const SwitchPageAnimationOptions animation =
        Utils::parserAnimation(getAttribute(AttrAnimation), AnimationNone);
    if (animation != AnimationNone) PendingLayout::flush();
    const bool isAnimated = animation != AnimationNone && frameView_ && frameView_->window();
    const CGRect placeBefore = isAnimated ? opening_->frame() : CGRect();
    const std::shared_ptr<UIImage> before = isAnimated ? opening_->snapshotImage() : nullptr;
    if (!change()) return false;
    if (!before) return true;
    PendingLayout::flush();  // another height would end the animation

    const auto snapshot = std::make_shared<UIImageView>(placeBefore);
    snapshot->setImage(before);
    frameView_->addSubview(snapshot);
    const ContentSwitch contents{frameView_, snapshot, opening_, opening_->frame()};
    contents.run(animation, [snapshot] { snapshot->removeFromSuperview(); });
    return true;
}
