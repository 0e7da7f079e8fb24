// Short messages that go by themselves.
#pragma once

#include <memory>
#include <string>

class UIView;

namespace Toast {
enum class Place { Middle, Top };
/// A small translucent box in the view, below those that are at its place already: fades in within 0.5 s and
/// goes 1.0 s later. Answers the box. Without a view nothing is shown.
std::shared_ptr<UIView> showInView(const std::string& text, const std::shared_ptr<UIView>& view,
                                   Place place = Place::Middle);
}  // namespace Toast

namespace StatusBarNotice {
/// Over the status bar: for 1.5 s with hiding, else until the next notice or hide().
void show(const std::string& text, bool autoHide);
void hide();
}  // namespace StatusBarNotice
