#include "html/view/containers/DialogView.h"

#include <algorithm>
#include <utility>

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/PageGuests.h"
#include "html/view/core/ViewTree.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/AttributeSet.h"
#include "os/base/ArrayList.h"
#include "os/global/AttributeLink.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/graphics/Graphics.h"
#include "os/image/ImageExt.h"
#include "os/utils/Colours.h"
#include "os/utils/PopupGeometry.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UIImageView.h"
#include "platform/loop/RunLoop.h"
#include "platform/screens/UIViewController.h"
#include "platform/views/KeyAnswers.h"
#include "view/screens/BaseViewController.h"

namespace {
constexpr int RowDp = 48;  // title row and buttons
constexpr int SideDp = 12;
constexpr int TextDp = 18;
constexpr float GrayAlpha = 0.8F;
constexpr double FadeSeconds = 0.4;
constexpr unsigned BoxColor = 0xFFF7F7F7;
constexpr unsigned LineColor = 0xFFDDDDDD;
constexpr unsigned TextColor = 0xFF333333;
constexpr unsigned ButtonColor = 0xFF1A7FC4;
constexpr unsigned PressedColor = 0xFFFF8800;
constexpr char OkCommand[] = "script:ok";
constexpr char CancelCommand[] = "script:cancel";
}  // namespace

/// The title row or the row of buttons. Where content scrolls behind it, it paints its part of the box again.
class DialogView::Row : public UIView {
  public:
    explicit Row(DialogView& dialog) : dialog_(&dialog) {}

    void drawRect(const CGRect&, CGContext& context) override {
        if (!dialog_ || !dialog_->isContentHigher()) return;
        const RectExt own(bounds()), &box = dialog_->rect;
        Graphics graphics(&context, own.width, own.height);
        graphics.setClip(own);
        dialog_->paint(&graphics, {0, -topInBox, box.width, box.height});
    }

    int topInBox = 0;

  private:
    WeakRef<DialogView> dialog_;
};

DialogView::DialogView(Element* of) : DivView(of) {
    if (!of) return;
    showTitle = attributes->getAttribute_Bool(AttrIsshowtitle, true);
    showFooter = attributes->getAttribute_Bool(AttrIsshowfooter, true);
    title = getAttribute(AttrTitle);
    icon = getAttribute(AttrIcon);
    okText = getAttribute(AttrOktext);
    okHref = getAttribute(AttrOkhref);
    okTarget = attributes->getAttribute_Str(AttrOktarget, "_blank");
    cancelText = getAttribute(AttrCanceltext);
    cancelHref = getAttribute(AttrCancelhref);
    cancelTarget = attributes->getAttribute_Str(AttrCanceltarget, "_blank");
}

DialogView::~DialogView() = default;

EdgeSizes DialogView::insets() const {
    EdgeSizes edges = DivView::insets();
    if (showTitle) edges.top += Utils::getPixelByDp(RowDp);
    if (showFooter) edges.bottom += Utils::getPixelByDp(RowDp);
    return edges;
}

void DialogView::place() {
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    const int screenWidth = static_cast<int>(screen.width), screenHeight = static_cast<int>(screen.height);
    int width = style.getStyleWidth(screenWidth);
    if (width <= 0) width = Utils::getPopPageDefaultWidth();
    width = std::min(width, screenWidth);
    int height = style.getStyleHeight(screenHeight);
    markForLayout(true);
    DivView::setSize(width, screenHeight, width, height);
    // One that is as high as its content, or was made for a larger screen, leaves some of the page in sight:
    // without a button a tap there is the way out.
    const bool fits = height > SizeNotSet && height <= screenHeight;
    const int highest = fits ? screenHeight : screenHeight - 2 * Utils::getPixelByDp(SideDp);
    if (rect.height > highest) DivView::setSize(width, screenHeight, width, highest);
    rect.height = std::min(rect.height, screenHeight);  // its borders alone may be higher
    rect.setLocation({(screenWidth - rect.width) / 2, (screenHeight - rect.height) / 2});
}

void DialogView::layoutAgain() {
    if (!isShowing_) return;
    place();
    createSysView();
    pinRows();
    placeButtons();
}

std::shared_ptr<UIView> DialogView::parentSysView() {
    HtmlPage* page = isShowing_ ? getPage() : nullptr;
    BaseViewController* host = page ? page->getHostWindow() : nullptr;
    if (host) return host->view();
    return page ? page->getSysView() : nullptr;
}

void DialogView::createSysView() {
    if (isShowing_) BlockView::createSysView(true);
}

void DialogView::removeView() {
    for (const JRef<View*>& child : children) child->removeView();  // first: no script hears of their edits
    hide(false);  // out of its page it could no more, and the dimmed page would take no touch
    View::removeView();
}

