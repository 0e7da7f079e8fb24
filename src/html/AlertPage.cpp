#include "html/AlertPage.h"

#include <filesystem>

#include "event/EventManager.h"
#include "event/SubmitFormEvent.h"
#include "event/ViewEvents.h"
#include "html/PageAlerts.h"
#include "html/ViewFactory.h"
#include "html/css/SkinManager.h"
#include "html/js/engine/JScript.h"
#include "html/js/engine/JsCallBack.h"
#include "html/view/core/View.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/Element.h"
#include "markup/HtmlDocument.h"
#include "os/base/Logger.h"
#include "os/global/AttributeLink.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Font.h"
#include "os/graphics/Palette.h"
#include "os/utils/Colours.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "os/utils/Sizes.h"
#include "platform/controls/UIButton.h"
#include "platform/controls/UILabel.h"
#include "platform/device/UIScreen.h"
#include "platform/dialogs/StyledAlertView.h"
#include "platform/loop/RunLoop.h"
#include "platform/scroll/UIScrollView.h"
#include "platform/views/CALayer.h"
#include "view/screens/ScreenUtils.h"
#include "view/window/WinManagerModule.h"

namespace {

// In dp.
constexpr int Margin = 16;
constexpr int MostWidth = 440;  // of the box, on large screens
constexpr int Indent = 24;
constexpr int TitleIndent = 28;
constexpr int LeastTitleHeight = 42;
constexpr int ButtonHeight = 48;

constexpr const char* OkCommand = "script:ok";
constexpr unsigned LineColour = MAKE_RGB(208, 208, 208, 255);

int px(int dp) {
    return Utils::getPixelByDp(dp);
}

/// Messages may hold line ends written as two characters.
std::string withLineEnds(const JRef<String*>& text) {
    std::string result = cText(text);
    for (const auto& [written, meant] : {std::pair("\\r", "\r"), std::pair("\\n", "\n")})
        for (size_t at = result.find(written); at != std::string::npos; at = result.find(written, at))
            result.replace(at, 2, meant);
    return result;
}

/// As wide as it is told, and as high as all of its text needs.
std::shared_ptr<UILabel> messageLabel(const JRef<String*>& message, Font& font, int width) {
    const auto label = std::make_shared<UILabel>(CGRect());
    label->setFont(font.getSysFont());
    label->setNumberOfLines(0);
    label->setLineBreakMode(UILineBreakModeWordWrap);
    label->setText(withLineEnds(message));
    label->setFrame(CGRect(0, 0, width, std::ceil(label->sizeThatFits({CGFloat(width), 0}).height)));
    return label;
}

/// Whether the file lies in the client's folder for temporary files, links followed.
bool isTemporaryFile(const std::string& path) {
    std::error_code error;
    const auto folder = std::filesystem::canonical(Utils::rootPath() + "/data/tmp", error);
    if (error) return false;
    const auto file = std::filesystem::canonical(path, error);
    if (error || !std::filesystem::is_regular_file(file, error)) return false;
    return std::mismatch(folder.begin(), folder.end(), file.begin(), file.end()).first == folder.end();
}

}  // namespace

AlertPage::AlertPage() : AlertPage(Global::getGlobal()->getCurrentAppId()) {
    cancelLink = new AttributeLink();
}

AlertPage::AlertPage(const JRef<String*>& app) : HtmlPage(app) {
    centred = true;
    isPopup = true;
}

AlertPage::~AlertPage() {
    if (delegate) delegate->alertClickedButtonAtIndex(clickedIndex_);
    if (alertView_ && alertView_->containerView()) alertView_->dismissAnimated(false);
}

AlertType AlertPage::getAlertType(const JRef<String*>& text) {
    if (text && text->equalsIgnoreCase("alarm")) return AlertAlarm;
    if (text && text->equalsIgnoreCase("error")) return AlertError;
    return text && text->equalsIgnoreCase("ask") ? AlertAsk : AlertPlain;
}

