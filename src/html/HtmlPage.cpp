// How a page is made from its markup, and how its views are found.
#include "html/HtmlPage.h"

#include <map>

#include "event/CallBackManager.h"
#include "html/MarkupNotes.h"
#include "html/PageFiles.h"
#include "html/PageGuests.h"
#include "html/ViewRoles.h"
#include "html/css/MyStyle.h"
#include "html/css/ThemeInfo.h"
#include "html/js/engine/JScript.h"
#include "html/js/engine/ScriptErrors.h"
#include "html/js/window/JSWindowValue.h"
#include "html/view/core/BaseView.h"
#include "html/view/core/BlockView.h"
#include "html/view/core/PageView.h"
#include "html/view/core/ViewTree.h"
#include "html/view/core/native/SysblockView.h"
#include "markup/Element.h"
#include "markup/HtmlConst.h"
#include "markup/HtmlDocument.h"
#include "os/base/Logger.h"
#include "os/global/Global.h"
#include "os/utils/Animations.h"
#include "os/utils/AppFiles.h"
#include "os/utils/Encodings.h"
#include "os/utils/Files.h"
#include "os/xml/DomElement.h"
#include "os/xml/MarkupFault.h"
#include "platform/device/NSString.h"
#include "platform/loop/RunLoop.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/ScreenUtils.h"
#include "view/window/WinManagerModule.h"

namespace {

int lineFeeds(std::string_view text) {
    return static_cast<int>(std::count(text.begin(), text.end(), '\n'));
}

/// The line of the page's file on which an element starts.
int lineOf(const Element& element) {
    const std::string_view text = element.document->getText()->str();
    return 1 + lineFeeds(text.substr(0, static_cast<size_t>(element.startOffset)));
}

void appendNewChild(Element& parent, int tagId, const char* name) {
    JRef<Element*> child = new Element(parent.document, &parent, 0, 0);
    child->tagId = tagId;
    child->name = newString(name);
    parent.children.addElement(child);
}

/// The texts that go into every page's scripts after its own.
JRef<String*> bundleScript(const char* name) {
    JRef<ByteStream*> text = new ByteStream();
    return Utils::readTxtFileFromBundlePath(name, text) < 0 ? String::nullString() : text->toString();
}

JRef<String*> readScript(const JRef<String*>& file, const Element& element, const JRef<String*>& page) {
    if (!Utils::isFileExist(file)) {
        KEST_LOG(LogError, "%s, line %d: the script file %s is missing", Utils::nameForAuthors(page).c_str(),
                 lineOf(element), Utils::nameForAuthors(element.getAttribute(AttrSrc)).c_str());
    }
    return Utils::readTxtFile(file);
}

View* firstOfTag(View* view, int tagId) {
    if (!view || view->getTagType() == tagId) return view;
    if (const auto* block = dynamic_cast<BlockView*>(view)) {
        for (const auto& child : block->children)
            if (View* found = firstOfTag(child.get(), tagId)) return found;
    }
    return nullptr;
}

/// Shakes are watched for as long as any open page asks for them.
class ShakeListener {
  public:
    ShakeListener() { count(1); }
    ~ShakeListener() { count(-1); }
    ShakeListener(const ShakeListener&) = delete;
    ShakeListener& operator=(const ShakeListener&) = delete;

  private:
    static void count(int change) {
        static int listeners = 0;
        listeners += change;
        Utils::setAccelerometerStatus(listeners > 0);
    }
};

}  // namespace

HtmlPage::HtmlPage() : HtmlPage(Global::getGlobal()->getCurrentAppId()) {}

HtmlPage::HtmlPage(const JRef<String*>& app)
    : styleSheet(new MyStyle()),
      appId(newString(cText(app))),
      uniqueId(newString(std::to_string(Global::getGlobal()->getDlgId()))) {
    const CGSize screen = Global::getGlobal()->getCurrentScreenSize();
    rect.set(0, 0, static_cast<int>(screen.width), static_cast<int>(screen.height));
    if (const WinManagerModule* windows = WinManagerModule::instance()) {
        enterAnimation = windows->getEnterPageAnimationOption();
        closeAnimation = windows->getClosePageAnimationOption();
    }
}

/// Hundreds of pages may close at once: the first has it done at once, and all others together.
static void collectScripts() {
    static bool isDone = false, isWanted = false;
    if (isDone) {
        isWanted = true;
        return;
    }
    isDone = true;
    JScript::collectGarbage();
    RunLoop::main().post([] {
        isDone = false;
        if (std::exchange(isWanted, false)) JScript::collectGarbage();
    });
}

