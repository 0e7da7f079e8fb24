#include "public/PluginComponent/KestPlugin_Component.h"

#include "html/view/components/NativeComponentView.h"
#include "os/image/ImageExt.h"
#include "os/net/UrlUtil.h"
#include "os/utils/AppFiles.h"
#include "os/utils/Paths.h"
#include "platform/screens/UINavigationController.h"
#include "view/screens/BaseViewController.h"
#include "view/screens/kestViewController.h"

namespace {

/// The stack that is on the screen: each app has its own, and the client's lies hidden behind it.
UINavigationController* navigation() {
    const auto top = KestPlugin_Component::getTopViewController();
    return top ? top->navigationController() : nullptr;
}

bool showsPage(const std::shared_ptr<UIViewController>& screen) {
    return dynamic_cast<BaseViewController*>(screen.get()) != nullptr;
}

}  // namespace

void KestPlugin_Component::_sys_initComponent(const std::string& appId, NativeComponentView& container) {
    appId_ = appId;
    host_ = &container;
}

void KestPlugin_Component::_sys_releaseComponent() {
    host_ = nullptr;
}

void KestPlugin_Component::setViewSize(int width, int height) {
    width_ = width;
    height_ = height;
}

// ---- The page and the app's files

bool KestPlugin_Component::helper_callJsScript(const std::string& script) {
    if (host_) host_->callJsScript(script);
    return false;
}

bool KestPlugin_Component::helper_setValue(const std::string& value) {
    if (!host_) return false;
    host_->setValue(newString(value));
    return true;
}

std::optional<std::string> KestPlugin_Component::helper_getValue() const {
    return host_ ? std::optional(host_->getValue()->str()) : std::nullopt;
}

std::shared_ptr<UIImage> KestPlugin_Component::helper_getImage(const std::string& path) const {
    const JRef<ImageExt*> image = ImageExt::LoadImageFromFile(newString(Utils::fileOfApp(appId_, path)));
    return image ? image->getImage() : nullptr;
}

std::string KestPlugin_Component::helper_getAbsolutePath(const std::string& link) const {
    const std::string path = UrlUtil::withPlainScheme(link);
    constexpr std::string_view storage = "sys:";
    if (path.starts_with("res:")) return Utils::fileOfApp(appId_, path);
    if (!path.starts_with(storage)) return path;
    const std::string root = Utils::normalizedPath(Utils::rootPath() + "/");
    const std::string file = Utils::allowedPath(root + path.substr(storage.size()));
    return file.starts_with(root) ? file : std::string();
}

// ---- Screens

std::shared_ptr<UIViewController> KestPlugin_Component::getTopViewController() {
    return kestViewController::getInstance()->getTopViewControllerWithinAllChildsIncludeSelf();
}

void KestPlugin_Component::pushViewController(const std::shared_ptr<UIViewController>& screen,
                                              bool animated) {
    if (navigation() && screen) navigation()->pushViewController(screen, animated);
}

void KestPlugin_Component::popViewControllerAnimated(bool animated) {
    if (navigation() && !showsPage(navigation()->topViewController()))
        navigation()->popViewControllerAnimated(animated);
}

void KestPlugin_Component::popAllViewControllerAnimated(bool animated) {
    if (!navigation()) return;
    const auto screens = navigation()->viewControllers();
    const auto page = std::find_if(screens.rbegin(), screens.rend(), showsPage);
    if (page != screens.rend()) navigation()->popToViewController(*page, animated);
}

void KestPlugin_Component::presentViewController(const std::shared_ptr<UIViewController>& screen,
                                                 bool animated, std::function<void()> completion) {
    const auto top = navigation() ? navigation()->topViewController() : nullptr;
    if (top && screen) top->presentViewController(screen, animated, std::move(completion));
}
