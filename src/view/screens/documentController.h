// Offers files to the other programs of the device.
#pragma once

#include <memory>
#include <string>

#include "platform/base/CGGeometry.h"

class UIViewController;

class documentController {
  public:
    static documentController* getInstance();
    static void releaseInstance();

    /// The next file is offered under this name.
    void setAnotherName(const std::string& name) { fileName_ = name; }
    /// From a place on the screen. False when there is no such file, or no program that takes it.
    bool openFileByOtherApp(const std::string& path, const CGRect& from,
                            const std::shared_ptr<UIViewController>& over);

  private:
    std::string fileName_;
};
