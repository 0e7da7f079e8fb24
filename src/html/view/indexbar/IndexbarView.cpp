#include "html/view/indexbar/IndexbarView.h"

#include "html/HtmlPage.h"
#include "html/MarkupNotes.h"
#include "html/view/core/BlockView.h"
#include "html/view/core/PartLink.h"
#include "html/view/menus/MenuItem.h"
#include "markup/Element.h"
#include "os/global/Global.h"
#include "os/json/JsonNode.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"

namespace {

constexpr unsigned QuietTextColor = MAKE_RGB(170, 170, 170, 255);

std::string textOf(const Element& element, int attributeId) {
    return element.getAttribute(attributeId)->str();
}

std::string trimmedTextOf(const Element& element, int attributeId) {
    return element.getAttribute(attributeId)->trim()->str();
}

}  // namespace

IndexbarView::IndexbarView(Element* of) : View(of) {
    parseBaseAttribute();
    IndexbarVariables& settings = *variables_;
    settings.isShowSectionHeader = textOf(*of, AttrIsshowsectionheader) != "false";
    settings.isShowIcon = !attributes->getAttribute_Str(AttrIsshowicon, "false")->equals("false");
    settings.isHideTip = textOf(*of, AttrIshidetip) == "true";
    settings.cached = attributes->getAttribute_Bool(AttrCached, false);
    settings.defaultIcon = resolved(trimmedTextOf(*of, AttrDefaulticon));
    settings.footerText = trimmedTextOf(*of, AttrFootertext);
    parseSectionsAttr();
}

IndexbarView::~IndexbarView() = default;

// ---- Sections and rows

std::string IndexbarView::resolved(const std::string& link) {
    HtmlPage* page = getPage();
    if (link.empty() || !page) return link;
    const auto [known, isNew] = paths_.try_emplace(link);
    if (isNew) known->second = cText(page->getUrlPath(newString(link)->trim()));
    return known->second;
}

void IndexbarView::addRow(IndexBarItemAttribute row) {
    row.icon = resolved(row.icon);
    variables_->hasSndCaption |= !row.sndCaption.empty();
    sections_->back().items.push_back(std::move(row));
}

void IndexbarView::parseSectionsAttr() {
    for (const Element* section : MenuItem::entriesOf(*element)) {
        MarkupNotes::addEmpty(*section);
        sections_->push_back({trimmedTextOf(*section, AttrText), trimmedTextOf(*section, AttrIndextext), {}});
        for (const Element* row : MenuItem::entriesOf(*section)) {
            addRow({textOf(*row, AttrHref), textOf(*row, AttrTarget), textOf(*row, AttrUrltype),
                    textOf(*row, AttrFilename), textOf(*row, AttrIcon), trimmedTextOf(*row, AttrCaption),
                    trimmedTextOf(*row, AttrSndcaption)});
        }
    }
}

bool IndexbarView::loadData(const JRef<String*>& json) {
    const std::optional<JsonNode> data = JsonNode::parse(json->str());
    const JsonNode* settings = data ? data->find("indexbar") : nullptr;
    if (!settings || settings->kind != JsonNode::Object) return false;
    paths_.clear();
    parseIndexBar(*settings);
    const JsonNode* list = data->find("sections");
    const bool hasSections = list && list->kind == JsonNode::Array;
    if (hasSections) parseSections(*list);
    // The table must not go on with the numbers of rows that are gone.
    if (table_) table_->resetFrame(table_->frame());
    onStyleChanged(true);
    return hasSections;
}

void IndexbarView::parseIndexBar(const JsonNode& settings) {
    if (const std::string icon = settings.textOf("defaulticon"); !icon.empty())
        variables_->defaultIcon = resolved(icon);
    if (const std::string text = settings.textOf("footertext"); !text.empty()) variables_->footerText = text;
    if (const std::string cached = settings.textOf("cached"); !cached.empty())
        variables_->cached = cached != "false";
}

void IndexbarView::parseSections(const JsonNode& list) {
    variables_->hasSndCaption = false;
    sections_->clear();
    for (const JsonNode& section : list.children) {
        sections_->push_back({section.textOf("text"), section.textOf("indextext"), {}});
        const JsonNode* rows = section.find("items");
        if (!rows || rows->kind != JsonNode::Array) continue;
        for (const JsonNode& row : rows->children) {
            addRow({row.textOf("href"), row.textOf("target"), row.textOf("urltype"), row.textOf("filename"),
                    row.textOf("icon"), row.textOf("caption"), row.textOf("sndcaption")});
        }
    }
}

