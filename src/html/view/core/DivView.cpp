#include "html/view/core/DivView.h"

#include "event/ViewEvents.h"
#include "html/css/StyleData.h"
#include "html/view/core/InnerMarkup.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/net/UrlUtil.h"

DivView::DivView(Element* of) : BlockView(of) {
    if (of) DivView::setPropertiesFromAttributes();
}

DivView::~DivView() = default;

void DivView::setPropertiesFromAttributes() {
    href = getAttribute(AttrHref);
    if (UrlUtil::leadsNowhere(href)) href = getAttribute(AttrOnclick);
    target = getAttribute(AttrTarget);
    urltype = getAttribute(AttrUrltype);
}

void DivView::loadSkinStyle() {
    if (getTagType() == TagDiv) copySkinStyle(TagDiv);
}

void DivView::initCssProperties() {
    const BoxStyle& box = style.box();
    borderColor = box.borderColor;
    borderSize = box.borderSize;
    borderRadius = box.borderRadius;
    backgroundColor = box.backgroundColor;
    paddingLeft = paddingTop = paddingRight = paddingBottom = 0;
    getPadding();
}

int DivView::borderOf(int side) const {
    const int own = style.box().borderSides[side];
    return own >= 1 ? own : borderSize;
}

int DivView::outlineSize() const {
    return std::ranges::max(style.box().borderSides) >= 1 ? 0 : borderSize;
}

EdgeSizes DivView::insets() const {
    return {paddingTop + borderTop(), paddingRight + borderRight(), paddingBottom + borderBottom(),
            paddingLeft + borderLeft()};
}

// Drawing.

void DivView::createSysView() {
    BlockView::createSysView(true);
}

JRef<ImageExt*> DivView::currentBackground() {
    if (isPressed()) {
        if (!backgroundClickImage) backgroundClickImage = getStyleImage(style.getBackgroundClickImage());
        if (backgroundClickImage) return backgroundClickImage;
    }
    if (!backgroundImage) backgroundImage = getCSSBGImage();
    return backgroundImage;
}

void DivView::paint(Graphics* graphics, const RectExt& area) {
    if (!graphics || area.width <= 0 || area.height <= 0) return;
    const JRef<ImageExt*> image = currentBackground();
    unsigned fill = backgroundColor, veil = isPressed() ? style.getBackgroundClickColor(0) : 0;
    // Over a picture that has none for the finger; else in place of the colour.
    if (veil >> 24 && !(image && image == backgroundImage)) fill = std::exchange(veil, 0);
    const int outline = outlineSize();
    const int radius = std::min(borderRadius, std::min(area.width, area.height) / 2);
    // The line is drawn along its middle.
    const int inset = outline / 2;
    const RectExt line(area.x + inset, area.y + inset, area.width - 2 * inset, area.height - 2 * inset);
    const RectExt inside = insideLines(area);
    const bool isFramed = radius > 0 && outline == 0 && inside != area;
    if (isFramed) {
        graphics->drawRoundFrame(image ? 0 : borderColor, area, inside, radius, fill);
    } else if (radius > 0) {
        if (fill >> 24 || outline > 0) {
            graphics->drawRoundRect(outline > 0 ? borderColor : 0, line, radius, fill, outline);
        }
    } else if (fill >> 24) {
        graphics->fillRectangle(fill, area);
    }
    if (image) {
        graphics->drawImageWithin(image, area, area, radius > 0 ? radius + inset : 0);
        if (veil >> 24) graphics->drawRoundRect(0, line, radius, veil, 0);
        if (radius > 0 && outline > 0) graphics->drawRoundRect(borderColor, line, radius, 0, outline);
        if (isFramed) graphics->drawRoundFrame(borderColor, area, inside, radius, 0);
    }
    if (radius == 0)
        graphics->fillEdges(
            borderColor, area,
            {double(borderTop()), double(borderLeft()), double(borderBottom()), double(borderRight())});
}

RectExt DivView::insideLines(const RectExt& area) const {
    return {area.x + borderLeft(), area.y + borderTop(), area.width - borderLeft() - borderRight(),
            area.height - borderTop() - borderBottom()};
}

// Touches.

int DivView::partAt(PointExt) {
    return isEmpty(href) ? NoPart : WholeView;
}

void DivView::onTap(int) {
    openLink(href, target, urltype);
}

int DivView::handlePenLongTouchEvent(PenLongTouchEvent& event) {
    return View::handlePenLongTouchEvent(event);
}

// Scripts.

void DivView::setInnerHtml(const JRef<String*>& markup) {
    InnerMarkup::replace(*this, markup, HtmlConst::TagIdToName(getTagType()));
}

bool DivView::appendHTML(const JRef<String*>& markup, divAppendPosition position) {
    return InnerMarkup::append(*this, markup, "body", position == appendHead);
}

JRef<String*> DivView::toinnerXml() {
    return InnerMarkup::read(*this);
}

JRef<String*> DivView::getHref() {
    return href ? href : String::nullString();
}

void DivView::setHref(const JRef<String*>& link) {
    href = link;
    if (attributes) attributes->setAttribute(AttrHref, link);
    redrawSelf();
}

JRef<String*> DivView::getTarget() {
    for (const char* known : {"_self", "_parent", "_top"}) {
        if (target && target->equals(known)) return target;
    }
    target = newString("_blank");
    return target;
}

void DivView::setTarget(const JRef<String*>& newTarget) {
    target = newTarget;
    if (attributes) attributes->setAttribute(AttrTarget, newTarget);
    redrawSelf();
}
