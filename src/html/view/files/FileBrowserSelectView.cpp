#include "html/view/files/FileBrowserSelectView.h"

#include "html/HtmlPage.h"
#include "html/view/files/FileIcons.h"
#include "html/view/lists/TableViewDelegate.h"
#include "markup/HtmlIds.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "platform/loop/RunLoop.h"
#include "platform/screens/UIViewController.h"

using Utils::getPixelByDp;

namespace {
constexpr int GapDp = 8, ButtonDp = 40, BarDp = 56, RowDp = 48;
constexpr int SelectorPart = 1, BackPart = 2;
constexpr unsigned Grey = 0xFFE8E8E8, SelectBorder = 0xFFD0D0D0, TextColor = 0xFF333333,
                   DetailColor = 0xFF777777;
constexpr double ReportDelay = 0.2;

RectExt shrunk(const RectExt& area, int by) {
    return {area.x + by, area.y + by, area.width - 2 * by, area.height - 2 * by};
}

std::string beginOf(View& view) {
    const JRef<String*> path = view.getAttribute(AttrPath);
    return (path->equals("/") ? path : view.getPath(path, nullptr))->str();
}
}  // namespace

FileBrowserSelectView::FileBrowserSelectView(Element* of)
    : View(of), walk_(beginOf(*this), getAttribute(AttrFilter)->str()) {
    parseBaseAttribute();
}

FileBrowserSelectView::~FileBrowserSelectView() = default;

void FileBrowserSelectView::loadSkinStyle() {
    copySkinStyle(TagFilebrowser);
}

SizeExt FileBrowserSelectView::setSize(int availableWidth, int, int, int) {
    // It fills the body, so that only its lists scroll.
    const JRef<View*> body = getIsCurrentViewInBodyOrLeftOrRightContainer();
    rect.width = availableWidth;
    rect.height =
        body ? body->rect.height : static_cast<int>(Global::getGlobal()->getCurrentScreenSize().height);
    return {rect.width, rect.height};
}

// ---- The two lists

void FileBrowserSelectView::createSysView() {
    View::createSysView();
    if (!sysView) return;
    initTableView();
    setData();
}

void FileBrowserSelectView::moveToNewPosition(RectExt to) {
    View::moveToNewPosition(to);
    placeLists();
}

void FileBrowserSelectView::initTableView() {
    sysView->removeAllSubviews();
    const int flags = style.getFontWeight(0) | style.getFontStyle(0);
    const auto make = [&](unsigned rowColor, unsigned listColor) {
        const Rows rows{std::make_shared<TableViewDelegate>(), std::make_shared<UITableView>()};
        rows.source->itemHeight = getPixelByDp(RowDp);
        rows.source->margin = getPixelByDp(GapDp);
        rows.source->font = getCSSFont()->getSysFont();
        rows.source->textcolor = toUIColor(style.getFontcolor(TextColor));
        rows.source->sndFont = ResMng::getFont(flags, style.getSndFontSize(12, false))->getSysFont();
        rows.source->sndFontColor = toUIColor(style.getSndFontColor(DetailColor));
        rows.source->bgcolor = toUIColor(rowColor);
        rows.table->setBackgroundColor(toUIColor(listColor));
        rows.table->setDataSource(rows.source.get());
        rows.table->setDelegate(rows.source.get());
        sysView->addSubview(rows.table);
        return rows;
    };
    const unsigned barColor = style.getColor("select-background-color", Grey);
    files_ = make(style.getBackgroundColor(Grey), barColor);
    files_.source->bgClickColor = toUIColor(style.getBackgroundClickColor(Grey));
    files_.source->onChosen = [this](int row) { handleTextChangeEvent(row); };
    files_.source->textsOfRow = [this](int row) {
        const FolderWalk::Entry& entry = walk_.entries()[row];
        return TableViewDelegate::Texts{walk_.titleOf(entry), walk_.detailOf(entry)};
    };
    files_.source->iconOfRow = [this](int row) {
        const FolderWalk::Entry& entry = walk_.entries()[row];
        return iconFor(entry.isFolder ? "dir" : FileIcons::typeOf(entry.name));
    };
    files_.table->setSeparatorColor(toUIColor(style.getCSSBorderColor(SelectBorder)));

    levels_ = make(barColor, barColor);
    levels_.source->isIndent = true;
    levels_.source->iconOfRow = [this](int) { return iconFor("dir"); };
    levels_.source->onChosen = [this](int row) {
        showsLevels_ = false;
        walk_.leaveTo(row);
        setData();
    };
    levels_.table->setSeparatorColor(toUIColor(SelectBorder));
}

void FileBrowserSelectView::setData() {
    files_.source->itemCount = static_cast<int>(walk_.entries().size());
    levels_.source->itemArray = walk_.getPathShortcut();
    levels_.source->itemCount = static_cast<int>(levels_.source->itemArray.size());
    for (const Rows* rows : {&files_, &levels_}) {
        rows->table->reloadData();
        rows->table->setContentOffset({0, 0});
    }
    placeLists();
}

void FileBrowserSelectView::placeLists() {
    if (!files_.table) return;
    const int top = getPixelByDp(BarDp), room = std::max(0, rect.height - top);
    const int allLevels = levels_.source->itemCount * levels_.source->itemHeight;
    const int dropped = showsLevels_ ? std::min(allLevels, room) : 0;
    levels_.table->setFrame(CGRect(0, top, rect.width, dropped));
    levels_.table->setScrollEnabled(allLevels > room);
    files_.table->setFrame(CGRect(0, top + dropped, rect.width, room - dropped));
    redrawSelf();
}

