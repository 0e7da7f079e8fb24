// Offers a file to the other programs that can show it.
#pragma once

#include <functional>
#include <string>

#include "platform/base/CGGeometry.h"

class UIView;

class UIDocumentInteractionController {
  public:
    explicit UIDocumentInteractionController(const std::string& path) : path_(path) {}

    /// Called when the desktop has taken the file and then finds no program for it.
    std::function<void()> didFindNoProgram;

    /// Here the desktop knows the one program for files of this kind, so it opens at once and no menu
    /// appears. False when no program may open the file.
    bool presentOpenInMenuFromRect(const CGRect& rect, UIView* view, bool animated);

  private:
    std::string path_;
};
