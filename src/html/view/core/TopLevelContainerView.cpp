#include "html/view/core/TopLevelContainerView.h"

#include "html/HtmlPage.h"
#include "html/view/containers/paged/PageControlView.h"
#include "html/view/core/InnerMarkup.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "os/image/ImageExt.h"
#include "os/utils/Animations.h"
#include "os/utils/Colours.h"
#include "platform/controls/UIImageView.h"

namespace {
constexpr unsigned DefaultBackground = 0xFFF7F7F7;
constexpr int SlideRight = 0x800000;
constexpr int SlideLeft = 0x900000;
}  // namespace

TopLevelContainerView::TopLevelContainerView(Element* of)
    : BlockView(of),
      pageAnimation(Utils::parserAnimation(getAttribute(AttrPageanimation), SlideLeft)),
      pageBackAnimation(Utils::parserAnimation(getAttribute(AttrPagebackanimation), SlideRight)),
      pageDrag(!attributes || attributes->getAttribute_Bool(AttrPagedrag, true)),
      leftToRightLink(getAttribute(AttrOnl2rscroll)),
      rightToLeftLink(getAttribute(AttrOnr2lscroll)) {
    backgroundColor = DefaultBackground;
}

TopLevelContainerView::~TopLevelContainerView() = default;

void TopLevelContainerView::loadSkinStyle() {
    copySkinStyle(getTagType());
}

void TopLevelContainerView::initCssProperties() {
    backgroundColor = style.getBackgroundColor(DefaultBackground);
    getPadding();
}

void TopLevelContainerView::setParent(View* newParent) {
    BlockView::setParent(newParent);
    preparePages();
}

bool TopLevelContainerView::isBar() const {
    return getTagType() == TagHeader || getTagType() == TagFooter;
}

SizeExt TopLevelContainerView::setSize(int availableWidth, int availableHeight, int styleWidth,
                                       int styleHeight) {
    // Lists, web pages and shares of the height go by this one's, also deep in blocks that stay the same.
    if (!isBar() && lastHeight > 0 && lastHeight != availableHeight) setIsNeedLayoutSubViews(true);
    lastWidth = availableWidth;
    lastHeight = availableHeight;
    const int inner = availableWidth - paddingLeft - paddingRight;
    if (inner < 1 || (availableHeight < 1 && !(isBar() && availableWidth > 0)))
        return BlockView::setSize(0, 0, 0, 0);
    // What scrolls is as high as it may be, whatever it holds.
    if (!isBar() && styleHeight <= SizeNotSet) styleHeight = availableHeight;
    SizeExt size = BlockView::setSize(availableWidth, availableHeight, styleWidth, styleHeight);
    rect.width = size.width = std::min(size.width, availableWidth);
    if (!pages.empty()) placePages();
    return size;
}

bool TopLevelContainerView::canScroll() const {
    return !isBar() && pages.empty();  // each page scrolls by itself
}

void TopLevelContainerView::LayoutY(int height) {
    if (!pages.empty()) return;
    // Here all children move, whatever they are.
    if (rect.height > height) {
        const Alignment vertical = style.getVerticalAlign(AlignTop);
        const int free = rect.height - height;
        const int shift = vertical == AlignBottom ? free : vertical == AlignMiddle ? free / 2 : 0;
        for (const JRef<View*>& child : children) child->rect.y += shift;
    }
    if (rect.height == 0) rect.height = height;
    contentHeight = std::max(height, rect.height);
}

std::shared_ptr<UIImageView> TopLevelContainerView::getBackgroundImg(CGRect frame) {
    // What scrolls paints its picture itself.
    if (isBar() && !backgroundImage) backgroundImage = getCSSBGImage();
    backgroundColor = style.getBackgroundColor(backgroundColor);
    UIColor color = toUIColor(backgroundColor);
    if (backgroundColor) color = color.colorWithAlphaComponent(style.getBackgroundOpacity(1));
    if (backgroundView_) backgroundView_->removeFromSuperview();
    backgroundView_ = std::make_shared<UIImageView>(frame);
    backgroundView_->setBackgroundColor(color);
    return backgroundView_;
}

void TopLevelContainerView::createSysView() {
    BlockView::createSysView();
    auto* block = dynamic_cast<SysblockView*>(sysView.get());
    if (block && !(isEmpty(leftToRightLink) && isEmpty(rightToLeftLink))) block->setrecognizer();
}

void TopLevelContainerView::moveToNewPosition(RectExt to) {
    if (backgroundView_) {
        const CGRect outer = getViewRectNoMargin().GetCGRect().offset(to.x - rect.x, to.y - rect.y);
        if (backgroundView_->frame() != outer) backgroundView_->setFrame(outer);
    }
    BlockView::moveToNewPosition(to);
}

void TopLevelContainerView::removeFromSuperView() {
    BlockView::removeFromSuperView();
    if (backgroundView_) backgroundView_->removeFromSuperview();
}

int TopLevelContainerView::getHeight() {
    return isDisplayed() ? getViewRectNoMargin().height : 0;
}

int TopLevelContainerView::getWidth() {
    return isDisplayed() ? getViewRectNoMargin().width : 0;
}

bool TopLevelContainerView::horizontalScroll(int attributeId) {
    if (attributeId != AttrOnl2rscroll && attributeId != AttrOnr2lscroll) return false;
    return openLink(attributeId == AttrOnl2rscroll ? leftToRightLink : rightToLeftLink,
                    getAttribute(AttrTarget));
}

void TopLevelContainerView::childrenChanged() {
    preparePages();
}

// Inner markup.

void TopLevelContainerView::setInnerHtml(const JRef<String*>& markup) {
    InnerMarkup::replace(*this, markup, HtmlConst::TagIdToName(getTagType()));
}

bool TopLevelContainerView::appendHTML(const JRef<String*>& markup,
                                       TopLevelContainerAppendPosition position) {
    return InnerMarkup::append(*this, markup, "bodyfortop", position == appendHead);
}

JRef<String*> TopLevelContainerView::toinnerXml() {
    return InnerMarkup::read(*this);
}
