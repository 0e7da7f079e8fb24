// What stands above a page or above others: its dialogs, its own place when it is a pop-up, and the way it
// moves up for the keyboard.
#include <algorithm>

#include "html/HtmlPage.h"
#include "html/KeyboardRoom.h"
#include "html/view/bars/TitleView.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"
#include "os/global/Global.h"
#include "os/utils/Colours.h"
#include "os/utils/PopupGeometry.h"
#include "platform/controls/UIImageView.h"
#include "platform/device/UIScreen.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/Screens.h"

namespace {

/// Puts a bar with its background over the body and the side containers, but under fixed blocks and dialogs.
void liftOverBody(HtmlPage& page, const View& bar) {
    for (const int tag : {TagLeftcontainer, TagBody, TagRightcontainer}) {
        const JRef<View*> part = page.getSingleView(tag);
        UIView* const holder = part && part->sysView ? part->sysView->superview() : nullptr;
        if (!holder || !bar.sysView || bar.sysView->superview() != holder) continue;
        const std::vector<std::shared_ptr<UIView>> order = holder->subviews();
        if (std::ranges::find(order, bar.sysView) > std::ranges::find(order, part->sysView)) continue;
        holder->insertSubviewAbove(bar.sysView, part->sysView.get());
        const auto* block = dynamic_cast<SysblockView*>(bar.sysView.get());
        if (block && block->bgimageview()) holder->insertSubviewBelow(block->bgimageview(), block);
    }
}

}  // namespace

void HtmlPage::addActiveDialogView(const JRef<View*>& dialog) {
    if (!dialog || dialog->getTagType() != TagDialog) return;
    shownDialogs->remove(dialog);
    shownDialogs->addElement(dialog);
}

void HtmlPage::removeDialogViewFromActiveList(const JRef<View*>& dialog) {
    if (dialog && dialog->getTagType() == TagDialog) shownDialogs->remove(dialog);
}

void HtmlPage::showDialogViewIfNeed() {
    const JRef<View*> top = shownDialogs->at<View*>(shownDialogs->length() - 1);
    BaseViewController* host = getHostWindow();
    if (!top || !host) return;
    const bool isDimmedAnew = host->readyGrayBG(0.8F, top.get());
    const auto& holder = host->view();
    if (top->sysView && (isDimmedAnew || top->sysView->superview() != holder.get()))
        holder->addSubview(top->sysView);
}

void HtmlPage::setPopPageBackGroundAlpha(float alpha) {
    popBackgroundAlpha_ = std::clamp(alpha, 0.0F, 1.0F);
}

void HtmlPage::setPopPageRectByOrgionStyle(int screenWidth, int screenHeight, bool landscape) {
    if (isEmpty(rootStyle) && document && document->getRootElement())
        rootStyle = document->getRootElement()->getAttribute(AttrStyle);
    PopPageStyle style;
    style.opacity = 0.7;
    style.backgroundColor = MAKE_RGB(247, 247, 247, 255);
    style.openAnimation = enterAnimation;
    style.closeAnimation = closeAnimation;
    Utils::getPopPageAttributeByStyle(rootStyle, units().isNewApp, isDefaultDp(), style);

    setPopPageBackGroundAlpha(static_cast<float>(style.opacity));
    closeOnOutsideTap = !style.isDialog;
    showScrollIndicator = true;
    backgroundColour = style.backgroundColor;
    const JRef<OaSetInfo*> settings = Global::getGlobal()->getOaSetInfo();
    enterAnimation = settings->openAnimation_->equals("none") ? 0 : style.openAnimation;
    closeAnimation = settings->closeAnimation_->equals("none") ? 0 : style.closeAnimation;

    const int width = std::min(style.width < 1 ? screenWidth * 3 / 4 : style.width, screenWidth);
    const int height = std::min(style.height < 1 ? screenHeight * 3 / 4 : style.height, screenHeight);
    const RectExt before = rect;
    rect.set((screenWidth - width) / 2, (screenHeight - height) / 2, width, height);

    const JRef<String*>& place = style.location;
    if (place->equalsIgnoreCase("left")) {
        rect.x = 0;
    } else if (place->equalsIgnoreCase("right")) {
        rect.x = screenWidth - width;
    } else if (place->equalsIgnoreCase("top")) {
        rect.y = 0;
    } else if (place->equalsIgnoreCase("bottom")) {
        rect.y = screenHeight - height;
    } else if (place->toLowerCase()->indexOf("owndefine") >= 0) {
        rect.setLocation({style.x, style.y});
    } else if (place->equalsIgnoreCase("relative")) {
        const PointExt up = Global::getGlobal()->getLastPenUpPointRelativeToScreen();
        if ((before.x != 0 || before.y != 0) && landscape == openedInLandscape && savedPopupRect.width > 0) {
            rect = savedPopupRect;
        } else if (up.x != -1 || up.y != -1) {
            rect.setLocation(up);
        }
    } else if (place->toLowerCase()->indexOf("position") >= 0) {
        if (style.left >= 0) {
            rect.x = style.left;
        } else if (style.right >= 0) {
            rect.x = screenWidth - style.right - width;
        }
        if (style.top >= 0) {
            rect.y = style.top;
        } else if (style.bottom >= 0) {
            rect.y = screenHeight - style.bottom - height;
        }
    }

    // It stays on the screen, and an alert in its middle.
    rect.width = std::min(rect.width, screenWidth);
    rect.height = std::min(rect.height, screenHeight);
    rect.x = std::min(std::max(rect.x, 0), screenWidth - rect.width);
    rect.y = std::min(std::max(rect.y, 0), screenHeight - rect.height);
    if (centred) rect.setLocation({(screenWidth - rect.width) / 2, (screenHeight - rect.height) / 2});
}

