// Offers files to the other programs of the device.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/base/CGGeometry.h"

class UIViewController;

class documentController {
  public:
    static documentController* getInstance();
    static void releaseInstance();

    /// The next file is offered under this name; of a path only the last component counts.
    void setAnotherName(const std::string& name) { fileName_ = name.substr(name.find_last_of("/\\") + 1); }
    /// From a place on the screen. False when there is no such file, or it may not be opened. An alert
    /// follows when the desktop finds no program for it.
    bool openFileByOtherApp(const std::string& path, const CGRect& from,
                            const std::shared_ptr<UIViewController>& over);
    /// The same for a file that the user has asked for: a refusal is told too.
    void openFileOrTell(const std::string& path, const CGRect& from,
                        const std::shared_ptr<UIViewController>& over);

    /// Screens whose modal screens `onControllerDismiss` takes away at once; it then forgets them.
    void addSpecialControllers(const std::shared_ptr<UIViewController>& controller);
    void removeSpecialController(const std::shared_ptr<UIViewController>& controller);
    void onControllerDismiss();

  private:
    std::string fileName_;
    std::vector<std::shared_ptr<UIViewController>> specialControllers_;
};
