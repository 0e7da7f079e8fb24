// What lies over the content of a preview: the button that closes, the caption, the bar that turns pages, and
// in its place the tools of the pen.
#include "conn/events/ConnentURLEvent.h"
#include "event/Alerts.h"
#include "event/EventManager.h"
#include "html/HtmlPage.h"
#include "html/view/capture/CapturedFiles.h"
#include "html/view/pens/PictureButton.h"
#include "html/view/pens/penColorView.h"
#include "html/view/pens/penSizeView.h"
#include "html/view/preview/FilePreview.h"
#include "html/view/preview/PreviewBar.h"
#include "html/view/preview/signatureViewController.h"
#include "markup/AttributeSet.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/graphics/Palette.h"
#include "os/utils/Colours.h"
#include "os/utils/Paths.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UILabel.h"
#include "platform/device/Language.h"
#include "platform/device/NSFileManager.h"

namespace {

constexpr int CloseDp = 36, CloseGapDp = 6;
constexpr int SizeTool = 1;
constexpr CGFloat PageBarOpacity = 0.75;

void remove(auto& view) {
    if (const auto shown = std::exchange(view, nullptr)) shown->removeFromSuperview();
}

}  // namespace

// ---- Bars

void FilePreview::drawOperatBtn() {
    remove(bar_);
    remove(closeButton_);
    if (!barShown || !sysView) return;
    // The page of a sheet has a title bar to leave by.
    if (!toolBarShown_ && content() != Content::None) drawCloseButton();
    if (totalPages_ > 1 || isPenEditing_) drawBar();
    if (!browseView_) return;
    // The tools stay as long as somebody writes. Any other bar goes with a tap.
    if (content() == Content::Picture)
        return browseView_->setCoveredFoot(toolBarShown_ ? bar_->frame().size.height : 0);
    // A text or a web page keeps its frame, so that neither the button nor the bar hides a line of it.
    const CGFloat top = closeButton_ ? closeButton_->frame().bottom() + Utils::getPixelByDp(CloseGapDp) : 0;
    const CGFloat bottom = bar_ ? bar_->frame().origin.y : rect.height;
    browseView_->setFrame({0, top, CGFloat(rect.width), bottom - top});
}

void FilePreview::onTap(int) {
    if (!browseView_) return closePage();
    barShown = true;
    drawOperatBtn();
}

void FilePreview::drawBar() {
    const CGFloat height = Utils::getPixelByDp(PreviewBar::HeightDp);
    bar_ = std::make_shared<PreviewBar>(CGRect(0, rect.height - height, rect.width, height),
                                        toolBarShown_ ? toolCells() : loadMenuImg(),
                                        getCSSFont()->getSysFont(), this);
    bar_->setBackgroundColor(UIColor::colorWithWhite(1, toolBarShown_ ? 1 : PageBarOpacity));
    sysView->addSubview(bar_);
}

void FilePreview::drawCloseButton() {
    const CGFloat side = Utils::getPixelByDp(CloseDp), gap = Utils::getPixelByDp(CloseGapDp);
    const auto button = makePictureButton("attachbrowser_close.png", "", this, [this] {
        // Another finger may have taken the bars away.
        if (closeButton_) closeButton_->setUserInteractionEnabled(false);
        closePage();
    });
    button->setBackgroundImage(UIImage::imageNamed("attachbrowser_close_bg.png"));
    button->setFrame({rect.width - side - gap, gap, side, side});
    sysView->addSubview(closeButton_ = button);
}

void FilePreview::drawCaption() {
    remove(captionLabel_);
    if (!captionShown || !sysView || isEmpty(caption_)) return;
    const JRef<Font*> captionFont = getCSSFont();
    const CGRect line(0, rect.height * 9 / 10, rect.width, captionFont->getHeight());
    captionLabel_ = std::make_shared<UILabel>(line.inset(Palette::Gap, 0));
    captionLabel_->setText(caption_->str());
    captionLabel_->setFont(captionFont->getSysFont());
    captionLabel_->setTextColor(toUIColor(style.getFontcolor(0xFF000000)));
    captionLabel_->setTextAlignment(UITextAlignmentCenter);
    sysView->addSubview(captionLabel_);
}

std::vector<PageCell> FilePreview::loadMenuImg() {
    const bool isFirst = !canGetPrevPage(), isLast = !canGetNextPage();
    std::vector<PageCell> cells = {
        {.action = [this] { doGetFirstPage(); }, .image = "attachbrowser_start.png", .isDimmed = isFirst},
        {.action = [this] { doGetPrevPage(); }, .image = "attachbrowser_prev.png", .isDimmed = isFirst},
        {.action = [this] { showPopMenu(); },
         .text = std::to_string(currentPage_) + "/" + std::to_string(totalPages_)},
        {.action = [this] { doGetNextPage(); }, .image = "attachbrowser_next.png", .isDimmed = isLast},
        {.action = [this] { doGetLastPage(); }, .image = "attachbrowser_end.png", .isDimmed = isLast}};
    const JRef<String*> other = getAttribute(AttrSwitchtype);
    const auto change = [this] { doChangePreviewType(); };
    if (isType(PreviewType::Image) && (!isEmpty(other) || isPenEditing_))
        cells.push_back({change, "attachbrowser_file.png"});
    if (isType(PreviewType::Text) && !other->equals(PreviewType::Text))
        cells.push_back({change, "attachbrowser_pic.png"});
    return cells;
}

