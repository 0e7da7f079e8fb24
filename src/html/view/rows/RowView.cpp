#include "html/view/rows/RowView.h"

#include "conn/PreviewDataInfo.h"
#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/preview/PreviewManager.h"
#include "html/view/form/FormValues.h"
#include "markup/AttributeSet.h"

namespace {
bool isHit(const RectExt& place, PointExt point) {
    return place.width > 0 && place.contains(point.x, point.y);
}
}  // namespace

RowView::RowView(Element* of)
    : FormControl(of),
      caption(getAttribute(AttrCaption)->trim()),
      sndCaption(getAttribute(AttrSndcaption)->trim()) {
    MarkupNotes::addUnshownText(*of, "caption");
}

RowView::~RowView() = default;

void RowView::createSysView() {
    if (sysView || (parent && !parent->paintsChildren())) FormControl::createSysView();
}

void RowView::setCaption(const JRef<String*>& text) {
    caption = text;
    refresh();
}

void RowView::setSndCaption(const JRef<String*>& text) {
    sndCaption = text;
    refresh();
}

JRef<ImageExt*> RowView::imageOf(int attributeId) {
    JRef<ImageExt*> image;
    setImageWithImageName(getAttribute(attributeId), image, "");
    return image;
}

RectExt RowView::placedIn(const RectExt& area, const RectExt& place) {
    return {area.x + place.x, area.y + place.y, place.width, place.height};
}

void RowView::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    if (isTicked() && !disabled)
        FormValues::putTicked(*params, *this, getAttribute(AttrName), getAttribute(AttrValue));
}

std::optional<KeptValue> RowView::getCacheValue() {
    return isHasCheckBox() ? std::optional(keptTick(touched_.toKeep(checked, getPage()))) : std::nullopt;
}

void RowView::tick(bool isOn) {
    if (!isHasCheckBox()) return;
    storeTick(isOn);
    redrawSelf();
}

void RowView::storeTick(bool isOn) {
    checked = isOn;
    touched_.end();
    setFlagAttribute(AttrChecked, isOn);  // where a list's getValue finds it
}

// ---- Touches

JRef<String*> RowView::linkOf(int part) const {
    if (part == Row) return nullptr;
    return getAttribute(part == Icon ? AttrIconhref : AttrRiconhref);
}

bool RowView::isOwnPart(Part icon) const {
    return !isEmpty(linkOf(icon));
}

int RowView::partAt(PointExt point) {
    if (!isUsable()) return DeadPart;
    if (isHit(places.icon, point) && isOwnPart(Icon)) return Icon;
    if (isHit(places.rightIcon, point) && isOwnPart(RightIcon)) return RightIcon;
    return isHit(places.box, point) ? Box : Row;
}

int RowView::handlePenDownEvent(PenDownEvent& event) {
    const int isTaken = View::handlePenDownEvent(event);
    if (isPressed(Box)) {
        storeTick(!checked);
        touched_.begin(!checked, getPage());
    }
    return isTaken;
}

int RowView::handlePenUpEvent(PenUpEvent& event) {
    touched_.end();  // the edit that ends now may save a draft
    return FormControl::handlePenUpEvent(event);
}

int RowView::handleTouchCancelEvent(EventObj& event) {
    if (isPressed(Box) && touched_.before()) storeTick(*touched_.before());
    setFocus(false);
    return View::handleTouchCancelEvent(event);
}

void RowView::onTap(int part) {
    if (part == Box) return;
    const JRef<String*> link = linkOf(part);
    tapped_ = isEmpty(link) ? Row : static_cast<Part>(part);
    if (tapped_ == Row) return execAction();
    openLink(link, getAttribute(part == Icon ? AttrIcontarget : AttrRicontarget));
}

RectExt RowView::tappedPart() {
    if (tapped_ == Row) return {0, 0, rect.width, rect.height};
    const RectExt& icon = tapped_ == Icon ? places.icon : places.rightIcon;
    return {icon.x, 0, icon.width, rect.height};
}

// ---- Previews

bool RowView::isPreviewRow() const {
    return attributes->getAttribute_Bool(AttrIspreview, false);
}

JRef<PreviewDataInfo*> RowView::newPreviewRequest() {
    const JRef<PreviewDataInfo*> request = new PreviewDataInfo();
    request->appId = getAppId();
    request->pageNum = newString("1");
    request->fileName = filename;
    if (const HtmlPage* page = getPage()) {
        request->pageUrl = page->uniqueId;
        request->extra = dynamic_cast<HashMap*>(page->params->get("previewparam").get());
    }
    return request;
}

void RowView::sendPreviewRequest(const JRef<PreviewDataInfo*>& request) {
    request->callerView = this;
    PreviewManager::getInstance()->processPreviewRequest(request);
}
