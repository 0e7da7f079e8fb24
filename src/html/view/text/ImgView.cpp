#include "html/view/text/ImgView.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/css/StyleData.h"
#include "html/view/core/DivView.h"
#include "html/view/text/UIImageViewBridge.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Encodings.h"
#include "os/utils/Sizes.h"

namespace {
constexpr char InlineImage[] = "data:image";
constexpr char DirectSource[] = "directurl:";

/// The "a" element around an image, or around a block with the image. What stands in a link stands beside it
/// in the document, and in its list of children.
const Element* linkAround(const Element& inner) {
    for (int i = 0; inner.parent && i < inner.parent->getElementCount(); ++i) {
        const Element* sibling = inner.parent->getElement(i);
        if (sibling->tagId != TagInline || sibling->fontTagId != TagA) continue;
        for (int k = 0; k < sibling->getElementCount(); ++k) {
            if (sibling->getElement(k) == &inner) return sibling;
        }
    }
    return inner.parent ? linkAround(*inner.parent) : nullptr;
}

JRef<ImageExt*> decodeInline(const JRef<String*>& source) {
    const int comma = source->indexOf(',');
    if (comma < 0) return nullptr;
    return ImageExt::LoadImageFromData(Utils::base64DecodeByte(source->substring(comma + 1)));
}
}  // namespace

ImgView::ImgView(Element* of) : View(of) {
    if (!of) return;
    parseBaseAttribute();
    alt = getAttribute(AttrAlt);
    src = UrlUtil::withPlainScheme(getAttribute(AttrSrc)->trim());
    clickSrc = getAttribute(AttrClicksrc);
    // The parser has emptied the link of an image that stands in an "a": that one's counts.
    const bool isInLink = attributes->containsAttribute(AttrHref) && isEmpty(getAttribute(AttrHref));
    const Element* link = isInLink ? linkAround(*of) : nullptr;
    const JRef<AttributeSet*> from = link ? link->getAttributes() : attributes;
    href = from->getAttribute_Str(AttrHref, "");
    if (UrlUtil::leadsNowhere(href)) href = from->getAttribute_Str(AttrOnclick, "");
    target = from->getAttribute_Str(AttrTarget, "");
    // Opening a link reads these two from the view's own attributes.
    for (const int attribute : {AttrUrltype, AttrFilename})
        attributes->setAttribute(attribute, from->getAttribute(attribute));
    urltype = getAttribute(AttrUrltype);
}

ImgView::~ImgView() {
    if (loader_) loader_->setModuleview(nullptr);
}

void ImgView::setParent(View* newParent) {
    View::setParent(newParent);
    loadImage();
    if (!isEmpty(clickSrc)) clickImage = getJImage(clickSrc->c_str(), false);
}

void ImgView::loadImage() {
    image = nullptr;
    isNetworkSource_ = false;
    if (isEmpty(src)) return;
    if (src->startsWith(InlineImage)) {
        image = decodeInline(src);
        return;
    }
    HtmlPage* page = getPage();
    const JRef<String*> path = page ? page->getUrlPath(src) : src;
    const bool isDirect = src->startsWith(DirectSource);
    isNetworkSource_ = isDirect || path->startsWith("http");
    if (!isNetworkSource_) {
        image = getJImage(path->c_str(), true);
        return;
    }
    const JRef<String*> meanwhile = getAttribute(AttrDefaultsrc);
    if (!isEmpty(meanwhile)) image = getJImage(meanwhile->c_str(), false);
    if (!loader_) {
        loader_ = std::make_shared<UIImageViewBridge>();
        loader_->setModuleview(WeakRef<Module>(this));
    }
    const bool onDisk = !attributes || attributes->getAttribute_Bool(AttrCached, true);
    if (isDirect) {
        loader_->processDirectNetImage(src->str());
    } else {
        loader_->setImageWithURL(path->str(), nullptr,
                                 onDisk ? UIImageViewBridge::Normal : UIImageViewBridge::MemoryCacheOnly);
    }
    // One in memory takes its room at once, or a page that is written anew would jump.
    if (loader_->image()) image = ImageExt::LoadImageFromUIImage(loader_->image());
}

void ImgView::childViewOnStart() {
    if (isNetworkSource_) loader_->askAgain();
}