void DialogView::show() {
    HtmlPage* page = getPage();
    if (!page) return;
    noteUsedBefore(page->focusedView.get());
    page->addActiveDialogView(JRef<View*>(this));
    if (BaseViewController* host = page->getHostWindow()) host->readyGrayBG(GrayAlpha, this);
    if (!std::exchange(isShowing_, true)) UIViewController::addSuddenArrival();
    scriptStyles.put(std::string_view("display"), "block");
    style.beginCSS(scriptStyles);
    if (!isEmpty(icon)) iconImage_ = getJImage(icon->c_str(), false);
    layoutAgain();
    // It stands on the screen beside the page, which goes alone when another takes its place in a group.
    PageGuests::add(page, this, [this] { hide(false); });
    if (!sysView) return;
    if (sysView->superview()) sysView->superview()->bringSubviewToFront(sysView);
    // A moment later: where the end of an edit shows the dialog, the next field opens its editor only then.
    RunLoop::main().callAfter(0, this, [this] { takeKeyboard(); });
    KeyAnswers::set(*sysView, [dialog = WeakRef<DialogView>(this)](const std::string& key) {
        const JRef<DialogView*> kept = dialog.get();
        return kept && kept->takeKey(key);
    });
}

void DialogView::noteUsedBefore(View* last) {
    const auto dialogOf = [](const View* used) { return used ? viewAbove<DialogView>(*used) : nullptr; };
    const DialogView* from = dialogOf(last);
    while (from && from != this) from = dialogOf(from->usedBefore());
    if (last && !from) usedBefore_ = last;  // else that one was opened from here
}

void DialogView::takeKeyboard() {
    const HtmlPage* const page = getPage();
    const JRef<View*> focused = page ? page->focusedView.get() : nullptr;
    const View* around = focused.get();
    while (around && around != this) around = around->parent;
    if (isShowing_ && focused && !around) focused->setFocus(false);
}

bool DialogView::takeKey(const std::string& key) {
    const bool isReturn = key == "Return";
    const bool hasOk = showFooter && !isEmpty(okText), hasCancel = showFooter && !isEmpty(cancelText);
    if (!isReturn && key != "Escape") return false;
    if (!hasOk && !hasCancel) {
        if (isReturn) return false;
        // As a tap beside the dialog does, for which one that fills the screen leaves no room.
        Global::getGlobal()->hideKeyBoard();
        hide(true);
        return true;
    }
    // It ends a line of a field, and agrees to no question.
    if (isReturn && ((hasOk && hasCancel) || UIResponder::firstResponder())) return false;
    const bool isOk = isReturn ? hasOk : !hasCancel;
    return handleLinkOpen(new AttributeLink(newString(isOk ? OkCommand : CancelCommand), LinkTargetSelf));
}

void DialogView::hide(bool animated) {
    const JRef<View*> kept = this;
    // While it is seen: what the field's "onchange" counts up is there for the dialog's link.
    if (isShowing_ && sysView) sysView->endEditing(true);
    HtmlPage* page = getPage();
    if (!isShowing_ || !page) return;
    const std::shared_ptr<UIView> above = parentSysView();
    isShowing_ = false;
    page->removeDialogViewFromActiveList(JRef<View*>(this));
    if (animated && sysView && above) {
        const auto picture = std::make_shared<UIImageView>(sysView->frame());
        picture->setImage(sysView->snapshotImage());
        picture->setUserInteractionEnabled(true);  // a second tap is still meant for the dialog
        above->addSubview(picture);
        UIView::animateWithDuration(
            FadeSeconds, [picture] { picture->setAlpha(0); },
            [picture](bool) { picture->removeFromSuperview(); });
    }
    removeFromSuperView();

    BaseViewController* host = page->getHostWindow();
    const int left = page->shownDialogs->length();
    if (left > 0) {
        page->showDialogViewIfNeed();
    } else if (host) {
        page->isPopup && page->grayBackground ? host->dimAround(*page) : host->setGrayBgHidden();
    }
}

// Title row and buttons.

void DialogView::paint(Graphics* graphics, const RectExt& area) {
    if (!backgroundColor) backgroundColor = BoxColor;
    DivView::paint(graphics, area);
    const int row = Utils::getPixelByDp(RowDp), side = Utils::getPixelByDp(SideDp);
    if (showTitle) {
        int x = area.x + side;
        if (iconImage_) {
            graphics->drawImage(iconImage_, {x, area.y + row / 4, row / 2, row / 2});
            x += row / 2 + side;
        }
        const JRef<Font*> face = ResMng::getFont(FontBold, style.getTitleFontsize(TextDp, false));
        graphics->drawSingleLineString(face, title, {x, area.y, area.x + area.width - side - x, row},
                                       style.getTitleColor(TextColor), AlignLeft, AlignMiddle);
        graphics->fillRectangle(LineColor, {area.x, area.y + row - 1, area.width, 1});
    }
    if (showFooter) graphics->fillRectangle(LineColor, {area.x, area.y + area.height - row, area.width, 1});
}

int DialogView::handleOtherEvent(EventObj& event) {
    if (event.typeId == EventScroll) pinRows();
    return DivView::handleOtherEvent(event);
}

