#include "html/view/files/FileSetView.h"

#include "conn/events/GetOfficeAppListResponseEvent.h"
#include "event/EventManager.h"
#include "event/PopupPageEvent.h"
#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/core/Option.h"
#include "html/view/files/FileIcons.h"
#include "html/view/menus/PopupMenu.h"
#include "html/view/notices/kestToastView.h"
#include "html/view/text/WrappedText.h"
#include "markup/AttributeSet.h"
#include "markup/Element.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/image/ImageExt.h"
#include "os/utils/PopupGeometry.h"
#include "os/utils/Sizes.h"
#include "view/screens/DeviceScreens.h"
#include "view/screens/ScreenUtils.h"

using Utils::getPixelByDp;

namespace {
// In dp.
constexpr int Gap = 8, TitleIcon = 24, LeastTitleHeight = 40, TitlePadding = 12;
constexpr int ItemIcon = 32, ItemPadding = 16, LeastTextHeight = 20, TextIndent = ItemIcon + 2 * Gap;

constexpr int UsualCollapsedCount = 3, FontSize = 20;

/// A square at that distance from the left edge, halfway down.
RectExt squareIn(const RectExt& area, int left, int side) {
    return {area.x + left, area.y + (area.height - side) / 2, side, side};
}
}  // namespace

FileSetView::FileSetView(Element* of)
    : View(of), hidesTitle_(attributes->getAttribute_Bool(AttrHidetitle, false)), expanded_(hidesTitle_) {
    parseBaseAttribute();
    name = getAttribute(AttrName);
    disabled = attributes->getAttribute_Bool(AttrDisabled, false);
    readonly = attributes->getAttribute_Bool(AttrReadonly, false);
    for (int i = 0; i < of->getElementCount(); ++i) {
        const Element& child = *of->getElement(i);
        if (child.tagId == TagItem) items_.push_back(new FileSetItem(*this, child));
    }
}

void FileSetView::loadSkinStyle() {
    copySkinStyle(TagFileset);
}

JRef<FileSetItem*> FileSetView::getItembyId(const JRef<String*>& itemId) const {
    for (const JRef<FileSetItem*>& item : items_)
        if (item->id->equals(itemId)) return item;
    return nullptr;
}

JRef<String*> FileSetView::getCaption() const {
    return getAttribute(AttrCaption);
}

void FileSetView::setCaption(const JRef<String*>& caption) {
    attributes->setAttribute(AttrCaption, caption);
    redrawSelf();
}

// ---- Size

void FileSetView::setExpanded(bool expanded) {
    if (std::exchange(expanded_, expanded) != expanded) onStyleChanged(true);
}

int FileSetView::collapsedCount() const {
    const int wanted = attributes->getAttribute_Int(AttrSize, 0);
    return std::min<int>(wanted > 0 ? wanted : UsualCollapsedCount, items_.size());
}

int FileSetView::shownCount() const {
    return expanded_ ? int(items_.size()) : collapsedCount();
}

SizeExt FileSetView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    rect.width = styleWidth > SizeNotSet ? styleWidth : availableWidth;
    font =
        ResMng::getFont(style.getFontStyle(0) | style.getFontWeight(0), style.getFontsize(FontSize, false));
    const int title =
        std::max(font->getHeight() + 2 * getPixelByDp(TitlePadding), getPixelByDp(LeastTitleHeight));
    int y = titleHeight_ = hidesTitle_ ? 0 : title;
    const int textWidth = std::max(1, rect.width - getPixelByDp(TextIndent + Gap));
    for (int i = 0; i < shownCount(); ++i) {
        FileSetItem& item = *items_[i];
        const int lines = WrappedText::of(*font, utf16(item.text), textWidth, textWidth).lineCount;
        const int text = std::max(lines * font->getHeight(), getPixelByDp(LeastTextHeight));
        item.rect = RectExt(0, y, rect.width, text + 2 * getPixelByDp(ItemPadding));
        y += item.rect.height;
    }
    rect.height = styleHeight > SizeNotSet ? styleHeight : y;
    return {rect.width, rect.height};
}

// ---- Look

JRef<ImageExt*> FileSetView::styleImage(const char* key, const char* bundleName) {
    JRef<ImageExt*> image;
    setImageWithImageName(style.getImageForKey(key), image, bundleName);
    return image;
}

void FileSetView::paint(Graphics* graphics, const RectExt& area) {
    if (!font) return;
    const RectExt wanted = graphics->getClipBounds();
    graphics->setClip(area, std::min(style.getBorderRadius(0, false), area.height / 2));
    const bool isQuiet = !isUsable() && !persistNormal;
    graphics->fillRectangle(isQuiet ? Palette::DisabledSurface : style.getBackgroundColor(Palette::Surface),
                            area);
    if (!hidesTitle_) paintTitle(*graphics, {area.x, area.y, area.width, titleHeight_});
    for (int i = 0; i < shownCount(); ++i) {
        const RectExt row(area.x, area.y + items_[i]->rect.y, area.width, items_[i]->rect.height);
        if (row.y + row.height > wanted.y && row.y < wanted.y + wanted.height) paintItem(*graphics, i, row);
    }
    graphics->setClip();
}

