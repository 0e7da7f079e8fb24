#include "markup/HtmlParser.h"

#include <unordered_map>

#include "markup/Attribute.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "markup/HtmlDocument.h"
#include "os/base/Integer.h"
#include "os/base/Numbers.h"
#include "os/base/Texts.h"
#include "os/global/AttributeLink.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/net/UrlUtil.h"
#include "os/utils/Colours.h"
#include "os/utils/FontSizes.h"
#include "os/utils/Paths.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"
#include "os/xml/XmlParser.h"
#include "platform/base/Ascii.h"
#include "platform/base/Unicode.h"

namespace {
constexpr unsigned LinkTextColor = 0xFF333333;
/// Inline tags hand their children on to the element around them, so a few thousand of them, nested, could
/// fill the memory.
constexpr int MostHandedOn = 2'000'000;
constexpr int Pages[] = {TagHtml, TagHtmlgroup};

/// Without white space at both ends and without tabs and carriage returns inside.
JRef<String*> trimStringBlank(std::string_view text) {
    text = trimmed(text);
    const auto isLeftOut = [](char c) { return c == '\t' || c == '\r'; };
    if (std::ranges::none_of(text, isLeftOut)) return newString(text);
    std::string kept(text);
    std::erase_if(kept, isLeftOut);
    return new String(kept);
}

/// The tag's name in lower case.
JRef<String*> elementName(std::string_view written, _HTMLID tag) {
    const bool hasOtherName = tag == TagUnknown || tag == TagHtml;  // the latter may be written "uixml"
    return hasOtherName ? newString(written)->toLowerCase() : HtmlConst::tagName(tag);
}

bool isInlineTag(int tag) {
    return HtmlConst::kindOf(tag) == TagKind::Inline;
}

/// Adds a piece of style, with a ";" between it and what stands there.
void addStyle(std::string& style, const JRef<String*>& more) {
    if (isEmpty(more)) return;
    if (!style.empty() && style.back() != ';') style += ';';
    style += more->str();
}

void addLookOf(int inlineTag, AttributeFont& font) {
    switch (inlineTag) {
        case TagB:
        case TagStrong:
            font.style |= AttributeFont::Bold;
            break;
        case TagI:
            font.style |= AttributeFont::Italic;
            break;
        case TagU:
            font.style |= AttributeFont::Underline;
            break;
        case TagSuperscript:
            font.decoration |= AttributeFont::Superscript;
            break;
        case TagStrike:
            font.decoration |= AttributeFont::StrikeThrough;
            break;
        case TagBig:
            font.size = 18;
            break;
        case TagSmall:
            font.size = 10;
            break;
        case TagA:
            font.style |= AttributeFont::Underline;
            font.color = LinkTextColor;
            break;
        default:
            break;
    }
}

/// "<!-- hide from old browsers": what stands behind the mark, in a line of its own, is no script.
std::string withoutHeading(const std::string& comment) {
    const size_t end = std::min(comment.find('\n'), comment.size());
    return comment.find_first_of(";={}()") >= end ? comment.substr(end) : comment;
}

template <size_t Count>
bool isAmong(const int (&numbers)[Count], int number) {
    return std::ranges::find(numbers, number) != std::end(numbers);
}

/// Whether no view reads the attribute from such a tag, though it has a number.
bool isUnread(int tag, int attribute) {
    constexpr int Nowhere[] = {AttrBgcolor, AttrOnfocus, AttrHspace,     AttrVspace,
                               AttrFill,    AttrShade,   AttrInvertimage};
    constexpr int WithoutLink[] = {TagP,     TagP2, TagH,  TagV,  TagUl, TagOl,  TagLi,
                                   TagTable, TagTr, TagTd, TagTh, TagRr, TagForm};
    constexpr int WithChange[] = {TagInput, TagTextarea, TagObject, TagSelect, TagSlider};
    const bool isCell = tag == TagTd || tag == TagTh;
    switch (attribute) {
        case AttrOnchange:
            return !isAmong(WithChange, tag);
        case AttrOnstart:
        case AttrOnstop:
            return tag != TagBody && tag != TagPage;
        case AttrOnactivate:
        case AttrOninactivate:
        case AttrOndestroy:
        case AttrOnloaded:
            return tag != TagBody;
        case AttrMaxlength:
        case AttrOntextchanged:
            return tag == TagTextarea;
        case AttrHref:
        case AttrOnclick:
            return isAmong(WithoutLink, tag) || (isInlineTag(tag) && tag != TagA);
        case AttrWidth:
        case AttrHeight:
            return isCell;
        case AttrAlign:
        case AttrValign:
            return (isCell || tag == TagTr) && Global::getGlobal()->isNewApp();
        default:
            return isAmong(Nowhere, attribute);
    }
}

/// Whether a size or colour is written in a form that counts for nothing. "auto" and "transparent" mean that.
bool isInVain(const AttributeSet& attributes, int id, std::string_view name, std::string_view text) {
    if (id == AttrWidth || id == AttrHeight) {
        const JRef<AttributeLength*> length = attributes.getAttribute_Length(id);
        return length->value <= 0 && !length->percent && readDouble(text) >= 1;  // "100dp"
    }
    return name.ends_with("color") && !text.empty() && !text.starts_with("trans") &&
           Utils::parseColorStr(newString(text), 0) == 0;
}

/// Whether a page has ended before anything of it could be seen, as when the server's program fails behind
/// the head. Nothing would lead out of it.
bool isOnlyBegun(const Element& page) {
    if (page.tagId != TagHtml || page.endOffset > 0) return false;
    for (int i = 0; i < page.getElementCount(); ++i)
        if (page.getElement(i)->tagId == TagBody) return false;
    return true;
}

/// Builds one page's tree from the tokenizer's events.
class TreeBuilder {
  public:
    TreeBuilder(XmlParser& tokenizer, HtmlDocument* document) : tokenizer_(tokenizer), document_(document) {}
    JRef<Element*> build();

