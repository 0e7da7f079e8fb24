#include "html/view/form/text/InputAutoCompleteTextView.h"

#include "event/ViewEvents.h"
#include "html/HtmlPage.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/Element.h"
#include "os/global/Global.h"
#include "os/graphics/Graphics.h"
#include "os/graphics/Palette.h"
#include "os/utils/Colours.h"
#include "os/utils/Sizes.h"
#include "os/utils/Text.h"
#include "platform/device/UIScreen.h"
#include "platform/device/UnicodeForms.h"
#include "platform/loop/RunLoop.h"
#include "platform/views/CALayer.h"
#include "platform/views/Display.h"
#include "platform/views/KeyAnswers.h"
#include "view/screens/BaseViewController.h"

namespace {
constexpr int DefaultRows = 3;
constexpr int TextMarginDp = 4;
constexpr double TapCheck = 0.05;  // seconds

/// Holds the list over all that may move its line, and sees each drawing there: a line that has been scrolled
/// out of sight isn't painted itself.
class ListHolder : public UIView {
  public:
    ListHolder(const UIView& screen, std::function<void()> onDrawing)
        : UIView(screen.bounds()), onDrawing_(std::move(onDrawing)) {
        setAutoresizingMask(UIViewAutoresizingFlexibleWidth | UIViewAutoresizingFlexibleHeight);
    }
    bool pointInside(CGPoint point, UIEvent*) override { return subviewAt(0)->frame().contains(point); }
    void drawRect(const CGRect&, CGContext&) override { onDrawing_(); }

  private:
    std::function<void()> onDrawing_;
};
}  // namespace

InputAutoCompleteTextView::InputAutoCompleteTextView(Element* of) : TextControl(of) {
    value = defaultValue = value->trim();
    attributes->setAttribute(AttrValue, value);
    for (int i = 0; i < of->getElementCount(); ++i) {
        const Element& option = *of->getElement(i);
        if (option.tagId == TagOption && option.getElementCount() > 0) add(option.getText(), -1);
    }
}

InputAutoCompleteTextView::~InputAutoCompleteTextView() {
    hideMatches();
}

// ---- Options

void InputAutoCompleteTextView::add(const JRef<String*>& text, int index) {
    if (isEmpty(text) || !known_.insert(text->str()).second) return;
    const bool isInside = index >= 0 && index < std::ssize(options_);
    options_.insert(isInside ? options_.begin() + index : options_.end(),
                    new Proposal(text->str(), NSString::searchForm(text->str())));
    optionsChanged();
}

void InputAutoCompleteTextView::removeAt(int index) {
    if (index < 0 || index >= std::ssize(options_)) return;
    known_.erase(options_[size_t(index)]->text);
    options_.erase(options_.begin() + index);
    optionsChanged();
}

void InputAutoCompleteTextView::removeAll() {
    options_.clear();
    known_.clear();
    optionsChanged();
}

void InputAutoCompleteTextView::optionsChanged() {
    if (!wantsList_ || std::exchange(isUpdateDue_, true)) return;
    RunLoop::main().callAfter(0, this, [this] { updateMatches(); });
}

void InputAutoCompleteTextView::updateMatches() {
    if (!isUpdateDue_) return;
    // A finger means the text that it touches.
    if (list_ && Display::main().isPressed(*list_)) {
        RunLoop::main().callAfter(TapCheck, this, [this] { updateMatches(); });
        return;
    }
    const std::vector<std::string> shown = matches_.itemArray;
    findMatches();
    isUpdateDue_ = false;
    // A server that answers late may bring the same again: then the user's mark and place stay.
    if (!list_ || matches_.itemArray != shown) showMatches();
}

// ---- Size and painting

SizeExt InputAutoCompleteTextView::setSize(int availableWidth, int, int styleWidth, int styleHeight) {
    const SizeExt size = takeSize(styleWidth, styleHeight, availableWidth, rowHeight());
    editor_.follow(*this, editorFrame());
    // A turn of the device may take the line off the screen, where it isn't painted. Whoever has scrolled
    // away from it stays there when a script changes the page.
    if (std::exchange(room_, availableWidth) != availableWidth && list_)
        RunLoop::main().callAfter(0, this, [this] {
            if (!list_) return;
            scrollIntoSight();
            placeList();
        });
    return size;
}

void InputAutoCompleteTextView::paint(Graphics* graphics, const RectExt& area) {
    beginBackground(*graphics, area);
    if (paintsText()) {
        editor_.draw(*graphics, font, showsPrompt() ? getPrompt() : value, editorFrame(), shownTextColor(),
                     style.getVerticalAlign(AlignMiddle));
    }
    finishBackground(*graphics, area);
}

// ---- Editing

CGRect InputAutoCompleteTextView::editorFrame() const {
    return LineEditor::frameAround(innerArea({0, 0, rect.width, rect.height}), lineHeight());
}

bool InputAutoCompleteTextView::openEditor() {
    editor_.prepare(*this, editorFrame(), value).setClearButtonMode(UITextFieldViewMode::WhileEditing);
    return editor_.begin();
}

void InputAutoCompleteTextView::closeEditor() {
    hideMatches();
    editor_.close();
}

void InputAutoCompleteTextView::makeRoomForKeyboard(int height) {
    editor_.makeRoom(*this, height);
    // The line may have slid away from under the finger, which then lifts without a tap.
    if (isPressed()) return showMatches();
    placeList();
}

