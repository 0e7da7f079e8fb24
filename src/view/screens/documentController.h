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

    /// From a place on the screen, and under another name if one is given; of a path only the last component
    /// counts. False when there is no such file, or it may not be opened. An alert follows when the desktop
    /// finds no program for it.
    static bool openFileByOtherApp(const std::string& path, const CGRect& from,
                                   const std::shared_ptr<UIViewController>& over,
                                   const std::string& otherName = {});
    /// The same for a file that the user has asked for: a refusal is told too.
    static void openFileOrTell(const std::string& path, const CGRect& from,
                               const std::shared_ptr<UIViewController>& over,
                               const std::string& otherName = {});

    /// Screens whose modal screens `onControllerDismiss` takes away at once; it then forgets them.
    void addSpecialControllers(const std::shared_ptr<UIViewController>& controller);
    void removeSpecialController(const std::shared_ptr<UIViewController>& controller);
    void onControllerDismiss();

  private:
    std::vector<std::shared_ptr<UIViewController>> specialControllers_;
};
