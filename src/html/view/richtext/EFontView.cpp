#include "html/view/richtext/EFontView.h"

#include <span>

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/css/MyStyle.h"
#include "html/css/SkinStyle.h"
#include "html/view/core/MarkupFragment.h"
#include "html/view/text/TextStyle.h"
#include "os/graphics/Graphics.h"
#include "os/utils/Colours.h"
#include "os/utils/FontSizes.h"
#include "os/utils/Sizes.h"
#include "os/xml/XmlParser.h"

namespace {

constexpr unsigned PressedColor = MAKE_RGB(255, 136, 0, 255);
constexpr std::u16string_view TabText = u"缩进";  // a tab is as wide as this

const CSSTable& styleOf(const JRef<SkinInfo*>& skin) {
    static const CSSTable none;
    return skin ? skin->style : none;
}

}  // namespace

EFontView::EFontView(Element* of) : View(of), runs_(1) {}

EFontView::~EFontView() = default;

// ---- From markup to runs

void EFontView::setParent(View* newParent) {
    View::setParent(newParent);
    if (innerHtml_ || !pieces_.empty()) return;
    for (int i = 0; i < element->getElementCount(); ++i) parseElement(*element->getElement(i), 0);
}

void EFontView::parseElement(const Element& child, int run) {
    if (child.tagId == TagText) {
        std::u16string text(utf16(child.getAttribute(AttrValue)->trim()));
        // Only "br" breaks and only "tab" indents.
        std::ranges::replace_if(
            text, [](char16_t unit) { return unit < u' '; }, u' ');
        pieces_.push_back({TagText, run, std::move(text)});
    } else if (child.tagId == TagTab) {
        pieces_.push_back({TagTab, 0});
    } else if (child.tagId == TagBr) {
        const int gap = Utils::getSize(child.getAttribute(AttrSize), true, true, -1);
        pieces_.push_back({TagBr, 0, {}, std::clamp(gap, 0, LongestLength)});
    } else if (child.tagId == TagSubfont) {
        runs_.push_back(runOf(child, runs_[size_t(run)]));
        run = static_cast<int>(runs_.size()) - 1;
    } else {
        return;
    }
    for (int i = 0; i < child.getElementCount(); ++i) parseElement(*child.getElement(i), run);
}

EFontView::Run EFontView::runOf(const Element& subfont, const Run& around) const {
    CSSTable said;
    const HtmlPage* page = getPage();
    if (const JRef<String*> className = subfont.getAttribute(AttrClass);
        page && page->styleSheet && !isEmpty(className))
        said.add(page->styleSheet->getPropertyFromClass(newString("." + className->str())));
    said.add(MyStyle::parseDeclarations(subfont.getAttribute(AttrStyle)));
    const int size = Utils::getFontSizeByValue(said.get("font-size"), -1, true);
    return {size > 0 ? size : around.fontSize, said.getFontcolor(around.color),
            said.getClickColor(around.clickColor), PartLink::of(subfont)};
}

JRef<String*> EFontView::getInnerHTML() {
    if (innerHtml_) return innerHtml_;
    const std::string source = toXml()->str();
    const size_t start = XmlParser::endOfTag(source, 0);
    if (start == std::string::npos || source[start - 2] == '/') return String::nullString();
    return newString(source.substr(start, source.find("</efont>", start) - start));
}

void EFontView::setInnerHTML(const JRef<String*>& markup) {
    const MarkupFragment fragment(*this, markup, "efont");
    if (fragment.isFaulty()) return;
    innerHtml_ = markup;
    cancelPress();
    runs_.resize(1);
    pieces_.clear();
    stretches_.clear();
    for (const JRef<Element*>& child : fragment.elements()) parseElement(*child, 0);
    fragment.replaceChildrenOf(*element);
    content_ = fragment;
    onStyleChanged(true);
}

// ---- Style

void EFontView::loadSkinStyle() {
    // Not laid under the page's style: what the blocks above say comes before it.
    skin = SkinStyle::find(*this, TagEfont);
}

JRef<Font*> EFontView::getFont() const {
    const int flags = style.getFontWeight(styleOf(skin).getFontWeight(0)) | style.getFontStyle(0);
    const int inherited = textStyle().fontSize;
    return TextStyle::sharedFont(flags, inherited > 0 ? inherited : styleOf(skin).getFontsize(20, false), 0);
}

JRef<Font*> EFontView::fontOf(int run) const {
    const int size = runs_[size_t(run)].fontSize;
    return size > 0 ? TextStyle::sharedFont(0, size, 0) : font;
}

