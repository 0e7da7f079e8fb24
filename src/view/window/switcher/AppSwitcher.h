// Lies over the screen and shows the open apps side by side, to go to one or to close it. Its bar leads to
// all installed apps, and back.
#pragma once

#include <vector>

#include "event/Module.h"
#include "os/base/String.h"
#include "platform/views/UIView.h"

class AppManagerBar;
class AppManagerPad;
class CloseRectView;
class PadView;
class UIScrollView;
class Window;

class AppSwitcher : public UIView, public Module {
  public:
    /// Over the screen on top, in place of one that is shown.
    static void show();
    static void hide();

    AppSwitcher();

    int getModuleId() override { return ModuleNone; }
    /// The commands of its parts.
    int handleEvent(EventObj& event) override;
    void layoutSubviews() override;
    // Touches between the parts don't reach what lies below.
    void touchesBegan(const UITouchSet&, UIEvent&) override {}
    void touchesEnded(const UITouchSet&, UIEvent&) override {}

  private:
    struct Card {
        std::shared_ptr<PadView> picture;
        std::shared_ptr<CloseRectView> closeButton;
    };

    void addCard(Window& window);
    void placeCards(CGSize room);
    void fillPad();
    void togglePad();
    void goToApp(const JRef<String*>& appId);
    void closeApp(const JRef<String*>& appId);

    std::shared_ptr<UIScrollView> cardScroller_;
    std::vector<Card> cards_;
    std::shared_ptr<UIScrollView> padScroller_;
    std::shared_ptr<AppManagerPad> pad_;  // filled when it is first shown
    std::shared_ptr<AppManagerBar> bar_;
};