bool AlertPage::loadFromHtmlDom(const JRef<HtmlDocument*>& parsed, bool) {
    Global::getGlobal()->setIsFullScreen(false);
    if (!parsed->getRootElement()) return false;
    parsed->page = this;
    document = parsed;
    rootView = ViewFactory::create(parsed->getRootElement().get());
    if (rootView) rootView->setParent(nullptr);
    return true;
}

void AlertPage::layout() {
    if (rootView) rootView->setSize(rect.width, rect.height, SizeNotSet, SizeNotSet);
}

void AlertPage::layout(bool createViews) {
    layout();
    // The box is built when it is first shown; from then on each turn of the device builds it anew.
    if (createViews && alertView_) createAlertPageView();
}

int AlertPage::handleEvent(EventObj& event) {
    if (event.typeId != EventDraw) {
        KEST_LOG(LogDebug, "unhandle event!");
        return 0;
    }
    if (rootView) rootView->handleEvent(event);
    if (needsDisplay) layout();
    return 1;
}

void AlertPage::loadSkinStyle() {
    if (isEmpty(appId)) appId = Global::getGlobal()->getCurrentAppId();
    const JRef<SkinInfo*> skin = SkinManager::getInstance()->getControlSkinInfo(SkinAlert, appId);
    const CSSTable style = skin ? skin->style : CSSTable();
    // Without an app's window the alert lies over the client's own screens, and wears their look.
    const WinManagerModule* windows = WinManagerModule::instance();
    const bool isClients = windows && !windows->findWindow(appId);
    titleTabColour_ =
        style.getTitleBackgroundColor(isClients ? Palette::Accent : MAKE_RGB(51, 181, 229, 255));
    titleColour_ = style.getTitleColor(MAKE_RGB(255, 255, 255, 255));
    titleFont_ = ResMng::getFont(0, style.getTitleFontsize(24, true));
    messageColour_ = style.getFontcolor(MAKE_RGB(51, 51, 51, 255));
    messageFont_ = ResMng::getFont(0, style.getFontsize(20, true));
    boxColour_ = style.getBackgroundColor(isClients ? Palette::Surface : MAKE_RGB(238, 238, 238, 255));
    cornerRadius_ = style.getBorderRadius(isClients ? 10 : 4, true);
    okFirst_ = !style.getButtonLocation(String::nullString())->equals("left");
    buttonColour_ = style.getColor("button-color", messageColour_);
    buttonClickColour_ = style.getColor("button-click-color", buttonColour_);
    buttonBoxColour_ = style.getColor("button-background-color", 0);
    buttonBoxClickColour_ = style.getColor("button-background-click-color", LineColour);
    skinLoaded_ = true;
}

void AlertPage::initializationRect() {
    if (!skinLoaded_) loadSkinStyle();
    if (!message) message = String::nullString();
    geometry_ = {};

    CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    const WinManagerModule* windows = WinManagerModule::instance();
    double share = 1;
    if (Utils::isOnlySupportPortOrientation()) {
        const CGSize upright = UIScreen::mainScreen().bounds().size;
        screen = {upright.width, upright.height - 20};
    } else if (windows && windows->getIsUIInterfaceOrientationLands()) {
        share = 0.75;
    }
    const int free = static_cast<int>(px(static_cast<int>(screen.width)) * share) - 2 * px(Margin);
    const int width = std::min(free, px(MostWidth));
    const int screenHeight = px(static_cast<int>(screen.height));
    const int mostHeight = screenHeight - 2 * px(Margin);

    const int titleWidth = std::min(titleFont_->measureTextWidth(title, 0, title ? title->NSLength() : 0),
                                    width - 2 * px(Indent + TitleIndent));
    const int titleHeight = titleFont_->getHeight();
    const int tabHeight = std::max(px(LeastTitleHeight), titleHeight);
    geometry_.titleTab.set(px(Indent), 0, titleWidth + 2 * px(TitleIndent), tabHeight);
    geometry_.title.set(px(Indent) + px(TitleIndent), (tabHeight - titleHeight) / 2, titleWidth, titleHeight);

    const int aroundMessage = tabHeight + px(ButtonHeight) + 2 * px(Indent);
    const int messageWidth = width - 2 * px(Indent);
    int messageHeight =
        static_cast<int>(messageLabel(message, *messageFont_, messageWidth)->frame().size.height);
    messageHeight = std::min(messageHeight, mostHeight - aroundMessage);
    geometry_.message.set(px(Indent), tabHeight + px(Indent), messageWidth, messageHeight);

    const int height = aroundMessage + messageHeight;
    const int buttonWidth = alertType == AlertAsk ? width / 2 : width;
    geometry_.ok.set(0, height - px(ButtonHeight), buttonWidth, px(ButtonHeight));
    if (alertType == AlertAsk)
        geometry_.cancel.set(buttonWidth, geometry_.ok.y, buttonWidth, px(ButtonHeight));
    geometry_.box.set(static_cast<int>((screen.width - width) * 0.5), (screenHeight - height) / 2, width,
                      height);
    rect = geometry_.box;
}

