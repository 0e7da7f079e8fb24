// What every view is and answers. The style is computed in ViewStyle.cpp, links and images are found in
// ViewLinks.cpp, events handed out in ViewTouches.cpp; native views and places on the screen are the business
// of ViewGeometry.cpp.
#include "html/view/core/View.h"

#include "html/HtmlPage.h"
#include "html/css/SkinInfo.h"
#include "html/js/net/AjaxManager.h"
#include "html/view/core/BlockView.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "markup/HtmlDocument.h"
#include "os/base/ArrayList.h"
#include "os/base/LinkerHashMap.h"
#include "os/global/Global.h"
#include "os/graphics/Font.h"
#include "os/image/ImageExt.h"

namespace {
/// The tag name under which scripts find the view. A text run counts as its inline tag; the inline element
/// itself, whose runs are views of their own, has none.
JRef<String*> registeredTag(const Element& element) {
    if (element.tagId == TagText) {
        return element.fontTagId > 0 ? newString(HtmlConst::TagIdToName(element.fontTagId)) : nullptr;
    }
    if (element.tagId == TagFont && element.getElementCount() > 0) return nullptr;
    return element.getName();
}

/// Few views have a name.
struct RegisteredName {
    JRef<String*> name;
};
}  // namespace

struct View::Origin : Object {
    JRef<HtmlDocument*> document;  // holds the text that the element points into
    WeakRef<HtmlPage> page;

    static JRef<Origin*> of(HtmlDocument& document) {
        static WeakRef<Origin> last;  // the views of a document are made one after the other
        auto* page = static_cast<HtmlPage*>(document.page.get());
        if (last && last->document == &document && last->page == page) return last.get();
        const JRef<Origin*> origin = new Origin;
        origin->document = &document;
        origin->page = page;
        last = origin.get();
        return origin;
    }
};

View::View(Element* of) : element(of) {
    if (!of) return;
    attributes = of->getAttributes();
    if (of->getDocument()) origin_ = Origin::of(*of->getDocument());
    HtmlPage* page = origin_ ? origin_->page.get() : nullptr;
    if (!page) return;
    id = registeredId_ = getAttribute(AttrId);
    page->viewsById.add(registeredId_, this);
    if (const JRef<String*> named = getAttribute(AttrName); !isEmpty(named)) {
        attachment<RegisteredName>().name = named;
        page->viewsByName.add(named, this);
    }
    page->viewsByTag.add(registeredTag(*of), this);
    isRegistered_ = true;
}

View::~View() {
    leaveRegisters();
    View::deleteNetRequest();
    releaseSysView();
}

void View::leaveRegisters() {
    HtmlPage* page = getPage();
    if (!page) return;
    isRegistered_ = false;
    page->viewsById.remove(registeredId_, this);
    if (const auto* registered = findAttachment<RegisteredName>())
        page->viewsByName.remove(registered->name, this);
    page->viewsByTag.remove(registeredTag(*element), this);
}

void View::putViewById() {
    HtmlPage* page = getPage();
    if (!page) return;
    page->viewsById.remove(registeredId_, this);
    registeredId_ = id;
    page->viewsById.add(registeredId_, this);
}

HtmlPage* View::getPage() const {
    return isRegistered_ ? origin_->page.get() : nullptr;
}

int View::getTagType() const {
    return element ? element->tagId : -1;
}

JRef<String*> View::getAppId() const {
    const HtmlPage* page = getPage();
    return page && page->appId ? page->appId : String::nullString();
}

JRef<String*> View::getPageLocationPath() const {
    const HtmlPage* page = getPage();
    return page && page->pageFolder ? page->pageFolder : String::nullString();
}

bool View::isDefaultDp() const {
    const HtmlPage* page = getPage();
    return page && page->isDefaultDp();
}

void View::closePage() {
    if (HtmlPage* page = getPage()) page->closePage();
}

JRef<String*> View::getAttribute(int attributeId) const {
    return attributes ? attributes->getAttribute_Str(attributeId, "") : String::nullString();
}

void* View::attachmentOfType(const std::type_info& type) const {
    for (const Attachment& each : attachments_) {
        if (*each.type == type) return each.object.get();
    }
    return nullptr;
}

SizeExt View::setSize(int, int, int, int) {
    return {rect.width, rect.height};
}

Element* View::getElement() const {
    return element.get();
}

JRef<AttributeSet*> View::getAttributes() const {
    // What a script writes to a view without an element is lost.
    return element ? attributes : JRef<AttributeSet*>(new AttributeSet());
}

int View::getPreferredSpan(int) {
    return 0;
}