HtmlPage::~HtmlPage() {
    PageGuests::endOf(*this);
    if (isPopup && getHostWindow()) getHostWindow()->setGrayBgHidden();
    if (nativeView) {
        nativeView->setWnd(nullptr);
        nativeView->removeFromSuperview();
    }
    if (callbackObjects_) {
        for (int i = 0; i < callbackObjects_->length(); i++)
            CallBackManager::getInstance()->remove(callbackObjects_->elementAt(i).get());
    }
    CallBackManager::getInstance()->remove(this);
    timers->clear();
    const bool hadScript = bool(script);
    rootView = nullptr;
    script = nullptr;
    if (hadScript) collectScripts();
    // While the registers stand, since a state may hold views. One that goes may ask for another.
    while (!states_.empty()) std::exchange(states_, {}).clear();
}

void* HtmlPage::stateOf(const std::type_info& type) const {
    for (const auto& [kind, state] : states_)
        if (*kind == type) return state.get();
    return nullptr;
}

void HtmlPage::addState(const std::type_info& type, std::shared_ptr<void> state) {
    states_.emplace_back(&type, std::move(state));
}

bool HtmlPage::loadFromDom(const JRef<DomElement*>& tree) {
    return loadFromXhtml(tree->toXml(), false);
}

bool HtmlPage::loadFromXhtml(const JRef<String*>& markup, bool onlyIfDeclared) {
    JRef<HtmlDocument*> parsed = new HtmlDocument(this);
    parsed->loadXHtml(markup);
    return loadFromHtmlDom(parsed, onlyIfDeclared);
}

bool HtmlPage::loadFromHtmlDom(const JRef<HtmlDocument*>& parsed, bool onlyIfDeclared) {
    Global::getGlobal()->setIsFullScreen(false);
    const JRef<Element*> root = parsed->getRootElement();
    if (!root) return false;
    const AppUnits::Use own(units());
    PageGuests::endOf(*this);  // the scripts that would hear of them end here
    EndPrefence();
    if (rootView) rootView->removeView();
    rootView = nullptr;
    viewsById.clear();
    styleSheet->clear();
    if (auto* own = findState<FolderBeforeBase>(); own && own->folder)
        pageFolder = std::exchange(own->folder, nullptr);

    isBridge = root->getAttribute(AttrIsbridge)->equalsIgnoreCase("true");
    parsed->page = this;
    document = parsed;
    MarkupNotes::addFromDocument(*parsed);
    if (isEmpty(shakeHandler)) shakeHandler = root->getAttribute(AttrShake);
    if (!isEmpty(shakeHandler)) state<ShakeListener>();
    appendMenuBar();
    appendBody();
    rootView = new PageView(root.get());
    rootView->setParent(nullptr);
    resetToggleViewAttributes();
    parserAnimation();
    appendJs(onlyIfDeclared);
    layout(true);
    return true;
}

void HtmlPage::appendMenuBar() {
    hasMenuBar = false;
    Element& root = *document->getRootElement();
    std::vector<const Element*> inlineSheets;
    const auto load = [this](const JRef<String*>& sheet, const JRef<String*>& file, int firstLine) {
        StyleFaults faults;
        styleSheet->loadCSS(sheet, &faults);
        MarkupNotes::addFromStyleSheet(*this, faults, Utils::nameForAuthors(file), firstLine);
    };
    for (int i = 0; i < root.getElementCount() && !hasMenuBar; i++) {
        Element& part = *root.getElement(i);
        if (part.tagId == TagMenubar) {
            hasMenuBar = true;
            if (part.getElementCount() == 0) appendNewChild(part, TagMenu, "menu");
        }
        if (part.tagId != TagHead) continue;
        for (int j = 0; j < part.getElementCount(); j++) {
            const Element& entry = *part.getElement(j);
            if (entry.tagId == TagStyle && entry.getElementCount() > 0)
                inlineSheets.push_back(&entry);
            else if (entry.tagId == TagStyle && entry.toXml()->str().find("<!--") != std::string::npos)
                MarkupNotes::add(entry, "the rules in a comment of the <style> are left out");
            if (entry.tagId != TagLink) continue;
            const JRef<String*> file = Utils::withoutQuery(getUrlPath(entry.getAttribute(AttrHref)));
            const JRef<String*> sheet = Utils::inUtf8(Utils::readTxtFile(file));
            if (isEmpty(sheet)) Utils::logUnreadableFile(Utils::fileForAuthors(*this), file);
            load(sheet, file, 1);
        }
    }
    // Rules of the page itself count as later than those of linked files.
    for (const Element* sheet : inlineSheets)
        load(sheet->getText(), Utils::fileForAuthors(*this),
             MarkupNotes::lineOf(*document, sheet->getElement(0)->startOffset));
}