void AlertPage::createAlertPageView() {
    initializationRect();
    if (!nativeView) nativeView = std::make_shared<SysblockView>(rect.GetCGRect());
    nativeView->removeAllSubviews();
    nativeView->setFrame(rect.GetCGRect());
    nativeView->setContentSize(nativeView->frame().size);
    nativeView->setBackgroundColor(toUIColor(boxColour_));
    nativeView->layer()->setCornerRadius(cornerRadius_);
    nativeView->layer()->setMasksToBounds(true);

    // The tab hangs from the box's upper edge: its round upper corners lie outside.
    CGRect tabFrame = geometry_.titleTab.GetCGRect();
    tabFrame.origin.y -= tabFrame.size.height / 2;
    tabFrame.size.height *= 1.5;
    const auto tab = std::make_shared<UIView>(tabFrame);
    tab->setBackgroundColor(toUIColor(titleTabColour_));
    tab->layer()->setCornerRadius(cornerRadius_);
    nativeView->addSubview(tab);

    addLabel(geometry_.title, title, titleFont_, titleColour_);
    const auto text = messageLabel(message, *messageFont_, geometry_.message.width);
    text->setTextColor(toUIColor(messageColour_));
    const auto scroller = std::make_shared<UIScrollView>();
    scroller->setFrame(geometry_.message.GetCGRect());
    scroller->setContentSize(text->frame().size);
    scroller->addSubview(text);
    nativeView->addSubview(scroller);
    const bool isAsk = alertType == AlertAsk;
    addButton(okFirst_ || !isAsk ? geometry_.ok : geometry_.cancel, "common.ok", OkCommand);
    if (isAsk) {
        addButton(okFirst_ ? geometry_.cancel : geometry_.ok, "common.cancel", "script:cancel");
        addLine({geometry_.cancel.x, geometry_.ok.y, 1, geometry_.ok.height});
    }
    addLine({0, geometry_.ok.y, rect.width, 1});
    if (!alertView_) alertView_ = std::make_shared<StyledAlertView>(UIScreen::mainScreen().bounds());
}

void AlertPage::addLabel(const RectExt& frame, const JRef<String*>& text, const JRef<Font*>& font,
                         unsigned colour) {
    const auto label = std::make_shared<UILabel>(frame.GetCGRect());
    label->setFont(font->getSysFont());
    label->setTextColor(toUIColor(colour));
    label->setNumberOfLines(0);
    label->setText(cText(text));
    nativeView->addSubview(label);
}

