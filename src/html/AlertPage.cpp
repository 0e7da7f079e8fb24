#include "html/AlertPage.h"

#include <filesystem>

#include "conn/DeviceActions.h"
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
#include "os/base/Texts.h"
#include "os/global/AttributeLink.h"
#include "os/global/Global.h"
#include "os/global/ResMng.h"
#include "os/graphics/Palette.h"
#include "os/utils/Files.h"
#include "os/utils/Paths.h"
#include "platform/device/UIScreen.h"
#include "platform/dialogs/StyledAlertView.h"
#include "platform/loop/RunLoop.h"
#include "view/screens/ScreenUtils.h"
#include "view/window/WinManagerModule.h"

namespace {

constexpr const char* OkCommand = "script:ok";

/// Messages may hold line ends written as two characters.
std::string withLineEnds(const JRef<String*>& text) {
    std::string result = replaced(replaced(cText(text), "\\r", "\r"), "\\n", "\n");
    result.erase(result.find_last_not_of("\r\n") + 1);  // empty lines at the end would only be a gap
    return result;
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
    const DialogLook usual;
    look_.box = style.getBackgroundColor(usual.box);
    look_.message = style.getFontcolor(usual.message);
    look_.titleBand = style.getTitleBackgroundColor(usual.titleBand);
    look_.title = style.getTitleColor(look_.titleBand ? Palette::OnAccent : look_.message);
    look_.titleSize = style.getTitleFontsize(usual.titleSize, true);
    look_.messageSize = style.getFontsize(usual.messageSize, true);
    look_.radius = style.getBorderRadius(usual.radius, true);
    // A theme that colours the text knows what can be read on its box.
    look_.button = style.getColor("button-color", style.getFontcolor(usual.button));
    look_.pressedButton = style.getColor("button-click-color", look_.button);
    look_.buttonGround = style.getColor("button-background-color", usual.buttonGround);
    look_.pressedButtonGround = style.getColor("button-background-click-color", usual.pressedButtonGround);
    okFirst_ = !style.getButtonLocation(String::nullString())->equals("left");
    skinLoaded_ = true;
}

DialogBox::Button AlertPage::button(const char* textKey, const char* command) {
    const auto follow = [page = WeakRef<AlertPage>(this), command] {
        if (const JRef<AlertPage*> kept = page.get())
            kept->handleLinkOpen(new AttributeLink(newString(command), LinkTargetBlank), nullptr, false);
    };
    return {ResMng::getResVal(std::string(textKey)), command == std::string_view(OkCommand), follow};
}

void AlertPage::createAlertPageView() {
    if (!skinLoaded_) loadSkinStyle();
    DialogBox dialog{cText(title), withLineEnds(message), {button("common.ok", OkCommand)}, look_};
    if (alertType == AlertAsk)
        dialog.buttons.insert(okFirst_ ? dialog.buttons.end() : dialog.buttons.begin(),
                              button("common.cancel", "script:cancel"));

    CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    if (Utils::isOnlySupportPortOrientation()) {
        const CGSize upright = UIScreen::mainScreen().bounds().size;
        screen = {upright.width, upright.height - 20};
    }
    const auto box = dialog.makeView(screen);
    const auto [x, y] = box->frame().origin;
    rect.set(int(x), int(y), int(box->frame().size.width), int(box->frame().size.height));
    if (!nativeView) nativeView = std::make_shared<SysblockView>(box->frame());
    nativeView->removeAllSubviews();
    nativeView->setFrame(box->frame());
    nativeView->setContentSize(box->frame().size);
    nativeView->setBackgroundColor(UIColor::clearColor());
    box->setFrame(box->bounds());
    nativeView->addSubview(box);
    if (!alertView_) alertView_ = std::make_shared<StyledAlertView>(UIScreen::mainScreen().bounds());
}

void AlertPage::show() {
    // A moment later: where the end of an edit has called, the next field takes the keyboard only now.
    RunLoop::main().callAfter(0, this, [] {
        if (WinManagerModule* windows = WinManagerModule::instance()) windows->interruptTyping();
    });
    RunLoop::main().callAfter(0, this, [this] {
        createAlertPageView();
        alertView_->setContainerView(nativeView);
        alertView_->show();
    });
}

int AlertPage::handleLinkOpen(const JRef<AttributeLink*>& link, View* view, bool fromView) {
    isRead = true;
    if (alertView_) alertView_->dismissAnimated(true);
    if (!link || isEmpty(link->link)) {
        if (!needShow) closePage();  // it has led nowhere
        return 0;
    }
    const bool isOk = link->link->equals(OkCommand), isCancel = link->link->equals("script:cancel");
    // What a script's function opens now is asked for by its page.
    const bool callsScript = callBack && callBack->script &&
                             ((isOk && callBack->okFunction) || (isCancel && callBack->cancelFunction));
    HtmlPage* asker = callsScript ? callBack->script->getPage() : nullptr;
    if (needShow) WinManagerModule::instance()->leadOnFrom(asker ? *asker : *this);
    if (answer && (isOk || isCancel)) {
        closePage();
        std::exchange(answer, nullptr)(isOk);
        return 1;
    }
    if (isOk) {
        if (callBack && callBack->okFunction) {
            callBack->okFunction.call();
        } else {
            executeNextActions(false);
        }
    } else if (isCancel) {
        if (callBack && callBack->cancelFunction) callBack->cancelFunction.call();
        if (cancelLink && !isEmpty(cancelLink->link)) HtmlPage::handleLinkOpen(cancelLink, nullptr, false);
    } else if (link->link->equals(Global::getGlobal()->getOaSetInfo()->upgradeUrl_)) {
        Utils::shell(link->link);  // the client's download page is one for the browser
    } else {
        HtmlPage::handleLinkOpen(link, view, fromView);
    }
    if (link->target != LinkTargetSelf) closePage();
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
        action->link = getUrlPath(action->link);
        // A server's alert may name the OK button itself as what follows OK.
        if (action->link->equals(OkCommand)) continue;
        handleLinkOpen(action, nullptr, false);
    }
}

JRef<String*> AlertPage::idOfAsker(char target) const {
    // One that isn't shown has the id of that page already, unless it answers for a page of its own.
    const bool isForAnswered =
        endsUnseen || (target == LinkTargetSelf && WinManagerModule::instance()->findPage(askerId));
    return needShow && isForAnswered ? askerId : uniqueId;
}

void AlertPage::submitForm() {
    auto* event = new SubmitFormEvent();
    event->appId_ = appId;
    event->charset = charset;
    event->method = method;
    event->pushId = carriedNumber;
    event->pushText = carriedText;
    for (int i = 0; i < nextActions.length(); i++) {
        const auto* action = nextActions.at<AttributeLink*>(i);
        event->url = Utils::getAbsolutionPath(action->link, this);
        event->target = action->target;
    }
    event->pageId = idOfAsker(event->target);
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
    event->takeFiles();
    EventManager::getInstance()->postEvent(ModuleConnect, event);
}