void IndexbarView::childViewOnStart() {
    if (!table_) return;
    for (const auto& cell : table_->tableView()->visibleCells())
        if (auto* row = dynamic_cast<IndexbarTableViewCell*>(cell.get())) row->askAgain();
}

void IndexbarView::didSelectRowAtIndexPath(const NSIndexPath& path) {
    if (size_t(path.section) >= sections_->size()) return;
    const std::vector<IndexBarItemAttribute>& rows = (*sections_)[size_t(path.section)].items;
    if (size_t(path.row) >= rows.size()) return;
    const IndexBarItemAttribute& row = rows[size_t(path.row)];
    const PartLink link{newString(row.href), newString(row.target), newString(row.urlType),
                        newString(row.fileName)};
    const JRef<View*> kept = this;
    const auto keptTable = table_;
    attributes->setAttribute(AttrFilename, link.filename);
    link.open(*this);
}

// ---- Style and layout

void IndexbarView::loadSkinStyle() {
    copySkinStyle(TagIndexbar);
}

void IndexbarView::setStyle() {
    const IndexbarVariables usual;
    IndexbarVariables& to = *variables_;
    to.backgroundColor = style.getBackgroundColor(usual.backgroundColor);
    to.backgroundClickColor = style.getBackgroundClickColor(usual.backgroundClickColor);
    to.textColor = disabled || readonly ? QuietTextColor : style.getFontcolor(usual.textColor);
    to.fontSize = style.getFontsize(usual.fontSize, false);
    to.sndColor = style.getSndFontColor(usual.sndColor);
    to.sndFontSize = style.getSndFontSize(usual.sndFontSize, false);
    to.iconWidth = style.getIconWidth(usual.iconWidth, false, rect.width);
    to.iconHeight = style.getIconHeight(usual.iconHeight, false, rect.width);
    to.borderColor = style.getCSSBorderColor(usual.borderColor);
    to.borderWidth = style.getBorderSize(usual.borderWidth, false);
    to.sectionBackgroundColor = style.getColor("section-background-color", usual.sectionBackgroundColor);
    to.sectionColor = style.getColor("section-color", usual.sectionColor);
    to.sectionFontSize = style.getFontSizeForKey("section-font-size", usual.sectionFontSize, false);
    to.indexColor = style.getColor("index-color", usual.indexColor);
    to.footerColor = style.getColor("footer-color", usual.footerColor);
    to.footerFontSize = style.getFontSizeForKey("footer-font-size", usual.footerFontSize, false);
    to.tipColor = style.getColor("tip-color", usual.tipColor);
    to.tipBackgroundColor = style.getColor("tip-background-color", usual.tipBackgroundColor);
    to.tipFontSize = style.getFontSizeForKey("tip-font-size", usual.tipFontSize, false);
    const bool isDp = Global::getGlobal()->isNewApp();
    to.tipWidth = Utils::getPixelByData(style.get("tip-width"), isDp, usual.tipWidth, false);
    to.tipHeight = Utils::getPixelByData(style.get("tip-height"), isDp, usual.tipHeight, false);
}

SizeExt IndexbarView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const bool hasWidth = styleWidth > SizeNotSet, hasHeight = styleHeight > SizeNotSet;
    rect.width = rect.height = 0;
    if (sections_->empty() && !(hasWidth && hasHeight)) return {};
    variables_->width = rect.width = hasWidth ? styleWidth : availableWidth;
    rect.height = hasHeight ? styleHeight : BlockView::heightAround(*this);
    return {rect.width, rect.height};
}

void IndexbarView::createSysView() {
    if (sections_->empty() && !table_) return;
    View::createSysView();
    if (!sysView) return;
    setStyle();
    if (table_) {
        placeNativeParts();
    } else {
        table_ = std::make_shared<IndexbarTableView>(sysView->bounds(), sections_, variables_);
        table_->setOwner(WeakRef<IndexbarOwner>(this));
    }
    if (table_->superview() != sysView.get()) sysView->addSubview(table_);
}

void IndexbarView::placeNativeParts() {
    if (table_) table_->resetFrame(sysView->bounds());
}