void AlertPage::addButton(const RectExt& frame, const char* textKey, const char* action) {
    const auto button = std::make_shared<UIButton>(frame.GetCGRect());
    button->setTitle(ResMng::getResVal(std::string(textKey)));
    button->setFont(messageFont_->getSysFont());
    button->setTitleColor(toUIColor(buttonColour_));
    button->setTitleColor(toUIColor(buttonClickColour_), UIControlStateHighlighted);
    button->setBackgroundColor(toUIColor(buttonBoxColour_));
    const unsigned pressed = buttonBoxClickColour_, normal = buttonBoxColour_;
    button->addTarget(
        this, [pressed](UIControl& sender) { sender.setBackgroundColor(toUIColor(pressed)); },
        UIControlEventTouchDown);
    button->addTarget(
        this, [normal](UIControl& sender) { sender.setBackgroundColor(toUIColor(normal)); },
        UIControlEventTouchUpInside | UIControlEventTouchUpOutside | UIControlEventTouchCancel);
    button->addTarget(
        this,
        [this, action](UIControl&) {
            const JRef<AlertPage*> kept = this;
            handleLinkOpen(new AttributeLink(newString(action), LinkTargetBlank), nullptr, false);
        },
        UIControlEventTouchUpInside);
    nativeView->addSubview(button);
}

void AlertPage::addLine(const RectExt& frame) {
    const auto line = std::make_shared<UIView>(frame.GetCGRect());
    line->setBackgroundColor(toUIColor(LineColour));
    nativeView->addSubview(line);
}

void AlertPage::show() {
    RunLoop::main().callAfter(0, this, [this] {
        createAlertPageView();
        alertView_->setContainerView(nativeView);
        alertView_->show();
    });
}

int AlertPage::handleLinkOpen(const JRef<AttributeLink*>& link, View* view, bool fromView) {
    if (alertView_) {
        StyledAlertView::setAnimating(true);
        alertView_->dismissAnimated(true);
    }
    if (!link || isEmpty(link->link)) return 0;
    if (link->link->equals(OkCommand)) {
        if (delegate) {
            clickedIndex_ = 1;
        } else if (callBack && callBack->okFunction) {
            callBack->okFunction.call();
        } else {
            executeNextActions(false);
        }
    } else if (link->link->equals("script:cancel")) {
        if (delegate) {
            clickedIndex_ = 0;
        } else {
            if (callBack && callBack->cancelFunction) callBack->cancelFunction.call();
            if (cancelLink && !isEmpty(cancelLink->link))
                HtmlPage::handleLinkOpen(cancelLink, nullptr, false);
        }
    } else {
        HtmlPage::handleLinkOpen(link, view, fromView);
    }
    if (link->target != LinkTargetSelf || !needShow) closePage();
    return 1;
}

void AlertPage::executeNextActions(bool) {
    if (formValues->size() > 0) {
        submitForm();
        return;
    }
    for (int i = 0; i < nextActions.length(); i++) {
        const JRef<AttributeLink*> action = nextActions.at<AttributeLink*>(i);
        if (isEmpty(action->link)) continue;
        action->param = appId;
        action->link = Utils::getAbsolutionPath(action->link, this);
        // A server's alert may name the OK button itself as what follows OK.
        if (action->link->equals(OkCommand)) continue;
        handleLinkOpen(action, nullptr, false);
    }
}

void AlertPage::submitForm() {
    auto* event = new SubmitFormEvent();
    event->appId_ = appId;
    event->charset = charset;
    event->pageId = uniqueId;
    event->method = method;
    for (int i = 0; i < nextActions.length(); i++) {
        const auto* action = nextActions.at<AttributeLink*>(i);
        event->url = action->link;
        event->target = action->target;
    }
    event->addAddress();
    for (int i = 0; i < formValues->size(); i++) {
        const std::string name = formValues->keyAt(i)->c_str();
        const JRef<String*> value = formValues->valueAt(i)->toString();
        const auto path = SubmitFormEvent::fileOf(value);
        if (!path) {
            event->addValue(name, value->str());
        } else if (isTemporaryFile(*path)) {
            event->addFile(name, *path);
        } else {
            KEST_LOG(LogWarn, "A file of the form is left out: it is no temporary file of the client");
        }
    }
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}