int View::getAlignment(int axis, int defaultAlignment) {
    if (!attributes) return defaultAlignment;
    const int alignment = attributes->getAttribute_Int(axis == 0 ? AttrAlign : AttrValign, defaultAlignment);
    return alignment ? alignment : defaultAlignment;
}

void View::parseBaseAttribute() {
    if (!attributes) return;
    id = getAttribute(AttrId);
    name = getAttribute(AttrName);
    disabled = attributes->getAttribute_Bool(AttrDisabled, false);
    readonly = attributes->getAttribute_Bool(AttrReadonly, false);
    value = getAttribute(AttrValue);
    persistNormal = attributes->getAttribute_Bool(AttrIspersistnormal, false);
    filename = getAttribute(AttrFilename);
}

// Values of forms.

void View::setDefaultValue() {
    if (!defaultValue) return;  // a text of the page, not of the user
    value = defaultValue;
    if (attributes) attributes->setAttribute(AttrValue, value);
}

void View::getParagraphPostParams(const JRef<LinkerHashMap*>& params) {
    if (!attributes || attributes->getAttribute_Bool(AttrDisabled, false)) return;
    if (!isValidateViewSuccess()) {
        const JRef<View*> kept = this;  // the focus ends another edit, whose script may remove this view
        onValueRefused();
        Global::getGlobal()->setCanFormSubmitData(false);  // not before: that script may read another form
        return;
    }
    const JRef<String*> key = getAttribute(AttrName);
    if (!isEmpty(key)) params->put(key, getAttribute(AttrValue));
}

JRef<String*> View::getName() {
    return getAttribute(AttrName);
}

JRef<String*> View::getID() {
    return id ? id : String::nullString();
}

void View::setID(const JRef<String*>& newId) {
    id = newId;
    if (attributes) attributes->setAttribute(AttrId, newId);
    putViewById();
}

JRef<String*> View::getValue() {
    return value ? value : String::nullString();
}

void View::setDisabled(bool isDisabled) {
    disabled = isDisabled;
    const JRef<String*> text = newString(isDisabled ? "true" : "false");
    if (attributes) attributes->setAttribute(AttrDisabled, AttributeSet::parseAttribute(AttrDisabled, text));
    redrawSelf();
}

void View::setFocus(bool hasFocus) {
    focus = hasFocus;
    redrawSelf();
}

JRef<String*> View::getCtrlName() {
    return newString(HtmlConst::TagIdToName(getTagType()));
}

void View::setImageBody(const JRef<ByteStream*>&) {}
void View::setNSImageBody(const NSData&, bool, const JRef<String*>&, bool) {}
void View::synPageIndex(const JRef<View*>&) {}
void View::onDragViewLoadingFinished(bool) {}
void View::onChildSysViewCreated(View*) {}

void View::deleteNetRequest() {
    if (sessionId < 0) return;
    AjaxManager::getInstance()->deleteWebRequestHolder(sessionId);
    sessionId = -1;
}

// The tree.

void View::getViews(ArrayList& into, int tagId) {
    if (getTagType() == tagId) into.addElement(JRef<View*>(this));
}

void View::getViewbyName(const JRef<String*>& viewName, const JRef<ArrayList*>& into) {
    if (viewName && getName()->equals(viewName)) into->addElement(JRef<View*>(this));
}

void View::removeView() {
    removeFromSuperView();
    leaveRegisters();
}

JRef<String*> View::toXml() {
    return element ? element->toXml() : String::nullString();
}

bool View::getVisible() {
    visible = !isHidden();
    for (const View* above = parent; visible && above; above = above->parent) visible = !above->isHidden();
    return visible;
}

namespace {
JRef<View*> nearest(View* from, std::initializer_list<int> tags) {
    for (View* above = from; above; above = above->parent) {
        if (std::find(tags.begin(), tags.end(), above->getTagType()) != tags.end()) return above;
    }
    return nullptr;
}
}  // namespace

JRef<View*> View::getIsCurrentViewInBodyOrLeftOrRightContainer() const {
    return nearest(parent, {TagBody, TagLeftcontainer, TagRightcontainer});
}

JRef<View*> View::getIsCurrentViewInTopContainer() const {
    return nearest(parent,
                   {TagBody, TagHeader, TagFooter, TagLeftcontainer, TagRightcontainer, TagFix, TagDialog});
}

void View::tryReloadIfParentsContainsListview() {
    View* row = this;
    for (View* above = parent; above; row = above, above = above->parent) {
        if (above->reloadRow(row)) return;
    }
}