void DialogView::pinRows() {
    if (!sysView) return;
    const int height = Utils::getPixelByDp(RowDp);
    const CGFloat scrolled = static_cast<SysblockView&>(*sysView).contentOffset().y;
    const auto pin = [&](std::shared_ptr<Row>& row, bool isShown, int y) {
        if (!row) sysView->addSubview(row = std::make_shared<Row>(*this));
        row->setHidden(!isShown);
        row->topInBox = y;
        row->setFrame(CGRect(0, scrolled + y, rect.width, height));
        sysView->bringSubviewToFront(row);
    };
    pin(titleRow_, showTitle, 0);
    pin(buttonRow_, showFooter, rect.height - height);
}

UIEdgeInsets DialogView::coveredEdges() const {
    const CGFloat row = Utils::getPixelByDp(RowDp);
    return {showTitle ? row : 0, 0, showFooter ? row : 0, 0};
}

std::shared_ptr<UIButton> DialogView::makeButton(const std::string& command) {
    const auto button = std::make_shared<UIButton>();
    button->setTitleColor(toUIColor(ButtonColor));
    button->setTitleColor(toUIColor(PressedColor), UIControlStateHighlighted);
    button->setFont(UIFont::systemFontOfSize(style.getFontsize(TextDp, false)));
    button->addTarget(
        static_cast<const Weakable*>(this),
        [this, command](UIControl&) {
            if (!isShowing_) return;  // a key or another finger has answered it
            handleLinkOpen(new AttributeLink(newString(command), LinkTargetSelf));
        },
        UIControlEventTouchUpInside);
    return button;
}

void DialogView::placeButtons() {
    if (!buttonRow_) return;
    for (const auto& button : {okButton_, cancelButton_}) {
        if (button) button->removeFromSuperview();
    }
    if (!showFooter) return;
    if (!okButton_) okButton_ = makeButton(OkCommand);
    if (!cancelButton_) cancelButton_ = makeButton(CancelCommand);
    const bool hasOk = !isEmpty(okText), hasCancel = !isEmpty(cancelText);
    const int row = Utils::getPixelByDp(RowDp);
    const int width = hasOk && hasCancel ? rect.width / 2 : rect.width;
    if (hasCancel) {
        cancelButton_->setTitle(ResMng::getResVal(cancelText)->str());
        cancelButton_->setFrame(CGRect(0, 0, width, row));
        buttonRow_->addSubview(cancelButton_);
    }
    if (hasOk) {
        okButton_->setTitle(okText->str());
        okButton_->setFrame(CGRect(rect.width - width, 0, width, row));
        buttonRow_->addSubview(okButton_);
    }
}

bool DialogView::handleLinkOpen(const JRef<AttributeLink*>& link) {
    const bool isOk = link && link->link && link->link->equals(OkCommand);
    if (!isOk && !(link && link->link && link->link->equals(CancelCommand))) return false;
    const JRef<View*> kept = this;  // the end of an edit in it may run a script
    hide(true);
    openLink(isOk ? okHref : cancelHref, isOk ? okTarget : cancelTarget);
    return true;
}

// Scripts.

void DialogView::store(JRef<String*>& field, int attributeId, const JRef<String*>& text) {
    field = text;
    if (attributes) attributes->setAttribute(attributeId, text);
}

void DialogView::storeFlag(bool& field, int attributeId, bool isSet) {
    field = isSet;
    const JRef<String*> text = newString(isSet ? "true" : "false");
    if (attributes) attributes->setAttribute(attributeId, AttributeSet::parseAttribute(attributeId, text));
    layoutAgain();
}

void DialogView::setShowTitle(bool isShown) {
    storeFlag(showTitle, AttrIsshowtitle, isShown);
}

void DialogView::setShowFooter(bool isShown) {
    storeFlag(showFooter, AttrIsshowfooter, isShown);
}

void DialogView::setTitle(const JRef<String*>& text) {
    store(title, AttrTitle, text);
    if (isShowing_) redrawSelf();
}

void DialogView::setIcon(const JRef<String*>& path) {
    store(icon, AttrIcon, path);
    iconImage_ = isEmpty(path) ? nullptr : getJImage(path->c_str(), false);
    if (isShowing_) redrawSelf();
}

void DialogView::setOkText(const JRef<String*>& text) {
    store(okText, AttrOktext, text);
    if (isShowing_) placeButtons();
}

void DialogView::setOkTarget(const JRef<String*>& newTarget) {
    store(okTarget, AttrOktarget, newTarget);
}

void DialogView::setCancenText(const JRef<String*>& text) {
    store(cancelText, AttrCanceltext, text);
    if (isShowing_) placeButtons();
}

void DialogView::setCancelHref(const JRef<String*>& link) {
    store(cancelHref, AttrCancelhref, link);
}

void DialogView::setCancelTarget(const JRef<String*>& newTarget) {
    store(cancelTarget, AttrCanceltarget, newTarget);
}