std::shared_ptr<UIImage> FileBrowserSelectView::iconFor(const std::string& extension) {
    const JRef<ImageExt*> icon = FileIcons::iconFor(*this, extension);
    return icon ? icon->getImage() : nullptr;
}

// ---- Choosing

void FileBrowserSelectView::handleTextChangeEvent(int row) {
    const FolderWalk::Entry entry = walk_.entries()[row];
    showsLevels_ = false;
    if (!entry.isFolder) return report(newString(walk_.pathOf(entry.name)));
    walk_.enter(entry.name);
    UIViewController::addSuddenArrival();  // a double click opens the folder, and chooses nothing in it
    setData();
}

void FileBrowserSelectView::report(const JRef<String*>& path) {
    const JRef<HtmlPage*> page = getPage();
    const JRef<View*> kept = this;
    if (!page || std::exchange(hasChosen_, true)) return;
    if (const JRef<Object*> script = page->params->get(FileChoiceKey)) {
        RunLoop::main().callAfter(ReportDelay, [script, path] {
            if (auto* opener = dynamic_cast<FileChoiceRole*>(script.get())) opener->fileChosen(path);
        });
    } else if (const JRef<View*> caller = page->callerView.get()) {
        if (auto* opener = dynamic_cast<FileChoiceRole*>(caller.get())) opener->fileChosen(path);
    }
    page->closePage();
}

// ---- The bar

RectExt FileBrowserSelectView::selectorRect() const {
    const int gap = getPixelByDp(GapDp), button = getPixelByDp(ButtonDp);
    return {gap, gap, rect.width - 3 * gap - button, button};
}

RectExt FileBrowserSelectView::backRect() const {
    const int gap = getPixelByDp(GapDp), button = getPixelByDp(ButtonDp);
    return {rect.width - gap - button, gap, button, button};
}

int FileBrowserSelectView::partAt(PointExt point) {
    if (backRect().contains(point.x, point.y)) return BackPart;
    return selectorRect().contains(point.x, point.y) ? SelectorPart : DeadPart;
}

int FileBrowserSelectView::handlePenDownEvent(PenDownEvent& event) {
    View::handlePenDownEvent(event);
    const size_t depth = walk_.getPathShortcut().size();
    if (isPressed(SelectorPart)) {
        showsLevels_ = !showsLevels_ && depth > 1;
        placeLists();
    } else if (isPressed(BackPart) && depth > 1) {
        showsLevels_ = false;
        walk_.leaveTo(depth - 2);
        setData();
    }
    return 1;
}

void FileBrowserSelectView::paintButton(Graphics& graphics, const RectExt& area, int part,
                                        const char* iconKey, const char* defaultIcon) {
    JRef<ImageExt*> overlay, icon;
    if (isPressed(part)) {
        setImageWithImageName(style.getOverlayClickImage(), overlay, "");
    } else {
        setImageWithImageName(style.getOverlayImage(), overlay, "common_overlay.png");
    }
    setImageWithImageName(style.getImageForKey(iconKey), icon, defaultIcon);
    if (overlay) graphics.drawImage(overlay, area);
    if (icon) graphics.drawImage(icon, shrunk(area, getPixelByDp(GapDp)));
}

void FileBrowserSelectView::paint(Graphics* graphics, const RectExt& area) {
    const int gap = getPixelByDp(GapDp), border = style.getBorderSize(1, true);
    const auto radius = [this](const char* key, int otherwise) {
        return std::min(getPixelByDp(ButtonDp) / 2,
                        Utils::getPixelByData(style.get(key), false, otherwise, true));
    };
    graphics->fillRectangle(style.getColor("select-background-color", Grey),
                            {0, 0, area.width, getPixelByDp(BarDp)});

    const RectExt selector = selectorRect();
    const RectExt arrow(selector.x + selector.width - selector.height, selector.y, selector.height,
                        selector.height);
    const unsigned line = style.getColor("select-border-color", SelectBorder);
    const int selectRadius = radius("select-border-radius", 1);
    graphics->drawRoundRect(line, selector, selectRadius, style.getBackgroundColor(Grey), border);
    graphics->setClip(selector, selectRadius);
    if (const unsigned fill = style.getColor("select-button-background-color", 0))
        graphics->drawRectangle(line, arrow, 1, fill);
    paintButton(*graphics, arrow, SelectorPart, "select-icon", "select_icon_mdpi.png");
    graphics->drawSingleLineString(
        getCSSFont(), newString(walk_.shownPath()),
        {selector.x + gap, selector.y, arrow.x - selector.x - 2 * gap, selector.height},
        style.getFontcolor(TextColor), AlignLeft, AlignMiddle);

    const int backRadius = radius("back-border-radius", 4);
    graphics->setClip(backRect(), backRadius);
    graphics->drawRoundRect(style.getColor("back-border-color", Grey), backRect(), backRadius,
                            style.getColor("back-button-background-color", Grey), border);
    paintButton(*graphics, backRect(), BackPart, "back-icon", "filebrowser_up.png");
    graphics->setClip();
}