void FilePreview::doChangePreviewType() {
    if (isPenEditing_) {
        toolBarShown_ = !attributes->getAttribute_Bool(AttrPdfeditreadonly, false);
        return drawOperatBtn();
    }
    if (isEmpty(getAttribute(AttrSwitchtype))) return;
    sendHttpRequest(currentPage_,
                    newString(isType(PreviewType::Text) ? PreviewType::Image : PreviewType::Text));
}

// ---- The pen

std::vector<PageCell> FilePreview::toolCells() {
    const std::pair<std::string, void (FilePreview::*)()> tools[] = {
        {"pdf_edit", &FilePreview::doedit},        {"linesize", &FilePreview::dopensize},
        {"colorpicker", &FilePreview::dopencolor}, {"pdf_clear", &FilePreview::dodelete},
        {"pdf_submit", &FilePreview::dook},        {"pdf_cancle", &FilePreview::docancel}};
    const auto file = [](const std::string& picture) {
        return Language::picture(picture + "_eng.png", picture + ".png");
    };
    std::vector<PageCell> cells;
    for (const auto& [picture, tool] : tools)
        cells.push_back({std::bind_front(tool, this), file(picture + "_gray"), file(picture)});
    if (browseView_ && browseView_->getSignMode()) cells[0].image = cells[0].pressedImage;
    return cells;
}

/// A colour that the picker doesn't have gives red.
void FilePreview::applyPenStyle() {
    const auto& colors = penColorView::Colors;
    const auto found = std::ranges::find(colors, style.getColor("pen-color", 0));
    const int index = found == colors.end() ? penColorView::Red : int(found - colors.begin());
    browseView_->setColor(toUIColor(colors[index]), index);
}

void FilePreview::setDrawing(bool isOn) {
    if (browseView_) browseView_->setSignMode(isOn);
    if (host_) host_->setCanRotate(!isOn);
}

void FilePreview::doedit() {
    setDrawing(browseView_ && !browseView_->getSignMode());
    drawOperatBtn();
}

void FilePreview::dopensize() {
    const bool wasOpen = dynamic_cast<penSizeView*>(picker_.get());
    canclepop();
    if (wasOpen || !browseView_) return;
    const CGRect frame(0, 0, rect.width, Utils::getPixelByDp(penSizeView::HeightDp));
    picker_ =
        std::make_shared<penSizeView>(frame, bar_->middleOfCell(SizeTool), int(browseView_->getPenSize()),
                                      true, [paper = browseView_](int size) { paper->setTuYaPenSize(size); });
    placePicker();
}

void FilePreview::dopencolor() {
    const bool wasOpen = dynamic_cast<penColorView*>(picker_.get());
    const JRef<String*> isFixed = style.get("pen-color-fix");
    if (!browseView_ || (isFixed && isFixed->equalsIgnoreCase("true"))) return;
    canclepop();
    if (wasOpen) return;
    const CGRect frame(0, 0, Utils::getPixelByDp(PenPopup::WidthDp),
                       Utils::getPixelByDp(penColorView::HeightDp));
    picker_ = std::make_shared<penColorView>(
        frame, browseView_->getPencolorindex(),
        [paper = browseView_](const UIColor& color, int index) { paper->setColor(color, index); });
    placePicker();
}

void FilePreview::placePicker() {
    if (!picker_ || !bar_) return;
    const CGSize size = picker_->frame().size;
    if (dynamic_cast<penSizeView*>(picker_.get()) && size.width != rect.width) {
        canclepop();
        return dopensize();
    }
    picker_->setFrame({{(rect.width - size.width) / 2, bar_->frame().origin.y - size.height}, size});
    sysView->addSubview(picker_);
}

void FilePreview::canclepop() {
    remove(picker_);
}

void FilePreview::dodelete() {
    if (browseView_ && browseView_->getSignMode()) browseView_->clear(UIColor::clearColor());
}

/// The tools open with the pen off: who writes at once only moves the page, which would count as signed.
void FilePreview::dook() {
    canclepop();
    if (!browseView_ || browseView_->hasStrokes()) return submitPage();
    Utils::ask(ResMng::getResVal("previews.askunsigned"), [self = WeakRef<FilePreview>(this)] {
        if (self) self->submitPage();
    });
}

void FilePreview::submitPage() {
    if (!browseView_ || !getPage()) return setDrawing(false);
    // The request reads this file: what another document has left there must never go out.
    const std::string folder = Utils::rootPath() + "/data/previewcache", file = folder + "/signature.png";
    NSFileManager::removeItem(file);
    if (!NSFileManager::createFolder(folder) || !browseView_->saveToFile(file))
        return CapturedFiles::tellNotSaved();

    auto* event = new ConnentURLEvent(getAppId(), RequestSignatureSubmit);
    event->params->put("url", getAttribute(AttrUrl)->c_str());
    event->params->put("pagenum", std::to_string(currentPage_).c_str());
    event->pageUrl = getPage()->uniqueId;
    event->method = 1;
    EventManager::getInstance()->postEvent(ModuleConnect, event);
    leaveTools();
}

/// What has been submitted stays, unless the pen is on or has added to it.
void FilePreview::docancel() {
    canclepop();
    if (browseView_ && (browseView_->getSignMode() || browseView_->hasNewStrokes()))
        browseView_->clear(UIColor::clearColor());
    leaveTools();
}

void FilePreview::leaveTools() {
    setDrawing(false);
    if (browseView_) browseView_->resetSignView();
    toolBarShown_ = false;
    drawOperatBtn();
}