void HtmlPage::appendBody() {
    Element& root = *document->getRootElement();
    bool hasBody = false;
    for (int i = 0; i < root.getElementCount(); i++) {
        const int tag = root.getElement(i)->tagId;
        if (hasBody && tag == TagBody) MarkupNotes::add(*root.getElement(i), "a second <body> is left out");
        hasFooter = hasFooter || tag == TagFooter;
        hasHeader = hasHeader || tag == TagHeader;
        hasLeftContainer = hasLeftContainer || tag == TagLeftcontainer;
        hasBody = hasBody || tag == TagBody;
    }
    if (!hasBody) appendNewChild(root, TagBody, "body");
}

void HtmlPage::parserAnimation() {
    // Pages choose their animations only while the client has any.
    if (enterAnimation)
        enterAnimation = Utils::parserAnimation(rootView->style.get("openanimation"), enterAnimation);
    if (closeAnimation)
        closeAnimation = Utils::parserAnimation(rootView->style.get("closeanimation"), closeAnimation);
}

bool HtmlPage::readHandlers(const Element& body) {
    const std::pair<int, JRef<String*>*> handlers[] = {{AttrOnload, &onloadHandler},
                                                       {AttrOnloaded, &onloadedHandler},
                                                       {AttrOndestroy, &ondestroyHandler},
                                                       {AttrOnstart, &onstartHandler},
                                                       {AttrOnaccelerate, &onaccelerateHandler},
                                                       {AttrOnstop, &onstopHandler},
                                                       {AttrOnresize, &onresizeHandler},
                                                       {AttrOnactivate, &onactivateHandler},
                                                       {AttrOninactivate, &oninactivateHandler},
                                                       {AttrOnpattern, &onpatternHandler}};
    bool hasAny = false;
    for (const auto& [id, handler] : handlers) {
        *handler = body.getAttribute(id);
        hasAny = hasAny || !isEmpty(*handler);
    }
    if (!isEmpty(onaccelerateHandler)) state<ShakeListener>();
    return hasAny;
}

void HtmlPage::appendJs(bool onlyIfDeclared) {
    std::string text;
    int lines = 1;
    scriptParts_.clear();
    const JRef<String*> ownFile = Utils::fileForAuthors(*this);
    const auto append = [&](const JRef<String*>& part, const JRef<String*>& file = nullptr, int fileLine = 1,
                            bool isWhole = true) {
        scriptParts_.push_back({lines, file, fileLine});
        const std::string readable = cText(Utils::inUtf8(part));
        text.append(readable).append(isWhole ? "\r\n;" : "");  // the next one may begin with "("
        lines += lineFeeds(readable) + isWhole;
    };
    const auto appendElement = [&](const Element& element) {
        const JRef<String*> source = element.getAttribute(AttrSrc);
        if (!isEmpty(source)) {
            const JRef<String*> file = Utils::withoutQuery(getUrlPath(source));
            append(readScript(file, element, ownFile), file);
        }
        // Its texts, CDATA sections and comments, which may part a line.
        const int count = element.getElementCount();
        for (int i = 0; i < count; ++i) {
            const Element& piece = *element.getElement(i);
            append(piece.getAttribute(AttrValue), ownFile, lineOf(piece), i + 1 == count);
        }
        return !isEmpty(source) || count > 0;
    };

    bool declaresScript = false;
    const Element& root = *document->getRootElement();
    for (int i = 0; i < root.getElementCount(); i++) {
        const Element& part = *root.getElement(i);
        if (part.tagId == TagBody) {
            declaresScript |= readHandlers(part);
            pushPage = part.getAttributes()->getAttribute_Bool(AttrPushpage, false);
        }
        if (part.tagId != TagHead) continue;
        for (int j = 0; j < part.getElementCount(); j++)
            if (part.getElement(j)->tagId == TagScript) declaresScript |= appendElement(*part.getElement(j));
    }
    if (const JRef<String*> helpers = bundleScript("utiltransform.js"); !isEmpty(helpers)) append(helpers);
    if (isBridge)
        append(Utils::readTxtFile(Utils::getAbsolutionPath("sys:/data/sys/bridgeserver.js", nullptr)));
    if (!declaresScript && onlyIfDeclared) return;

    JSWindowValue::leaveTimers(*this);
    script = new JScript(this);
    script->parseScript(newString(text));
    noteDeafFunctions();
}

