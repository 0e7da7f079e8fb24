// Small questions about the screen, and presenting one screen over another.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "os/base/JRef.h"
#include "platform/base/CGGeometry.h"

class HtmlPage;
class UIViewController;
class View;

namespace Utils {

/// Every language but Chinese counts as English.
bool isSystemUseEnglish();
/// With a 0 the height of the usable screen, else with b 0 its width, as it is held now; else 0.
int getActualHorW(float a, float b, bool unused = false);
/// Thickness of the status bar.
int getSysBarHeight();
/// A message in the status bar, which goes by itself or stays.
void postMessageToStatus(const std::string& message, bool autoHide);
void setAccelerometerStatus(bool on);
void presentViewController(const std::shared_ptr<UIViewController>& over,
                           const std::shared_ptr<UIViewController>& screen, bool animated);
/// Whether the page's app is the one in front.
bool isInFront(const HtmlPage& page);
/// Runs what covers the screen for a page: at once, or, when another app is in front, once the user comes
/// back.
void showInFront(HtmlPage* asker, std::function<void()> show);
/// Over whatever is on top. While that is still coming or going, the screen waits for it. It goes with the
/// page that has asked for it.
void presentOnTop(const std::shared_ptr<UIViewController>& screen, HtmlPage* asker);
/// Closes what presentOnTop has shown for a view that is gone. Later: the screen may be telling of a choice.
void dismissLater(const std::weak_ptr<UIViewController>& screen);
void dismissViewControllerAnimated(const std::shared_ptr<UIViewController>& over, bool animated);
/// Whether the screen on top can't be turned.
bool isOnlySupportPortOrientation();
/// Where a page view, or the part of it that was tapped, stands on the screen.
CGRect getScreenRectOfView(const JRef<View*>& view, HtmlPage* page);
/// The same of the view that the user has touched last; for an item of a pop-up menu the view that opened it.
/// Empty without one.
CGRect rectOfFocusedView();

}  // namespace Utils