void HtmlPage::moveTo(int shift, View*) {
    state<KeyboardRoom>().shift = shift;
    const JRef<View*> dialog = shownDialogs->at<View*>(shownDialogs->length() - 1);
    if (dialog && dialog->sysView) {
        // From its own place, not from where the keyboard for another field has left it.
        CGRect frame = dialog->rect.GetCGRect();
        frame.origin.y += shift;
        dialog->sysView->setFrame(frame);
    }

    if (!nativeView) return;
    const int offset = UIScreen::mainScreen().coveredByStatusBar();
    CGRect frame = nativeView->frame();
    const int home = rect.y + offset;
    if (shift == 0 && static_cast<int>(frame.origin.y) == home) return;
    frame.origin.y = home + shift;
    nativeView->setFrame(frame);
    if (isPopup) return;

    // Title and header stay where they are on the screen while the rest moves.
    const auto keepInPlace = [this, shift](View& view, int homeY) {
        const int y = std::max(0, homeY - shift);
        view.moveToNewPosition({view.rect.x, y, view.rect.width, view.rect.height});
        if (shift != 0) liftOverBody(*this, view);
    };
    if (auto* title = dynamic_cast<TitleView*>(titleView.get()); title && title->getIsShowTitleView()) {
        // The head is no higher than its title, and would hide one that moves within it.
        const bool isInHead = title->parent && title->parent->getTagType() == TagHead;
        View& bar = isInHead ? *title->parent : *title;
        if (shift != 0 && !titleHomeY_) titleHomeY_ = bar.rect.y;
        if (titleHomeY_) keepInPlace(bar, *titleHomeY_);
        if (shift == 0) titleHomeY_.reset();
    }
    const JRef<View*> header = getSingleView(TagHeader);
    if (header && (header->isDisplayed() || !header->isHidden())) {
        if (shift != 0 && !headerHomeY_) headerHomeY_ = header->rect.y;
        if (headerHomeY_) keepInPlace(*header, *headerHomeY_);
        if (shift == 0) headerHomeY_.reset();
    }
}

std::shared_ptr<UIViewController> HtmlPage::readyStartRecordView(View* recordView) {
    if (!recordScreen_) recordScreen_ = Screens::make(ScreenId::Recorder);
    recordView->tryCreateRecordFolderIfNeed();
    const auto list = readyRecordListView(recordView);
    if (auto* screen = dynamic_cast<RecordScreen*>(recordScreen_.get())) screen->prepare(recordView, list);
    if (auto* screen = dynamic_cast<RecordScreen*>(list.get())) screen->prepare(recordView, recordScreen_);
    return recordScreen_;
}

std::shared_ptr<UIViewController> HtmlPage::readyRecordListView(View* recordView) {
    if (!recordListScreen_) recordListScreen_ = Screens::make(ScreenId::RecordList);
    if (auto* screen = dynamic_cast<RecordScreen*>(recordListScreen_.get()))
        screen->prepare(recordView, nullptr);
    return recordListScreen_;
}
