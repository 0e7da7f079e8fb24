// The base of native components: pieces of user interface that a program around the client brings and that
// pages place with <nativecomponent factoryname="..." type="...">. A component overrides what it wants to
// hear of and calls the helpers to reach its page. All on the main thread.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/base/WeakRef.h"

class NativeComponentView;
class UIImage;
class UIView;
class UIViewController;

class KestPlugin_Component {
  public:
    virtual ~KestPlugin_Component() = default;

    // ---- What the host tells, in the order of a component's life.
    /// Every attribute of the element in the order of the markup; later what scripts set.
    virtual void set(const std::string& /*name*/, const std::string& /*value*/) {}
    virtual void addChildElement(const std::string& /*name*/,
                                 const std::map<std::string, std::string>& /*attributes*/) {}
    /// All attributes and children have been handed over.
    virtual void initComponent() {}
    /// At every layout, in points. getView is asked right after it; without a view it takes no room.
    virtual void setViewSize(int width, int height);
    virtual std::shared_ptr<UIView> getView() { return nullptr; }
    /// Its view has been placed again.
    virtual void onSize() {}
    virtual void onStart() {}
    virtual void onStop() {}
    virtual void didEnterBackground() {}
    virtual void didBecomeActive() {}
    /// For scripts. A call has up to seven parameters.
    virtual std::string get(const std::string& /*name*/) { return {}; }
    virtual std::string call(const std::string& /*function*/,
                             const std::vector<std::string>& /*parameters*/) {
        return {};
    }
    virtual void releaseComponent() {}

    // ---- What a component can ask for. Those that need the page do nothing once it is released.
    int width() const { return width_; }
    int height() const { return height_; }
    /// Opens a link in the page, such as a call of its script. Always answers false.
    bool helper_callJsScript(const std::string& script);
    const std::string& helper_getAppId() const { return appId_; }
    /// A picture in the app's folder.
    std::shared_ptr<UIImage> helper_getImage(const std::string& path) const;
    /// The file of a "res:" or "sys:" path, empty when it leads out of its folder. Other paths stay.
    std::string helper_getAbsolutePath(const std::string& path) const;
    /// The value that the page's form submits.
    bool helper_setValue(const std::string& value);
    std::optional<std::string> helper_getValue() const;

    static std::shared_ptr<UIViewController> getTopViewController();
    static void pushViewController(const std::shared_ptr<UIViewController>& screen, bool animated);
    /// A screen that shows a page is never popped.
    static void popViewControllerAnimated(bool animated);
    /// Back to the page from which the screens were pushed. Only their window closes pages.
    static void popAllViewControllerAnimated(bool animated);
    static void presentViewController(const std::shared_ptr<UIViewController>& screen, bool animated,
                                      std::function<void()> completion = {});

    // ---- For the host.
    void _sys_initComponent(const std::string& appId, NativeComponentView& container);
    void _sys_releaseComponent();

  private:
    WeakRef<NativeComponentView> host_;
    std::string appId_;
    int width_ = 0;
    int height_ = 0;
};