void ImgView::networkImageArrived() {
    // By now the page may show a picture of its own in this place.
    const std::shared_ptr<UIImage> loaded = isNetworkSource_ ? loader_->image() : nullptr;
    if (!loaded) return;
    showOther(ImageExt::LoadImageFromUIImage(loaded));
    tryReloadIfParentsContainsListview();
}

void ImgView::showOther(const JRef<ImageExt*>& other) {
    const int width = image ? image->getWidth() : 0, height = image ? image->getHeight() : 0;
    image = other;
    const bool isSameSize = image && image->getWidth() == width && image->getHeight() == height;
    if (isSameSize) {
        redrawSelf();
    } else {
        markForLayout(false);
        onStyleChanged(true);
    }
}

SizeExt ImgView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const int natural = image ? image->getWidth() : 0, naturalHeight = image ? image->getHeight() : 0;
    const bool hasWidth = styleWidth >= 0, hasHeight = styleHeight >= 0;
    rect.width = hasWidth ? styleWidth : natural;
    rect.height = hasHeight ? styleHeight : naturalHeight;
    if (natural > 0 && naturalHeight > 0 && hasWidth != hasHeight) {
        if (hasWidth) rect.height = Utils::getProportionalHegiht(natural, naturalHeight, styleWidth);
        if (hasHeight) rect.width = Utils::getProportionalWidth(natural, naturalHeight, styleHeight);
    }
    if (!hasWidth && rect.width > availableWidth) {
        if (!hasHeight) rect.height = Utils::getProportionalHegiht(rect.width, rect.height, availableWidth);
        rect.width = availableWidth;
    }
    return {rect.width, rect.height};
}

void ImgView::createSysView() {
    if (sysView || (parent && !parent->paintsChildren())) View::createSysView();
}

void ImgView::paint(Graphics* graphics, const RectExt& area) {
    if (isNetworkSource_ && !loader_->image()) ImageLoader::hurry(*loader_);
    const JRef<ImageExt*>& shown = isPressed() && clickImage ? clickImage : image;
    if (!shown) return;
    // Its own round corners cut it, else those of the nearest block above that has some.
    RectExt outline = area;
    const View* rounded = this;
    while (rounded->style.box().borderRadius <= 0 && rounded->parent) {
        const PointExt scrolled = rounded->parent->GetContentOffSet();
        outline = {outline.x - rounded->rect.x + scrolled.x, outline.y - rounded->rect.y + scrolled.y,
                   rounded->parent->rect.width, rounded->parent->rect.height};
        rounded = rounded->parent;
    }
    // Its lines stay in sight.
    const auto* block = dynamic_cast<const DivView*>(rounded);
    const int line = block ? block->outlineSize() : 0;
    outline.zoom(-line);
    const int radius =
        std::min({rounded->style.box().borderRadius - (line + 1) / 2, outline.width / 2, outline.height / 2});
    const RectExt inside = block && line == 0 ? block->insideLines(outline) : outline;
    graphics->drawImageWithin(shown, area, outline, radius, inside);
}

int ImgView::handleOtherEvent(EventObj& event) {
    if (event.typeId != EventNetWorkImageShowFinished) return 0;
    networkImageArrived();
    return 1;
}

int ImgView::partAt(PointExt) {
    if (!isEmpty(href) && !disabled) return WholeView;
    return clickImage ? LookOnlyPart : NoPart;
}

void ImgView::onTap(int) {
    openLink(href, target, urltype);
}

// Scripts.

void ImgView::setSrc(const JRef<String*>& source) {
    const JRef<ImageExt*> before = image;
    src = source ? source->trim() : source;
    if (src && !src->startsWith(InlineImage)) {
        HtmlPage* page = getPage();
        if (attributes) attributes->setAttribute(AttrSrc, page ? page->getUrlPath(src) : src);
    }
    loadImage();
    const JRef<ImageExt*> loaded = image;
    image = before;
    showOther(loaded);
}

void ImgView::setClickSrc(const JRef<String*>& source) {
    HtmlPage* page = getPage();
    clickSrc = page ? page->getUrlPath(source) : source;
    clickImage = isEmpty(clickSrc) ? nullptr : getJImage(clickSrc->c_str(), true);
}

void ImgView::setHref(const JRef<String*>& link) {
    href = link;
    if (attributes) attributes->setAttribute(AttrHref, link);
    redrawSelf();
}

void ImgView::setTarget(const JRef<String*>& newTarget) {
    target = newTarget;
    if (attributes) attributes->setAttribute(AttrTarget, newTarget);
    redrawSelf();
}