void FileSetView::paintTitle(Graphics& graphics, const RectExt& area) {
    const int gap = getPixelByDp(Gap), side = getPixelByDp(TitleIcon);
    graphics.fillRectangle(style.getTitleBackgroundColor(Palette::Text), area);
    graphics.drawImage(styleImage("title-overlay"), area);
    graphics.drawImage(styleImage("title-icon", "fileset_icon.png"), squareIn(area, gap, side));
    int end = area.width - gap;
    if (int(items_.size()) > collapsedCount()) {
        graphics.drawImage(expanded_ ? styleImage("title-expandicon", "fileset_expanded.png")
                                     : styleImage("title-collapseicon", "fileset_shrink.png"),
                           squareIn(area, std::max(end - side, side + 2 * gap), side));
        end -= side + gap;
    }
    const int start = side + 2 * gap;
    graphics.drawSingleLineString(font, getCaption(), {area.x + start, area.y, end - start, area.height},
                                  style.getTitleColor(Palette::OnAccent), AlignLeft, AlignMiddle);
}

void FileSetView::paintItem(Graphics& graphics, int index, const RectExt& area) {
    constexpr unsigned Black = 0xFF000000;
    const FileSetItem& item = *items_[index];
    const bool isHeld = isPressed(FirstItemPart + index);
    if (isHeld) graphics.fillRectangle(style.getBackgroundClickColor(Palette::AccentTint), area);
    if (items_.size() > 1)
        graphics.fillRectangle(style.getCSSBorderColor(Palette::Separator), {area.x, area.y, area.width, 1});
    graphics.drawImage(getCSSBGImage(), area);
    graphics.drawImage(styleImage(isHeld ? "overlay-click" : "overlay"), area);
    graphics.drawImage(FileIcons::iconFor(*this, item.type),
                       squareIn(area, getPixelByDp(Gap), getPixelByDp(ItemIcon)));

    const bool isPale = (!isUsable() && !persistNormal) || style.getBackgroundColor(0) == Black;
    const RectExt text(area.x + getPixelByDp(TextIndent), area.y, area.width - getPixelByDp(TextIndent + Gap),
                       area.height);
    const std::u16string lines = WrappedText::of(*font, utf16(item.text), text.width, text.width).text;
    graphics.drawString(font, lines, 0, static_cast<int>(lines.size()), text,
                        isPale ? Palette::DisabledText : style.getFontcolor(Palette::Text),
                        AlignLeft | AlignMiddle);
}

// ---- Touches

int FileSetView::partAt(PointExt point) {
    if (point.y < titleHeight_) return TitlePart;
    for (int i = 0; isUsable() && i < shownCount(); ++i)
        if (items_[i]->rect.contains(point.x, point.y)) return FirstItemPart + i;
    return DeadPart;
}

/// A long touch selects too: its handler asks for the item.
int FileSetView::handlePenDownEvent(PenDownEvent& event) {
    if (const int part = partAt(pointOf(event)); part >= FirstItemPart)
        selected_ = items_[part - FirstItemPart];
    return View::handlePenDownEvent(event);
}

const Object* FileSetView::thingIn(int part) const {
    return part < FirstItemPart ? nullptr : items_[part - FirstItemPart].get();
}

void FileSetView::onTap(int part) {
    selected_ = part == TitlePart ? nullptr : items_[part - FirstItemPart];
    selected_ ? showMenu(*selected_) : setExpanded(!expanded_);
}

RectExt FileSetView::tappedPart() {
    return selected_ ? selected_->rect : RectExt(0, 0, rect.width, rect.height);
}

void FileSetView::showMenu(const FileSetItem& item) {
    HtmlPage* page = getPage();
    ArrayList actions;
    if (page) item.addActions(*page, actions);
    if (actions.isEmpty()) return;
    page->setFocus(this);  // other programs are offered at the place of the focus

    if (getAttribute(AttrShowrecommendapp)->equals("true")) {
        const JRef<Option*> search = new Option;
        search->caption = ResMng::getResVal("common.showrecommedapp");
        search->value = newString(std::to_string(actions.length()));
        search->onclick = newString("showrecommedapp");
        search->filename = item.text;
        search->display = true;
        actions.addElement(search);
    }
    if (actions.length() == 1) {
        const Option& only = *actions.at<Option*>(0);
        filename = item.text;
        openLink(only.onclick, only.target, only.urltype);
        return;
    }
    PopupMenu menu;
    menu.title = getAttribute(AttrTitle);
    const RectExt place = Utils::getPopPageRect(actions.length(), false);
    EventManager::getInstance()->handleEvent(ModuleWindows,
                                             PopupMenu::request(*this, menu.markup(actions), place));
}

int FileSetView::handleOtherEvent(EventObj& event) {
    const auto* answer = dynamic_cast<GetOfficeAppListResponseEvent*>(&event);
    if (!answer) return 0;
    if (answer->appList->isEmpty())
        kestToastView::getInstance()->showToastViewWithContent(ResMng::getResVal("files.noapps")->str());
    else
        Utils::showInFront(getPage(), [apps = answer->appList] { Utils::showRecommendedApps(*apps); });
    return 1;
}