unsigned EFontView::getFontColor() const {
    const unsigned inherited = textStyle().color;
    return inherited ? inherited : styleOf(skin).getFontcolor(TextStyle::DefaultColor);
}

// ---- Layout

SizeExt EFontView::measureText(int maxWidth) {
    stretches_.clear();
    SizeExt size;
    size_t lineStart = 0;
    int x = 0;
    // All of a line share its bottom.
    const auto endLine = [&] {
        const auto line = std::span(stretches_).subspan(lineStart);
        int height = 0;
        for (const Stretch& stretch : line) height = std::max(height, stretch.place.height);
        size.height += height;
        for (Stretch& stretch : line) stretch.place.y = size.height - stretch.place.height;
        size.width = std::max(size.width, std::exchange(x, 0));
        lineStart = stretches_.size();
    };
    const auto append = [&](size_t piece, int start, int count, int width, int height) {
        stretches_.push_back({piece, start, count, {x, 0, width, height}});
        x += width;
    };

    for (size_t i = 0; i < pieces_.size(); ++i) {
        const Piece& piece = pieces_[i];
        const JRef<Font*> own = fontOf(piece.run);
        if (piece.tagId == TagBr) {
            endLine();
            size.height += piece.gap;
        } else if (piece.tagId == TagTab) {
            const int width = own->measureTextWidth(TabText, 0, static_cast<int>(TabText.size()));
            if (x + width > maxWidth) endLine();
            append(i, 0, 0, width, own->getHeight());
        }
        for (int start = 0; start < std::ssize(piece.text);) {
            int width = 0;
            const int end = own->measureTextPos(piece.text, start, std::max(1, maxWidth - x), &width);
            if (x > 0 && x + width > maxWidth) {
                endLine();
                continue;
            }
            append(i, start, end - start, width, own->getHeight());
            start = end;
        }
    }
    endLine();
    return size;
}

SizeExt EFontView::setSize(int availableWidth, int, int styleWidth, int) {
    font = getFont();
    const SizeExt text = measureText(styleWidth >= 0 ? std::min(availableWidth, styleWidth) : availableWidth);
    contentWidth = text.width;
    rect.width = std::max(text.width, styleWidth);
    rect.height = text.height;
    return {rect.width, rect.height};
}

void EFontView::createSysView() {
    if (sysView || (parent && !parent->paintsChildren())) View::createSysView();
}

int EFontView::shift() const {
    const Alignment alignment = style.getTextAlign(styleOf(skin).getTextAlign(AlignLeft));
    const int spare = std::max(0, rect.width - contentWidth);
    if (alignment == AlignCenter) return spare / 2;
    return alignment == AlignRight ? spare : 0;
}

// ---- Painting and touches

void EFontView::paint(Graphics* graphics, const RectExt& area) {
    const unsigned ownColor = getFontColor();
    const RectExt clip = graphics->getClipBounds();
    const int left = area.x + shift();
    for (const auto& [index, start, count, place] : stretches_) {
        const int top = area.y + place.y;
        if (top > clip.y + clip.height || top + place.height < clip.y) continue;
        const Piece& piece = pieces_[index];
        const Run& run = runs_[size_t(piece.run)];
        unsigned color = run.color ? run.color : ownColor;
        if (isPressed() && piece.run == touchedRun_) color = run.clickColor ? run.clickColor : PressedColor;
        graphics->drawString(fontOf(piece.run), piece.text, start, count,
                             {left + place.x, top, place.width, place.height}, color,
                             AlignLeft | AlignMiddle);
    }
}

std::optional<int> EFontView::runAt(PointExt point) const {
    const int x = point.x - shift();
    for (const Stretch& stretch : stretches_) {
        if (stretch.place.contains(x, point.y)) return pieces_[stretch.piece].run;
    }
    return std::nullopt;
}

int EFontView::partAt(PointExt point) {
    const std::optional<int> run = runAt(point);
    if (!run) return DeadPart;
    if (*run == 0) return NoPart;
    return isEmpty(runs_[size_t(*run)].link.href) ? LookOnlyPart : *run;
}

int EFontView::handlePenDownEvent(PenDownEvent& event) {
    touchedRun_ = runAt(pointOf(event)).value_or(0);
    return View::handlePenDownEvent(event);
}

void EFontView::onTap(int run) {
    const PartLink link = runs_[size_t(run)].link;  // its script may replace the runs
    link.open(*this);
}
