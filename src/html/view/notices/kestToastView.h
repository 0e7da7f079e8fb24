// A short text in a small translucent box that fades in and goes by itself.
#pragma once

#include <memory>
#include <string>

class UIViewController;

class kestToastView {
  public:
    static kestToastView* getInstance();
    /// Over the screen on top.
    void showToastViewWithContent(const std::string& text);
    /// Without a screen nothing is shown.
    void showToastViewWithContent(const std::string& text, const std::shared_ptr<UIViewController>& screen);
};