  private:
    void startTag();
    void endTag();
    void addText();
    JRef<Element*> makeElement(int tag);
    void openElement(const JRef<Element*>& element);
    void closeElement();
    void handOnChildren(Element* element);
    void addRun(const JRef<String*>& text, int fontTag = TagUnknown);
    void addPreformatted();
    void addBreakIfDue();
    void gather(Element* into, std::string_view text);
    Element* labelAround() const;
    static void completeLook(Element& label);
    void addSheetText();
    void suspectAttribute(const JRef<Element*>& element, int tag, std::string_view name);
    JRef<String*> valueOf(int attributeId, std::string_view text);
    void putTextAttribute(Element* element);
    JRef<AttributeFont*> fontInside(int tag) const;
    JRef<AttributeLink*> linkOfTag() const;

    XmlParser& tokenizer_;
    HtmlDocument* const document_;
    JRef<Element*> root_;  // the last one
    /// The last whole page. Only another page takes its place, and not what web servers add behind it.
    JRef<Element*> page_;
    Element* current_ = nullptr;
    JRef<AttributeFont*> font_ = new AttributeFont();
    std::vector<JRef<AttributeFont*>> outerFonts_;
    JRef<AttributeLink*> link_;
    JRef<Object*> linkAction_;      // its "onclick"
    JRef<String*> pendingUrlType_;  // of the last link, for the first text in it
    std::unordered_map<std::string_view, JRef<String*>> sharedValues_;  // the keys point into the values
    std::string gathered_;  // the texts so far of an element that keeps them as one value
    const Element* gatheredFor_ = nullptr;
    bool preformatted_ = false;
    bool hasPreformattedText_ = false;  // since the tag
    bool isBreakDue_ = false;           // a line has ended, and something may follow
    int handedOn_ = 0;
};

JRef<Element*> TreeBuilder::build() {
    while (true) {
        switch (tokenizer_.read()) {
            case EventFault:
            case EventBrokenText:
                return page_;
            case EventEndOfDocument:
                if (root_ && isOnlyBegun(*root_)) return page_;
                return page_ && !isAmong(Pages, root_->tagId) ? page_ : root_;
            case EventStartTag:
                startTag();
                break;
            case EventEndTag:
                endTag();
                if (handedOn_ > MostHandedOn) return nullptr;
                if (!current_ && root_ && isAmong(Pages, root_->tagId)) page_ = root_;
                break;
            case EventText:
                if (current_) addText();
                break;
            case EventBlankText:
                if (current_ && current_ == gatheredFor_) gather(current_, tokenizer_.text());
                if (hasPreformattedText_ && tokenizer_.text().find('\n') != std::string_view::npos)
                    isBreakDue_ = true;
                break;
            case EventComment:  // hides a script from programs that know none
                if (current_ && current_->tagId == TagScript)
                    addRun(newString(withoutHeading(std::string(tokenizer_.text()))));
                break;
            default:
                break;
        }
    }
}

JRef<Element*> TreeBuilder::makeElement(int tag) {
    const JRef<Element*> element = new Element(document_, current_, tokenizer_.getStartOffset(), 0);
    element->tagId = tag;
    return element;
}

void TreeBuilder::openElement(const JRef<Element*>& element) {
    if (current_) {
        current_->children.addElement(element);
    } else {
        root_ = element;
    }
    current_ = element.get();
}

/// Rows repeat their classes and styles: one text serves them all.
JRef<String*> TreeBuilder::valueOf(int attributeId, std::string_view text) {
    if (attributeId != AttrClass && attributeId != AttrStyle) return newString(text);
    if (const auto known = sharedValues_.find(text); known != sharedValues_.end()) return known->second;
    const JRef<String*> value = newString(text);
    sharedValues_.emplace(value->str(), value);
    return value;
}

void TreeBuilder::suspectAttribute(const JRef<Element*>& element, int tag, std::string_view name) {
    auto& suspects = document_->strangeAttributes;
    if (suspects.size() == HtmlDocument::MostSuspects) return;
    // Tags that the page reads itself, and those of other programs, have names of their own.
    const bool isOwn = HtmlConst::kindOf(tag) == TagKind::Silent || tag == TagNativecomponent ||
                       tag == TagMeta || name == "xmlns" || name.starts_with("data-") ||
                       name.find(':') != name.npos;
    const auto isThisOne = [&](const auto& suspect) {
        return suspect.second == name && suspect.first->name->equals(element->name);
    };
    if (!isOwn && std::ranges::none_of(suspects, isThisOne)) suspects.emplace_back(element, name);
}

void TreeBuilder::startTag() {
    const _HTMLID tag = HtmlConst::tagId(tokenizer_.text());
    if (tag == TagPre) {
        preformatted_ = true;
        return;
    }
    if (isInlineTag(tag)) {
        outerFonts_.push_back(font_);
        font_ = fontInside(tag);
        if (tag == TagA) {
            link_ = linkOfTag();
            for (const auto& attribute : tokenizer_.attributes()) {
                if (!equalsIgnoringCase(attribute.name, "urltype")) continue;
                pendingUrlType_ = newString(attribute.value);
                break;
            }
        }
    }
    const JRef<Element*> element = makeElement(isInlineTag(tag) ? int{TagInline} : tag);
    element->name = elementName(tokenizer_.text(), tag);
    if (isInlineTag(tag)) element->fontTagId = tag;
    for (const auto& attribute : tokenizer_.attributes()) {
        const int id = HtmlConst::attrId(attribute.name);
        const bool isUseless = id == AttrUnknown || isUnread(tag, id);
        if (isUseless) suspectAttribute(element, tag, attribute.name);
        if (id == AttrUnknown) continue;
        if (element->attributes->containsAttribute(id))
            suspectAttribute(
                element, tag,
                std::string(attribute.name).append("\" beside another \"").append(attribute.name));
        const size_t knownValues = sharedValues_.size();
        element->attributes->setAttribute(id, AttributeSet::parseAttribute(id, valueOf(id, attribute.value)));
        if (!isUseless && isInVain(*element->attributes, id, attribute.name, attribute.value))
            suspectAttribute(
                element, tag,
                std::string(attribute.name).append("\" with the value \"").append(attribute.value));
        if (id == AttrStyle && sharedValues_.size() > knownValues &&
            document_->styledElements.size() < HtmlDocument::MostSuspects)
            document_->styledElements.push_back(element);
    }
    // Only the link is followed, and what "onclick" was to save is lost.
    constexpr int WithLink[] = {TagA, TagDiv, TagEdiv, TagImg};
    if (isAmong(WithLink, tag) && element->attributes->containsAttribute(AttrOnclick) &&
        !UrlUtil::leadsNowhere(element->getAttribute(AttrHref)))
        suspectAttribute(element, tag, "onclick\" beside \"href");
    if (tag == TagA) linkAction_ = element->attributes->getAttribute(AttrOnclick);
    if (tag == TagImg && link_) element->attributes->setAttribute(AttrHref, String::nullString());
    const bool isInComponent = element->parent && element->parent->tagId == TagNativecomponent;
    if (tag == TagNativecomponent || tag == TagUnknown || isInComponent) {
        element->rawAttributes = new ArrayList();
        for (const auto& attribute : tokenizer_.attributes()) {
            element->rawAttributes->addElement(
                new Attribute(newString(attribute.name), newString(attribute.value)));
        }
    }
    openElement(element);
}

void TreeBuilder::endTag() {
    const _HTMLID tag = HtmlConst::tagId(tokenizer_.text());
    if (tag == TagPre) {
        preformatted_ = hasPreformattedText_ = isBreakDue_ = false;
        return;
    }
    if (isInlineTag(tag) && current_ && current_->getElementCount() == 0) {
        // An empty link can still be touched, and what has a name be filled by a script.
        const bool isLink = tag == TagA && current_->attributes->containsAttribute(AttrHref);
        if (isLink || current_->attributes->containsAttribute(AttrId))
            addRun(newString(isLink ? tokenizer_.text() : ""), current_->fontTagId);
    }
    if (isInlineTag(tag)) {
        font_ = outerFonts_.empty() ? new AttributeFont() : outerFonts_.back();
        if (!outerFonts_.empty()) outerFonts_.pop_back();
        if (tag == TagA) link_ = nullptr, pendingUrlType_ = nullptr;
        if (current_) handOnChildren(current_);
    }
    if (current_) closeElement();
}

/// The tokenizer has checked that tags close in order, so the current element is the one that ends.
void TreeBuilder::closeElement() {
    current_->endOffset = tokenizer_.getEndOffset();
    if (current_->tagId == TagLabel) completeLook(*current_);
    current_ = current_->parent;
}

void TreeBuilder::handOnChildren(Element* element) {
    Element* outer = element->parent;
    if (!outer) return;
    handedOn_ += element->getElementCount();
    for (int i = 0; i < element->getElementCount(); ++i) {
        outer->children.addElement(element->getElement(i));
        element->getElement(i)->parent = outer;
    }
}

void TreeBuilder::addRun(const JRef<String*>& text, int fontTag) {
    const JRef<Element*> run = makeElement(TagText);
    run->endOffset = tokenizer_.getEndOffset();
    run->fontTagId = fontTag;
    run->attributes->setAttribute(AttrValue, text);
    if (link_) run->attributes->setAttribute(AttrOnclick, linkAction_);
    putTextAttribute(run.get());
    current_->children.addElement(run);
}

void TreeBuilder::addText() {
    const std::string_view text = tokenizer_.text();
    const int tag = current_->tagId;
    if (tag == TagTextarea || tag == TagLi || tag == TagArtfont) {
        gather(current_, text);
        if (tag != TagLi) return;  // a line shows its texts among its other children
    }
    if (text.empty()) return;
    if (tag == TagSheet) addSheetText();
    if (preformatted_) {
        addPreformatted();
        return;
    }
    const JRef<String*> shown = tag == TagScript ? newString(text) : trimStringBlank(text);
    if (shown->length() == 0) return;
    if (Element* const label = labelAround()) {
        gather(label, text);
        if (label == current_) putTextAttribute(label);
    }
    if (tag != TagLabel) addRun(shown, tag == TagInline ? current_->fontTagId : int{TagUnknown});
}

/// The value of such an element is all its texts.
void TreeBuilder::gather(Element* into, std::string_view text) {
    if (into != gatheredFor_) gathered_.clear();
    gatheredFor_ = into;
    gathered_ += text;
    into->attributes->setAttribute(AttrValue, trimStringBlank(gathered_));
}

/// The label that the current text belongs to, also inside a "b" or an "a" of it.
Element* TreeBuilder::labelAround() const {
    Element* around = current_;
    while (around && around->tagId == TagInline) around = around->parent;
    return around && around->tagId == TagLabel ? around : nullptr;
}

/// A label has one look: that of its own words or, without any, of the first tag inside. Scripts know it by
/// the id of that tag, too.
void TreeBuilder::completeLook(Element& label) {
    AttributeSet& own = *label.attributes;
    const bool hasLook = own.containsAttribute(AttrFontState);
    for (int i = 0; i < label.getElementCount(); ++i) {
        const Element& run = *label.getElement(i);
        if (run.tagId != TagText) continue;
        const auto take = [&](int id) {
            if (!own.containsAttribute(id) && run.attributes->containsAttribute(id))
                own.setAttribute(id, run.attributes->getAttribute(id));
        };
        take(AttrId);
        if (hasLook) return;
        for (const int id : {AttrFontState, AttrSize, AttrColor, AttrStyle, AttrClass, AttrLinkRecord,
                             AttrUrltype, AttrFilename, AttrLandstyle, AttrLandclass})
            take(id);
        return;
    }
}

/// Charts read the text of a sheet as it stands.
void TreeBuilder::addSheetText() {
    const JRef<Element*> run = makeElement(TagText);
    run->endOffset = tokenizer_.getEndOffset();
    AttributeSet& attributes = *run->attributes;
    attributes.setAttribute(AttrFontState, font_);
    attributes.setAttribute(AttrValue, newString(tokenizer_.text()));
    if (font_->width)
        attributes.setAttribute(AttrWidth, AttributeSet::parseAttribute(AttrWidth, font_->width));
    attributes.setAttribute(AttrStyle, font_->styleText);
    attributes.setAttribute(AttrLinkRecord, link_);
    current_->children.addElement(run);
}

void TreeBuilder::addPreformatted() {
    ArrayList lines;
    Utils::splitTextLines(newString(tokenizer_.text()), lines);
    const bool isLastOneOpen = tokenizer_.text().back() != '\n';
    for (int i = 0; i < lines.length(); ++i) {
        addBreakIfDue();
        addRun(lines.at<String*>(i));
        isBreakDue_ = i + 1 < lines.length() || !isLastOneOpen;
    }
    hasPreformattedText_ = true;
}

void TreeBuilder::addBreakIfDue() {
    if (!std::exchange(isBreakDue_, false)) return;
    const JRef<Element*> lineBreak = makeElement(TagBr);
    lineBreak->name = HtmlConst::tagName(TagBr);
    current_->children.addElement(lineBreak);
}

/// Gives a text what the tags around it say: font, link, style and names.
void TreeBuilder::putTextAttribute(Element* element) {
    AttributeSet& attributes = *element->attributes;
    const auto putUnlessEmpty = [&](int id, const JRef<String*>& text) {
        if (!isEmpty(text)) attributes.setAttribute(id, text);
    };
    // A label has names of its own.
    const auto putName = [&](int id, const JRef<String*>& text) {
        if (element->tagId == TagText || isEmpty(attributes.getAttribute_Str(id, "")))
            attributes.setAttribute(id, text);
    };
    attributes.setAttribute(AttrFontState, font_);
    putUnlessEmpty(AttrSize, font_->sizeText);
    putUnlessEmpty(AttrColor, font_->colorText);
    putUnlessEmpty(AttrFilename, font_->fileName);
    putUnlessEmpty(AttrUrltype, font_->urlType);
    putName(AttrId, font_->id);
    putName(AttrClass, font_->className);
    putName(AttrLandclass, font_->landClass);
    putUnlessEmpty(AttrUrltype, pendingUrlType_);
    pendingUrlType_ = nullptr;

    std::string style = font_->styleText ? font_->styleText->str() : std::string();
    std::string landStyle = font_->landStyle ? font_->landStyle->str() : std::string();
    if (link_) {
        attributes.setAttribute(AttrLinkRecord, link_);
        if (element->tagId == TagText) {
            attributes.setAttribute(AttrId, link_->id);
            attributes.setAttribute(AttrName, link_->name);
            attributes.setAttribute(AttrClass, link_->className);
            attributes.setAttribute(AttrLandclass, link_->landClass);
        }
        // The link's style came with the font already, unless another tag inside has its own.
        if (link_->style && link_->style->str() != style) addStyle(style, link_->style);
        if (link_->landStyle && link_->landStyle->str() != landStyle) addStyle(landStyle, link_->landStyle);
    }
    const auto putStyle = [&](int id, std::string& text) {
        if (text.empty()) return;
        if (element->tagId == TagLabel) addStyle(text, attributes.getAttribute_Str(id, ""));
        if (text.back() != ';') text += ';';
        attributes.setAttribute(id, new String(text));
    };
    putStyle(AttrStyle, style);
    putStyle(AttrLandstyle, landStyle);

    if (element->parent && element->parent->tagId == TagInline) {
        const AttributeSet& outer = *element->parent->attributes;
        attributes.setAttribute(AttrFilename, outer.getAttribute(AttrFilename));
        attributes.setAttribute(AttrUrltype, outer.getAttribute(AttrUrltype));
    }
}

/// The font state inside an inline tag, made from the one around it and the tag's attributes.
JRef<AttributeFont*> TreeBuilder::fontInside(int tag) const {
    const JRef<AttributeFont*> font = font_->clone();
    font->size = AttributeFont::DefaultSize;
    const std::pair<std::string_view, JRef<String*> AttributeFont::*> texts[] = {
        {"size", &AttributeFont::sizeText},
        {"color", &AttributeFont::colorText},
        {"style", &AttributeFont::styleText},
        {"class", &AttributeFont::className},
        {"landstyle", &AttributeFont::landStyle},
        {"landclass", &AttributeFont::landClass},
        {"id", &AttributeFont::id},
        {"width", &AttributeFont::width},
        {"height", &AttributeFont::height},
        {"filename", &AttributeFont::fileName},
        {"urltype", &AttributeFont::urlType}};
    for (const auto& attribute : tokenizer_.attributes()) {
        const JRef<String*> value = newString(attribute.value);
        for (const auto& [name, field] : texts) {
            if (equalsIgnoringCase(attribute.name, name)) font.get()->*field = value;
        }
        if (equalsIgnoringCase(attribute.name, "size")) {
            bool isFactor = false;
            const double factor = Utils::parseLengthForFont(value, isFactor);
            font->sizeGiven = true;
            font->size = static_cast<uint8_t>(AttributeFont::DefaultSize *
                                              (factor > 0 ? std::clamp(factor, 0.5, 8.0) : 1));
        } else if (equalsIgnoringCase(attribute.name, "color")) {
            font->color = Utils::parseColorStr(value, LinkTextColor);
        } else if (equalsIgnoringCase(attribute.name, "align")) {
            font->align = static_cast<uint8_t>(AttributeSet::parseAlign(value));
        }
    }
    font->tagIds->addElement(new Integer(tag));
    addLookOf(tag, *font);
    return font;
}

JRef<AttributeLink*> TreeBuilder::linkOfTag() const {
    const JRef<AttributeLink*> link = new AttributeLink();
    const std::pair<std::string_view, JRef<String*> AttributeLink::*> texts[] = {
        {"href", &AttributeLink::link},           {"id", &AttributeLink::id},
        {"name", &AttributeLink::name},           {"class", &AttributeLink::className},
        {"landclass", &AttributeLink::landClass}, {"style", &AttributeLink::style},
        {"landstyle", &AttributeLink::landStyle}};
    for (const auto& attribute : tokenizer_.attributes()) {
        const JRef<String*> value = newString(attribute.value);
        for (const auto& [name, field] : texts) {
            if (equalsIgnoringCase(attribute.name, name)) link.get()->*field = value;
        }
        if (equalsIgnoringCase(attribute.name, "target"))
            link->target = static_cast<char>(Utils::getTarget(value));
    }
    return link;
}
}  // namespace

HtmlParser::HtmlParser() = default;
HtmlParser::~HtmlParser() = default;

JRef<Element*> HtmlParser::parse(const JRef<String*>& markup, HtmlDocument* document) {
    tokenizer_ = std::make_unique<XmlParser>(markup, XmlParser::Scripts::AreText);
    if (const JRef<Element*> root = TreeBuilder(*tokenizer_, document).build()) return root;
    // A script may hold another one, as in "// <script src='old.js'></script>", as long as its tags match.
    document->strangeAttributes.clear();
    document->styledElements.clear();
    XmlParser asMarkup(markup);
    return TreeBuilder(asMarkup, document).build();
}

JRef<String*> HtmlParser::getErrorStr() const {
    return newString(ResMng::getResVal("common.xmlloaderror")->str() + "\r\n" +
                     ResMng::getResVal("common.jserrorlinenumber")->str() +
                     std::to_string(tokenizer_ ? tokenizer_->lineNumber() : 1));
}