void HtmlPage::noteDeafFunctions() {
    if (isEmpty(onloadHandler) && script->globalFunction(newString("onload")))
        logScriptError(this, {"The function onload runs only if <body onload=\"onload()\"> says so"});
    if (script->globalFunction(newString("onbeforeunload")))
        logScriptError(this, {"Nothing runs onbeforeunload: a page closes without a question"});
    const JRef<String*> hearer = document->getRootElement()->getAttribute(AttrOnpush);
    if (!isEmpty(hearer) && !script->globalFunction(hearer))
        logScriptError(this,
                       {"Nobody hears of messages here: onpush needs the bare name of a function, not \"" +
                        hearer->str() + "\""});
}

void HtmlPage::resetToggleViewAttributes() {
    if (!viewsByTag.first(HtmlConst::tagName(TagToggle))) return;  // spares a walk through all views
    const auto bind = [this](ToggleRole& toggle) {
        if (isEmpty(toggle.getBindId())) return;
        toggle.setBindView(getElementById(toggle.getBindId()));
    };
    ArrayList toggles;
    getViews(toggles, TagToggle);
    std::map<std::string, std::vector<ToggleRole*>> groups;
    for (int i = 0; i < toggles.length(); i++) {
        auto* toggle = dynamic_cast<ToggleRole*>(toggles.at<View*>(i));
        if (toggle && !isEmpty(toggle->getGroupId())) groups[toggle->getGroupId()->str()].push_back(toggle);
        if (!toggle || !isEmpty(toggle->getGroupId()) || isEmpty(toggle->getBindId())) continue;
        bind(*toggle);
        toggle->setSelected(toggle->isSelected(), false);
    }
    for (const auto& [group, members] : groups) {
        const bool onlyOne = members.front()->getShowType() == 0;
        ToggleRole* selected = nullptr;
        for (ToggleRole* toggle : members) {
            bind(*toggle);
            toggle->setShowType(onlyOne ? 0 : 1);
            if (!selected && toggle->isSelected()) selected = toggle;
        }
        for (ToggleRole* toggle : members)
            toggle->setSelected(onlyOne ? toggle == selected : toggle->isSelected(), false);
        if (onlyOne && selected) selected->setSelected(true, false);  // another may have closed the same view
    }
}

std::shared_ptr<UIView> HtmlPage::getSysView() {
    return nativeView;
}

JRef<View*> HtmlPage::getElementById(const JRef<String*>& id, const JRef<String*>& ctrlName) {
    if (ctrlName) {
        const std::vector<View*> views = viewsById.views(id);
        for (auto view = views.rbegin(); view != views.rend(); ++view)
            if (ctrlName->equals((*view)->getCtrlName())) return *view;
    }
    return viewsById.last(id);
}

JRef<View*> HtmlPage::getSingleView(int tagId) {
    if (!rootView) return nullptr;
    if (View* found = firstOfTag(rootView.get(), tagId)) return found;
    // Some views hold others that are not their children.
    ArrayList all;
    rootView->getViews(all, tagId);
    return all.at<View*>(0);
}

void HtmlPage::getViews(ArrayList& into, int tagId) {
    if (rootView) rootView->getViews(into, tagId);
}

JRef<View*> HtmlPage::getContextmenu(const JRef<String*>& id) {
    ArrayList menus;
    getViews(menus, TagContextmenu);
    for (int i = 0; i < menus.length(); ++i)
        if (View* menu = menus.at<View*>(i); menu->getID()->equalsIgnoreCase(id)) return menu;
    return nullptr;
}

JRef<ArrayList*> HtmlPage::getAllClildViews() {
    JRef<ArrayList*> views = new ArrayList();
    if (rootView) {
        visitViews(*rootView, [&views](View& view) {
            if (!dynamic_cast<BlockView*>(&view)) views->addElement(&view);
        });
    }
    return views;
}

int HtmlPage::getViewIndex(View*) {
    const auto* root = dynamic_cast<BlockView*>(rootView.get());
    return root ? static_cast<int>(root->children.size()) - 1 : -1;
}

void HtmlPage::setName(const JRef<String*>& name) {
    name_ = name;
    if (titleView) titleView->redrawSelf();
}

void HtmlPage::setHostWindow(BaseViewController* host) {
    hostWindow_ = host;
}

void HtmlPage::addCallBackObj(const JRef<Object*>& object) {
    if (!object) return;
    if (!callbackObjects_) callbackObjects_ = new ArrayList();
    if (!callbackObjects_->contains(object)) callbackObjects_->addElement(object);
}