int InputAutoCompleteTextView::handleOtherEvent(EventObj& event) {
    const int isTaken = TextControl::handleOtherEvent(event);
    if (!isTaken || event.typeId != EventTextChange) return isTaken;
    const bool isPicked = static_cast<TextChangeEvent&>(event).pickedFromList;
    if (isPicked) {
        editor_.show(value);
        hideMatches();
    } else {
        wantsList_ = true;
        if (const auto marked = list_ ? list_->indexPathForSelectedRow() : std::nullopt)
            list_->deselectRowAtIndexPath(*marked, false);
    }
    runLink(AttrOntextchanged);
    if (!isPicked) optionsChanged();  // a click on the list types first what an input method still shows
    return 1;
}

// ---- The list

void InputAutoCompleteTextView::findMatches() {
    const std::string typed =
        attributes->getAttribute_Bool(AttrIsfilter, true) ? NSString::searchForm(value->str()) : "";
    matches_.itemArray.clear();
    for (const JRef<Proposal*>& option : options_) {
        if (option->searchForm.find(typed) != std::string::npos) matches_.itemArray.push_back(option->text);
    }
    matches_.itemCount = static_cast<int>(matches_.itemArray.size());
}

void InputAutoCompleteTextView::showMatches() {
    hideMatches();
    UIView* screen = stage();
    if (!isEditing() || !screen) return;
    wantsList_ = true;
    findMatches();
    matches_.module = WeakRef<Module>(this);
    matches_.itemHeight = rowHeight();
    matches_.font = font->getSysFont();
    matches_.textcolor = toUIColor(fontColor);
    matches_.bgcolor = toUIColor(backgroundColor ? backgroundColor : Palette::Surface);
    matches_.bgClickColor = toUIColor(Palette::AccentTint);
    matches_.margin = std::max(paddingLeft + borderSize, Utils::getPixelByDp(TextMarginDp));
    if (matches_.itemCount == 0) return;

    list_ = std::make_shared<UITableView>(placeForList());
    list_->setBackgroundColor(matches_.bgcolor);
    list_->setClipsToBounds(true);
    list_->layer()->setCornerRadius(std::min(borderRadius, rowHeight() / 2));
    list_->layer()->setBorderWidth(borderSize);
    list_->layer()->setBorderColor(toUIColor(borderColor));
    list_->setDelegate(&matches_);
    list_->setDataSource(&matches_);
    const auto holder = std::make_shared<ListHolder>(*screen, [this] {
        if (list_->frame() != placeForList()) RunLoop::main().callAfter(0, this, [this] { placeList(); });
    });
    holder->addSubview(list_);
    screen->addSubview(holder);  // over a dialog too
    KeyAnswers::set(
        *list_, [this](const std::string& key) { return takeKey(key); }, true);
}

bool InputAutoCompleteTextView::takeKey(const std::string& key) {
    const auto list = list_;
    const std::optional<NSIndexPath> marked = list->indexPathForSelectedRow();
    const bool isTab = key == "Tab" || key == "Backtab";
    if (key == "Return" || isTab) {
        if (marked) matches_.didSelectRowAtIndexPath(*list, *marked);
        return marked && !isTab;
    }
    if (key == "Escape") {
        hideMatches();
        return true;
    }
    const int last = matches_.itemCount - 1;
    const int row = marked ? marked->row + (key == "Down" ? 1 : -1) : key == "Down" ? 0 : last;
    const NSIndexPath next = NSIndexPath::indexPathForRow(std::clamp(row, 0, last), 0);
    list->selectRowAtIndexPath(next, false);
    list->scrollToRowAtIndexPath(next, UITableViewScrollPosition::None, false);
    return true;
}

void InputAutoCompleteTextView::hideMatches() {
    wantsList_ = isUpdateDue_ = false;
    const auto list = std::exchange(list_, nullptr);
    if (UIView* const holder = list ? list->superview() : nullptr) holder->removeFromSuperview();
}

UIView* InputAutoCompleteTextView::stage() const {
    const HtmlPage* page = livingPage();
    if (!page || !sysView) return nullptr;
    return page->getHostWindow() ? page->getHostWindow()->view().get() : page->nativeView.get();
}

CGRect InputAutoCompleteTextView::placeForList() const {
    UIView* screen = stage();
    if (!screen) return {};
    const CGRect line = sysView->convertRectToView(sysView->bounds(), screen);
    const int rows =
        std::clamp(Utils::parseToInt(getAttribute(AttrShownum), DefaultRows), 0, matches_.itemCount);
    const CGFloat gap = Utils::getScreenHeightNum(1), wanted = CGFloat(rows) * rowHeight();
    const CGFloat keyboard = std::max(0, Global::getGlobal()->getTextViewHeight());
    const CGFloat statusBar = UIScreen::mainScreen().coveredByStatusBar();
    const CGSize size = screen->bounds().size;
    CGRect seen = line.intersection({0, statusBar, size.width, size.height - keyboard - statusBar});
    for (const UIView* around = sysView->superview(); around && around != screen;
         around = around->superview())
        if (around->clipsToBounds())
            seen = seen.intersection(around->convertRectToView(around->bounds(), screen));
    if (seen.isEmpty()) return {};
    const CGFloat below = size.height - keyboard - line.bottom() - gap;
    const CGFloat above = line.origin.y - gap - statusBar;
    const bool isBelow = below >= std::min(wanted, above);
    const CGFloat height = std::clamp(isBelow ? below : above, 0.0, wanted);
    return {line.origin.x, isBelow ? line.bottom() + gap : line.origin.y - gap - height, line.size.width,
            height};
}

void InputAutoCompleteTextView::placeList() {
    if (list_) list_->setFrame(placeForList());
}
